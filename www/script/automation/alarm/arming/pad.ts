/** Arms and disarms one mode of the alarm with the PIN, and locks or unlocks the gateways with it. */
import { MRemoteHandler } from '../../../core/modes';
import type { GatewayRecord } from '../../../core/records';
import { storage } from '../../../core/storage';
import { confirmed } from '../../../devices/confirm';
import { type AlarmMode, ARMING_START, MKxAlarmHandler2 } from '../../../services/alarm';
import { MHeartbeat } from '../../../services/heartbeat';
import { sendPin, tellLocked } from '../../../settings/gateways/pin';
import type { TextKey } from '../../../texts/keys';
import { MEvents } from '../../../ui/events';
import { text } from '../../../ui/markup';
import { MNoty } from '../../../ui/noty';
import { busy } from '../../../ui/overlay';
import { delayOf } from '../delays';
import { checkPin, type Failure, firstRefusal, guardedGateways, isUnanswered, switchAlarm } from './requests';
import { ArmingScreen } from './screen';

export class MAlarm2ActivationView extends ArmingScreen {
  constructor(
    private readonly record: GatewayRecord,
    private readonly mode: AlarmMode,
    private isArmed: boolean,
  ) {
    super();
  }

  protected draw(): void {
    this.drawPad(this.isArmed);
  }
  protected entered(pin: string): void {
    void (this.isArmed ? this.disarm(pin) : this.prepare(pin));
  }

  // Arming. Once the pad has closed, no further step of it begins.

  private async prepare(pin: string): Promise<void> {
    const gateways = await guardedGateways(this.record);
    if (!gateways || !this.isInUse) return;
    // Whoever arms by way of the cloud has left the house already.
    if (MRemoteHandler.isRemote()) return this.arm(pin, gateways);
    const refusal = await this.wait(() => firstRefusal(gateways, (gateway) => checkPin(gateway, pin)));
    if (!this.isInUse) return;
    if (refusal) {
      const isOther = refusal.gateway !== this.record;
      const wrong = isOther ? 'alarm_gateways_inconsistent_pin' : 'invalid_pin';
      return MNoty.warning(text(isUnanswered(refusal.error) ? 't_error_getting_gw_info' : wrong));
    }
    const seconds = delayOf(this.record, this.mode);
    if (!seconds) return this.arm(pin, gateways);
    this.leaveIn(seconds, () => this.arm(pin, gateways));
  }

  private leaveIn(seconds: number, arm: () => Promise<void>): void {
    // Whatever ends the app meanwhile, the next start tells that the alarm was not armed.
    storage.setItem(ARMING_START, new Date());
    const forget = this.scope.onEnd(() => storage.removeItem(ARMING_START));
    const ended = (isLate: boolean): void => {
      forget();
      storage.removeItem(ARMING_START);
      this.draw();
      if (isLate) MNoty.warning(text('t_error_activating_alarm'), false);
      else void arm();
    };
    this.drawCountdown({ seconds, ended }, () => this.leave());
  }

  private async arm(pin: string, gateways: GatewayRecord[]): Promise<void> {
    await busy(null, async () => {
      const failure = await switchAlarm(this.record, true, pin, this.mode);
      if (failure) return tellFailure(failure, 't_error_check_windows');
      this.isArmed = true;
      const refusal = await firstRefusal(gateways, (gateway) => sendPin(gateway, '/lock', pin));
      if (!refusal) return this.finish();
      // Armed all the same: from here on the pad disarms.
      this.draw();
      tellLocked(refusal.error, '/lock');
    });
  }

  // Disarming

  /** At once, whatever there is to ask: behind an opened front door every second counts. */
  private async disarm(pin: string): Promise<void> {
    const locked = MHeartbeat.getLockedGateways();
    const mayUnlock = locked.length > 1;
    const failure = await busy(null, () => switchAlarm(this.record, false, pin, this.mode));
    if (failure) {
      if (!mayUnlock) this.leave();
      return tellFailure(failure, 't_err_deactivating_alarm');
    }
    this.isArmed = false;
    this.draw();
    const unlocks = mayUnlock && (await confirmed(text('unlock_all_alarm_gateways')));
    const unlock = (gateway: GatewayRecord) => sendPin(gateway, '/unlock', pin);
    const refusal = unlocks && (await busy(null, () => firstRefusal(locked, unlock)));
    this.finish();
    // The dashboard shows which are still locked, and leads to unlocking them.
    if (refusal) tellLocked(refusal.error, '/unlock');
    else if (unlocks) MEvents.trigger(MEvents.HEARTBEAT_LOCKED_FALSE);
  }

  /** Back to the dashboard, whose picture follows. */
  private finish(): void {
    this.leave();
    MNoty.success(text(this.isArmed ? 'alarm_activated' : 'alarm_deactivated'));
  }
}

/** A line for each rule that is as it was. It stays: who is about to leave may look only later. */
function tellFailure({ rules, notice }: Failure, line: TextKey): void {
  if (notice) MNoty.warning(text(notice), false);
  else
    MNoty.warnings(
      rules.map((id) => text(line, text(MKxAlarmHandler2.types[id]!))),
      false,
    );
}
