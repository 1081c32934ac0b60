/** Thermostat, smoke alarm and camera behind Nest's cloud, which tells every temperature in both units. */
import type { CloudDeviceRow } from './cloud-devices';

type States = Record<string, unknown>;

/**
 * Celsius stays as it is, Fahrenheit is rounded to whole degrees: target_temperature 21 gives
 * target_temperature_c 21 and target_temperature_f 70, from 69.8.
 */
const inBoth = (degrees: Record<string, number>): States =>
  Object.fromEntries(
    Object.entries(degrees).flatMap(([name, celsius]) => [
      [`${name}_c`, celsius],
      [`${name}_f`, Math.round(celsius * 1.8 + 32)],
    ]),
  );

/** The single set point of heating is the low one of the pair, that of cooling the high one. */
function setTo(states: States, end: 'low' | 'high', value: number): States {
  // With both ends in use only the one asked for moves, and target_temperature keeps its former
  // value.
  if (states.mode === 'heat-cool') return inBoth({ [`target_temperature_${end}`]: value });
  // With a single set point the mode decides, not the command: tempLowTo 22 while cooling writes
  // target_temperature and target_temperature_high. Off and eco count as heating here.
  const own = states.mode === 'cool' ? 'high' : 'low';
  return inBoth({ target_temperature: value, [`target_temperature_${own}`]: value });
}

/**
 * The keys are command names and the values all the states that such a command changes together.
 * The key heat_cool has an underscore, but its mode is told with a hyphen, which is what setTo
 * compares with.
 */
const MODES: Record<string, States> = {
  off: { mode: 'off', hvac_mode: 'off', hvac_state: 'off' },
  eco: { mode: 'eco', hvac_mode: 'eco', hvac_state: 'off' },
  heat: { mode: 'heat', hvac_mode: 'heat', hvac_state: 'heating' },
  cool: { mode: 'cool', hvac_mode: 'cool', hvac_state: 'cooling' },
  heat_cool: { mode: 'heat-cool', hvac_mode: 'heat-cool', hvac_state: 'off' },
};

const ALARM = ['ok', 'warning', 'emergency'];

/**
 * Gives only the states that change, and none for a command it doesn't know. The two temperature
 * commands have to come first, as they have no row in MODES.
 */
function regulate(states: States, command: string, value: unknown): States {
  if (command === 'tempLowTo') return setTo(states, 'low', Number(value));
  if (command === 'tempHighTo') return setTo(states, 'high', Number(value));
  return MODES[command] ?? {};
}

/**
 * A function, so that each call makes new state objects and counts the camera's last hour from the
 * present.
 */
export const nest = (): CloudDeviceRow[] => [
  {
    id: 'nest-1',
    name: 'Hall thermostat',
    type: 'thermostat',
    states: {
      temperature_scale: 'C',
      temperature: 20.5,
      humidity: 45,
      is_locked: false,
      ...MODES.heat,
      ...inBoth({
        ambient_temperature: 20.5,
        target_temperature: 21,
        target_temperature_low: 21,
        target_temperature_high: 24,
        eco_temperature_low: 16,
        eco_temperature_high: 27,
        locked_temp_min: 18,
        locked_temp_max: 23,
      }),
    },
    words: { mode: Object.values(MODES).map(({ mode }) => String(mode)), hvac_state: ['heating', 'cooling', 'off'] },
    commands: Object.fromEntries(['tempLowTo', 'tempHighTo', ...Object.keys(MODES)].map((name) => [name, {}])),
    react: regulate,
  },
  {
    id: 'nest-2',
    name: 'Hall smoke alarm',
    type: 'smoke_co_alarm',
    states: { smoke_alarm_state: 'ok', co_alarm_state: 'ok', battery_health: 'ok' },
    words: { smoke_alarm_state: ALARM, co_alarm_state: ALARM, battery_health: ['ok', 'replace'] },
  },
  {
    id: 'nest-3',
    name: 'Garden camera',
    type: 'camera',
    states: { last_online: new Date(Date.now() - 3_600_000).toISOString() },
  },
];
