/**
 * What is stored for a choice: a device, what was chosen for it, and the exact record, each written down by hand in the
 * form that the gateways understand. Writers and readers of the editors are tested against these records, and the
 * simulated gateways run the same ones.
 */
import type { DeviceInfo, StateMap } from '../../core/records';
import type { Chosen } from './command-values';
import type { Watch } from './rule-triggers';
import type { RuleAction, RuleEntry } from './rules';
import type { StateItem } from './task-triggers';

/** Every device here has this id at its gateway, or as a device of the LAN, a remote control or a group. */
export const ID = '900';

/**
 * The tests use a case in both directions: the writer must turn `choice` into `stored`, and the
 * reader must turn `stored` back into `choice`. So a choice is written in the form that the reader
 * gives back, such as the text '2.0' for the threshold of a meter in a rule.
 */
interface Case<Choice, Stored> {
  what: string;
  info: Partial<DeviceInfo>;
  choice: Choice;
  /**
   * Rules compare this with `toEqual`, which ignores the order of keys and keys that are
   * undefined, but not a null or an additional field.
   */
  stored: Stored;
}

/**
 * No record below holds this address, because the device is named by its id at the gateway.
 */
const dimmer = { type: 'ENOCEAN', data: 'eltako_dimmer', address: '0A0B0C0D' };
/**
 * Triggers and tasks take a threshold in kilowatt-hours and store it in watt-hours, as text with
 * one decimal: 2.0 becomes '2000.0'. Conditions store the number as it was chosen.
 */
const meter = { type: 'ENOCEAN', data: 'eltako_fsdg14', address: '0A0B0C0E' };
/**
 * A rule's trigger stores a telegram's code for this lamp, while a rule's action stores the
 * address as it stands here. Neither holds the id.
 */
const lamp = { type: 'IT', data: 'switch', address: '1A2B018.0' };
/**
 * Type and data are those of `lamp`, so only the form of the address can tell a writer that the
 * code is made differently.
 */
const byHand = { type: 'IT', data: 'switch', address: 'A48' };
const bell = { type: 'IT', data: 'bell', address: '1A2F008.0' };
/**
 * A trigger stores the code of the key, an action the id of the remote control and the key's name.
 * The two codes differ in their last three digits only, so comparing just their beginnings would
 * confuse the keys.
 */
const remote = {
  type: 'CODE',
  address: 'IR:01',
  ircodes: {
    codes: [
      { key: 'mute', code: '26005C00AA514' },
      { key: 'Film', code: '26005C00AA729' },
    ],
  },
};
/**
 * It brings its own id, and records name it by that id instead of `ID`. Durations are chosen in
 * minutes and stored in seconds: 60 becomes 3600 and 5 becomes 300, both within min and max.
 */
const valve = {
  sys: 'cloudservice',
  module: 'gardena',
  connection: '1',
  id: 'gardena-2',
  type: 'valve',
  commands: { run: { value: { type: 'int', min: 60, max: 7200 } }, stop: {} },
};
/**
 * The state has no list of `values`, so a number is a threshold here and not an exact match. The
 * entry takes its `sys` from `module`, not from `sys`.
 */
const weather = {
  sys: 'cloudservice',
  module: 'netatmo',
  connection: '4',
  id: 'station',
  states: { temperature: { type: 'float', min: -40, max: 65, unit: '°C' } },
};
/** People read how far it is to close; it is told how far it stays open. */
const shutter = { type: 'ENOCEAN', data: 'elero_R10', address: '0A0B0C10' };
/**
 * Unlike the radio's shutter above, its position is stored as chosen: 30 stays 30.
 */
const fritzShutter = { mod: 'fritz', type: 'shutter', address: '11631' };
const window = { type: 'ENOCEAN', data: 'd2-06-20', address: '0A0B0C11' };
/**
 * Its command is stored with the address, and the four choices are joined to the command as
 * numbers, in the order alarmAudio, alarmVisual, alarmDur, alarmDurUnit. Only the duration, 3, is
 * a number already.
 */
