/** Arms and disarms the older alarm on all gateways at once. They count its delay themselves; this only shows it. */
import type { GatewayRecord } from '../../../core/records';
import { storage } from '../../../core/storage';
import { ARMING_START } from '../../../services/alarm';
import { MGateway, uxaGateways } from '../../../services/gateway';
import { MEvents } from '../../../ui/events';
import { text } from '../../../ui/markup';
import { MNoty } from '../../../ui/noty';
import { busy } from '../../../ui/overlay';
import { ArmingScreen } from './screen';

interface Told {
  gateway: GatewayRecord;
  delay: number;
  active: boolean;
}

export class MAlarmActivationView extends ArmingScreen {
  private infos: Told[] = [];
  private isActive = false;

  private get delay(): number {
    return this.infos[0]?.delay ?? 0;
  }

  protected draw(): void {
    void this.load();
  }
  private async load(): Promise<void> {
    const gateways = uxaGateways();
    const answers = await this.wait(() => Promise.all(gateways.map(readState)));
    if (!this.isInUse) return;
    this.infos = answers.filter((answer) => answer !== null);
    const [first] = this.infos;
    if (!first) {
      this.leave();
      return MNoty.warning(text('all_gateways_offline'));
    }
    if (this.infos.length < gateways.length) MNoty.warning(text('error_getting_alarmstate'));
    // Each counts: what one of them still guards must be there to disarm.
    this.isActive = this.infos.some(({ active }) => active);
    const left = this.delay - Math.round((Date.now() - (Date.parse(storage.getItem(ARMING_START) ?? '') || 0)) / 1000);
    if (left > 0) this.resume(left);
    else this.drawPad(this.isActive);
  }

  /** The PIN is needed again to stop what another visit of the pad has begun. */
  private resume(seconds: number): void {
    this.isActive = true;
    const sheet = this.drawPad(true, 'cancel');
    this.count({ seconds, total: this.delay, ended: () => this.finish() }, sheet);
  }

  protected entered(pin: string): void {
    void this.switch(pin);
  }
  private async switch(pin: string): Promise<void> {
    const { infos, delay, isActive } = this;
    if (!isActive && infos.some((info) => info.delay !== delay)) {
      return MNoty.info(text('alarm_gateways_inconsistent_delay'));
    }
    const accepted = await busy(null, () =>
      Promise.all(infos.map(({ gateway }) => setActive(gateway, pin, !isActive))),
    );
    if (accepted.includes(false)) return accepted.includes(true) ? this.lookAgain() : undefined;
    this.isActive = !isActive;
    storage.removeItem(ARMING_START);
    if (isActive || !delay) return this.finish();
    storage.setItem(ARMING_START, new Date());
    MEvents.trigger(MEvents.ALARM_ACTIVATED);
    this.drawCountdown({ seconds: delay, ended: () => this.finish() }, () => void this.switch(pin));
  }

  /** Some have taken the PIN, and others not. */
  private lookAgain(): Promise<void> {
    MEvents.trigger(MEvents.ALARM_UPDATE);
    return this.load();
  }

  private finish(): void {
    MEvents.trigger(this.isActive ? MEvents.ALARM_ACTIVATED : MEvents.ALARM_DEACTIVATED);
    this.leave();
    MNoty.success(text(this.isActive ? 'alarm_activated' : 'alarm_deactivated'));
  }
}

const readState = (gw: GatewayRecord): Promise<Told | null> =>
  new Promise((resolve) =>
    MGateway.getAlarmHandler(gw).getState({
      gw,
      success: ({ delay, active }) => resolve({ gateway: gw, delay: Math.trunc(Number(delay)) || 0, active: !!active }),
      failure: () => resolve(null),
    }),
  );

const setActive = (gw: GatewayRecord, pin: string, active: boolean): Promise<boolean> =>
  new Promise((resolve) =>
    MGateway.getAlarmHandler(gw).setActive({
      gw,
      pin,
      active,
      success: () => resolve(true),
      failure(error) {
        const isWrongPin = error?.msg === 'pin error';
        MNoty.error(text(isWrongPin ? 'invalid_pin' : error ? 'unknown_error' : 'request_error'));
        resolve(false);
      },
    }),
  );
