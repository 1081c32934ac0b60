/** Devices behind the outside clouds: what each tells, and what its commands do. */

type States = Record<string, unknown>;

export interface CloudDeviceRow {
  id: string;
  name: string;
  type: string;
  states: States;
  /** Names of the commands; those with values give their range. */
  commands?: Record<string, unknown>;
  [field: string]: unknown;
}

const names = (commands: string): Record<string, object> =>
  Object.fromEntries(commands.split(' ').map((name) => [name, {}]));
const range = (min: number, max: number, step = 1) => ({ value: { min, max, step } });

const COLOUR_LIGHT = {
  ...names('on off toggle color effect'),
  brightness: range(0, 100),
  colorTemperature: range(1, 100),
};
const DRIVE = names('up stop down');
const PERCENT = range(0, 100);
const DOSE = range(60, 7200, 60);
const MOWER = 'park_until_next_timer park_until_further_notice start_resume_schedule start_override_timer';

const hour = (later: number): string => new Date(Date.now() + later * 3_600_000).toISOString();
const seconds = (): number => Math.floor(Date.now() / 1000);

export const cloudDevices = (): Record<string, CloudDeviceRow[]> => ({
  hue: [
    {
      id: 'hue-1',
      name: 'Reading lamp',
      type: 'Extended color light',
      states: { state: 'on', brightness: 60, color: 'ffb066', colorTemperature: 40 },
      commands: COLOUR_LIGHT,
    },
    {
      id: 'hue-2',
      name: 'Coffee machine',
      type: 'On/Off plug-in unit',
      states: { state: 'off' },
      commands: names('on off toggle'),
    },
  ],
  netatmo: [
    {
      id: 'netatmo-1',
      name: 'Living room air',
      type: 'NAMain',
      states: {
        temperature: 21.4,
        humidity: 44,
        co2: 610,
        noise: 38,
        pressure: 1016,
        wifi_status: 52,
        measured: seconds(),
      },
    },
    {
      id: 'netatmo-2',
      name: 'Wind gauge',
      type: 'NAModule2',
      states: { wind_speed: 12, wind_direction: 'SW', gust_speed: 21, gust_direction: 'W', battery: 74, rf_status: 60 },
    },
  ],
  nuki: [{ id: 'nuki-1', name: 'Front door', type: 'smartlock', states: { state: 'locked' } }],
  tedee: [{ id: 'tedee-1', name: 'Garden gate', type: 'lock', states: { state: 'locked', battery: 64 } }],
  ivideon: [{ id: '100-abc', name: 'Drive', type: 'camera', states: {} }],
  doorbird: [{ id: 'doorbird-1', name: 'Doorbell', type: 'doorstation', states: {} }],
  novoferm: [{ id: 'novoferm-1', name: 'Garage', type: 'garage', states: { state: 'closed' }, commands: DRIVE }],
  gardena: [
    {
      id: 'gardena-1',
      name: 'Mower',
      type: 'mower',
      states: {
        battery_level: 85,
        wifi_status: 72,
        status: 'parked_timer',
        source_for_next_start: 'mower_charging',
        timestamp_next_start: hour(6),
      },
      commands: names(MOWER),
    },
    {
      id: 'gardena-2',
      name: 'Flower bed',
      type: 'valve',
      states: { state: 'closed', duration: 1800, error: 'no_message', service: 'ok' },
      commands: { run: DOSE, pause: DOSE, ...names('stop resume') },
    },
  ],
  homematic: [
    {
      id: 'D1',
      name: 'Hall switch',
      type: 'switch',
      room: 'Hall',
      model: 'HmIP-PSM',
      states: { state: 'on', power: 42, consumption: 18.4 },
      commands: names('on off toggle'),
    },
    {
      id: 'D2',
      name: 'Bathroom window',
      type: 'contact',
      room: 'Bathroom',
      model: 'HmIP-SWDO',
      states: { contact: 'closed', battery: 80 },
    },
    {
      id: 'D3',
      name: 'Bathroom heating',
      type: 'heater',
      room: 'Bathroom',
      model: 'HmIP-eTRV-2',
      states: { temperature: 22.5, humidity: 51, target_temperature: 22 },
      commands: { target_temperature: range(5, 30, 0.5) },
    },
    { id: 'G1', name: 'Bathroom', type: 'room', room: 'Bathroom', states: { temperature: 22.5 } },
  ],
  enet: [
    {
      id: 'enet-1',
      name: 'Dining table',
      type: 'dimmer',
      states: { power: 'on', brightness: 70 },
      commands: { brightness: PERCENT, ...names('toggle') },
    },
    {
      id: 'enet-2',
      name: 'Study blind',
      type: 'blind',
      states: { position: 40, rotation: 50 },
      commands: { ...DRIVE, position: PERCENT, rotation: PERCENT },
    },
  ],
  uhoo: [
    {
      id: 'uhoo-1',
      name: 'Bedroom air',
      type: 'uhoo',
      temperature_unit: '°C',
      states: {
        temperature: 19.8,
        humidity: 48,
        co2: 720,
        co: 0,
        pressure: 1015,
        voc: 110,
        dust: 6,
        no2: 12,
        ozone: 8,
        measured: seconds(),
      },
    },
  ],
  nest: [
    {
      id: 'nest-1',
      name: 'Hall thermostat',
      type: 'thermostat',
      states: {
        temperature_scale: 'C',
        ambient_temperature_c: 20.5,
        ambient_temperature_f: 69,
        temperature: 20.5,
        humidity: 45,
        mode: 'heat',
        hvac_mode: 'heat',
        hvac_state: 'heating',
        is_locked: false,
        target_temperature_c: 21,
        target_temperature_low_c: 19,
        target_temperature_high_c: 24,
        eco_temperature_low_c: 16,
        eco_temperature_high_c: 27,
      },
    },
  ],
  somfy: [
    {
      id: 'somfy-1',
      name: 'Winter garden',
      type: 'roller_shutter_positionable',
      states: { position: 0 },
      commands: { ...DRIVE, position: PERCENT },
    },
  ],
});

