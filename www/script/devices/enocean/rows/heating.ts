/** EnOcean heating: valves and room controllers that take a temperature, and actuators that share it with a controller. */
import { isKnown, type StateValue } from '../../../core/records';
import { MSliderView } from '../../../ui/controls';
import { el, fill } from '../../../ui/dom';
import { MUI } from '../../../ui/mui';
import { spread } from '../../choice';
import { ControlRow, type Level, type Look, type MarkLine, plainLook, type ValueLine } from '../../kit/rows';
import { numberIn, saysYes } from '../../state-control';

/**
 * Both kinds of slider in these rows move by half degrees.
 */
const STEP = 0.5;
const TEMPERATURE: ValueLine = ['temperature', '°C'];
const radiator = plainLook('heater', 'heater');

/**
 * A mark for a state that is either on or off. The null for anything but a yes means no picture.
 */
const marked = (state: string, picture: string): MarkLine => [[state], (value) => (saysYes(value) ? picture : null)];
const valveError: MarkLine = [
  ['error'],
  (error = '?') => (isKnown(error) && error !== 'no_error' ? 'icons/warning.png' : null),
];

/**
 * What sets one kind of thermostat apart: the ends of its slider in °C, and the command that
 * carries the chosen temperature. Without marks it shows none.
 */
interface Thermostat {
  look: Look;
  range: Level['range'];
  command: string;
  marks?: readonly MarkLine[];
}
const thermostats = spread<Thermostat>({
  'a5-20-04': { look: radiator, range: [10, 30], command: 'setTo', marks: [valveError] },
  'a5-20-01': {
    look: radiator,
    range: [0, 40],
    command: 'setTo',
    marks: [marked('timeout', 'icons/timeout.png'), marked('lowbat', 'icons/battery.png')],
  },
  ot_rtronic_rt_b: { look: plainLook('temp'), range: [8, 30], command: 'tempTo' },
});

/** What is measured stands beside the name, so that nobody takes it for the temperature that the slider sets. */
abstract class HeatingRow extends ControlRow {
  /**
   * A subclass that measures more replaces the whole list, so it has to name the temperature
   * again.
   */
  protected readonly measured: readonly ValueLine[] = [TEMPERATURE];

  protected override _hasDetailView(): boolean {
    return true;
  }
  protected override _renderRightItem(container: HTMLElement): void {
    this.addValues(container, this.measured);
  }
}

export class EnOceanThermostatRow extends HeatingRow {
  /**
   * A kind that isn't in the table is treated as 'a5-20-04', with 10 to 30 °C and 'setTo'. This
   * field has to stay above look and marks, which read it while the object is being built.
   */
  private readonly thermostat = thermostats.get(this._device.info.data ?? '') ?? thermostats.get('a5-20-04')!;
  protected readonly look = this.thermostat.look;
  protected override readonly marks = this.thermostat.marks ?? [];

  protected override _renderBottomRow(container: HTMLElement): void {
    super._renderBottomRow(container);
    const { range, command } = this.thermostat;
    this.addLevel(container, { state: 'setpoint', range, step: STEP, unit: '°C' }, (level) =>
      this.send(command, level),
    );
  }
}

/** In kelvin: how far a room controller may go from the app's value in the mode "limit". */
const LEEWAY = '  +/- 3K';
/**
 * The kinds whose slider reaches 40 °C. The others, such as 'eltako_fhk', end at 30.
 */
const WIDE = ['eltako_futh', 'eltako_futh_old', 'eltako_ftaf'];

/**
 * What these kinds show after the temperature. The switch position has no unit and is looked up as
 * a text by its value.
 */
const more = spread<readonly ValueLine[]>({
  'eltako_futh eltako_futh_old': [['humidity', '%']],
  eltako_ftaf: [['switchState', '', (state) => MUI.text(String(state))]],
});

/** The temperature in force may be the room controller's. In the mode "limit" the slider stands at the app's own. */
export class MEltakoFhkListItemView extends HeatingRow {
  protected readonly look = radiator;
  protected override readonly measured = [TEMPERATURE, ...(more.get(this._device.info.data ?? '') ?? [])];

  /**
   * Three places in a line: the temperature in force, the slider, and the app's own value with its
   * leeway. Only the last one comes and goes with the mode.
   */
  protected override _renderBottomRow(container: HTMLElement): void {
    super._renderBottomRow(container);
    const inForce = el('span', { class: 'device-row-value' });
    const limit = el('span', { class: 'device-row-value' });
    const place = el('div', { class: 'device-row-slider' });
    container.append(inForce, place, limit);

    const isLimited = (): boolean => this._states.get('mode') === 'limit';
    // The mode is read anew at each call that doesn't name a place. In the mode "limit" 21.5
    // becomes "21.5 °C  +/- 3K" behind the slider, in other modes "21.5 °C" before it.
    const write = (level: StateValue, isLimit = isLimited()): void =>
      isLimit ? fill(limit, `${level} °C${LEEWAY}`) : fill(inForce, `${level} °C`);
    const most = WIDE.includes(this._device.info.data ?? '') ? 40 : 30;
    // Both callbacks write the text, but only the first sends, so the text can follow the slider
    // without a command for each step.
    const slider = new MSliderView()
      .setRange(8, most)
      .setStep(STEP)
      .setCallback(
        (level) => {
          write(level.toFixed(1));
          this.send('tempTo', level);
        },
        (level) => write(level.toFixed(1)),
      )
      .render(place);
    // With the mode "limit", a setpoint of 21 and 19.5 in force, both texts show and the slider
    // stands at 21. When the mode changes to 'manu', the second text hides and the slider goes to
    // 19.5.
    this.followAll(['actualSetPoint', 'setpoint', 'mode'], (actual = '?', own = '?') => {
      // While the user holds the slider, news must not pull it away or overwrite the text that is
      // being chosen.
      if (slider.held) return;
      write(actual, false);
      write(own, true);
      limit.hidden = !isLimited();
      // A value that isn't a number leaves the slider where it stands, though the text already
      // shows it.
      const level = numberIn(isLimited() ? own : actual);
      if (level !== null) slider.setValue(level);
    });
  }
}