const siren = { type: 'HM', _ver: 'k2+', data: 'ip_siren', address: '3014F711A0000A' };
/** The second gateway of the home, which the primary knows by this number. */
const UPSTAIRS = 2;

/**
 * The reference to a radio device at the primary gateway. It has no `gateway` field at all; a
 * device of another gateway has the number as text, '2', and a LAN device has its id outside of
 * `device`.
 */
const here = { device: { id: ID } };

interface WatchCase extends Case<Watch, RuleEntry> {
  /**
   * This goes to the writer and the reader, since the same device is stored differently for each
   * use, and it decides whether the test puts the entry under `trigger` or under `if.and`.
   */
  use: 'trigger' | 'condition';
  /** What the device or a key then says; nothing for what the cloud watches. */
  told?: StateMap | string;
}

/**
 * Each `told` has to fulfil its entry, because the test expects the rule to run: 2100 for a
 * threshold of 2000, or 20 for "at most 30". Positions of a shutter are not turned round here, as
 * they are in actions, and a `hyst` is converted along with its threshold: 0.5 becomes 500. A
 * telegram may be told under another name than the chosen event, as `switchState` is for the lamp.
 */
const watches: [WatchCase['use'], string, Partial<DeviceInfo>, Watch, RuleEntry, WatchCase['told']?][] = [
  [
    'trigger',
    'a door that opens',
    { type: 'ENOCEAN', data: 'd5-00-01', address: '0A0B0C0F' },
    { event: 'contact', operator: '=', value: 'open' },
    { state: { devices: [here], data: [{ value: 'contact', states: ['open'] }] } },
    { contact: 'open' },
  ],
  [
    'trigger',
    'a level, and how far it must fall again',
    dimmer,
    { event: 'level', operator: '>=', value: 60, hyst: 5 },
    { state: { devices: [here], data: [{ value: 'level', comp: { operator: '>=', value: 60, hyst: 5 } }] } },
    { level: 70 },
  ],
  [
    'trigger',
    'a device of another gateway',
    { ...dimmer, gateway: UPSTAIRS },
    { event: 'state', operator: '=', value: 'off' },
    { state: { devices: [{ device: { id: ID, gateway: '2' } }], data: [{ value: 'state', states: ['off'] }] } },
    { state: 'off' },
  ],
  [
    'trigger',
    'a meter, in watt-hours',
    meter,
    { event: 'energy', operator: '>=', value: '2.0' },
    { state: { devices: [here], data: [{ value: 'energy', comp: { operator: '>=', value: '2000.0' } }] } },
    { energy: 2100 },
  ],
  [
    'trigger',
    'a meter that was reset, and how far it must fall again',
    meter,
    { event: 'ongoing_energy_usage', operator: '>=', value: '2.0', hyst: 0.5 },
    {
      state: {
        devices: [here],
        data: [{ value: 'ongoing_energy_usage', comp: { operator: '>=', value: '2000.0', hyst: 500 } }],
      },
    },
    { ongoing_energy_usage: 2100 },
  ],
  [
    'trigger',
    'a time, in seconds',
    window,
    { event: 'remaining_time', operator: '<=', value: 300 },
    { state: { devices: [here], data: [{ value: 'remaining_time', comp: { operator: '<=', value: 300 } }] } },
    { remaining_time: 240 },
  ],
  [
    'trigger',
    'the position of a shutter, as it tells',
    shutter,
    { event: 'position', operator: '<=', value: 30, hyst: 10 },
    { state: { devices: [here], data: [{ value: 'position', comp: { operator: '<=', value: 30, hyst: 10 } }] } },
    { position: 20 },
  ],
  [
    'trigger',
    'a drive of another gateway, which counts its drives like the first',
    { type: 'ER', data: 'shutter', address: '01', gateway: UPSTAIRS },
    { event: 'mode', operator: '=', value: 'auto' },
    { state: { devices: [{ device: { id: ID, gateway: '2' } }], data: [{ value: 'mode', states: ['auto'] }] } },
    { mode: 'auto' },
  ],
  [
    'trigger',
    'the telegram of a Homematic device, by its whole name',
    { type: 'HM', data: 'contact', address: 'HM-Sec-SC.BidCos-RF.KEQ0012345' },
    { event: 'state', operator: '=', value: 'open' },
    { event: { sys: 'vantrel', data: { type: 'HM', data: 'HM-Sec-SC.BidCos-RF.KEQ0012345state=open' } } },
    { state: 'open' },
  ],
  [
    'trigger',
    'a device on the LAN',
    { mod: 'fritz', type: 'switch', address: '11630' },
    { event: 'state', operator: '=', value: 'on' },
    { state: { devices: [{ id: ID }], data: [{ value: 'state', states: ['on'] }] } },
    { state: 'on' },
  ],
  [
    'trigger',
    'the telegram of a lamp',
    lamp,
    { event: 'state', operator: '=', value: 'on' },
    { event: { sys: 'vantrel', data: { type: 'IT', data: '1A2B0190' } } },
    { switchState: 'on' },
  ],
  [
    'trigger',
    'a lamp whose three digits are set by hand',
    byHand,
    { event: 'state', operator: '=', value: 'on' },
    { event: { sys: 'vantrel', data: { type: 'IT', data: '0A0409' } } },
    { switchState: 'on' },
  ],
  [
    'trigger',
    'a bell, which only rings',
    bell,
    { event: 'state', operator: '=', value: 'ring' },
    { event: { sys: 'vantrel', data: { type: 'IT', data: '1A2F0080' } } },
    { state: 'ring' },
  ],
  [
    'trigger',
    'the key of a remote control',
    remote,
    { event: 'Film', operator: '=' },
    { event: { sys: 'vantrel', data: { type: 'IR', data: '26005C00AA729' } } },
    '26005C00AA729',
  ],
  [
    'trigger',
    'a device that the cloud watches',
    weather,
    { event: 'temperature', operator: '>=', value: 13 },
    {
      state: {
        sys: 'netatmo',
        data: { connection: '4', id: 'station', state: 'temperature' },
        comp: { value: 13, operator: '>=' },
      },
    },
  ],
  [
    'condition',
    'a lamp that is on',
    dimmer,
    { event: 'state', operator: '=', value: 'on' },
    { state: { devices: [here], data: [{ value: 'state', states: ['on'] }] } },
    { state: 'on' },
  ],
  [
    'condition',
    'a meter, as it tells',
    meter,
    { event: 'energy', operator: '>=', value: 1500 },
    { state: { devices: [here], data: [{ value: 'energy', comp: { operator: '>=', value: 1500 } }] } },
    { energy: 1600 },
  ],
];
/**
 * The names are needed for the titles of the tests, which insert `$use` and `$what`. A case
 * without `told` gets no such key, and the test then stops after writing and reading.
 */
