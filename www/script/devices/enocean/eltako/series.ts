/** The devices that are taught in step by step: those of the series 12 to 71, on the power line, and eight other models. */
import type { Reply } from '../../../core/gateway';
import { own } from '../../../core/own';
import type { DeviceInfo, DeviceRecord } from '../../../core/records';
import type { View } from '../../../core/view';
import { text } from '../../../ui/markup';
import { MNoty } from '../../../ui/noty';
import { busyUntilLeft } from '../../../ui/overlay';
import { LearnFailure } from '../../kit/learn';
import { KnownDevice } from '../errors';
import { SteppedScreen } from './steps';

/** Room controllers have to be set back to work once they are taught in. */
const AFTERWARDS: Record<string, 'eltako_display_enable_operation_mode' | 'eltako_ftaf_enable_operation_mode'> = {
  eltako_futh: 'eltako_display_enable_operation_mode',
  eltako_futh_old: 'eltako_display_enable_operation_mode',
  eltako_ftaf: 'eltako_ftaf_enable_operation_mode',
};

export class MAddEltakoBR14DeviceView extends SteppedScreen {
  protected override readonly cancelling = 'leave';

  override render(root: HTMLElement): void {
    super.render(root);
    this.scope.onEnd(() => this.dropSenders());
  }
  /** A relay that wasn't taught in needs none. */
  private dropSenders(): void {
    const [entry] = this.senders;
    this.senders = [];
    if (entry && this.item.subtype === 'eltako_relay2' && !this.isStored(entry.address))
      void this.forget(entry.address);
  }

  /** Half a device is of no use: its entry goes. One that was there before goes only if the user wants it. */
  protected override async explained(address: string | undefined, ask: () => Promise<Reply>): Promise<Reply> {
    try {
      return await ask();
    } catch (error) {
      if (error instanceof KnownDevice) return this.beginAnew(error);
      if (!(error instanceof LearnFailure) || !address || this.isStored(address)) throw error;
      this.tellFailure(error);
      this.senders = [];
      await busyUntilLeft(text('pleasewait'), this.forget(address));
      if (this.scope.ended) throw error;
      return this.leave();
    }
  }
  protected override async teachinAt(address: string): Promise<Reply> {
    const reply = await super.teachinAt(address).catch((error) => {
      throw error instanceof LearnFailure && error.reason ? new LearnFailure('request_error', error.reason) : error;
    });
    const afterwards = own(AFTERWARDS, this.subtype);
    if (afterwards) MNoty.success(text(afterwards, this.item.text));
    return reply;
  }
}

/** Those of the eight that belong to series 14 though the catalog doesn't say so. */
const SERIES_14 = ['eltako_frgbw14', 'eltako_fsr14m'];
/** Where a failure may have any reason. */
const UNEXPLAINED = ['eltako_fsdg14', 'ot_rtronic_rt_b'];

export class MAddBaseEltakoDeviceView extends SteppedScreen {
  protected override cancelling: 'keep' | 'leave' = 'keep';
  private hasMode = false;

  protected override get series(): string | number | undefined {
    return super.series ?? (SERIES_14.includes(this.subtype ?? '') ? 14 : undefined);
  }
  protected override async wantsMode(): Promise<boolean> {
    this.hasMode = await super.wantsMode();
    return this.hasMode;
  }
  protected override about(reply: Reply): Partial<DeviceInfo> {
    return { ...super.about(reply), ...(this.hasMode && { _hasOperationMode: true }) };
  }

  protected override async explained(_address: string | undefined, ask: () => Promise<Reply>): Promise<Reply> {
    try {
      return await ask();
    } catch (error) {
      if (error instanceof KnownDevice) return this.beginAnew(error);
      if (UNEXPLAINED.includes(this.subtype ?? '') || !(error instanceof LearnFailure)) throw error;
      if (!error.textKey) this.tellInstead('t_learn_eo_error_actor');
      throw error;
    }
  }
  /** A meter that was added by its address is stored by "Continue" alone. */
  protected override async addSensor(address: string): Promise<Reply> {
    const reply = await super.addSensor(address);
    this.cancelling = 'leave';
    return reply;
  }
  protected override async succeed(devices: DeviceRecord[]): Promise<void> {
    try {
      await super.succeed(devices);
    } catch (error) {
      if (this.cancelling === 'leave') this.dropAdded();
      throw error;
    }
  }
  /** The address of an FSR14M may have any form. */
  protected override teachinAt(address: string): Promise<Reply> {
    if (this.subtype !== 'eltako_fsr14m') return super.teachinAt(address);
    return this.explained(address, () => this.teachin({ address }));
  }
  /** A sensor for movement shows nothing at once: its settings follow. */
  protected override testPanel(device: DeviceRecord): View | null | undefined {
    return this.subtype === 'eltako_fb55b_v2' ? undefined : super.testPanel(device);
  }
}

/** Their rows in the table of flows tell them apart. */
export {
  MAddBaseEltakoDeviceView as MAddEltakoFASSADeviceView,
  MAddBaseEltakoDeviceView as MAddEltakoFB55EBDeviceView,
  MAddBaseEltakoDeviceView as MAddEltakoFGTZDeviceView,
  MAddBaseEltakoDeviceView as MAddEltakoFHKDeviceView,
  MAddBaseEltakoDeviceView as MAddEltakoFRGBWDeviceView,
  MAddBaseEltakoDeviceView as MAddEltakoFSDG14DeviceView,
  MAddBaseEltakoDeviceView as MAddEltakoFSR14MDeviceView,
  MAddBaseEltakoDeviceView as MAddEltakoFTR86BDeviceView,
};
