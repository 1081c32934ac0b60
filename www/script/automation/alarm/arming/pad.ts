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
import { join, text } from '../../../ui/markup';
import { MNoty } from '../../../ui/noty';
import { busy } from '../../../ui/overlay';
import { openOnce } from '../../../ui/viewpage';
import { delayOf } from '../delays';
import {
  checkPin,
  type Failure,
  firstRefusal,
  guardedGateways,
  isUnanswered,
  type Refusal,
  readArmed,
  switchAlarm,
} from './requests';
import { ArmingScreen } from './screen';

const PAGE = 'alarm-activation-pad';
/** Only an armed alarm has the picture of one. */
export const ARMED = { presence: 'dashboard/alarm_active_presence.png', absence: 'dashboard/alarm_active.png' };

export function openPad(record: GatewayRecord, mode: AlarmMode, isArmed: boolean): MAlarm2ActivationView {
  const view = new MAlarm2ActivationView(record, mode, isArmed);
  const icon = isArmed ? ARMED[mode] : `alarm/${mode}.png`;
  openOnce({ id: PAGE, icon, title: text(`${mode}_mode`), view });
  return view;
}

export class MAlarm2ActivationView extends ArmingScreen {
  /** From the PIN until all is done, the delay included. */
  private isWorking = false;

  constructor(
    private readonly record: GatewayRecord,
    private readonly mode: AlarmMode,
    private isArmed: boolean,
  ) {
    super();
  }

  override render(root: HTMLElement): void {
    super.render(root);
    this.scope.add(MEvents.on(MEvents.ALARM_UPDATE, () => void this.follow()));
  }
  protected draw(): void {
    this.drawPad(this.isArmed);
  }
  protected async entered(pin: string): Promise<void> {
    this.isWorking = true;
    try {
      await (this.isArmed ? this.disarm(pin) : this.prepare(pin));
    } finally {
      this.isWorking = false;
    }
  }

  /** Another phone, or a key, was faster: the PIN would now do the opposite of what it is typed for. */
  private async follow(): Promise<void> {
    if (this.isWorking) return;
    const armed = await readArmed(this.record);
    if (!armed || this.isWorking || !this.isInUse) return;
    if (this.isArmed ? armed.includes(this.mode) : !armed.length) return;
    this.isArmed = armed.length > 0;
    this.finish();
  }

  // Arming. Once the pad has closed, no further step of it begins.

  private async prepare(pin: string): Promise<void> {
    const gateways = await guardedGateways(this.record);
    if (!gateways || !this.isOpen) return;
    // Whoever arms by way of the cloud has left the house already.
    if (MRemoteHandler.isRemote()) return this.arm(pin, gateways);
    const refusal = await this.wait(() => firstRefusal(gateways, (gateway) => checkPin(gateway, pin)));
    if (!this.isOpen) return;
    if (refusal) return this.tellRefusal(refusal);
    const seconds = delayOf(this.record, this.mode);
    if (!seconds || (await this.hasLeft(seconds))) await this.arm(pin, gateways);
  }

  private tellRefusal({ error, gateway }: Refusal): void {
    // It may be any of them, and is perhaps the one in the cellar that has no power.
    if (isUnanswered(error)) return MNoty.warning(join(gateway.name, ': ', text('t_error_getting_gw_info')));
    MNoty.warning(text(gateway === this.record ? 'invalid_pin' : 'alarm_gateways_inconsistent_pin'));
  }

  /** False when the user has thought better of it, or the phone has slept meanwhile. */
  private hasLeft(seconds: number): Promise<boolean> {
    // Whatever ends the app meanwhile, the next start tells that the alarm was not armed.
    storage.setItem(ARMING_START, new Date());
    return new Promise((resolve) => {
      const forget = (): void => storage.removeItem(ARMING_START);
      const stop = this.scope.onEnd(() => {
        forget();
        resolve(false);
        // The back key may have been meant otherwise.
        MNoty.info(text('alarm_deactivated'));
      });
      const ended = (isLate: boolean): void => {
        stop();
        forget();
        this.draw();
        if (isLate) MNoty.warning(text('t_error_activating_alarm'), false);
        resolve(!isLate);
      };
      this.drawCountdown({ seconds, ended }, () => this.leave());
    });
  }

  private async arm(pin: string, gateways: GatewayRecord[]): Promise<void> {
    await busy(null, async () => {
      const failure = await switchAlarm(this.record, true, pin, this.mode);
      // One of the two rules may be armed all the same, or an answer was lost.
      this.isArmed = !failure || !!(await readArmed(this.record))?.includes(this.mode);
      if (failure) this.draw();
      if (failure) return tellFailure(failure, 't_error_check_windows');
      const refusal = await firstRefusal(gateways, (gateway) => sendPin(gateway, '/lock', pin));
      if (!refusal) return this.finish();
      // Armed all the same: from here on the pad disarms.
      this.draw();
      tellLocked(refusal.error, '/lock', refusal.gateway);
    });
  }

  // Disarming

  /** At once, whatever there is to ask: behind an opened front door every second counts. */
  private async disarm(pin: string): Promise<void> {
    const [failure, armed, locked] = await busy(null, async () => {
      const switching = switchAlarm(this.record, false, pin, this.mode);
      const finding = MHeartbeat.findLockedGateways();
      const refused = await switching;
      return [refused, refused ? null : await readArmed(this.record), await finding] as const;
    });
    const mayUnlock = locked.length > 1;
    if (failure) {
      if (!mayUnlock) this.leave();
      return tellFailure(failure, 't_err_deactivating_alarm');
    }
    const other = armed?.find((mode) => mode !== this.mode);
    if (other) return this.goOn(other);
    this.isArmed = false;
    this.draw();
    const unlocks = mayUnlock && (await confirmed(text('unlock_all_alarm_gateways')));
    const unlock = (gateway: GatewayRecord) => sendPin(gateway, '/unlock', pin);
    const refusal = unlocks && (await busy(null, () => firstRefusal(locked, unlock)));
    this.finish();
    // The dashboard shows which are still locked, and leads to unlocking them.
    if (refusal) tellLocked(refusal.error, '/unlock', refusal.gateway);
    else if (unlocks) MEvents.trigger(MEvents.HEARTBEAT_LOCKED_FALSE);
  }

  /** A key may have armed the other mode besides: the house is still guarded. */
  private goOn(other: AlarmMode): void {
    this.leave();
    openPad(this.record, other, true);
    MNoty.info(join(text(`${this.mode}_mode`), ': ', text('disarmed')));
  }

  /** Back to the dashboard, whose picture follows. */
  private finish(): void {
    if (this.isInUse) this.leave();
    else this.draw();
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