export const WATCHES: WatchCase[] = watches.map(([use, what, info, choice, stored, told]) => ({
  use,
  what,
  info,
  choice,
  stored,
  ...(told !== undefined && { told }),
}));

/**
 * Three values can differ in one case: a shutter is chosen as 70, stored as 30 and heard as 30,
 * whereas a group is chosen and stored as `brightness` but its member hears `dimTo`.
 */
interface ActionCase extends Case<Chosen, RuleAction> {
  /** What the device is told by its gateway, where that differs from the choice. */
  heard?: { value: string; ext?: unknown };
}

/**
 * The form follows from how the device is reached. With an id at its gateway, the command is
 * '/cmd' and the details are an object in `value`; with an address only, they stand in the
 * command's query. LAN devices, groups, keys and cloud devices have the bare command beside their
 * reference. The shutter shows the turning round: to close it by 70 is to leave it open by 100 -
 * 70 = 30.
 */
const actions: [string, Partial<DeviceInfo>, Chosen, RuleAction, ActionCase['heard']?][] = [
  [
    'how far a shutter is to close, as how far it stays open',
    shutter,
    { value: 'moveTo', ext: 70 },
    { command: '/cmd', value: { XC_FNC: 'SendGenericCmd', data: { cmd: 'moveTo', value: 30 }, id: ID } },
    { value: 'moveTo', ext: 30 },
  ],
  [
    'a device that its gateway knows by an id',
    dimmer,
    { value: 'dimTo', ext: 40 },
    { command: '/cmd', value: { XC_FNC: 'SendGenericCmd', data: { cmd: 'dimTo', value: 40 }, id: ID } },
  ],
  [
    'a device of another gateway',
    { ...dimmer, gateway: UPSTAIRS },
    { value: 'off' },
    { command: '/cmd', value: { XC_FNC: 'SendGenericCmd', data: { cmd: 'off' }, id: ID }, gateway: '2' },
  ],
  [
    'a device that is told by its address',
    lamp,
    { value: 'on' },
    { command: '/cmd?XC_FNC=SendSC&type=IT&data=on&address=1A2B018.0' },
  ],
  [
    'a receiver that learned the codes of its remote control',
    { type: 'FX3', address: '0A1B', functions: { codes: [{ key: 'on', address: '0A1B', layer: '2', code: '05' }] } },
    { value: '0A1B2@05' },
    { command: '/cmd?XC_FNC=SendSC&type=FX3&data=0A1B2@05&address=0A1B' },
  ],
  [
    'a siren, by the numbers of its choices',
    siren,
    {
      value: 'triggerAlarm',
      ext: [
        { value: 'alarmAudio', ext: 'INTERNALLY_ARMED' },
        { value: 'alarmVisual', ext: 'BLINKING_ALTERNATELY_REPEATING' },
        { value: 'alarmDur', ext: 3 },
        { value: 'alarmDurUnit', ext: 'S' },
      ],
    },
    { command: '/cmd?XC_FNC=SendSC&type=HM&data=triggerAlarm12,1,3,0&address=3014F711A0000A' },
    { value: 'triggerAlarm' },
  ],
  ['a device on the LAN', fritzShutter, { value: 'position', ext: 30 }, { command: 'position', value: 30, id: ID }],
  [
    'a group',
    { common_type: 'grp', type: 'dimmer' },
    { value: 'brightness', ext: 30 },
    { command: 'brightness', value: 30, group: ID },
    { value: 'dimTo', ext: 30 },
  ],
  ['the key of a remote control', remote, { value: 'mute' }, { id: ID, command: 'mute' }],
  [
    'minutes of watering, in seconds',
    valve,
    { value: 'run', ext: 60 },
    {
      device: { mod: 'cloud', sys: 'gardena', data: { device: 'gardena-2' } },
      command: 'run',
      value: 3600,
    },
    { value: 'run', ext: 3600 },
  ],
];
/**
 * Without a `heard` of its own, a case expects the device to be told just what was chosen. The
 * tests compare only the fields named there, so the siren can leave out its `ext`.
 */
