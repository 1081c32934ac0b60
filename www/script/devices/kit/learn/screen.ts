/**
 * A teach-in as most radio systems have it. A family describes what is different in its own: the texts, the choices,
 * the request and the fields of the record. The steps are the same everywhere.
 */
import { SystemData } from '../../../../modules/systemdata';
import type { GatewayObject, Params, Reply } from '../../../core/gateway';
import type { DeviceInfo, DeviceRecord, GatewayRecord } from '../../../core/records';
import type { View } from '../../../core/view';
import { MGateway } from '../../../services/gateway';
import { isTeachingIn } from '../../../services/sync';
import type { TextKey } from '../../../texts/keys';
import { type Child, el } from '../../../ui/dom';
import { MEvents } from '../../../ui/events';
import type { MFormBuilder } from '../../../ui/forms';
import { MHelpKeyHandler } from '../../../ui/help';
import { MInfy } from '../../../ui/infy';
import { text } from '../../../ui/markup';
import { MUI } from '../../../ui/mui';
import { MNoty } from '../../../ui/noty';
import { MPageHandler } from '../../../ui/pages';
import type { CatalogItem } from '../../catalogs/items';
import { announceTogether } from './announce';
import type { NewDevice } from './base';
import { needsStick, type RadioMode, requireStick, type Stick, warnOfRadioMode } from './checks';
import { noteDevices } from './found';
import { GuidedScreen } from './guide';
import { QrReader, type ReadCode } from './qrcode';
import { LearnFailure, learnWith, resultsIn } from './request';

/** A choice before the teach-in: its field's name, the key of its label, and each value's text: a key or a number. */
export type ChoiceLine = readonly [
  name: string,
  label: TextKey,
  entries: Record<string, TextKey | `${number}`>,
  preset?: string,
];

function addChoices(form: MFormBuilder, choices: readonly ChoiceLine[], callback?: () => void): void {
  for (const [name, label, entries, preset] of choices) {
    const list = Object.entries(entries).map(([value, key]) => ({ value, text: text(key as string) }));
    form.addSelect({ name, label: text(label), list, value: preset ?? list[0]?.value, callback });
  }
}

/** Such as "Switch"; a kind without a name of its own is a "Device". */
export const nameOfKind = (kind?: string | null): string => MUI.text(`devicename_${kind}`, MUI.text('device'));

/** `Label` is what the QR codes of its devices say. */
export abstract class LearnScreen<Label = unknown> extends GuidedScreen {
  /** Code of the radio system, such as "IT". */
  protected abstract readonly system: string;
  /** Keys of the texts: what the user has to do, and the start button. */
  protected readonly instruction: TextKey = 't_learnIT';
  protected readonly startText: TextKey = 'start';
  protected readonly choices: readonly ChoiceLine[] = [];
  /** Teaches in by a QR code instead of a start button: whose codes of the archive, and how they are read. */
  protected readonly qrCodes?: { vendor: string; read: ReadCode<Label> };
  protected readonly radio?: RadioMode;
  protected readonly stick?: Stick;
  /** False for systems whose devices may be stored several times. */
  protected readonly refusesKnown: boolean = true;
  /** "Cancel" after a success forgets the device for another try, or leaves the screen; "keep" leaves it stored. */
  protected readonly cancelling: 'again' | 'leave' | 'keep' = 'again';
  private reader?: QrReader<Label>;
  /** What the gateway had already, and the app too, is never stored a second time. */
  private wasListed = false;
  /** The records that came with this teach-in; others are only renewed. */
  private readonly fresh = new Set<number>();

  constructor(
    room: number,
    protected readonly item: CatalogItem,
    protected readonly gateway: GatewayRecord,
  ) {
    super(room);
  }

  /** Device kind; entries and models without one of their own are what their category is. */
  protected get kind(): string {
    const kind = this.item.subtype ?? this.item.category ?? '';
    return kind === 'shading' ? 'shutter' : kind;
  }
  /** Names of vendor and device in the help. */
  protected get helpVendor(): string {
    return this.system;
  }
  protected get helpModel(): string | null | undefined {
    return this.kind;
  }
  protected get defaultName(): string {
    return `${this.item.text} ${this.kindName}`;
  }
  protected get kindName(): string {
    return nameOfKind(this.kind);
  }
  /** What the QR code said that was read last. */
  protected get label(): Label | undefined {
    return this.reader?.label;
  }

  // The form

  render(root: HTMLElement): void {
    this._$root = root;
    const gateway = MGateway.getUXA(this.gateway);
    if (gateway) noteDevices(gateway);
    this.showSettings();
    const help = MHelpKeyHandler.resolveDeviceKey(this.helpVendor, this.helpModel);
    if (!help) return;
    MInfy.setKey(help).show();
    this.scope.onEnd(() => MInfy.hide());
  }
  protected _getLearnText(): Child {
    return text(this.instruction);
  }
  protected override extendForm(form: MFormBuilder): void {
    addChoices(form, this.choices, () => this.drawInstructions());
  }
  protected chosen(name: string): string {
    return this._formBuilder.getValue(name);
  }
  protected override renderStartButton(): void {
    const { qrCodes, _formBuilder: form } = this;
    if (!qrCodes) return void form.addButton('search-btn', text(this.startText), 'blue', () => void this.learn());
    this.reader = new QrReader(this.scope, qrCodes.vendor, qrCodes.read);
    this.reader.addButtons(form, () => void this.learn());
  }

