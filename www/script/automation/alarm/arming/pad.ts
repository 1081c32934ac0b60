/** Arms and disarms one mode of the alarm with the PIN, and locks or unlocks the gateways with it. */
import { MRemoteHandler } from '../../../core/modes';
import { isTooLate } from '../../../core/patience';
import type { GatewayRecord } from '../../../core/records';
import {
  type AlarmMode,
  type AlarmStatus,
  armedIn,
  armedModes,
  armedOlder,
  armingNote,
  MAlarmWatch,
  MKxAlarmHandler2,
} from '../../../services/alarm';
import { MGateway } from '../../../services/gateway';
import { MHeartbeat } from '../../../services/heartbeat';
import { checkPin, notDone, pinProblemOf, sendPin } from '../../../settings/gateways/pin';
import { MConfirmDlg } from '../../../ui/dialogs';
import { MEvents } from '../../../ui/events';
import { join, type Markup, text } from '../../../ui/markup';
import { MNoty } from '../../../ui/noty';
import { busy } from '../../../ui/overlay';
import { openOnce } from '../../../ui/viewpage';
import { delayOf } from '../delays';
import { gapsIn } from './gaps';
import { firstRefusal, guardedGateways, type Refusal, type SwitchFailure, switchAlarm } from './requests';
import { ArmingScreen } from './screen';
import { tellAll, tellArmed, tellNotSwitched, tellStayedOff } from './told';

const PAGE = 'alarm-activation-pad';
/** Milliseconds: who has armed may be out of reach by now. */
const PATIENCE = 4000;
/** The pictures of an armed alarm. */
const ARMED = { presence: 'dashboard/alarm_active_presence.png', absence: 'dashboard/alarm_active.png' };

export function openPad(record: GatewayRecord, mode: AlarmMode, status: AlarmStatus): MAlarm2ActivationView {
  const view = new MAlarm2ActivationView(record, mode, status);
  openOnce({ id: PAGE, icon: ARMED[mode], title: text(`${mode}_mode`), view });
  return view;
}

export class MAlarm2ActivationView extends ArmingScreen {
  /** From the PIN until all is done, the delay included. */
  private isWorking = false;

  constructor(
    private readonly record: GatewayRecord,
    private readonly mode: AlarmMode,
    private status: AlarmStatus,
  ) {
    super();
  }

  override render(root: HTMLElement): void {
    super.render(root);
    MAlarmWatch.watch(this.scope, (status) => this.onStatus(status));
  }
  protected draw(): void {
    const { status, mode } = this;
    const armed = armedIn(status, mode);
    this.drawPad(armed, ['armed', 'part'].includes(armed) ? this.lacks() : []);
  }
  /** A key arms both rules of a mode, and the gateway may have refused one of them. */
  private lacks(): Markup[] {
    const told = this.status.rules?.[this.mode];
    const kinds = (['alarm', 'prealarm'] as const).filter(
      (kind) => kind === 'alarm' || MKxAlarmHandler2.hasPreAlarmDevices(),
    );
    return kinds.filter((kind) => !told?.[kind]).map((kind) => text('t_error_check_windows', text(kind)));
  }

  protected async entered(pin: string, on: boolean): Promise<void> {
    this.isWorking = true;
    try {
      await (on ? this.prepare(pin) : this.disarm(pin));
    } finally {
      this.isWorking = false;
      // Whatever the gateways have told meanwhile.
      if (this.isInUse) void MAlarmWatch.refresh();
    }
  }

  /** When another phone, or a key, was faster, the PIN would now do the opposite of what it is typed for. */
  private onStatus(status: AlarmStatus): void {
    if (this.isWorking || !this.isInUse) return;
    const before = armedIn(this.status, this.mode);
    this.status = status;
    const [armed] = armedModes(status);
    if (before === 'disarmed' && armed) return this.finish(() => tellArmed(armed));
    const isOff = armedIn(status, this.mode) === 'disarmed';
    if (before === 'armed' && isOff) {
      return this.finish(() => (armed ? tellArmed(armed) : MNoty.success(text('alarm_deactivated'))));
    }
    this.draw();
  }

  // Arming. Once the pad has closed, no further step of it begins.

  private async prepare(pin: string): Promise<void> {
    // Whoever arms by way of the cloud has left the house already.
    if (MRemoteHandler.isRemote()) return this.arm(pin, MGateway.getLocalConnectedGws().filter(MGateway.hasAlarm2));
    const asked = Date.now();
    const gateways = await guardedGateways(this.record);
    if (!this.isOpen) return;
    if (!gateways) return tellStayedOff(this.mode, text('errorgettingsysteminfo'));
    const isRefused = await this.wait(async () => {
      const refusal = await firstRefusal(gateways, (gateway) => checkPin(gateway, pin));
      if (refusal) await this.tellRefusal(refusal);
      return !!refusal;
    });
    if (isRefused || !this.isOpen) return;
    if (isTooLate(asked)) return tellStayedOff(this.mode);
    const seconds = delayOf(this.record, this.mode);
    if (!seconds || (await this.hasLeft(seconds, pin))) await this.arm(pin, gateways);
  }

  private async tellRefusal({ error, gateway }: Refusal): Promise<void> {
    const reason = await pinProblemOf(gateway, error);
    if (!this.isOpen) return;
    if (reason === 'invalid_pin') {
      return MNoty.warning(text(gateway === this.record ? reason : 'alarm_gateways_inconsistent_pin'));
    }
    // It may be any of them, and is perhaps the one in the cellar that has no power.
    tellStayedOff(this.mode, join(gateway.name, ': ', text(reason ?? 'request_error')));
  }