export const ACTIONS: ActionCase[] = actions.map(([what, info, choice, stored, heard]) => ({
  what,
  info,
  choice,
  stored,
  heard: heard ?? (choice as ActionCase['heard']),
}));

// Tasks hold the whole records of device and gateway besides what stands here

/** The K2+ tests states where the other gateways listen for telegrams. */
const K2_PLUS = 3;

interface StateCase extends Case<Pick<StateItem, 'status' | 'op' | 'value' | 'hysteresis'>, object> {
  /**
   * Required here, unlike in a rule's watch: every one of these cases is also run.
   */
  told: StateMap;
}
/**
 * The point of arming again lies on the other side of the threshold, with the opposite sign: "<=
 * 50" is armed above 60. States compared by name have null instead, and the meter has 0. The lamp
 * needs its `code` at its usual gateway, but at the K2+ it is tested by the state `switchState`
 * and has no code.
 */
const states: [string, Partial<DeviceInfo>, StateCase['choice'], object, StateMap][] = [
  [
    'a value by its name',
    dimmer,
    { status: 'state', op: '=', value: 'on', hysteresis: null },
    { status: 'state', op: '=', value: 'on', hysteresis: null },
    { state: 'on' },
  ],
  [
    'a threshold, and the point at which it is armed again',
    dimmer,
    { status: 'level', op: '<=', value: 50, hysteresis: { type: '>', state: 'level', value: 60 } },
    { status: 'level', op: '<=', value: 50, hysteresis: { type: '>', state: 'level', value: 60 } },
    { level: 40 },
  ],
  [
    'a meter, in watt-hours',
    meter,
    { status: 'energy', op: '>=', value: 2, hysteresis: 0 },
    { status: 'energy', op: '>=', value: '2000.0', hysteresis: 0 },
    { energy: 2100 },
  ],
  [
    'the position of a shutter, as it tells',
    shutter,
    { status: 'position', op: '>=', value: 70, hysteresis: { type: '<', state: 'position', value: 60 } },
    { status: 'position', op: '>=', value: 70, hysteresis: { type: '<', state: 'position', value: 60 } },
    { position: 80 },
  ],
  [
    'a telegram, with its code',
    lamp,
    { status: 'state', op: '=', value: 'on', hysteresis: null },
    { status: 'state', op: '=', value: 'on', hysteresis: null, code: '1A2B0190' },
    { switchState: 'on' },
  ],
  [
    'the same lamp at a K2+',
    { ...lamp, gateway: K2_PLUS },
    { status: 'switchState', op: '=', value: 'on', hysteresis: null },
    { status: 'switchState', op: '=', value: 'on', hysteresis: null },
    { switchState: 'on' },
  ],
];
/**
 * These two fields are the same for all cases. The test adds the records of device and gateway,
 * which exist only once the simulated home does.
 */
