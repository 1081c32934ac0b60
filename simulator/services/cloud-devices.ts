/** Devices behind the outside clouds: what each tells, and what its commands do. */
import { accessPoint } from './access-point';
import { nest } from './nest';

type States = Record<string, unknown>;

export interface CloudDeviceRow {
  id: string;
  name: string;
  type: string;
  /**
   * The live object, into which react and the timers write. Whoever holds it sees the changes, so
   * it must not be replaced by another.
   */
  states: States;
  /** Names of the commands; those with values give their range. */
  commands?: Record<string, unknown>;
  /** For a device whose commands do something else than those of the others. */
  react?(states: States, command: string, value: unknown): States;
  /** What a state told in words can read. */
  words?: Record<string, readonly string[]>;
  /** Its cloud can't reach it. */
  isOffline?: boolean;
  /**
   * Lets a row have further fields, such as room, model or temperature_unit. The price is that a
   * misspelt optional field passes the type check too.
   */
  [field: string]: unknown;
}

/**
 * Gives each command an empty object, which stands for one without values.
 */
const names = (commands: string): Record<string, object> =>
  Object.fromEntries(commands.split(' ').map((name) => [name, {}]));
const range = (min: number, max: number, step = 1) => ({ value: { min, max, step } });

/**
 * A row may spread this and set its own range after it, as Lightify does with 2000 to 6500 for
 * colorTemperature. The order matters: the later entry wins.
 */
const COLOUR_LIGHT = {
  ...names('on off toggle color effect'),
  brightness: range(0, 100),
  colorTemperature: range(1, 100),
};
const DRIVE = names('up stop down');
const PERCENT = range(0, 100);
const SWITCHED = { power: ['on', 'off'] };
const DOSE = range(60, 7200, 60);
const MOWER = 'park_until_next_timer park_until_further_notice start_resume_schedule start_override_timer';

/** A garage door needs a while, and stops on the way. */
const DOOR_RUN = 8000;
/**
 * For each command, what the door reads on its way and at its end. "stop" is missing on purpose of
 * the lookup in driveDoor, which takes a command without a way as a halt.
 */
const DOOR_WAYS: Record<string, [under: string, end: string]> = {
  up: ['opening', 'opened'],
  down: ['closing', 'closed'],
};
/**
 * Gives the state for now and lets a timer bring the final one. On "up", a closed door reads
 * "opening" at once and "opened" after 8000 ms; "stop" in between makes it "partial".
 */
function driveDoor(states: States, command: string): States {
  const way = DOOR_WAYS[command];
  // Only "opening" and "closing" end in "ing", so a door at rest keeps its state when it is told
  // to stop.
  if (!way) return /ing$/.test(String(states.state)) ? { state: 'partial' } : {};
  const [under, end] = way;
  // A door that is already there doesn't set off again; otherwise an open door would read
  // "opening" for 8 seconds.
  if (states.state === end) return {};
  const arrived = setTimeout(() => {
    // The state may have changed since the start. If it reads "partial" after a stop, or "closing"
    // after a turn, this timer must not put the door at its old end.
    if (states.state === under) states.state = end;
  }, DOOR_RUN);
  // Keeps a door on its way from holding up the end of a Node process.
  arrived.unref?.();
  return { state: under };
}

/**
 * Clockwise from north in steps of 45 degrees, with O for east: SW has the index 5, which is 225
 * degrees. Code that counts on the index needs this order.
 */
export const WINDS = ['N', 'NO', 'O', 'SO', 'S', 'SW', 'W', 'NW'];

/**
 * The time is fixed when the rows are made, not when they are read: hour(6) stays six hours after
 * that moment.
 */
const hour = (later: number): string => new Date(Date.now() + later * 3_600_000).toISOString();
const seconds = (): number => Math.floor(Date.now() / 1000);

