/** What both generations of the alarm are armed with: what is armed, the PIN pad, and the seconds until it begins. */
import type { Armed } from '../../../services/alarm';
import { MPinPadView, type PinButton } from '../../../settings/gateways/pin-pad';
import { FramedScreen } from '../../../settings/gateways/screen';
import type { TextKey } from '../../../texts/keys';
import { type Child, el } from '../../../ui/dom';
import { text } from '../../../ui/markup';
import { MNoty } from '../../../ui/noty';
import { MPageHandler } from '../../../ui/pages';
import { picture } from '../../../ui/widgets/rows';
import { Countdown } from './countdown';
import { forgetFailures } from './told';

/** Seconds. When a countdown ends later than that, since the phone has slept, nothing is armed any more. */
const LATE = 15;

interface Counting {
  seconds: number;
  /** Seconds of the whole delay, when a part of it has passed. */
  total?: number;
  /** The PIN with which it began; none when another visit of the pad has begun it. */
  pin?: string;
  ended: (isLate: boolean) => void;
  /** Without it the PIN disarms what the gateways count already. */
  cancelled?: () => void;
}

interface Look {
  icon: string;
  text: TextKey;
  /** What the PIN may be typed for: both while it isn't known, or not all is armed. */
  offers: ('activate' | 'deactivate')[];
}
const LOOKS: Record<Armed, Look> = {
  armed: { icon: 'alarm_active', text: 'alarmactivated', offers: ['deactivate'] },
  part: { icon: 'alarm_part', text: 'alarm_partly', offers: ['activate', 'deactivate'] },
  disarmed: { icon: 'alarm_inactive', text: 'disarmed', offers: ['activate'] },
  unknown: { icon: 'alarm_disconnect', text: 'unknown', offers: ['activate', 'deactivate'] },
};

export abstract class ArmingScreen extends FramedScreen {
  private countdown?: Countdown;
  private pad?: MPinPadView;
  /** What the pad says. */
  private said = '';
  /** What its buttons say. */
  private offered = '';

  /** Until the user leaves: whatever opens above meanwhile keeps no house from being guarded. */
  protected get isOpen(): boolean {
    return MPageHandler.has(this.content.closest('.page')?.id ?? '');
  }
  protected get isCounting(): boolean {
    return !!this.countdown && !this.countdown.scope.ended;
  }

  /** With the PIN that was typed, to arm or to disarm; the pad is then empty. */
  protected abstract entered(pin: string, on: boolean): void;

  /** `lacks` has a line for each part that isn't as it should be. */
  protected drawPad(armed: Armed, lacks: Child[] = []): void {
    const look = LOOKS[armed];
    const offers = armed === 'armed' && lacks.length ? LOOKS.part.offers : look.offers;
    const state = el('p', { class: 'arming-state' }, picture(`dashboard/${look.icon}.png`), text(look.text));
    state.classList.toggle('armed', armed === 'armed');
    const hints = lacks.map((line) => el('p', { class: 'arming-lack' }, line));
    const said = [state, ...hints].map(({ textContent }) => textContent).join('\n');
    if (said === this.said) return;
    const typed = this.said === text('unknown').toString() ? this.pad?.pin : undefined;
    const sheet = this.drawSheet(state, ...hints);
    this.said = said;
    this.offer(
      offers.map((word) => ({
        buttonText: text(word),
        buttonCallback: (pin) => this.enter(pin, word === 'activate'),
      })),
      sheet,
      typed,
    );
  }
  private enter(pin: string, on: boolean): void {
    forgetFailures();
    MNoty.clear();
    this.entered(pin, on);
  }
  /** Who types while the gateways are still asked goes on. Else the digits count only for what they were meant for. */
  private offer(buttons: PinButton[], sheet: HTMLElement, pin?: string): void {
    const offered = buttons.map(({ buttonText }) => buttonText.toString()).join();
    const typed = pin ?? (offered === this.offered ? this.pad?.pin : '');
    this.offered = offered;
    const [first, ...others] = buttons;
    this.pad = new MPinPadView({ ...first!, others, typed });
    this.pad.render(sheet);
  }

  /** Below the pad, whose button cancels meanwhile. */
  protected drawCountdown({ seconds, total = seconds, pin, ended, cancelled }: Counting): void {
    const sheet = this.drawSheet();
    const buttonCallback = cancelled ?? ((typed: string): void => this.enter(typed, false));
    this.offer([{ buttonText: text('cancel'), buttonCallback, isFree: !!cancelled }], sheet, pin);
    this.countdown = this.show(new Countdown(seconds, total, (late) => this.isOpen && ended(late > LATE)), sheet);
  }
  private drawSheet(...children: Child[]): HTMLElement {
    this.countdown?.scope.end();
    this.said = '';
    const sheet = el('div', { class: 'lock-sheet arming' }, ...children);
    this.content.replaceChildren(sheet);
    return sheet;
  }
}
