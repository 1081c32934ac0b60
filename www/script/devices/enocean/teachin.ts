/** A teach-in as all EnOcean devices have it. The makers' screens describe what is different in theirs. */
import { Systems } from '../../../modules/gateway';
import { SystemData } from '../../../modules/systemdata';
import type { GatewayObject, Params, Reply } from '../../core/gateway';
import type { DeviceInfo, DeviceRecord } from '../../core/records';
import { MGateway } from '../../services/gateway';
import type { TextKey } from '../../texts/keys';
import { text } from '../../ui/markup';
import { MNoty } from '../../ui/noty';
import { MPageHandler } from '../../ui/pages';
import { announceLast, LearnFailure, LearnScreen, type NewDevice, type Step, type Stick } from '../kit/learn';
import { KnownDevice } from './errors';
import type { EnOceanLabel } from './labels';
import { learn } from './requests';

/** What a gateway gives its new entry for a device that the app has already. */
const RENEWED = ['sid', 'senderID', 'op', 'virtual'] as const;

export const withoutChannel = (address = ''): string => address.split(':')[0] ?? '';

/**
 * Entries that were deleted for another teach-in, by gateway and address. Some screens are left after that, so the next
 * one has to know.
 */
const deleted = new Set<string>();
const entryOf = (gateway: number | undefined, address?: string): string => `${gateway}/${withoutChannel(address)}`;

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
    return this.label?.subtype ?? this.item.subtype;
  }
  protected override parameters(): Params {
    return { data: this.subtype, vendor: this.vendor };
  }
  protected override request(_gateway: GatewayObject): Promise<Reply> {
    return this.known(() => this.wait(() => this.send()));
  }
  /** How the gateway gets to know the device: one of `./requests`. */
  protected send(): Promise<Reply> {
    return learn(this.gateway, this.parameters());
  }
  /** Some actuators are known by their entry alone. */
  protected override isDevice({ address, sid }: Reply): boolean {
    return !!(address || sid);
  }

  /**
   * Where the gateway has the device already, asks whether the old entry may go, and then begins again from a step that
   * tells what to do. "No" leaves the page.
   */
  protected async known(teach: () => Promise<Reply>, again: Step = this.firstStep()): Promise<Reply> {
    try {
      return await teach();
    } catch (error) {
      if (!(error instanceof KnownDevice)) throw error;
      await this.clear(error);
      return this.step(again, () => this.known(teach, again));
    }
  }
  /** Lets the user have the gateway's old entry deleted. */
  protected async clear({ address }: KnownDevice): Promise<void> {
    const buttons = { delete: text('yes'), no: text('no') };
    if ((await this.step({ text: text('t_delete_device_now'), buttons })).name === 'no') await this.leave();
    const isGone = await this.wait(() => this.forget(address), null);
    if (isGone) MNoty.success(text('delete_general', this.defaultName));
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
  /** Whatever the gateway answers: the next teach-in shows whether the entry is gone. */
  protected forget(address: string): Promise<boolean> {
    deleted.add(entryOf(this.gateway.index, address));
    const gateway = MGateway.getUXA(this.gateway);
    return new Promise((resolve) => {
      if (gateway) Systems.ENOCEAN?.delSensor?.(gateway, address, (error) => resolve(!error));
      else resolve(false);
    });
  }

  /** The app's own records of a device whose entry was deleted for another teach-in. */
  protected recordsOf({ info: { address, gateway } }: NewDevice): DeviceRecord[] {
    const isOld = ({ info }: DeviceRecord): boolean => info.address === address && info.gateway === gateway;
    return address && deleted.has(entryOf(gateway, address)) ? SystemData.getDevices(isOld) : [];
  }
  /** Such a device goes on under its old name, with what the new entry brings. */
  protected override keep(device: NewDevice): DeviceRecord | null {
    const old = this.recordsOf(device);
    for (const record of old) {
      const renewed = Object.fromEntries(RENEWED.map((field) => [field, device.info[field]]));
      SystemData.saveDevice({ ...record, info: { ...record.info, ...renewed } });
    }
    return old[0] ? (SystemData.getDevice(old[0].index) ?? null) : super.keep(device);
  }

  protected override announce(devices: DeviceRecord[]): void {
    announceLast(devices);
  }

  protected override about(reply: Reply): Partial<DeviceInfo> {
    const { data, virtual, senderID, op } = reply;
    const vendor = reply.vendor ?? this.vendor;
    return { data: data ?? this.subtype, vendor, virtual, senderID, op, _target: this.target };
  }
  /** The device's appearance. */
  protected get target(): string | undefined {
    return this.label?.target ?? this.item.target ?? this.subtype;
  }
}
