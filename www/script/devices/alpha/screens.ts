/** The detail and settings screens of a heating zone. */
import { SystemData } from '../../../modules/systemdata';
import { isSame } from '../../../modules/systemdata/identity';
import { isKnown, type StateValue } from '../../core/records';
import type { TextKey } from '../../texts/keys';
import { type Child, el, fill } from '../../ui/dom';
import { text } from '../../ui/markup';
import { MUI } from '../../ui/mui';
import { addHubPage } from '../gateways/hub-page';
import { DialScreen, type ModeRow, modeLines, type ReadPlan } from '../kit/details';
import { withUnit } from '../kit/level';
import type { SettingsRow } from '../kit/settings';
import { NO_READS } from '../reads';
import { MSimpleSettingsView } from '../settings/simple';
import { numberIn } from '../state-control';
import { PAGE } from './page';
import { inDegrees, inFifths, isDirect, temperatureNamesOf } from './states';

/**
 * Each program's number equals its place in this list; directPrograms relies on that when it finds
 * the chosen one by position.
 */
const PROGRAMS = [0, 1, 2, 3] as const;
const programLines = modeLines<StateValue>('icons/heater', PROGRAMS, {
  pictures: { 0: 'p0', 1: 'p1', 2: 'p2', 3: 'p3' },
});
/**
 * Shared by both kinds of zone. Linked zones spread it and add the name of a command.
 */
const modes: ModeRow = {
  name: 'mode',
  state: 'mode',
  lines: modeLines<StateValue>('icons/heater', ['auto', 'day', 'night'], {
    pictures: { day: 'day_heating', night: 'night_heating' },
  }),
};

/** Zones that the phone drives itself have a state for each program, and a command for each. */
const directPrograms = (name: TextKey, state: string, send: (program: StateValue) => void): ModeRow => ({
  name,
  state: PROGRAMS.map((program) => `${state}_${program}`),
  lines: programLines,
  // The values come in the order of the states above, one for each program. With the third of four
  // active, the index is 2 and so is the program; with none active it is -1.
  chosen: (...values) => values.indexOf('active'),
  choose: send,
});

export class MAlphaThermoDetailView extends DialScreen {
  /**
   * The order of the fields matters: target and choices read isDirect and names during
   * construction, so these two have to come first.
   */
  private readonly isDirect = isDirect(this._device.info);
  private readonly names = temperatureNamesOf(this._device.info);
  protected override readonly tellsSilence = false;
  protected override readonly failure = 'error_ip_device_not_reachable';
  protected override readonly target = this.names.target;
  /**
   * The dial gets no measured value; renderMore shows it on a line of its own.
   */
  protected override readonly measured = null;
  protected override readonly scale = { range: [5, 30], step: 0.2 } as const;
  /**
   * Direct zones report each program in a state of its own and take commands such as w_p2 for the
   * week and we_p2 for the weekend. Linked zones hold the chosen program in a single state and
   * take a named command.
   */
  private readonly choices: readonly ModeRow[] = this.isDirect
    ? [
        modes,
        directPrograms('weekly_schedules', 'prog_week', (program) => this.send(`w_p${program}`)),
        directPrograms('weekend_schedules', 'prog_weekend', (program) => this.send(`we_p${program}`)),
      ]
    : [
        { ...modes, command: 'mode' },
        { name: 'weekly_schedules', state: 'weekday', lines: programLines, command: 'weekday' },
        { name: 'weekend_schedules', state: 'weekend', lines: programLines, command: 'weekend' },
      ];

  /** A new temperature is shown at once; the hub tells the old one for a while. */
  protected override readsAfter(command: string): ReadPlan {
    // Linked zones send the command temperature, while direct ones send the number of fifths
    // itself, so a numeric command also means a new temperature. Other commands are followed by
    // one reading after the wait.
    return command === 'temperature' || numberIn(command) !== null ? NO_READS : { waits: [1000] };
  }
  /**
   * Only numbers from direct zones are converted, 107 to 21.4 for instance. Linked zones tell
   * degrees already, and a value without a number passes unchanged.
   */
  protected override toDegrees(value: StateValue): StateValue {
    const number = this.isDirect ? numberIn(value) : null;
    return number === null ? value : inDegrees(number);
  }
  /**
   * The inverse of toDegrees. For direct zones the state is stored in fifths too, since toDegrees
   * will divide it again; storing degrees would show 21.4 as 4.28.
   */
  protected override heatTo(degrees: number): void {
    const fifths = inFifths(degrees);
    if (this.isDirect) this.set(this.target, fifths, String(fifths));
    else this.set(this.target, degrees, 'temperature', degrees);
  }

  protected override renderMore(root: HTMLElement): void {
    // This sign has no label, and its line stays hidden as long as flowOf finds nothing to tell.
    this.addSign(root, null, 'cooling', flowOf);
    const measured = this.addLine(root, text('temperature'));
    this.follow(this.names.measured, (degrees) => fill(measured, withUnit(degrees, '°C')));
    for (const row of this.choices) this.addModes(root, row);
    this.addSign(root, text('vacation_mode'), 'vacation', (value) =>
      isOff(value) ? ['vacation_off', 'off'] : ['vacation_on', 'on'],
    );
  }
  /** A picture that tells something and takes no tap. The line isn't seen while there is nothing to tell. */
  private addSign(root: HTMLElement, name: Child, state: string, signOf: (value: StateValue) => Sign | null): void {
    const image = el('img', { class: 'device-sign', alt: '' });
    // The parent is hidden and not the image's own holder, so that a label disappears along with
    // its picture.
    const line = this.addLine(root, name, image).parentElement!;
    this.follow(state, (value) => {
      const sign = signOf(value);
      line.hidden = !sign;
      if (!sign) return;
      const [picture, word] = sign;
      image.src = MUI.icon(`icons/heater/${picture}.png`);
      image.alt = MUI.text(word);
    });
  }
}

type Sign = readonly [picture: string, word: TextKey];

/**
 * Zones may tell this as a number or as a text, so 0, its text form and the word off all count as
 * off.
 */
const isOff = (value: StateValue): boolean => String(value) === '0' || value === 'off';
/** Whether warm or cold water flows through the floor. */
function flowOf(cooling: StateValue): Sign | null {
  // An unknown or empty value must be caught first, or it would fall through to the last line and
  // be shown as cooling.
  if (!isKnown(cooling) || cooling === '') return null;
  return String(cooling) === '0' ? ['heat', 'heating'] : ['cool', 'cooling'];
}

/** The hub's own page has more settings of the zone. */
const hubPage: SettingsRow = {
  fields(form) {
    const { gid } = form.info;
    // The hub is found by comparing its id with the gid of the device. Without a match the
    // settings show no link to a page.
    const [hub] = SystemData.getGateways(({ info }) => info.type === 'alpha' && isSame(info.id, gid), true);
    if (hub) addHubPage(form.builder, hub.info.address ?? '', PAGE);
  },
};

export class MAlphaSettingsView extends MSimpleSettingsView {
  protected override readonly rows = [hubPage];
}
