/** The Homematic IP access point behind its cloud: some devices, and the groups that it makes of them. */
import type { CloudDeviceRow } from './cloud-devices';

type States = Record<string, unknown>;

/**
 * Each name gets an empty object of its own, so "on off" becomes { on: {}, off: {} }. Empty means
 * that the command has no range of values.
 */
const names = (commands: string): Record<string, object> =>
  Object.fromEntries(commands.split(' ').map((name) => [name, {}]));
const percent = { value: { min: 0, max: 100, step: 1 } };
const LED_COLOURS = ['off', 'blue', 'green', 'torqoise', 'red', 'purple', 'yellow', 'white'];

/** Milliseconds in which the access point asks its devices whether all is closed. With the garage open it isn't armed. */
const ARMING_TIME = 3000;

/**
 * Makes all rows and their states anew on each call. The closures in here keep hold of these state
 * objects, so a change has to be merged into them; with a replaced object they would go on reading
 * the old one.
 */
export function accessPoint(): CloudDeviceRow[] {
  const security: States = {
    window: 'closed',
    motion: false,
    moisture: false,
    presence: false,
    power_failure: false,
    smoke: false,
    smoke_alarm_detail: 'idle_off',
    water: false,
  };
  // Two devices need this object: it is the states of D7 itself, and arm reads its door. With a
  // copy in D7, arm would find the door closed whatever D7 was told.
  const garage: States = { door: 'closed', light: 'off' };
  // Gives the change for now and plans the later one. "full_protection" first gives "arming";
  // after 3000 ms it becomes "full_protection" if the garage door is closed then, or "disarmed" if
  // it is open.
  const arm = (states: States, mode: unknown): States => {
    if (mode === 'disarmed') return { alarm_mode: mode };
    const timer = setTimeout(() => {
      // The door is read when the time is up, so one that closes during the 3 seconds still
      // counts. This writes to the states directly, as the change that arm returned was merged
      // long before.
      Object.assign(states, { alarm_mode: garage.door === 'closed' ? mode : 'disarmed' });
    }, ARMING_TIME);
    // A waiting timer would keep a Node process alive. Where timers are plain numbers there is no
    // unref, hence the optional call.
    timer.unref?.();
    return { alarm_mode: 'arming' };
  };
  return [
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
      states: { temperature: 22.5, humidity: 51, state: 22, mode: 'manu', boost: false },
      commands: { temperature: { value: { min: 5, max: 30, step: 0.5 } }, mode: { values: ['manu', 'boost'] } },
      // The wanted temperature goes to "state": a command of 21 sets state to 21 and leaves
      // temperature at 22.5, which the usual reaction would overwrite.
      react: (_states, command, value) => {
        if (command === 'temperature') return { state: value };
        // Boosting leaves the mode as it was; any other value ends the boost and becomes the mode.
        return value === 'boost' ? { boost: true } : { boost: false, mode: value };
      },
    },
    {
      id: 'D4',
      name: 'Bathroom blind',
      type: 'blind',
      room: 'Bathroom',
      model: 'HmIP-BBL',
      states: { position: 40, rotation: 50 },
      commands: { ...names('up stop down stepUp stepDown'), position: percent, rotation: percent },
    },
    {
      id: 'D5',
      name: 'Stairs light',
      type: 'dimmer',
      room: 'Hall',
      model: 'HmIP-BSL',
      states: { state: 'on', brightness: 60, color: 'green' },
      commands: { ...names('toggle'), brightness: percent, color: { values: LED_COLOURS } },
    },
    {
      id: 'D6',
      name: 'Hall siren',
      type: 'siren',
      room: 'Hall',
      model: 'HmIP-ASIR',
      states: { state: 'off', battery: 90 },
      commands: names('test_optical test_acoustic'),
    },
    {
      id: 'D7',
      name: 'Garage door',
      type: 'door',
      room: 'Garage',
      model: 'HmIP-MOD-TM',
      states: garage,
      commands: names('open stop close on off'),
      // "stop" has no entry and changes nothing. Without this function, "open" would set a state
      // "pulled" by the common table, and "close" would do nothing.
      react: (_states, command) =>
        ({ open: { door: 'open' }, close: { door: 'closed' }, on: { light: 'on' }, off: { light: 'off' } })[command] ??
        {},
    },
    { id: 'G1', name: 'Bathroom', type: 'room', room: 'Bathroom', states: { temperature: 22.5, lowbat: false } },
    { id: 'G2', name: 'Security', type: 'security', states: security },
    {
      id: 'G3',
      name: 'Outside',
      type: 'enviroment',
      states: { temperature: 14.2, humidity: 62, illumination: 18400, raining: false, windSpeed: 9.4 },
    },
    {
      id: 'G4',
      name: 'Access point',
      type: 'home',
      states: {
        alarm: false,
        alarm_mode: 'disarmed',
        temperature: 14.2,
        max_temperature: 17.8,
        min_temperature: 8.1,
        humidity: 62,
        weather_condition: 'LIGHT_CLOUDY',
        wind_direction: 225,
        wind_speed: 9.4,
      },
      commands: { alarm_mode: { values: ['disarmed', 'external_protection', 'full_protection'] } },
      // Hands over the live states, because the timer in arm writes to them later.
      react: (states, _command, value) => arm(states, value),
    },
  ];
}
