/** Arms and disarms one mode of the alarm with the PIN, and locks or unlocks the gateways with it. */
import { MRemoteHandler } from '../../../core/modes';
import { isTooLate } from '../../../core/patience';
import type { GatewayRecord } from '../../../core/records';
import { confirmed } from '../../../devices/confirm';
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
import { MHeartbeat } from '../../../services/heartbeat';
import { checkPin, notDone, reasonOf, sendPin } from '../../../settings/gateways/pin';
import { MEvents } from '../../../ui/events';
import { join, type Markup, text } from '../../../ui/markup';
import { MNoty } from '../../../ui/noty';
import { busy } from '../../../ui/overlay';
import { openOnce } from '../../../ui/viewpage';
import { delayOf } from '../delays';
import { gapsIn } from './gaps';
import { type Failure, firstRefusal, guardedGateways, type Refusal, switchAlarm } from './requests';
import { ArmingScreen } from './screen';
import { inMode, tellAll, tellArmed, tellFailure, tellNotArmed, warn } from './told';

const PAGE = 'alarm-activation-pad';
/** The pictures of an armed alarm. */
export const ARMED = { presence: 'dashboard/alarm_active_presence.png', absence: 'dashboard/alarm_active.png' };

export function openPad(record: GatewayRecord, mode: AlarmMode, status: AlarmStatus): MAlarm2ActivationView {
  const view = new MAlarm2ActivationView(record, mode, status);
  // Whether it is armed the pad itself shows, as it changes.
  openOnce({ id: PAGE, icon: `alarm/${mode}.png`, title: text(`${mode}_mode`), view });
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
    MAlarmWatch.watch(this.scope, (status) => this.follow(status));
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
  private follow(status: AlarmStatus): void {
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
    const asked = Date.now();
    const gateways = await guardedGateways(this.record);
    if (!gateways || !this.isOpen) return;
    // Whoever arms by way of the cloud has left the house already.
    if (MRemoteHandler.isRemote()) return this.arm(pin, gateways);
    const problem = await this.wait(async () => {
      const refusal = await firstRefusal(gateways, (gateway) => checkPin(gateway, pin));
      return refusal && this.problemOf(refusal);
    });
    if (!this.isOpen) return;
    if (problem) return warn(inMode(this.mode, problem));
    if (isTooLate(asked)) return warn(text('t_error_activating_alarm'));
    const seconds = delayOf(this.record, this.mode);
    if (!seconds || (await this.hasLeft(seconds))) await this.arm(pin, gateways);
  }

  private async problemOf({ error, gateway }: Refusal): Promise<Markup> {
    const reason = await reasonOf(gateway, error);
    const isOwn = gateway === this.record;
    if (reason === 'invalid_pin') return text(isOwn ? reason : 'alarm_gateways_inconsistent_pin');
    // It may be any of them, and is perhaps the one in the cellar that has no power.
    return join(gateway.name, ': ', text(reason ?? 'request_error'));
  }

  /** False when the user has thought better of it, or the phone has slept meanwhile. */
  private hasLeft(seconds: number): Promise<boolean> {
    // Whatever ends the app meanwhile, the next start tells that the alarm was not armed.
    armingNote.set();
    return new Promise((resolve) => {
      const stop = this.scope.onEnd(() => {
        armingNote.clear();
        resolve(false);
        // Who left by the back key may think that the alarm is armed all the same.
        void tellNotArmed(this.record, () => MNoty.info(text('alarm_deactivated')));
      });
      const ended = (isLate: boolean): void => {
        stop();
        armingNote.clear();
        this.draw();
        if (isLate) void tellNotArmed(this.record, () => warn(text('t_error_activating_alarm')));
        resolve(!isLate);
      };
      this.drawCountdown({ seconds, ended }, () => this.leave());
    });
  }

  private arm(pin: string, gateways: GatewayRecord[]): Promise<void> {
    return busy(null, async () => {
      const failure = await this.switch(true, pin);
      if (failure) return this.refused(failure, pin);
      const refusal = await firstRefusal(gateways, (gateway) => sendPin(gateway, '/lock', pin));
      const gaps = await gapsIn(this.record, this.mode);
      if (!refusal) return this.finish(() => tellArmed(this.mode, gaps));
      // Armed all the same: from here on the pad disarms.
      this.draw();
      if (gaps) tellArmed(this.mode, gaps);
      await tellOpen(refusal, '/lock');
    });
  }
  private async switch(on: boolean, pin: string): Promise<Failure | null> {
    const [failure, status] = await switchAlarm(this.record, on, pin, this.mode);
    this.status = status;
    return failure;
  }

  /** A pre-alarm by itself guards nothing, and would only look like an alarm. */
  private async refused(failure: Failure, pin: string): Promise<void> {
    if (armedIn(this.status, this.mode) === 'part') await this.switch(false, pin);
    this.draw();
    tellFailure(this.mode, failure, 't_error_check_windows');
  }

  // Disarming

  /** At once, whatever there is to ask: behind an opened front door every second counts. */
  private async disarm(pin: string): Promise<void> {
    const [failure, locked] = await busy(null, async () => {
      const finding = MHeartbeat.findLockedGateways();
      const failed = await this.switch(false, pin);
      // Seen at once, though another gateway may take its time to answer.
      if (!failed && !armedModes(this.status).length) this.draw();
      return [failed, await finding] as const;
    });
    const mayUnlock = locked.length > 1;
    if (failure) {
      if (mayUnlock) this.draw();
      else this.leave();
      return tellFailure(this.mode, failure, 't_err_deactivating_alarm');
    }
    const [other] = armedModes(this.status);
    if (other) return this.goOn(other);
    this.draw();
    const unlocks = mayUnlock && (await confirmed(text('unlock_all_alarm_gateways')));
    const unlock = (gateway: GatewayRecord) => sendPin(gateway, '/unlock', pin);
    const refusal = unlocks && (await busy(null, () => firstRefusal(locked, unlock)));
    // Without an answer since, only this mode is known to be off.
    const off = this.status.rules ? text('alarm_deactivated') : join(text(`${this.mode}_mode`), ': ', text('disarmed'));
    const others = armedOlder(this.status).map(({ name }) => join(name, ': ', text('alarmactivated')));
    this.finish(() => tellAll(off, others));
    // The dashboard shows which are still locked, and leads to unlocking them.
    if (refusal) await tellOpen(refusal, '/unlock');
    else if (unlocks) MEvents.trigger(MEvents.HEARTBEAT_LOCKED_FALSE);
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

async function tellOpen({ error, gateway }: Refusal, command: '/lock' | '/unlock'): Promise<void> {
  const reason = await reasonOf(gateway, error);
  const failed = join(gateway.name, ': ', notDone(command));
  warn(reason ? join(failed, ' ', text(reason)) : failed);
}
