/**
 * Arms and disarms the older alarm on all gateways at once. They count its delay themselves, and may have different PINs:
 * the pad shows what they say, and each PIN goes to those that it is still needed for.
 */
import { inTime } from '../../../core/async';
import type { GatewayRecord } from '../../../core/records';
import { type AlarmStatus, armingNote, isArmed, LAG, MAlarmWatch } from '../../../services/alarm';
import { tellAlarmTrouble, uxaGateways } from '../../../services/gateway';
import { MEvents } from '../../../ui/events';
import { join, type Markup, text } from '../../../ui/markup';
import { MNoty } from '../../../ui/noty';
import { busy } from '../../../ui/overlay';
import { alarmNotice, askHandler, disarm, type HandlerFailure } from '../older/requests';
import { olderGapsIn } from './gaps';
import { ArmingScreen } from './screen';
import { tellAll, tellNotArmed } from './told';

/** Of several gateways one may be off, which holds up nobody. */
const PATIENCE = 5000;

const isWhole = (status: AlarmStatus): boolean => isArmed(status) === 'armed';

export class MAlarmActivationView extends ArmingScreen {
  private status: AlarmStatus | null = null;
  private isWorking = false;

  private get delay(): number {
    return this.status?.older[0]?.delay ?? 0;
  }

  /** Who comes home has seconds to disarm, and may begin to type at once. */
  protected draw(): void {
    this.drawPad('unknown');
    MAlarmWatch.watch(this.scope, (status) => this.onStatus(status));
    void this.load();
  }
  private async load(): Promise<void> {
    const { older, silent } = await MAlarmWatch.ask();
    if (!this.isInUse || this.isWorking) return;
    if (!older.length) {
      this.leave();
      return silent.length ? MNoty.warning(text('all_gateways_offline')) : void tellAlarmTrouble();
    }
    if (silent.length) MNoty.warning(text('error_getting_alarmstate'));
  }

  private onStatus(status: AlarmStatus): void {
    this.status = status;
    if (this.isWorking || !this.isOpen) return;
    if (this.isCounting) this.tellGap(status);
    this.drawStatus(status);
  }
  /** Whoever has armed may be on the way out by the time another phone disarms, or a gateway that was away comes back. */
  private tellGap(status: AlarmStatus): void {
    const armed = isArmed(status);
    if (armed === 'disarmed') tellNotArmed(isWhole, text('alarm_deactivated'));
    if (armed === 'part') tellNotArmed(isWhole, text('alarm_partly'), ...this.lacks(status));
  }
  private drawStatus(status: AlarmStatus): void {
    const armed = isArmed(status);
    if (armed === 'disarmed') armingNote.clear();
    // The end of the seconds asks once more.
    if (this.isCounting && ['armed', 'unknown'].includes(armed)) return;
    const seconds = armed === 'armed' ? armingNote.left(this.delay) : 0;
    if (seconds) this.drawCountdown({ seconds, total: this.delay, ended: () => void this.waited() });
    else this.drawPad(armed, this.lacks(status));
  }
  private lacks({ older, silent }: AlarmStatus): Markup[] {
    const off = older.some((one) => one.isArmed) ? older.filter((one) => !one.isArmed) : [];
    return [
      ...off.map(({ gateway }) => join(gateway.name, ': ', text('disarmed'))),
      ...silent.map(({ name }) => join(name, ': ', text('unknown'))),
    ];
  }

  protected async entered(pin: string, on: boolean): Promise<void> {
    this.isWorking = true;
    const isDone = await busy(null, () => this.switch(pin, on)).finally(() => {
      this.isWorking = false;
    });
    if (!this.status) return;
    if (!isDone) return this.drawStatus(this.status);
    if (!on || !this.delay) {
      armingNote.clear();
      return this.finish(on);
    }
    // The answers of all that are armed may have got lost.
    if (!armingNote.left(this.delay)) armingNote.set();
    MEvents.trigger(MEvents.ALARM_ACTIVATED);
    this.drawCountdown({ seconds: this.delay, pin, ended: () => void this.waited() });
  }

  /** False when a gateway is not as it was to be: only it knows, as answers get lost. */
  private async switch(pin: string, on: boolean): Promise<boolean> {
    const { older, silent } = this.status ?? { older: [], silent: uxaGateways() };
    if (on && older.some(({ delay }) => delay !== this.delay)) {
      MNoty.info(text('alarm_gateways_inconsistent_delay'));
      return false;
    }
    const asked = older.length ? older.filter((one) => one.isArmed !== on).map(({ gateway }) => gateway) : silent;
    const send = async (gateway: GatewayRecord): Promise<[GatewayRecord, HandlerFailure | null]> => {
      const answer = on ? askHandler(gateway, 'setActive', { pin, active: on }) : disarm(gateway, pin);
      return [gateway, (await inTime(answer, PATIENCE).catch(() => ['none'] as const))[0]];
    };
    const answers = await Promise.all(asked.map(send));
    const status = await MAlarmWatch.ask();
    const isAsItWas = ({ index }: GatewayRecord): boolean =>
      status.silent.some((gateway) => gateway.index === index) ||
      status.older.some((one) => one.gateway.index === index && one.isArmed !== on);
    const failed = answers.flatMap(([gateway, failure]) =>
      failure && isAsItWas(gateway) ? { gateway, notice: alarmNotice(failure) } : [],
    );
    const lines = failed.map(({ gateway, notice }) => join(gateway.name, ': ', text(notice)));
    if (on && failed.some(({ notice }) => notice !== 'invalid_pin')) tellNotArmed(isWhole, ...lines);
    else if (lines.length) MNoty.warnings(lines);
    return isArmed(status) === (on ? 'armed' : 'disarmed');
  }

  private async waited(): Promise<void> {
    let status = await MAlarmWatch.ask();
    if (status.older.some(({ gateway }) => armingNote.isFor(gateway.index))) {
      // Soon a gateway that waited with it tells whether it is armed.
      await this.scope.pause((LAG + 1) * 1000);
      if (!this.isOpen) return;
      status = await MAlarmWatch.ask();
    }
    if (isWhole(status)) return this.finish(true);
    this.tellGap(status);
    this.drawStatus(status);
  }

  private async finish(on: boolean): Promise<void> {
    MEvents.trigger(on ? MEvents.ALARM_ACTIVATED : MEvents.ALARM_DEACTIVATED);
    this.leave();
    const status = this.status!;
    const gaps = on && (await olderGapsIn(status.older.map(({ gateway }) => gateway)));
    // Gateways that are away are as they were.
    tellAll(text(on ? 'alarm_activated' : 'alarm_deactivated'), [...(gaps ? [gaps] : []), ...this.lacks(status)]);
  }
}
