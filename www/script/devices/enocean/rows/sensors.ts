/** EnOcean sensors: one row, and a table of what each kind shows. */
import { isKnown, type StateValue } from '../../../core/records';
import { spread } from '../../choice';
import {
  foundLook,
  type Look,
  type MarkLine,
  plainLook,
  StateRow,
  stateLook,
  type TileLine,
  type ValueLine,
} from '../../kit/rows';
import { isTrue, numberIn, saysYes } from '../../state-control';
import { knob, opening } from '../targets';
import { WEATHER } from './weather';

/**
 * What a kind of sensor shows. Only the picture is required; whatever is left out stays empty in
 * the row.
 */
interface Sensor {
  look: Look;
  values?: readonly ValueLine[];
  tiles?: readonly TileLine[];
  marks?: readonly MarkLine[];
  /**
   * Set for sensors whose silence is good news. Their rows count as known before any state has
   * arrived.
   */
  isWellInSilence?: true;
}

// Pictures

/** Sensors that only speak up when there is danger are well until then. */
function danger(state: 'smoke' | 'water'): Sensor {
  // Only the picture is replaced. An unknown value is passed on as false, so a smoke sensor that
  // has told nothing shows 'smoke/ok.png' instead of a picture for the unknown.
  const told = foundLook(state, state, state);
  const picture: Look['picture'] = (info, value = '?') => told.picture(info, isKnown(value) ? value : false);
  return { look: { ...told, picture }, isWellInSilence: true };
}

/** A level by name, from the highest. What isn't known has a picture of its own. */
const graded = (
  state: string,
  folder: string,
  unknown: string,
  levels: readonly [from: number, name: string][],
): Look => ({
  states: [state],
  // Takes the first level whose border isn't above the value, which is why the levels must run
  // from high to low: with 0 in front, it would match every reading. For voct 220 gives 'voct_low'
  // and 221 'voct_middle'. The empty default stands for a state that was never told.
  picture(info, value = '') {
    const level = numberIn(value);
    const name = level === null ? unknown : levels.find(([from]) => level >= from)?.[1];
    return plainLook(folder, name).picture(info);
  },
});
const gas = graded('voct', 'co2', 'voct', [
  [661, 'voct_high'],
  [221, 'voct_middle'],
  [0, 'voct_low'],
]);
/**
 * 1199 is still low, 1200 is middle and 2000 is high.
 */
const carbonDioxide = graded('co2', 'co2', 'undefined', [
  [2000, 'high'],
  [1200, 'middle'],
  [0, 'low'],
]);
const thermometer = plainLook('temp');

// Values

const decimals =
  (count: number) =>
  (value: StateValue): StateValue =>
    numberIn(value)?.toFixed(count) ?? value;
const TEMPERATURE: ValueLine = ['temperature', '°C'];
const HUMIDITY: ValueLine = ['humidity', '%'];
const LIGHT: ValueLine = ['illumination', 'lx'];
/**
 * 21 shows as "21.0 °C". What isn't a number passes through unchanged.
 */
const ONE_DECIMAL: ValueLine = ['temperature', '°C', decimals(1)];
/**
 * Makes a tile from a state and its unit. A format in the value line isn't taken along, and an
 * unknown value shows as "? °C".
 */
const tile = ([state, unit]: ValueLine, picture: string): TileLine => [
  [state],
  picture,
  (value = '?') => `${value} ${unit}`,
];
const SETPOINT: ValueLine = ['setpoint', '°C'];

// Marks

const lowBattery: MarkLine = [['lowbat'], (isLow) => (saysYes(isLow) ? 'icons/sensors/battery_low.png' : null)];
/** Tells a good battery too, once the sensor has measured it. */
const battery: MarkLine = [
  ['lowbat', 'voltage'],
  (isLow = '?', voltage = '?') => {
    // A low battery wins over any voltage that was measured.
    if (saysYes(isLow)) return 'icons/sensors/battery.png';
    // Needs both a known lowbat and a voltage above zero. '0.0' is turned into a number first and
    // so gives no mark, though as a string it would count as true.
    return isKnown(isLow) && Number(voltage) > 0 ? 'icons/sensors/battery_full.png' : null;
  },
];
const vibration: MarkLine = [['vibration'], (shakes) => (saysYes(shakes) ? 'icons/warning.png' : null)];
const handleLock: MarkLine = [
  ['error', 'locked'],
  (error = '?', locked = '?') => {
    // An error comes before the lock: a handle that is locked and 'jammed' shows the warning.
    if (isKnown(error) && error !== 'no_error') return 'icons/warning.png';
    // A lock that hasn't told anything still has a mark, with a picture for the unknown.
    return `icons/sensors/${isKnown(locked) ? (isTrue(locked) ? 'locked' : 'unlocked') : 'undefined'}.png`;
  },
];
const handleBattery: MarkLine = [
  ['lowbat', 'battery'],
  (isLow = '?', level = '?') => {
    // The handle's own warning outranks its level, so lowbat at a level of 90 still shows the low
    // battery.
    if (saysYes(isLow)) return 'icons/sensors/battery_low.png';
    // The null means no mark at all. The undefined below is different: it leaves the picture that
    // is already there. From 20 the battery is medium and from 60 full.
    if (!isKnown(isLow) || !isKnown(level)) return null;
    // What is lower, the handle tells as a low battery.
    return Number(level) < 20 ? undefined : `icons/sensors/battery_${Number(level) >= 60 ? 'full' : 'medium'}.png`;
  },
];

