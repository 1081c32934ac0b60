/** The devices that are taught in step by step: those of the series 12 to 71, on the power line, and eight other models. */
import { CommandHandler } from '../../../../modules/commandhandler';
import { devicemanager } from '../../../../modules/gateway';
import { asked } from '../../../../modules/gateway/kit/asking';
import { SystemData } from '../../../../modules/systemdata';
import type { Reply } from '../../../core/gateway';
import { own } from '../../../core/own';
import type { DeviceInfo, DeviceRecord } from '../../../core/records';
import type { View } from '../../../core/view';
import { MGateway } from '../../../services/gateway';
import { text } from '../../../ui/markup';
import { MNoty } from '../../../ui/noty';
import { busyUntilLeft } from '../../../ui/overlay';
import { LearnFailure, type NewDevice } from '../../kit/learn';
import { KnownDevice } from '../errors';
import { withPlainFailure } from '../wizards/wizard';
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
    if (this.item.subtype === 'eltako_relay2') this.scope.onEnd(() => this.dropSenders());
  }

  /** Half a device is of no use: its entry goes, unless it is that of a device that the app has. */
  protected override async explained(address: string | undefined, ask: () => Promise<Reply>): Promise<Reply> {
    try {
      return await withPlainFailure(ask);
    } catch (error) {
      if (!(error instanceof LearnFailure) || !address || this.isStored(address)) throw error;
      this.tellFailure(error);
      this.senders = [];
      await busyUntilLeft(text('pleasewait'), this._deleteDevice(address));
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
/** Kinds whose failures are told as they come, without the hint for actuators. */
const UNEXPLAINED = ['eltako_fsdg14', 'ot_rtronic_rt_b'];
/** Stands in for the index of a device that the user only tries out. */
const NOT_STORED = -1;
/** Milliseconds. */
const ASKED_EVERY = 2000;

export class MAddBaseEltakoDeviceView extends SteppedScreen {
  protected override readonly cancelling = 'keep';
  private hasMode = false;
  /** The user tries the device out before it is stored. */
  private isOnTrial = false;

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
    if (UNEXPLAINED.includes(this.subtype ?? '')) return withPlainFailure(ask);
    try {
      return await ask();
    } catch (error) {
      if (error instanceof LearnFailure && !error.textKey) this.tellInstead('t_learn_eo_error_actor');
      throw error;
    }
  }
  /**
   * Of a device that was heard and that the gateway has already, the user may have the old entry deleted. The teach-in
   * begins again from the catalog then. An address that was typed may be another device's, so nobody is asked there.
   */
  protected override async hear(known: Reply): Promise<Reply> {
    try {
      return await super.hear(known);
    } catch (error) {
      if (!(error instanceof KnownDevice)) throw error;
      await this._showDeleteDevice(error);
      if (!this.scope.ended) await this.leave();
      throw error;
    }
  }
  /** A meter that was added by its address is stored by "Continue" alone. */
  protected override async addSensor(address: string): Promise<Reply> {
    const reply = await super.addSensor(address);
    this.isOnTrial = true;
    return reply;
  }
  protected override storeNew(device: NewDevice): DeviceRecord | null {
    if (!this.isOnTrial) return super.storeNew(device);
    SystemData.dropStates?.(NOT_STORED);
    return { ...device, index: NOT_STORED };
  }
  protected override announce(devices: DeviceRecord[]): void {
    super.announce(this.isOnTrial ? devices.flatMap((device) => super.storeNew(device) ?? []) : devices);
  }
  /** The address of an FSR14M may have any form. */
  protected override teachinAt(address: string): Promise<Reply> {
    if (this.subtype !== 'eltako_fsr14m') return super.teachinAt(address);
    return this.explained(address, () => this.teachin({ address }));
  }
  /** A sensor for movement shows nothing at once: its settings follow. */
  protected override testPanel(device: DeviceRecord): View | null | undefined {
    if (this.subtype === 'eltako_fb55b_v2') return undefined;
    const panel = super.testPanel(device);
    if (this.isOnTrial) panel?.scope.every(ASKED_EVERY, () => this.readStates(device));
    return panel;
  }
  /** State messages reach stored devices only, so one on trial is asked. */
  private readStates(device: DeviceRecord): void {
    const { info } = device;
    const gateway = MGateway.getUXA(this.gateway);
    if (!gateway) return;
    asked._getCurrentState(gateway, info, (_error, entry) => {
      if (entry) CommandHandler.setStates(device, devicemanager.decodeStates(info, entry));
    });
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
