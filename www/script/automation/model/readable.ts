/**
 * Which stored entries this app can read. Rules, tasks, scenes and the alarm come from gateways, where other writers may
 * have left odd ones: those are shown as unknown and stay as they are.
 */
import { isPlainRecord } from '../../core/readers';
import { isNumber } from './values';

type Test = (value: unknown) => boolean;

const isText: Test = (value) => typeof value === 'string';
const isWeek: Test = (value) => /^[01]{7}$/.test(String(value));
const isTime: Test = (value) => /^\d\d?:\d\d$/.test(String(value));

const any =
  (...tests: Test[]): Test =>
  (value) =>
    tests.some((test) => test(value));
/** Fields that nobody has set yet are none, or null. */
const open = (test: Test): Test => any((value) => value === undefined || value === null, test);
const listOf =
  (test: Test): Test =>
  (value) =>
    Array.isArray(value) && value.every(test);
/** Other fields may hold anything. */
const recordOf =
  (fields: Record<string, Test> = {}): Test =>
  (value) =>
    isPlainRecord(value) && Object.entries(fields).every(([name, test]) => test(value[name]));

const isStateTest = any(
  recordOf({ value: isText, states: listOf(() => true) }),
  recordOf({ value: isText, comp: recordOf({ operator: isText }) }),
);
const isState = any(
  recordOf({ devices: listOf(recordOf({ device: open(recordOf()) })), data: open(listOf(isStateTest)) }),
  recordOf({ sys: isText, data: recordOf({ state: isText }), comp: recordOf() }),
);

/** What a field means is the same wherever it stands. */
const FIELDS: Record<string, Test> = {
  // Rules and the alarm
  state: isState,
  event: recordOf({ data: recordOf() }),
  astro: isText,
  time: any(isTime, isNumber, recordOf({ from: isTime, until: isTime, days: isWeek })),
  days: isWeek,
  command: open(any(isText, recordOf())),
  delay: open(isNumber),
  device: open(recordOf()),
  // Tasks and app scenes
  type: open(isText),
  subtype: isText,
  status: any(isText, recordOf({ ref: recordOf() })),
  week: isWeek,
  startTime: isTime,
  endTime: isTime,
  ir: recordOf({ code: isText }),
};

/** A key of a remote control, or what a cloud's device can do, may be called "alarm" too. */
export const isSound = ({ command, value, device }: Record<string, unknown>): boolean =>
  command === 'alarm' && value !== undefined && Object(device).mod !== 'cloud';

/** Without these, an entry of its kind says nothing. */
const KINDS: [is: (entry: Record<string, unknown>) => boolean, form: Test][] = [
  [isSound, recordOf({ value: recordOf({ volume: isNumber, time: isNumber }) })],
  [({ subtype }) => subtype === 'wait', recordOf({ value: isNumber })],
  [
    ({ subtype }) => subtype === 'audio',
    any(
      recordOf({ command: recordOf({ repeat: isNumber, volume: isNumber }) }),
      recordOf({ command: recordOf({ ref: recordOf({ ext: recordOf({ time: isNumber, volume: isNumber }) }) }) }),
    ),
  ],
  [({ type }) => type === 'timer', recordOf({ time: isTime, week: isWeek })],
  [({ type }) => type === 'timespan', recordOf({ startTime: isTime, endTime: isTime, week: isWeek })],
  [({ type }) => type === 'device.status', recordOf({ device: recordOf() })],
  [({ classid }) => classid === 'sleep', recordOf({ time: isNumber })],
  [({ classid }) => classid === 'command', recordOf({ action: recordOf({ device: recordOf() }) })],
];

export const isReadable = (entry: unknown): boolean =>
  isPlainRecord(entry) &&
  Object.entries(FIELDS).every(([name, test]) => !(name in entry) || test(entry[name])) &&
  KINDS.every(([is, form]) => !is(entry) || form(entry));

/** What should be a list, and may be nothing or nonsense. */
export const asList = <T>(value: readonly T[] | null | undefined): T[] => (Array.isArray(value) ? [...value] : []);
