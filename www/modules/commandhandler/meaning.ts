/** What a command does, by the table of its device's kind: what it stops, what it makes needless, and when it may go twice. */
import { NO_ANSWER } from '../../script/core/gateway';
import type { DeviceCommand, DeviceInfo, StateMap, StateValue } from '../../script/core/records';
import { devicemanager } from '../gateway/devicemanager';
import { statesAfter } from '../gateway/kit/effects';
import type { Descriptor } from '../gateway/kit/kinds';

const commandsOf = (info: DeviceInfo): Descriptor[] => devicemanager.kindOf(info).command ?? [];
const describe = (info: DeviceInfo, { value }: DeviceCommand): Descriptor | undefined =>
  commandsOf(info).find(({ ref }) => ref.value === value);

const STOP = /^stop(@|$)/i;
/** Some systems send another word, such as the "off" of Z-Wave's shutters: their tables name that "stop". */
export const isStop = (info: DeviceInfo, command: DeviceCommand): boolean =>
  STOP.test(command.value) || describe(info, command)?.name === 'stop';

/** Whether the device is on its way for a while after a command: then it can be stopped. */
export const isDrive = (info: DeviceInfo): boolean =>
  Object.hasOwn(Object(info.commands), 'stop') || commandsOf(info).some(({ name }) => STOP.test(name));

/** Commands of devices that no table knows, or whose steps no state tells: "lightToggle", "stepDown", "setNextLevel". */
const RELATIVE = /toggle|step|^(set)?(next|previous)/i;

export const isRelative = (info: DeviceInfo, command: DeviceCommand): boolean =>
  !!describe(info, command)?.isRelative || RELATIVE.test(command.value);

/** Where a lamp or a shade shall be in the end. */
const GOAL = /^(on|off|dimTo|up|down|(move|full|silent)(To|Up|Down))$/;
const isPlace = (info: DeviceInfo, command: DeviceCommand): boolean =>
  GOAL.test(command.value) || GOAL.test(describe(info, command)?.name ?? '');
/** Other levels, such as a temperature: of several only the last counts. */
const isLevel = (info: DeviceInfo, command: DeviceCommand): boolean =>
  typeof command.ext !== 'object' && /^(int|float)$/.test(describe(info, command)?.type ?? '');

/** Whether the command says where the device shall be in the end: then it may reach the device twice. */
export const isGoal = (info: DeviceInfo, command: DeviceCommand): boolean =>
  !isRelative(info, command) && (isPlace(info, command) || isLevel(info, command));

/** Whether the older command needn't be carried out any more when the newer one follows. */
export const outdates = (info: DeviceInfo, newer: DeviceCommand, older: DeviceCommand): boolean =>
  isGoal(info, newer) &&
  isGoal(info, older) &&
  (newer.value === older.value || (isPlace(info, newer) && isPlace(info, older)));

/** The states that the device will tell when it has carried the command out. */
export const outcomeOf = (
  info: DeviceInfo,
  command: DeviceCommand,
  known: (state: string) => StateValue | undefined,
): StateMap => statesAfter(devicemanager.kindOf(info), command, known);

/** What hosts say when a request never left or found nobody. After a mere time-out, it may have been carried out. */
const UNSENT =
  /refused|unreach|not ?found|no address|no connection|nobody|\bE(CONNREFUSED|HOSTDOWN|NETDOWN|AI_AGAIN)\b/i;

export function neverLeft(error: unknown): boolean {
  const { code, message = '' } = Object(error) as { code?: string; message?: string };
  return code === NO_ANSWER && UNSENT.test(message);
}

/** Whether only the answer may be missing. */
export const isAnswerLost = (error: unknown): boolean => Object(error).code === NO_ANSWER && !neverLeft(error);

/** Whether a failed command may be sent again on another way. "On" may; "toggle" would switch the light back. */
export const mayRepeat = (info: DeviceInfo, command: DeviceCommand, error: unknown): boolean =>
  !isRelative(info, command) || neverLeft(error);
