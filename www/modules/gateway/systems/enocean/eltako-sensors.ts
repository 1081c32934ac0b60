/** What Eltako's EnOcean sensors and buttons tell, and those of other makers that are of the same kinds. */
import { alike, type Kind, type Kinds } from '../../kit/kinds';

const BATTERY = 'lowbat=true|false, voltage:0-5/0.1V';
const LIGHT = 'illumination:0-100000lx';
const TEMPERATURE = 'temperature:-40-65°C';
const HUMIDITY = 'humidity:0-100%';

const buttons = (...names: string[]): string => names.map((name) => `${name}=pressed|released`).join(', ');

/** So some tasks and rules store the state of a motion sensor. */
const ON_OFF = { 'state=on': 'motion', 'state=off': 'no_motion' } as const;
const motion: Kind = { status: `state=motion|ok, ${LIGHT}, ${BATTERY}` };

/** The K2+ calls the rockers by their letters alone. */
export const K2PLUS_BUTTON4: Kind = { status: buttons('AI', 'AO', 'BI', 'BO') };

export const ELTAKO_SENSORS: Kinds = {
  ...alike('eltako_fkc eltako_fkf', { status: 'keycard=inserted|removed' }),
  'f6-05-02': { status: 'smoke=alarm|ok, lowbat=true|false' },
  eltako_tf_smoke: { status: `smoke=true|false, ${TEMPERATURE}, lowbat=true|false` },
  eltako_heat: { status: `alarm=alarm|ok, ${TEMPERATURE}` },
  eltako_water_m3: { status: 'water=true|false' },
  eltako_contact: { status: 'contact=open|closed' },
  eltako_tf_contact: { status: `contact=open|closed, ${BATTERY}` },
  'a5-14-01': { status: `state=open|closed, ${BATTERY}` },
  'a5-14-09': { status: `state=open|tilted|closed, ${BATTERY}` },
  'a5-14-0a': { status: `state=open|tilted|closed, vibration=true|false, ${BATTERY}` },
  eltako_fstap: { status: 'state=unlocked!open|locked' },
  eltako_tf_input: { status: 'input=true|false' },
  eltako_dimmer_knob: { status: 'state=on|off, level:0-100%' },

  'a5-09-04': { status: `co2:0-2550ppm, ${TEMPERATURE}, ${HUMIDITY}` },
  eltako_flgtf: { status: 'voct:0-65535ppb' },
  'a5-04-02': { status: `${TEMPERATURE}, ${HUMIDITY}` },
  'a5-02-05': { status: TEMPERATURE },
  ...alike('eltako_thermo eltako_tf_thermo eltako_ftr65hb eltako_ftr78s', {
    status: `${TEMPERATURE}, setpoint:0-40°C`,
  }),
  ...alike('eltako_buth_temp eltako_buth_humid', { status: `${TEMPERATURE}, setpoint:0-40°C, ${HUMIDITY}` }),

  eltako_motion: { ...motion, words: { 'state=ok': 'no_motion', ...ON_OFF } },
  eltako_motion2: motion,
  eltako_motion2_noBat: { status: `state=motion|ok, ${LIGHT}` },
  ...alike('eltako_tf_motion eltako_fabh130', { status: 'motion=true|false' }),
  eltako_fb55b_v2: { status: `motion=true|false, ${BATTERY}` },
  eltako_fbh65tf: { status: `motion=true|false, ${LIGHT}, ${TEMPERATURE}, ${HUMIDITY}` },
  ...alike('eltako_lux eltako_tf_lux', { status: LIGHT }),
  eltako_lux2: { status: `${LIGHT}, illumination2:0-100000lx` },
  /** The station sees little light with one sensor, and the sun with one for each side. */
  eltako_weather: {
    status:
      `wind:0-70m/s, rain_state=true|false, ${TEMPERATURE}, illumination:0-999lx, ` +
      's1:0-150klx, s2:0-150klx, s3:0-150klx, timeout=true|false, lowbat=true|false',
    words: { illumination: 'brightness' },
  },

  ...alike('eltako_button1 eltako_fzs', { status: buttons('button') }),
  eltako_button2: { status: buttons('buttonI', 'buttonO') },
  ...alike('eltako_button4 f6-02-01', { status: buttons('buttonAI', 'buttonAO', 'buttonBI', 'buttonBO') }),
  eltako_f6t: { status: buttons('buttonAI', 'buttonAO', 'buttonBI', 'buttonBO', 'buttonCI', 'buttonCO') },
  eltako_sec_button6: { status: buttons('button1', 'button2', 'button3', 'button4', 'button5', 'button6') },
};
