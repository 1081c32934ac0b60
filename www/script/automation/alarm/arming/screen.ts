/** What both generations of the alarm are armed with: what is armed, the PIN pad, and the seconds until it begins. */

import { MPinPadView } from '../../../settings/gateways/pin-pad';
import { FramedScreen } from '../../../settings/gateways/screen';
import type { TextKey } from '../../../texts/keys';
import { type Child, el } from '../../../ui/dom';
import { text } from '../../../ui/markup';
import { MPageHandler } from '../../../ui/pages';
import { MButtonView } from '../../../ui/widgets';
import { picture } from '../../../ui/widgets/rows';
import { Countdown } from './countdown';

/** Beyond so many seconds it is no longer the moment that the user has chosen. */
const LATE = 15;

export interface Counting {
  seconds: number;
  /** Seconds of the whole delay, when a part of it has passed. */
  total?: number;
  ended: (isLate: boolean) => void;
}

export abstract class ArmingScreen extends FramedScreen {
  private countdown?: Countdown;

  /** Until the user leaves: whatever opens above meanwhile keeps no house from being guarded. */
  protected get isOpen(): boolean {
    return MPageHandler.has(this.content.closest('.page')?.id ?? '');
  }

  /** With the PIN that was typed; the pad is then empty. */
  protected abstract entered(pin: string): void;

  protected drawPad(isArmed: boolean, word: TextKey = isArmed ? 'deactivate' : 'activate'): HTMLElement {
    const icon = picture(`dashboard/alarm_${isArmed ? 'active' : 'inactive'}.png`);
    const state = el('p', { class: 'arming-state' }, icon, text(isArmed ? 'alarmactivated' : 'disarmed'));
    state.classList.toggle('armed', isArmed);
    const sheet = this.drawSheet(state);
    new MPinPadView({ buttonText: text(word), buttonCallback: (pin) => this.entered(pin) }).render(sheet);
    return sheet;
  }

  /** In place of the pad: while the seconds run, there is nothing to type. */
  protected drawCountdown(counting: Counting, cancelled: () => void): void {
    const sheet = this.drawSheet();
    this.count(counting, sheet);
    new MButtonView().setText(text('cancel')).setType('blue').setCallback(cancelled).render(sheet);
  }

  protected count({ seconds, total = seconds, ended }: Counting, place: HTMLElement): void {
    this.countdown = this.show(new Countdown(seconds, total, (late) => this.isOpen && ended(late > LATE)), place);
  }
  private drawSheet(...children: Child[]): HTMLElement {
    this.countdown?.scope.end();
    const sheet = el('div', { class: 'lock-sheet arming' }, ...children);
    this.content.replaceChildren(sheet);
    return sheet;
  }
}
