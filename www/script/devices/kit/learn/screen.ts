/**
 * A teach-in as most radio systems have it. A family describes what is different in its own: the texts, the choices,
 * the request and the fields of the record. The steps are the same everywhere.
 */
import { SystemData } from '../../../../modules/systemdata';
import type { GatewayObject, Params, Reply } from '../../../core/gateway';
import type { DeviceInfo, DeviceRecord, GatewayRecord } from '../../../core/records';
import { MGateway } from '../../../services/gateway';
import type { TextKey } from '../../../texts/keys';
import { type Child, el } from '../../../ui/dom';
import type { MFormBuilder } from '../../../ui/forms';
import { MHelpKeyHandler } from '../../../ui/help';
import { MInfy } from '../../../ui/infy';
import { text } from '../../../ui/markup';
import { MUI } from '../../../ui/mui';
import { MNoty } from '../../../ui/noty';
import { busy } from '../../../ui/overlay';
import { MButtonView } from '../../../ui/widgets';
import type { CatalogItem } from '../../catalogs/items';
import { announceTogether } from './announce';
import { MBaseUxaAddDeviceView, type NewDevice } from './base';
import { type RadioMode, requireStick, type Stick, warnOfRadioMode } from './checks';
import { LearnFailure, learnWith } from './request';

/** A choice before the teach-in: its field's name, the key of its label, and each value's text: a key or a number. */
export type ChoiceLine = readonly [
  name: string,
  label: TextKey,
  entries: Record<string, TextKey | `${number}`>,
  preset?: string,
];

export abstract class LearnScreen extends MBaseUxaAddDeviceView {
  /** Code of the radio system, such as "IT". */
  protected abstract readonly system: string;
  /** Keys of the texts: what the user has to do, what is shown while the gateway listens, and the start button. */
  protected readonly instruction: TextKey = 't_learnIT';
  protected readonly waiting: TextKey = 'searching';
  protected readonly startText: TextKey = 'start';
  /** What is said when nothing was taught in and the gateway gave no better reason. */
  protected readonly failure: readonly [kind: 'info' | 'warning' | 'error', text: TextKey] = [
    'info',
    'devices_not_found',
  ];
  protected readonly choices: readonly ChoiceLine[] = [];
  protected readonly radio?: RadioMode;
  protected readonly stick?: Stick;
  /** False for systems whose devices may be stored several times. */
  protected readonly refusesKnown: boolean = true;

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
  /** Name of the vendor in the help. */
  protected get helpVendor(): string {
    return this.system;
  }
  protected get defaultName(): string {
    return `${this.item.text} ${this.kindName}`;
  }
  protected get kindName(): string {
    return MUI.text(`devicename_${this.kind}`, MUI.text('device'));
  }

  // The form

  render(root: HTMLElement): void {
    this._$root = root;
    this.showSettings();
    const help = MHelpKeyHandler.resolveDeviceKey(this.helpVendor, this.kind);
    if (!help) return;
    MInfy.setKey(help).show();
    this.scope.onEnd(() => MInfy.hide());
  }
  protected _getLearnText(): Child {
    return text(this.instruction);
  }
  protected override extendForm(form: MFormBuilder): void {
    for (const [name, label, entries, preset] of this.choices) {
      const list = Object.entries(entries).map(([value, key]) => ({ value, text: text(key as string) }));
      const callback = (): void => this.drawInstructions();
      form.addSelect({ name, label: text(label), list, value: preset ?? list[0]?.value, callback });
    }
  }
  protected chosen(name: string): string {
    return this._formBuilder.getValue(name);
  }
  protected override renderStartButton(): void {
    this._formBuilder.addButton('search-btn', text(this.startText), 'blue', () => void this.learn());
  }

  /**
   * Puts a question or the next instruction in the form's place, with a button for each text key; the answer is the key.
   * Not to be called within `wait`, under which nothing can be tapped.
   */
  protected ask(question: Child, ...answers: TextKey[]): Promise<string> {
    return new Promise((resolve) => {
      const place = el('div', { class: 'learn-question' }, el('p', null, question));
      for (const answer of answers) {
        new MButtonView()
          .setId(`${answer}-btn`)
          .setText(text(answer))
          .setCallback(() => resolve(answer))
          .render(place);
      }
      this._$root.replaceChildren(place);
    });
  }

  // The teach-in

  learn(): Promise<void> {
    return this.teach((gateway) => this.request(gateway));
  }
  protected request(gateway: GatewayObject): Promise<Reply> {
    return this.wait(() => learnWith(this.system, gateway, this.parameters()));
  }
  /** Covers the app while the gateway is at work. */
  protected wait<T>(work: () => Promise<T>): Promise<T> {
    return busy(text(this.waiting), work);
  }
  protected parameters(): Params | null {
    return {};
  }

  protected async teach(request: (gateway: GatewayObject) => Promise<Reply>): Promise<void> {
    const gateway = MGateway.getUXA(this.gateway);
    if (!gateway) return this.tellFailure(new LearnFailure());
    if (this.radio) warnOfRadioMode(gateway, this.radio);
    const { stick } = this;
    try {
      if (stick) await this.wait(() => requireStick(gateway, stick));
      const reply = await request(gateway);
      if (!this.scope.ended) this.store(resultsIn(reply));
    } catch (error) {
      if (!(error instanceof LearnFailure)) throw error;
      if (this.scope.ended) return;
      this.showSettings();
      this.tellFailure(error);
    }
  }
  protected tellFailure({ textKey }: LearnFailure): void {
    if (textKey) return MNoty.warning(text(textKey));
    const [kind, key] = this.failure;
    MNoty[kind](text(key));
  }

  private store(results: Reply[]): void {
    const added = results.flatMap((result) => this.records(result)).filter((device) => this.add(device));
    if (added.length) this.announce(added as DeviceRecord[]);
    else this.showSettings();
  }
  private add(device: NewDevice): boolean {
    const isKnown = this.refusesKnown && this._deviceExists(device);
    if (isKnown) this._warnExisting();
    return !isKnown && !!SystemData.addDevice(device);
  }
  protected announce(devices: DeviceRecord[]): void {
    announceTogether(devices);
  }

  // The record

  /** One device for each result, unless its channels are devices of their own. */
  protected records(result: Reply): NewDevice[] {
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

/** Gateways answer with one device, a list of them, or nothing. */
function resultsIn(reply: Reply): Reply[] {
  const results = (Array.isArray(reply) ? reply : [reply]).filter((result) => result && Object.keys(result).length);
  if (!results.length) throw new LearnFailure();
  return results;
}