  // The teach-in

  learn(): Promise<void> {
    return this.teach((gateway) => this.request(gateway));
  }
  protected request(gateway: GatewayObject): Promise<Reply> {
    return this.wait(() => learnWith(this.system, gateway, this.parameters()));
  }
  protected parameters(): Params | null {
    return {};
  }
  /** What a gateway tells of a device that it has taught in. */
  protected isDevice({ address }: Reply): boolean {
    return !!address;
  }

  protected async teach(request: (gateway: GatewayObject) => Promise<Reply>): Promise<void> {
    const gateway = MGateway.getUXA(this.gateway);
    if (!gateway) return this.tellFailure(new LearnFailure());
    if (this.radio) warnOfRadioMode(gateway, this.radio);
    const { stick } = this;
    try {
      if (stick && needsStick(this.gateway, stick)) await this.wait(() => requireStick(gateway, stick));
      const results = resultsIn(await request(gateway), (result) => this.isDevice(result));
      MNoty.succeeded(this);
      this.wasListed = results.some(({ isListed }) => isListed);
      if (this.scope.ended) this.keepUnseen(results);
      else await this.store(results);
    } catch (error) {
      if (!(error instanceof LearnFailure)) throw error;
      if (this.scope.ended) return;
      this.showSettings();
      this.tellFailure(error);
    }
  }

  private async store(results: Reply[]): Promise<void> {
    const devices = results.flatMap((result, index) => this.records(result, index));
    const added = devices.flatMap((device) => this.storeNew(device) ?? []);
    if (!added.length) return this.showSettings();
    await this.succeed(added);
  }
  /** The user has left by now. The gateway has the device all the same, so it goes to the room for which it was meant. */
  private keepUnseen(results: Reply[]): void {
    const devices = results.flatMap((result, index) => this.records(result, index));
    const added = devices.filter((device) => !this._deviceExists(device) && this.storeNew(device));
    // Another wizard would end with the message.
    if (added.length && !isTeachingIn()) MEvents.trigger(MEvents.DEVICE_ADDED);
  }
  /** Stores the device, unless it is known. */
  protected storeNew(device: NewDevice): DeviceRecord | null {
    const isKnown = (this.refusesKnown || this.wasListed) && this._deviceExists(device);
    if (isKnown) this._warnExisting(device);
    const stored = !isKnown && SystemData.addDevice(device, false, !this.refusesKnown);
    if (!stored) return null;
    this.fresh.add(stored.index);
    return stored;
  }

  // After a success

  /** A panel that shows the new device at work; null shows the success alone. Without this the settings follow at once. */
  protected testPanel?(device: DeviceRecord): View | null | undefined;
  /** Whether the way back is closed while the panel is open. */
  protected get mustAnswer(): boolean {
    return false;
  }

  protected async succeed(devices: DeviceRecord[]): Promise<void> {
    const panel = devices[0] && this.testPanel?.(devices[0]);
    if (panel !== undefined && !(await this.tryOut(panel))) return this.cancel();
    this.stage.end();
    this.reader?.offer();
    this.announce(devices);
  }
  /** "Learning successful", with the device's panel; false when the user cancels. */
  protected async tryOut(panel: View | null, caption: Child = text('learn_success')): Promise<boolean> {
    const done = el('strong', { class: 'learn-success' }, caption);
    const { mustAnswer } = this;
    const answer = await this.step({ text: done, view: panel, buttons: ['continue', 'cancel'], mustAnswer });
    return answer.name === 'continue';
  }
  protected dropAdded(): void {
    SystemData.deleteDevices(({ index }) => this.fresh.has(index));
  }
  private cancel(): void {
    if (this.cancelling !== 'keep') this.dropAdded();
    if (this.cancelling === 'again') this.showSettings();
    else MPageHandler.back();
  }
  protected announce(devices: DeviceRecord[]): void {
    announceTogether(devices);
  }

  // The record

  /** One device for each result, unless its channels are devices of their own. Results are counted from 0. */
  protected records(result: Reply, _index: number): NewDevice[] {
    const { system: type, kind: data, gateway } = this;
    const { address, sid } = result;
    const common = { sys: 'uxa', type, gateway: gateway.index, address, ...(sid && { sid }), data };
    const info = { ...common, ...this.about(result) };
    return [{ name: this.defaultName, room: this._roomId, info }];
  }
  /** The fields that only this system's devices have, or have otherwise. */
  protected about(_result: Reply): Partial<DeviceInfo> {
    return {};
  }
}