/**
 * A function, so that each call gives rows with states and times of their own. The constants
 * above, such as DRIVE and COLOUR_LIGHT, are shared by several rows and calls, so nobody may
 * change them in place.
 */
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
      type: 'on/off plug-in unit',
      states: { state: 'off' },
      commands: names('on off toggle'),
    },
    {
      id: 'hue-3',
      name: 'Attic lamp',
      type: 'Dimmable light',
      states: { state: 'on', brightness: 100 },
      commands: { ...names('on off toggle'), brightness: range(0, 100, 5) },
      isOffline: true,
    },
  ],
  lightify: [
    {
      id: 'lightify-1',
      name: 'Balcony lamp',
      type: 'light',
      states: { state: 'off', brightness: 80, color: '66b0ff', colorTemperature: 2700 },
      commands: { ...COLOUR_LIGHT, colorTemperature: range(2000, 6500) },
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
      words: { wind_direction: WINDS, gust_direction: WINDS },
    },
  ],
  nuki: [
    {
      id: 'nuki-1',
      name: 'Front door',
      type: 'nuki',
      states: { state: 'locked' },
      words: { state: ['locked', 'unlocked', 'unlatched'] },
      commands: names('lock unlock unlatch lock_n_go lock_n_go_with_unlatch'),
    },
  ],
  tedee: [
    {
      id: 'tedee-1',
      name: 'Garden gate',
      type: 'doorlock',
      states: { state: 'locked', battery: 64 },
      words: { state: ['locked', 'unlocked', 'pulled'] },
      commands: names('lock unlock open'),
    },
  ],
  ivideon: [{ id: '100-abc', name: 'Drive', type: 'camera', states: {} }],
  doorbird: [{ id: 'doorbird-1', name: 'Doorbell', type: 'doorstation', states: {} }],
  novoferm: [
    {
      id: 'novoferm-1',
      name: 'Garage',
      type: 'garage',
      states: { state: 'closed' },
      commands: DRIVE,
      react: driveDoor,
    },
  ],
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
      words: { status: ['ok_cutting', 'ok_charging', 'parked_timer', 'parked_park_selected'] },
      commands: names(MOWER),
    },
    {
      id: 'gardena-2',
      name: 'Flower bed',
      type: 'valve',
      states: { state: 'closed', duration: 1800, error: 'no_message', service: 'ok' },
      words: { state: ['closed', 'manual_watering', 'scheduled_watering'] },
      commands: { run: DOSE, pause: DOSE, ...names('stop resume') },
    },
    {
      id: 'gardena-3',
      name: 'Irrigation control',
      type: 'ic24',
      states: { radio_level: 64, error: 'no_message', service: 'ok' },
      commands: names('stop_all_valve'),
    },
  ],
  homematic: accessPoint(),
  enet: [
    {
      id: 'enet-1',
      name: 'Dining table',
      type: 'dimmer',
      states: { power: 'on', brightness: 70 },
      words: SWITCHED,
      commands: { brightness: PERCENT, ...names('toggle') },
    },
    {
      id: 'enet-2',
      name: 'Study blind',
      type: 'blind',
      states: { position: 40, rotation: 50 },
      commands: { ...DRIVE, position: PERCENT, rotation: PERCENT },
    },
    {
      id: 'enet-3',
      name: 'Terrace awning',
      type: 'awning',
      states: { position: 0 },
      commands: { ...names('in out stop'), position: PERCENT },
    },
    {
      id: 'enet-4',
      name: 'Hall light',
      type: 'light',
      states: { power: 'off' },
      words: SWITCHED,
      commands: names('toggle'),
    },
    { id: 'enet-5', name: 'Stairs', type: 'brightness', states: { motion: false, brightness: 42.5 } },
    { id: 'enet-6', name: 'Power meter', type: 'energy', states: { consumption: 318 } },
    { id: 'enet-7', name: 'Wall button', type: 'button', states: {} },
    { id: 'enet-8', name: 'Good night', type: 'scene', states: {}, commands: names('activate') },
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
  nest: nest(),
  somfy: [
    {
      id: 'somfy-1',
      name: 'Winter garden',
      type: 'roller_shutter_positionable',
      states: { position: 0 },
      commands: { ...DRIVE, position: PERCENT },
    },
    {
      id: 'somfy-2',
      name: 'Gallery',
      type: 'exterior_blind_positionable_tiltable',
      states: { position: 50, rotation: 30 },
      commands: { ...DRIVE, position: PERCENT, rotation: PERCENT },
    },
  ],
});

