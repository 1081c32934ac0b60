/** A teach-in as all EnOcean devices have it. The makers' screens describe what is different in theirs. */
import { Systems } from '../../../modules/gateway';
import { SystemData } from '../../../modules/systemdata';
import { devicesMeant, devicesOn, isSame } from '../../../modules/systemdata/identity';
import type { GatewayObject, Params, Reply } from '../../core/gateway';
import type { DeviceInfo, DeviceRecord } from '../../core/records';
import { MGateway } from '../../services/gateway';
import { storedProfile } from '../../services/sync/enocean';
import type { TextKey } from '../../texts/keys';
import { text } from '../../ui/markup';
import { busyUntilLeft } from '../../ui/overlay';
import { MPageHandler } from '../../ui/pages';
import { announceLast, LearnFailure, LearnScreen, type NewDevice, type Step, type Stick } from '../kit/learn';
import { KnownDevice } from './errors';
import type { EnOceanLabel } from './labels';
import { learnENOCEAN } from './requests';

/** What a gateway gives its new entry for a device that the app has already. */
const RENEWED = ['sid', 'senderID', 'op', 'virtual'] as const;
/** What changes as well when the same device was taught in as another model. */
const KIND = ['data', 'vendor', 'deviceText', 'br', '_target'] as const;

export const withoutChannel = (address = ''): string => address.split(':')[0] ?? '';

export abstract class EnOceanScreen<Label extends EnOceanLabel = EnOceanLabel> extends LearnScreen<Label> {
  protected readonly system = 'ENOCEAN';
  protected override readonly instruction: TextKey = 't_learn_eo_general';
  protected override readonly waiting: TextKey = 't_learn_eo_general_action';
  protected override readonly failure: LearnScreen['failure'] = ['warning', 't_learn_error'];
  protected override readonly stick?: Stick = 'enocean';
  protected override readonly refusesKnown: boolean = false;

  protected get vendor(): string {
    return this.item.vendor ?? 'general';
  }
  protected get subtype(): string | undefined {
    const kind = this.label?.subtype ?? this.item.subtype;
    return kind && storedProfile(kind);
  }
  protected override parameters(): Params {
    return { data: this.subtype, vendor: this.vendor };
  }
  protected override request(_gateway: GatewayObject): Promise<Reply> {
    return this.unlessKnown(() => this.wait(() => this.send()));
  }
  /** How the gateway gets to know the device: one of `./requests`. */
  protected send(): Promise<Reply> {
    return learnENOCEAN(this.gateway, this.parameters());
  }
  /** Some actuators have no address, only the id of their entry. */
  protected override isDevice({ address, sid }: Reply): boolean {
    return !!(address || sid);
  }

  /**
   * Where the gateway has the device already, asks whether the old entry may go, and then begins again from a step that
   * tells what to do. "No" leaves the page.
   */
  protected async unlessKnown(teach: () => Promise<Reply>, again: Step = this.firstStep()): Promise<Reply> {
    try {
      return await teach();
    } catch (error) {
      if (!(error instanceof KnownDevice)) throw error;
      await this._showDeleteDevice(error);
      return this.step(again, () => this.unlessKnown(teach, again));
    }
  }
  /** Lets the user have the gateway's old entry deleted. */
  protected async _showDeleteDevice({ address }: KnownDevice): Promise<void> {
    const buttons = { delete: text('yes'), no: text('no') };
    if ((await this.step({ text: text('t_delete_device_now'), buttons })).name === 'no') await this.leave();
    await busyUntilLeft(text('pleasewait'), this._deleteDevice(address));
  }
  /** A code that was read needs no second reading. */
  protected firstStep(): Step {
    const told = this.label ? text(this.waiting) : this._getLearnText();
    return { text: told, pictures: this.getLearnPictures(), buttons: [this.startText] };
  }
  protected async leave(): Promise<never> {
    MPageHandler.back();
    await new Promise<void>((resolve) => this.scope.onEnd(resolve));
    throw new LearnFailure();
  }
  /** The app's records of the device lose the id of the entry: by that the next teach-in sees that they are to be renewed. */
  protected async _deleteDevice(address: string): Promise<void> {
    const gateway = MGateway.getUXA(this.gateway);
    const isGone = await new Promise<boolean>((resolve) => {
      if (gateway) Systems.ENOCEAN?.delSensor?.(gateway, address, (error) => resolve(!error));
      else resolve(false);
    });
    if (!isGone) return;
    for (const record of devicesOn({ type: this.system, address, gateway: this.gateway.index })) {
      const { sid: _sid, ...info } = record.info;
      SystemData.saveDevice({ ...record, info });
    }
  }

  private recordsOf({ info: { type, address: adr } }: NewDevice): DeviceRecord[] {
    return devicesMeant({ type, adr }, [this.gateway]);
  }
  /** True when the gateway has a new entry for a device of the app: the old one is gone, as no device has two. */
  protected isRenewed(device: NewDevice): boolean {
    const { sid, data } = device.info;
    return this.recordsOf(device).some(({ info }) => !isSame(info.sid, sid) || !isSame(info.data, data));
  }
  /** A renewed device goes on under its old name and in its room, with what the new entry brings. */
  protected override storeNew(device: NewDevice): DeviceRecord | null {
    if (!this.isRenewed(device)) return super.storeNew(device);
    const old = this.recordsOf(device);
    for (const record of old) {
      const isOther = !isSame(record.info.data, device.info.data);
      const fields = isOther ? [...RENEWED, ...KIND] : RENEWED;
      const renewed = Object.fromEntries(fields.map((field) => [field, device.info[field]]));
      SystemData.saveDevice({ ...record, info: { ...record.info, ...renewed } });
      // What it told as another model means nothing now.
      if (isOther) SystemData.dropStates?.(record.index);
    }
    return SystemData.getDevice(old[0]!.index) ?? null;
  }

  protected override announce(devices: DeviceRecord[]): void {
    announceLast(devices);
  }

  protected override about(reply: Reply): Partial<DeviceInfo> {
    const { data, virtual, senderID, op } = reply;
    const vendor = reply.vendor ?? this.vendor;
    const kind = storedProfile(String(data ?? this.subtype ?? ''));
    return { data: kind, vendor, virtual, senderID, op, _target: this.target };
  }
  /** The device's appearance. */
  protected get target(): string | undefined {
    return this.label?.target ?? this.item.target ?? this.subtype;
  }
}