  /** False when the user has thought better of it, or the phone has slept meanwhile. */
  private hasLeft(seconds: number, pin: string): Promise<boolean> {
    // Whatever ends the app meanwhile, the next start tells that the alarm was not armed.
    armingNote.set(this.mode);
    return new Promise((resolve) => {
      const stop = this.scope.onEnd(() => {
        armingNote.clear();
        resolve(false);
        void this.tellCancelled();
      });
      const ended = (isLate: boolean): void => {
        stop();
        if (isLate) void this.tellLate();
        else armingNote.clear();
        this.draw();
        resolve(!isLate);
      };
      this.drawCountdown({ seconds, pin, ended, cancelled: () => this.leave() });
    });
  }
  /** Who left by the back key may think that the alarm is armed all the same, and a key may have done so. */
  private async tellCancelled(): Promise<void> {
    const status = await MAlarmWatch.ask(this.record);
    const [armed] = armedModes(status);
    if (armed) tellArmed(armed);
    else if (status.rules) MNoty.info(text('alarm_deactivated'));
  }
  /** Last, so that the other mode, which somebody may have armed meanwhile, isn't taken for a success. */
  private async tellLate(): Promise<void> {
    const status = await MAlarmWatch.ask(this.record, PATIENCE);
    armingNote.clear();
    if (armedIn(status, this.mode) === 'armed') tellArmed(this.mode);
    else tellStayedOff(this.mode);
  }

  private arm(pin: string, gateways: GatewayRecord[]): Promise<void> {
    return busy(null, async () => {
      const failure = await this.switch(true, pin);
      if (failure) {
        this.draw();
        return tellNotSwitched(this.mode, true, failure);
      }
      const refusal = await firstRefusal(gateways, (gateway) => sendPin(gateway, '/lock', pin));
      // Locking may have taken a while, and another phone has disarmed.
      const status = await MAlarmWatch.ask(this.record, PATIENCE);
      if (armedIn(status, this.mode) === 'disarmed') {
        this.status = status;
        return this.finish(() => tellStayedOff(this.mode, text('disarmed')));
      }
      const gaps = status.rules && (await gapsIn(this.record, this.mode));
      if (!refusal) return this.finish(() => tellArmed(this.mode, gaps));
      // Armed all the same: from here on the pad disarms.
      this.draw();
      MNoty.warnings([await openLine(refusal, '/lock'), ...(gaps ? [gaps] : [])]);
    });
  }
  private async switch(on: boolean, pin: string): Promise<SwitchFailure | null> {
    const [failure, status] = await switchAlarm(this.record, on, pin, this.mode);
    this.status = status;
    return failure;
  }

  // Disarming

  /** At once, whatever there is to ask: behind an opened front door every second counts. */
  private async disarm(pin: string): Promise<void> {
    const [failure, locked] = await busy(null, async () => {
      const finding = MHeartbeat.findLockedGateways();
      const failed = await this.switch(false, pin);
      // Seen at once, though another gateway may take its time to answer. A wrong PIN waits for none of them.
      if (!failed && !armedModes(this.status).length) this.draw();
      return [failed, failed ? MHeartbeat.getLockedGateways() : await finding] as const;
    });
    const mayUnlock = locked.length > 1;
    if (failure) {
      if (mayUnlock) this.draw();
      else this.leave();
      return tellNotSwitched(this.mode, false, failure);
    }
    const [other] = armedModes(this.status);
    if (other) return this.goOn(other);
    // From here on the pad follows whoever arms anew, and closes: an armed house stays locked.
    this.isWorking = false;
    const unlocks = mayUnlock && (await this.asksToUnlock());
    if (mayUnlock) await busy(null, () => MAlarmWatch.ask(this.record, PATIENCE));
    if (!this.isOpen) return;
    const unlock = (gateway: GatewayRecord) => sendPin(gateway, '/unlock', pin);
    const refusal = unlocks && (await busy(null, () => firstRefusal(locked, unlock)));
    if (refusal) return MNoty.warning(await openLine(refusal, '/unlock'));
    if (unlocks) MEvents.trigger(MEvents.HEARTBEAT_LOCKED_FALSE);
    if (!this.isOpen) return;
    // Without an answer since, only this mode is known to be off.
    const off = this.status.rules ? text('alarm_deactivated') : join(text(`${this.mode}_mode`), ': ', text('disarmed'));
    const others = armedOlder(this.status).map(({ name }) => join(name, ': ', text('alarmactivated')));
    this.finish(() => tellAll(off, others));
  }
  private asksToUnlock(): Promise<boolean> {
    return new Promise((resolve) => {
      const dialog = new MConfirmDlg({
        body: text('unlock_all_alarm_gateways'),
        okText: text('yes'),
        cancelText: text('no'),
        callback: () => resolve(true),
        cancelCallback: () => resolve(false),
      }).show();
      this.scope.onEnd(() => {
        dialog.hide();
        resolve(false);
      });
    });
  }

  /** A key may have armed the other mode besides: the house is still guarded. */
  private goOn(other: AlarmMode): void {
    this.leave();
    openPad(this.record, other, this.status);
    MNoty.info(join(text(`${this.mode}_mode`), ': ', text('disarmed')));
  }

  /** Back to the dashboard, whose picture follows. */
  private finish(tell: () => void): void {
    if (this.isInUse) this.leave();
    else this.draw();
    tell();
  }
}

async function openLine({ error, gateway }: Refusal, command: '/lock' | '/unlock'): Promise<Markup> {
  const reason = await pinProblemOf(gateway, error);
  const failed = join(gateway.name, ': ', notDone(command));
  return reason ? join(failed, ' ', text(reason)) : failed;
}