/** What a command makes of the device's states. Others set the state of their own name, if there is one. */
const REACTIONS: Record<string, (states: States, value: unknown) => States> = {
  // These functions return only the fields that change and leave the states alone; react merges
  // them. They may use switched and moved, which are declared further down, because they run only
  // after the module has loaded.
  on: (states) => switched(states, 'on'),
  off: (states) => switched(states, 'off'),
  // Some devices keep this under state, others under power. Anything but "on" counts as off, so a
  // device with neither is switched on.
  toggle: (states) => switched(states, (states.state ?? states.power) === 'on' ? 'off' : 'on'),
  // The position tells how far it is closed: 0 is fully up, 100 fully down. Devices without a
  // position get the word instead.
  up: (states) => moved(states, 0, 'opened'),
  down: (states) => moved(states, 100, 'closed'),
  // For an awning, 0 is drawn in and 100 is fully out.
  in: () => ({ position: 0 }),
  out: () => ({ position: 100 }),
  lock: () => ({ state: 'locked' }),
  unlock: () => ({ state: 'unlocked' }),
  unlatch: () => ({ state: 'unlatched' }),
  // Goes straight to the end; that the door is unlocked for a while in between can't be seen in
  // the states.
  lock_n_go: () => ({ state: 'locked' }),
  lock_n_go_with_unlatch: () => ({ state: 'locked' }),
  // Made for a lock that knows the word "pulled". The garage door of the access point has an
  // "open" too, but its own react comes first.
  open: () => ({ state: 'pulled' }),
  run: (_states, duration) => ({ state: 'manual_watering', duration }),
  // Only watering by hand can be stopped here. Blinds need nothing, as up and down put them at
  // their end at once, and so their stop gives an empty change.
  stop: (states) => (states.state === 'manual_watering' ? { state: 'closed' } : {}),
  park_until_next_timer: () => ({ status: 'parked_timer' }),
  park_until_further_notice: () => ({ status: 'parked_park_selected' }),
  start_resume_schedule: () => ({ status: 'ok_cutting' }),
  start_override_timer: () => ({ status: 'ok_cutting_timer_overridden' }),
};

/**
 * Asks whether the field exists, not what it holds. "off" gives { state: "off" } for the reading
 * lamp and { power: "off" } for the dining table.
 */
const switched = (states: States, state: string): States => ('state' in states ? { state } : { power: state });
/**
 * Writes the field that the device has: "up" gives { position: 0 } for the study blind, and would
 * give { state: "opened" } for a device without a position.
 */
const moved = (states: States, position: number, state: string): States =>
  'position' in states ? { position } : { state };

/** Whoever speaks to all members of a group says some things that one of them can't do. */
export const understands = ({ commands = {} }: CloudDeviceRow, command: string): boolean =>
  Object.hasOwn(commands, command);

/**
 * Carries a command out without asking whether the device offers it; that question is what
 * understands answers.
 */
export function react({ states, react: own }: CloudDeviceRow, command: string, value: unknown): void {
  // A device's own function replaces the common table entirely. An empty change from it doesn't
  // fall back to usual.
  const change = own ? own(states, command, value) : usual(states, command, value);
  // Merges into the same object. The timers of the garage door and of the alarm hold on to it and
  // would otherwise write to states that nobody reads.
  Object.assign(states, change);
}
/**
 * The table comes first, then the state of the command's name, else nothing changes. For the
 * reading lamp, brightness with 30 gives { brightness: 30 }, while "effect" has neither a reaction
 * nor a state and gives an empty change.
 */
const usual = (states: States, command: string, value: unknown): States =>
  REACTIONS[command]?.(states, value) ?? (command in states ? { [command]: value } : {});