/** What a command makes of the device's states. Others set the state of their own name, if there is one. */
const REACTIONS: Record<string, (states: States, value: unknown) => States> = {
  on: (states) => switched(states, 'on'),
  off: (states) => ('mode' in states ? { mode: 'off', hvac_state: 'off' } : switched(states, 'off')),
  toggle: (states) => switched(states, (states.state ?? states.power) === 'on' ? 'off' : 'on'),
  up: (states) => moved(states, 0, 'opened'),
  down: (states) => moved(states, 100, 'closed'),
  lock: () => ({ state: 'locked' }),
  unlock: () => ({ state: 'unlocked' }),
  unlatch: () => ({ state: 'unlatched' }),
  lock_n_go: () => ({ state: 'locked' }),
  lock_n_go_with_unlatch: () => ({ state: 'locked' }),
  open: () => ({ state: 'pulled' }),
  run: (_states, duration) => ({ state: 'manual_watering', duration }),
  stop: (states) => (states.state === 'manual_watering' ? { state: 'closed' } : {}),
  tempLowTo: (_states, value) => ({ target_temperature_c: value, target_temperature_low_c: value }),
  tempHighTo: (_states, value) => ({ target_temperature_high_c: value }),
  eco: () => ({ mode: 'eco' }),
  heat: () => ({ mode: 'heat', hvac_mode: 'heat', hvac_state: 'heating' }),
  cool: () => ({ mode: 'cool', hvac_mode: 'cool', hvac_state: 'cooling' }),
  heat_cool: () => ({ mode: 'heat-cool', hvac_mode: 'heat-cool', hvac_state: 'off' }),
  park_until_next_timer: () => ({ status: 'parked_timer' }),
  park_until_further_notice: () => ({ status: 'parked_park_selected' }),
  start_resume_schedule: () => ({ status: 'ok_cutting' }),
  start_override_timer: () => ({ status: 'ok_cutting_timer_overridden' }),
};

const switched = (states: States, state: string): States => ('state' in states ? { state } : { power: state });
const moved = (states: States, position: number, state: string): States =>
  'position' in states ? { position } : { state };

export function react({ states }: CloudDeviceRow, command: string, value: unknown): void {
  const change = REACTIONS[command]?.(states, value) ?? (command in states ? { [command]: value } : {});
  Object.assign(states, change);
}
