/** Mowers and water valves by Gardena: their rows, and what these share with the screens. */
import { type DeviceInfo, isKnown, type StateValue } from '../../core/records';
import type { Scope } from '../../core/scope';
import type { TextKey } from '../../texts/keys';
import { text } from '../../ui/markup';
import { MNoty } from '../../ui/noty';
import { imageButton } from '../buttons';
import { cloudLevels } from '../kit/level';
import { ControlRow, type Look, type MarkLine, plainLook } from '../kit/rows';
import { commandOf, type MStateControl } from '../state-control';
import { askMinutes, type Minutes } from './minutes';

/** The picture of a level in percent. */
function levelName(value: StateValue, [low, middle, full]: readonly string[], other: string): string {
  // Number('') is 0, which would pass for a very low level, so an empty value is made NaN. NaN
  // fails each comparison below and ends in `other`, as does undefined or a level above 100. For
  // example 29 gives low, 30 middle, 70 and 100 full, 101 `other`.
  const level = value === '' ? Number.NaN : Number(value);
  if (level < 30) return low!;
  if (level < 70) return middle!;
  return level <= 100 ? full! : other;
}
/**
 * The order matters here and in SIGNAL: levelName takes the names by position, as low, middle and
 * full.
 */
const BATTERY = ['battery_low', 'battery_medium', 'battery_full'];
const SIGNAL = ['low', 'middle', 'full'];

/** Battery and signal of a mower. */
export const MOWER_LOOKS: readonly Look[] = [
  {
    states: ['battery_level'],
    // A level that is still undefined becomes NaN in levelName and shows the full battery, so a
    // mower that has told nothing yet doesn't look empty.
    picture: (_info, level) => `icons/mower/${levelName(level!, BATTERY, 'battery_full')}.png`,
  },
  { states: ['wifi_status'], picture: (_info, level) => `icons/mower/${levelName(level!, SIGNAL, 'full')}.png` },
];
const RADIO: Look = {
  states: ['radio_level'],
  // Two fallbacks: a level that isn't known shows the full picture, while a known one that is
  // empty, not a number or above 100 shows the stateless one.
  picture: (_info, level) => `icons/irrigation/${isKnown(level) ? levelName(level, SIGNAL, 'stateless') : 'full'}.png`,
};

/**
 * `command` is what is sent and also the key by which offeredBy looks for the control among the
 * device's commands.
 */
interface MowerControl {
  command: string;
  picture: string;
  /** Said once the mower has taken the command. */
  notice: TextKey;
  /**
   * The button first opens the slider, and a cancelled dialog sends nothing.
   */
  hasMinutes?: boolean;
}
/**
 * The buttons appear in this order, because offeredBy only filters. Each command may stand here
 * once: sendToMower takes the first entry that matches.
 */
const MOWER_CONTROLS: readonly MowerControl[] = [
  { command: 'park_until_next_timer', picture: 'parking_time', notice: 'park_until_next_timer_running' },
  { command: 'park_until_further_notice', picture: 'parking_manu', notice: 'park_until_further_notice_running' },
  { command: 'start_resume_schedule', picture: 'play_time', notice: 'start_resume_schedule_running' },
  { command: 'start_override_timer', picture: 'zeitplan', notice: 'start_override_timer_running', hasMinutes: true },
];
/**
 * The same for each mower, whereas a valve gets its range from doseOf.
 */
const MOWING: Minutes = { range: [0, 100], step: 1, start: 30 };

type Send = (command: string, minutes?: number) => void;
/** Draws those of the controls that the mower has. */
export function drawMowerControls(
  container: HTMLElement,
  controls: readonly MowerControl[],
  owner: Scope,
  send: Send,
): void {
  for (const { command, picture, hasMinutes } of controls) {
    // The dialog belongs to `owner`: askMinutes hides it when that scope ends, so it doesn't
    // outlive the row or screen that opened it.
    const run = (): void =>
      hasMinutes ? askMinutes(owner, MOWING, (minutes) => send(command, minutes)) : send(command);
    imageButton(`icons/mower/${picture}.png`).setCallback(run).render(container);
  }
}
/**
 * Object() turns missing commands into an empty object, so such a mower gets no buttons and
 * nothing throws. Object.hasOwn leaves out names that an object merely inherits.
 */
export const offeredBy = ({ commands }: DeviceInfo): MowerControl[] =>
  MOWER_CONTROLS.filter(({ command }) => Object.hasOwn(Object(commands), command));

