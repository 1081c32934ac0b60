/** The row of Roto's window drive: how far the window is open, how long it airs, and what the drive is at. */
import { own } from '../../../core/own';
import { isKnown, type StateValue } from '../../../core/records';
import { el, fill } from '../../../ui/dom';
import { text } from '../../../ui/markup';
import { MUI } from '../../../ui/mui';
import { type ButtonLine, ControlRow, type Look } from '../../kit/rows';
import { numberIn } from '../../state-control';

/**
 * Closing sends "lock", the same command that moveTo sends for position 0.
 */
export const OPEN_STOP_CLOSE: readonly ButtonLine[] = [
  ['btn_open', 'open'],
  ['btn_stop', 'stop'],
  ['btn_close', 'lock'],
];
/** Stands for an airing that nobody has limited. */
const FOR_GOOD = 65_535;

const FAULTS = 'close_error tilt_error connection_error overcurrent_error timeout_error failure_error reserved_error';
const STOPPED = 'icons/roto/etec_drive/stop_locking.png';
/**
 * Also compared in _renderWarnings: a motion shows on a locked drive only if it has this very
 * picture.
 */
const UNLOCKING = 'icons/roto/etec_drive/unlock.png';
/**
 * A motion that isn't listed gets no picture at all, unlike the two unknown states, which get the
 * undefined one.
 */
const MOTIONS: Record<string, string> = {
  unknownState: 'icons/undefined.png',
  stopUnknownState: 'icons/undefined.png',
  stopLock: STOPPED,
  stopUnlock: STOPPED,
  movingUnlock: UNLOCKING,
  movingTitle: UNLOCKING,
  closing: 'icons/roto/etec_drive/locking.png',
  movingLock: 'icons/roto/etec_drive/locking.png',
};
/**
 * Splitting makes whole names count, so a mere "error" is no fault. A missing error becomes the
 * text "undefined", which isn't in the list.
 */
const isFault = (error?: StateValue): boolean => FAULTS.split(' ').includes(String(error));

/** "2:05 min"; empty when the window isn't airing. */
export function timeLeft(remaining: StateValue, position: StateValue): string {
  // An unreadable time counts as 0 and so gives the empty text.
  const seconds = numberIn(remaining) ?? 0;
  // One second or less counts as over. The unlimited value means nothing while the window is
  // closed, so it is empty at position 0.
  if (seconds <= 1 || (seconds === FOR_GOOD && numberIn(position) === 0)) return '';
  // Has to come before the division, which would turn 65535 into "1092:15 min".
  if (seconds === FOR_GOOD) return text('perm_ventilate').toString();
  return `${Math.floor(seconds / 60)}:${String(seconds % 60).padStart(2, '0')} min`;
}

export class MRotoETecListItemView extends ControlRow {
  protected readonly look: Look = {
    states: ['position'],
    // A position without a number gets the stateless picture, so an unknown window isn't shown as
    // closed. From 1 % on it is tilted.
    picture(_info, position = '') {
      const opening = numberIn(position);
      return `icons/window/${opening === null ? 'stateless' : opening > 0 ? 'tilted' : 'closed'}.png`;
    },
  };

  protected override _hasDetailView(): boolean {
    return true;
  }
  protected override _renderWarnings(): void {
    const { warnings } = this._ui;
    this.addPicture(warnings, {
      states: ['locked'],
      // An unknown lock shows as a timeout; of the known values only 1 is locked.
      picture: (_info, locked) =>
        `icons/sensors/${isKnown(locked) ? (Number(locked) === 1 ? 'locked' : 'unlocked') : 'timeout'}.png`,
    });
    // In the lock there is nothing to tell but a fault, and that the drive is about to leave it.
    this.addPicture(warnings, {
      states: ['error', 'running_state', 'locked'],
      // A fault comes first, locked or not. With locked at 1, "closing" shows nothing while
      // "movingUnlock" keeps its picture; with an unlocked drive both show theirs.
      picture(_info, error, motion, locked) {
        if (isFault(error)) return 'icons/window/alarm.png';
        const picture = own(MOTIONS, motion) ?? '';
        return Number(locked) === 1 && picture !== UNLOCKING ? '' : picture;
      },
    });
  }
  /** Tablets have room for the buttons beside the name. */
  protected override _renderRightItem(container: HTMLElement): void {
    // Phones get the same buttons in the bottom row instead.
    if (MUI.device === 'tablet') this.addButtons(container, OPEN_STOP_CLOSE);
  }
  protected override _renderBottomRow(container: HTMLElement): void {
    this.addLevel(container, { state: 'position' }, (position) => this.moveTo(position));
    if (MUI.device === 'phone') this.addButtons(container, OPEN_STOP_CLOSE);
    this.addTime(container);
  }
  private moveTo(position: number): void {
    // The ends of the range have commands of their own: 100 sends "open" and 0 sends "lock", while
    // 1 to 99 go out as a position.
    if (position > 0 && position < 100) this.send('moveTo', position);
    else this.send(position ? 'open' : 'lock');
  }
  private addTime(container: HTMLElement): void {
    const clock = el('img', { class: 'device-row-mark', src: MUI.icon('icons/heater/clock.png'), alt: '' });
    const time = el('span', { class: 'device-row-value' });
    container.append(clock, time);
    // Follows both states, since the text depends on both: when an unlimited airing ends at
    // position 0, the clock has to vanish even if the remaining time stays the same.
    const draw = (): void => {
      const left = timeLeft(this._states.get('remaining_time'), this._states.get('position'));
      clock.hidden = !left;
      fill(time, left);
    };
    this.follow('remaining_time', draw);
    this.follow('position', draw);
  }
}
