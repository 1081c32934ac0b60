/** The detail screens of mowers and water valves. */
import { pad } from '../../core/format';
import { isKnown, type StateValue } from '../../core/records';
import type { TextKey } from '../../texts/keys';
import { type Child, el, fill } from '../../ui/dom';
import { text } from '../../ui/markup';
import { MUI } from '../../ui/mui';
import { ControlScreen } from '../kit/details';
import { addStateList, type StateLine } from '../kit/lan/state-list';
import { lookPicture } from '../kit/looks';
import { drawMowerControls, MOWER_LOOKS, offeredBy, sendToMower } from './garden';

/** By the line's name, the controls that stand in it. */
const LINES: readonly [name: TextKey, ...commands: string[]][] = [
  ['run_in_x_minutes', 'start_override_timer'],
  ['follow_schedule', 'start_resume_schedule'],
  ['park', 'park_until_next_timer', 'park_until_further_notice'],
];
/**
 * Sources for which no start time is shown. `'undefined'` also catches a source without a value,
 * since `nextStart` compares `String(source)`.
 */
const WITHOUT_START = ['no_source', 'uninitialised', 'undefined'];

export class MGardenaMowerDetailView extends ControlScreen {
  protected renderControls(root: HTMLElement): void {
    const signs = el('div', { class: 'mower-signs' });
    for (const look of MOWER_LOOKS) {
      const sign = el('img', { class: 'device-row-mark', alt: '' });
      signs.append(sign);
      // A look may depend on several states, so a change in any one of them redraws its sign from
      // the current values of all.
      for (const state of look.states) {
        this.follow(state, () => {
          sign.src = MUI.icon(lookPicture(look, this._device.info, (name) => this._states.get(name)));
        });
      }
    }
    root.append(signs, el('img', { class: 'device-picture', src: MUI.icon('icons/mower/mower.png'), alt: '' }));
    this.addValue(root, 'status', ['status'], (status) => (isKnown(status) ? text(String(status)) : '-'));
    this.addValue(root, 'time_next_run', ['source_for_next_start', 'timestamp_next_start'], nextStart);
    // Only commands offered for this device are drawn. A line of `LINES` that keeps none of its
    // commands is left out, name included.
    const offered = offeredBy(this._device.info);
    for (const [name, ...commands] of LINES) {
      const controls = offered.filter(({ command }) => commands.includes(command));
      if (!controls.length) continue;
      drawMowerControls(this.addLine(root, text(name)), controls, this.scope, (...order) =>
        sendToMower(this._states, ...order),
      );
    }
    const away = el('p', { class: 'device-hint' }, text('device_offline'));
    root.append(away);
    // Only an exact `false` shows the hint; a missing value keeps it hidden.
    this.follow('online', (online) => {
      away.hidden = online !== false;
    });
  }
  /**
   * Adds a line that is written anew when any of `states` changes. `write` gets the values in the
   * order of `states`, so that order must match its parameters, as with `nextStart`.
   */
  private addValue(
    root: HTMLElement,
    name: TextKey,
    states: readonly string[],
    write: (...values: StateValue[]) => Child,
  ): void {
    const place = this.addLine(root, text(name));
    const draw = (): void => fill(place, write(...states.map((state) => this._states.get(state))));
    for (const state of states) this.follow(state, draw);
  }
}

/**
 * Gives the local time of day or '-'. A boolean is turned into NaN first, because `new Date(true)`
 * would be a valid date just after the epoch. The hour is not padded: five past seven starts with
 * `7:`, not `07:`.
 */
function nextStart(source: StateValue, time: StateValue): string {
  const date = new Date(typeof time === 'boolean' ? Number.NaN : time);
  // The source outranks the time: with `no_source`, even a valid timestamp gives '-'.
  if (WITHOUT_START.includes(String(source)) || Number.isNaN(date.getTime())) return '-';
  return `${date.getHours()}:${pad(date.getMinutes())}${MUI.text('oclock')}`;
}

const WATERING = ['manual_watering', 'scheduled_watering'];
/**
 * A known value serves as the key of its own text; an unknown one becomes '-'.
 */
const word = (value: StateValue): Child => (isKnown(value) ? text(String(value)) : '-');

const ERROR: StateLine = {
  state: 'error',
  name: 'error',
  picture: 'icons/warning.png',
  // `no_message` gets a text of its own instead of being looked up by its value.
  write: (error) => (error === 'no_message' ? text('no_gardena_message') : word(error)),
};
const SERVICE: StateLine = { state: 'service', name: 'serivce', picture: 'icons/help.png', write: word };
/**
 * The lines for type `ic24`. `ERROR` and `SERVICE` are shared with `VALVE`, so a change to either
 * shows in both lists.
 */
const CONTROL: readonly StateLine[] = [
  {
    state: 'radio_level',
    name: 'connection',
    picture: 'icons/irrigation/full.png',
    write: (level) => (isKnown(level) ? `${level} dB` : '-'),
  },
  ERROR,
  SERVICE,
];
const VALVE: readonly StateLine[] = [
  {
    state: 'state',
    name: 'state',
    picture: 'icons/irrigation/pump.png',
    write: word,
    // The picture follows the value: `scheduled_watering` gives `water.png`, while any state
    // outside `WATERING` gives `pump.png`.
    pictureFor: (state) => `icons/irrigation/${WATERING.includes(String(state)) ? 'water' : 'pump'}.png`,
  },
  {
    state: 'duration',
    name: 'duration',
    picture: 'taskmanager/time.png',
    // Seconds are rounded to whole minutes: 90 gives `2 min.`, 20 gives `0 min.`, and an unknown
    // duration gives `? min.`.
    write: (seconds) => `${isKnown(seconds) ? Math.round(Number(seconds) / 60) : '?'} min.`,
  },
  ERROR,
  SERVICE,
];

export class MGardenaIrrigationDetailView extends ControlScreen {
  protected override readonly tellsSilence = false;

  protected renderControls(root: HTMLElement): void {
    // Any type other than `ic24`, a missing one included, gets the valve lines.
    const lines = this._device.info.type === 'ic24' ? CONTROL : VALVE;
    addStateList(root, lines, (state, draw) => this.follow(state, draw));
  }
}