export const STATES: StateCase[] = states.map(([what, info, choice, stored, told]) => ({
  what,
  info,
  choice,
  stored: { type: 'device.status', cloud: false, ...stored },
  told,
}));

/** A command's name and value, as it stands in `command.ref`. */
type CommandCase = Case<Chosen, { sys?: string; cloud: boolean; command: { ref: object } }> & Pick<ActionCase, 'heard'>;
/**
 * The fourth member is only the `ref` of the command. The lamp becomes a dimmer by a `data` after
 * the spread; before it, the lamp's own 'switch' would win. Its value is joined to the name,
 * 'dimTo:40', but still heard as name and value, so that case needs no `heard`.
 */
const commands: [string, Partial<DeviceInfo>, Chosen, object, CommandCase['heard']?][] = [
  ['by name and value', dimmer, { value: 'dimTo', ext: 40 }, { value: 'dimTo', ext: 40 }],
  ['as the radio says it', { ...lamp, data: 'dimmer' }, { value: 'dimTo', ext: 40 }, { value: 'dimTo:40' }],
  [
    'by name and value at a K2+',
    { ...lamp, data: 'dimmer', gateway: K2_PLUS },
    { value: 'dimTo', ext: 40 },
    { value: 'dimTo', ext: 40 },
  ],
  [
    'how far a shutter is to close, as how far it stays open',
    shutter,
    { value: 'moveTo', ext: 70 },
    { value: 'moveTo', ext: 30 },
    { value: 'moveTo', ext: 30 },
  ],
  [
    'minutes of watering, in seconds',
    valve,
    { value: 'run', ext: 5 },
    { value: 'run', ext: 300 },
    { value: 'run', ext: 300 },
  ],
];
export const COMMANDS: CommandCase[] = commands.map(([what, info, choice, ref, heard]) => {
  const cloud = info.sys === 'cloudservice';
  // A cloud device is filed under its module and a radio device under its type: the valve gives
  // 'gardena' with `cloud` true, the dimmer 'ENOCEAN' with false.
  const stored = { sys: cloud ? info.module : info.type, cloud, command: { ref } };
  return { what, info, choice, stored, heard: heard ?? (choice as ActionCase['heard']) };
});