/** The notice says what the mower does, so it waits until the mower has the command. */
export function sendToMower(states: MStateControl, command: string, minutes?: number): void {
  // A command that isn't in the table is still sent, just without a notice.
  const control = MOWER_CONTROLS.find((one) => one.command === command);
  // The minutes go out as chosen; only the valves turn them into seconds.
  states.exec(commandOf(command, minutes), () => {
    if (control) MNoty.info(text(control.notice));
  });
}

export class MGardenaMowerListItem extends ControlRow {
  protected readonly look = plainLook(() => 'mower', 'mower');
  protected override _hasDetailView(): boolean {
    return true;
  }
  protected override _renderRightItem(container: HTMLElement): void {
    for (const look of MOWER_LOOKS) this.addPicture(container, look);
  }
  protected override _renderBottomRow(container: HTMLElement): void {
    drawMowerControls(container, offeredBy(this._device.info), this.scope, (...order) =>
      sendToMower(this._states, ...order),
    );
  }
}

/**
 * Rounds to the nearest minute, half a minute upwards: 29 seconds give 0, 30 give 1 and 90 give 2.
 */
const minutesIn = (seconds: number): number => Math.round(seconds / 60);

/** The cloud tells seconds. A valve may take less than a minute or steps of seconds, which the slider doesn't show. */
export function doseOf(info: DeviceInfo, command: string): Minutes {
  // Without levels from the cloud the slider runs from 1 to 60 minutes in steps of one. Each bound
  // falls back on its own, so a device may tell only its maximum.
  const { min = 60, max = 3600, step = 60 } = cloudLevels(info, command) ?? {};
  const [least, most] = [minutesIn(min), minutesIn(max)];
  // A step below 30 seconds rounds to 0, and a slider can't move by that, so it is raised to 1.
  // The start is raised likewise: min 20, max 5400 and step 10 give a range of 0 to 90, step 1 and
  // start 1.
  return { range: [least, most], step: Math.max(1, minutesIn(step)), start: Math.max(1, least) };
}

interface ValveControl {
  command: string;
  picture: string;
  hasMinutes?: boolean;
}
const STOP_ALL: readonly ValveControl[] = [{ command: 'stop_all_valve', picture: 'stop' }];
/**
 * Only running and pausing take a time; stopping and resuming are sent at once.
 */
const VALVE: readonly ValveControl[] = [
  { command: 'run', picture: 'play_time', hasMinutes: true },
  { command: 'stop', picture: 'stop' },
  { command: 'pause', picture: 'pause', hasMinutes: true },
  { command: 'resume', picture: 'next' },
];

/**
 * Three things count as no error: a value that isn't known, an empty one and the word
 * 'no_message'.
 */
const isError = (error: StateValue): boolean => isKnown(error) && !!error && error !== 'no_message';

export class MGardenaIrrigationListItem extends ControlRow {
  /**
   * Decides between two kinds of row: the control unit shows its radio level and one button that
   * stops all valves, a valve has its own four buttons. It is read once, when the row is made, so
   * the base class must have set `_device` by then.
   */
  private readonly isControl = this._device.info.type === 'ic24';
  protected override readonly failure = null;
  protected readonly look: Look = {
    states: ['state'],
    // A state that isn't known yet looks like a closed valve; each known state but 'closed' shows
    // water.
    picture: (_info, state) => `icons/irrigation/${isKnown(state) && state !== 'closed' ? 'water' : 'pump'}.png`,
  };
  protected override readonly marks: readonly MarkLine[] = [
    [['error'], (error) => (isError(error!) ? 'icons/warning.png' : null)],
  ];
  protected override _hasDetailView(): boolean {
    return true;
  }
  protected override _isKnown(): boolean {
    return this._isAnyKnown(['state', 'online', 'radio_level']);
  }
  protected override _renderRightItem(container: HTMLElement): void {
    if (this.isControl) this.addPicture(container, RADIO);
  }
  protected override _renderBottomRow(container: HTMLElement): void {
    for (const { command, picture, hasMinutes } of this.isControl ? STOP_ALL : VALVE) {
      // doseOf runs at the tap, so it uses the levels that the device has at that moment. The
      // slider counts minutes and the command seconds: 30 chosen minutes are sent as 1800.
      const run = (): void =>
        hasMinutes
          ? askMinutes(this.scope, doseOf(this._device.info, command), (minutes) => this.send(command, minutes * 60))
          : this.send(command);
      imageButton(`icons/irrigation/${picture}.png`).setCallback(run).render(container);
    }
  }
}