/**
 * One entry per way of showing things; a key may list several kinds, separated by spaces. Where
 * the folder is given as opening or knob instead of a name, it depends on the device, so a contact
 * can show a door or a window. Keep the names of the states exact: a row follows only what its
 * entry names.
 */
const sensors = spread<Sensor>({
  // Openings
  eltako_contact: { look: stateLook('contact', opening) },
  eltako_tf_contact: { look: stateLook('contact', opening), marks: [battery] },
  'a5-14-01 a5-14-09': { look: stateLook('state', opening), marks: [battery] },
  'a5-14-0a': { look: stateLook('state', opening), marks: [battery, vibration] },
  'f6-10-00': { look: stateLook('window', opening) },
  hoppe_door: { look: stateLook('door', opening) },
  'd2-06-40': { look: stateLook('window', opening), marks: [handleLock, handleBattery] },
  eltako_fstap: { look: stateLook('state', 'sensors') },

  // Danger
  'f6-05-02': { look: stateLook('smoke', 'smoke'), marks: [lowBattery] },
  eltako_tf_smoke: { look: foundLook('smoke', 'smoke', 'alarm'), values: [TEMPERATURE] },
  eltako_heat: { look: stateLook('alarm', 'heat'), values: [TEMPERATURE] },
  eltako_water_m3: { look: foundLook('water', 'water', 'water') },
  'afriso_water_con afriso_water_eco': danger('water'),
  afriso_asd_10: danger('smoke'),

  // Presence
  'eltako_fkc eltako_fkf': { look: stateLook('keycard', 'keycard') },
  eltako_tf_input: { look: stateLook('input', 'input', (value) => (saysYes(value) ? 'on' : 'off')) },
  eltako_dimmer_knob: { look: stateLook('state', knob), values: [['level', '%']] },
  'eltako_motion eltako_motion2': { look: stateLook('state', 'motion'), values: [LIGHT], marks: [battery] },
  eltako_motion2_noBat: { look: stateLook('state', 'motion'), values: [LIGHT] },
  'eltako_tf_motion eltako_fabh130 opus_sms_std': { look: foundLook('motion', 'motion', 'motion') },
  eltako_fb55b_v2: { look: foundLook('motion', 'motion', 'motion'), marks: [battery] },
  eltako_fbh65tf: {
    look: foundLook('motion', 'motion', 'motion'),
    tiles: [
      tile(LIGHT, 'icons/sun/sun.png'),
      tile(TEMPERATURE, 'icons/temp/stateless.png'),
      tile(HUMIDITY, 'icons/hum/humidity_small.png'),
    ],
  },
  opus_sms_aw: { look: foundLook('motion', 'motion', 'motion'), values: [LIGHT, ['voltage', 'Volt']] },
  opus_sms_multifnc: { look: foundLook('motion', 'motion', 'motion'), values: [TEMPERATURE, HUMIDITY] },

  // Air and light
  'a5-09-04': { look: plainLook('co2', 'co2'), values: [['co2', 'ppm'], TEMPERATURE, HUMIDITY] },
  'a5-09-08 a5-09-09': { look: carbonDioxide, values: [['co2', 'ppm', decimals(0)]] },
  eltako_flgtf: { look: gas, values: [['voct', 'ppb']] },
  'a5-02-05': { look: plainLook('temp', 'temperature'), values: [TEMPERATURE] },
  'a5-04-02': { look: plainLook('temp', 'temperature'), values: [TEMPERATURE, HUMIDITY] },
  'a5-04-01 a5-04-03 a5-10-12': {
    look: plainLook('temp', 'ok'),
    values: [ONE_DECIMAL, ['humidity', '%', decimals(0)]],
  },
  'a5-10-03': { look: plainLook('temp', 'ok'), values: [ONE_DECIMAL, ['setpoint', '°C', decimals(1)]] },
  'eltako_thermo eltako_tf_thermo eltako_ftr65hb eltako_ftr78s': {
    look: thermometer,
    values: [TEMPERATURE, SETPOINT],
  },
  'eltako_buth_temp eltako_buth_humid': { look: thermometer, values: [TEMPERATURE, SETPOINT, HUMIDITY] },
  'eltako_lux eltako_lux2 eltako_tf_lux': { look: plainLook('sun', 'sun-8'), values: [LIGHT] },
  eltako_weather: WEATHER,
});

/**
 * The table holds everything that differs between the kinds, so a new sensor usually needs an
 * entry there and no class.
 */
export class SensorRow extends StateRow {
  /**
   * Stays undefined for a kind without an entry, which then shows its 'state' as an opening, with
   * no values, tiles or marks. The fields below read it and must come after it.
   */
  private readonly sensor = sensors.get(this._device.info.data ?? '');
  protected readonly look = this.sensor?.look ?? stateLook('state', opening);
  protected override readonly values = this.sensor?.values ?? [];
  protected override readonly tiles = this.sensor?.tiles ?? [];
  protected override readonly marks = this.sensor?.marks ?? [];

  /**
   * For the silent danger sensors the row is known from the start. All others leave it to the base
   * class.
   */
  protected override _isKnown(): boolean {
    return !!this.sensor?.isWellInSilence || super._isKnown();
  }
}
