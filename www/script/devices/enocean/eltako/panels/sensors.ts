/** The panels of what only tells something: sensors, meters and buttons. */
import type { StateValue } from '../../../../core/records';
import { el, fill } from '../../../../ui/dom';
import { text } from '../../../../ui/markup';
import { spread } from '../../../choice';
import { type Look, plainLook, stateLook } from '../../../kit/details';
import { MEltakoBaseTestView, stateText, type ToldLine } from './base';

/**
 * For sensors and meters a table row is the whole panel: its first element is the look, the others
 * are the lines told, and the base class follows and draws them. Buttons go another way. Their
 * class replaces the base's controls and box with a single output, and writes to it as updates
 * come in.
 */
type Sensor = readonly [look: Look, ...told: ToldLine[]];

/** A state that is false names one picture, and another one otherwise. */
const either = (state: string, folder: string, yes: string, no = 'ok'): Look =>
  stateLook(state, folder, (value) => (String(value) === 'false' ? no : yes));

const SENSORS = spread<Sensor>({
  'd5-00-01 eltako_tf_contact': [stateLook('contact', 'window')],
  eltako_contact: [stateLook('contact', ({ _target }) => (_target === 'door' ? 'door' : 'window'))],
  'a5-14-0a a5-14-09': [stateLook('state', 'window')],
  'f6-10-00': [stateLook('window', 'window')],
  eltako_heat: [stateLook('alarm', 'heat'), ['temperature', '°C']],
  eltako_tf_smoke: [either('smoke', 'smoke', 'alarm')],
  'f6-05-02': [stateLook('smoke', 'smoke')],
  'a5-04-02 a5-04-03': [plainLook('heater', 'thermo'), ['temperature', '°C'], ['humidity', '%']],
  eltako_tf_thermo: [plainLook('heater', 'thermo'), ['temperature', '°C'], ['setpoint', '°C']],
  'eltako_motion eltako_motion2 eltako_motion2_noBat': [stateLook('state', 'motion'), ['illumination', 'lx']],
  'eltako_lux eltako_lux2 eltako_tf_lux': [plainLook('sun', 'sun-8'), ['illumination', 'lx']],
  'eltako_tf_motion eltako_fabh130': [either('motion', 'motion', 'motion')],
  eltako_dimmer_knob: [stateLook('state', 'switch'), ['level', '%']],
  eltako_tf_input: [either('input', 'input', 'on', 'off')],
  'eltako_fkc eltako_fkf': [stateLook('keycard', 'keycard')],
  eltako_water_m3: [either('water', 'water', 'water')],
  'eltako_f3z14d_ec eltako_powermeter eltako_dsz14drsz eltako_fsdg14': [
    plainLook('energymeter_s', 'undefined'),
    ['power', 'W'],
  ],
  eltako_f3z14d_gc: [plainLook('gas_meter', 'middle'), ['meter_gas', 'm³']],
  eltako_f3z14d_wc: [plainLook('water_meter', 'middle'), ['meter_water', 'm³']],
});

export class MEltakoSensorTestView extends MEltakoBaseTestView {
  private readonly sensor = SENSORS.get(this._device.info.data ?? '');
  /**
   * A kind without a row still gets a panel, with this picture and no words.
   */
  override readonly look = this.sensor?.[0] ?? plainLook('window', 'undefined');
  override readonly told = (this.sensor?.slice(1) ?? []) as ToldLine[];
}

const PRESSES = ['pressed', 'released'];

/** Says which button was pressed. The battery and the reception, which come with it, are none. */
export class MEltakoButtonTestView extends MEltakoBaseTestView {
  /**
   * Asks for a press until the first change of a button replaces the text.
   */
  private readonly box = el('output', { class: 'eltako-test-box' }, text('t_learn_eo_eltako_press_btn'));
  /** Gateways tell of all buttons at once. */
  private readonly last = new Map<string, StateValue>();

  protected override renderControls(root: HTMLElement): void {
    root.classList.add('eltako-test');
    root.append(this.box);
  }
  /**
   * The box is already placed by renderControls; the base's version would add a second one.
   */
  protected override renderMore(): void {}
  protected override _onUpdate(name: string, value: StateValue = this._states.get(name)): void {
    // Other states arrive here as well; their values are neither of the two words, so they leave
    // the box alone.
    if (!PRESSES.includes(String(value))) return;
    // A button not heard of yet counts as released. If the first report says A is pressed and B
    // released, only A differs from before and is written; B's part can't overwrite it. When A is
    // let go, the box tells that too.
    const before = this.last.get(name) ?? 'released';
    this.last.set(name, value);
    if (value !== before) fill(this.box, text(`status_${name}`), ': ', stateText(value));
  }
}
