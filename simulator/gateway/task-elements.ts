/** The elements of tasks in the words of rules, so that one engine runs both. */
import { decodeCommand } from '../../www/modules/gateway/wire';
import { own } from '../../www/script/core/own';
import type { Action } from './acting';
import type { SimulatedGateway, Values } from './gateway';
import { type Entry, isBetween, isMet, isOn, isWithin, timeOf } from './watching';
import { listener } from './words';

/**
 * One shape serves triggers, conditions and actions, so every field is optional: `type`, or
 * `subtype` for actions, decides which ones are read.
 */
interface Element {
  type?: string;
  subtype?: string;
  device?: {
    type?: string;
    address?: string;
    sid?: string;
    id?: string;
    mod?: string;
    data?: string;
    module?: string;
    ip?: string;
  } | null;
  cloud?: boolean;
  status?: string;
  op?: string;
  value?: unknown;
  code?: string | null;
  hysteresis?: { value?: unknown } | null | 0;
  command?: { ref?: { value: unknown; ext?: unknown }; value?: string; [field: string]: unknown };
  time?: string;
  week?: string;
  startTime?: string;
  endTime?: string;
  [field: string]: unknown;
}
export interface TaskRecord {
  id: string;
  name?: string;
  active?: unknown;
  /**
   * Triggers stand in the outer `if`. The single branch under `then` holds the conditions in its
   * own `if` and the actions in its `then`.
   */
  root: { if: Element[]; then: [{ if: Element[]; then: Element[] }] };
  [field: string]: unknown;
}

/** By its number where the record has one: its address there may be longer than the one at the gateway. */
function referenceIn({ device }: Element, gateway: SimulatedGateway, command = ''): { sid?: string; id?: string } {
  const { type, address = '', sid, id } = device ?? {};
  // The checks for a filled `sid`, `id` or `address` keep a record without one from matching
  // devices that lack it too. Several devices may match, so `listener` picks with the command at
  // hand; without a match the result is empty and callers find neither number.
  const found = gateway.devices.filter(
    ({ about }) =>
      (!!sid && about.sid === sid) ||
      (!!id && about.id === id) ||
      (about.type === type && !!address && about.address === address),
  );
  return listener(found, command)?.about ?? {};
}

function stateEntry(element: Element, gateway: SimulatedGateway): Entry {
  const { status = '', op, value, code, hysteresis, device } = element;
  // A code makes it an event, whatever status or comparison the element has besides.
  if (code) return { event: { data: { type: device?.type, data: code } } };
  const { sid, id } = referenceIn(element, gateway);
  // The record holds the hysteresis as a second threshold, while the entry wants a distance: value
  // 20 with hysteresis 18 gives 2, and without one 20 - 20 gives 0. For text the result is NaN,
  // which does no harm with "=", where `hyst` isn't used.
  const hyst = Math.abs(Number(value) - Number((hysteresis || undefined)?.value ?? value));
  const test = op === '=' ? { states: [value] } : { comp: { operator: String(op), value, hyst } };
  // The `sid` goes first; the plain `id` is used only for a device that has no `sid`.
  const reference = id && !sid ? { id } : { device: { id: sid } };
  return { state: { devices: [reference], data: [{ value: status, ...test }] } };
}

/** Thresholds remember whether they were passed, so each element has one entry. */
const entries = new WeakMap<Element, Entry>();
/**
 * Keyed by the element object itself, so an entry lives as long as its element and the device is
 * looked up only at first use. Elements other than `device.status` already have the form of an
 * entry and pass as they are.
 */
function entryOf(element: Element, gateway: SimulatedGateway): Entry {
  const known =
    entries.get(element) ?? (element.type === 'device.status' ? stateEntry(element, gateway) : (element as Entry));
  entries.set(element, known);
  return known;
}

export const taskTriggers = ({ root }: TaskRecord, gateway: SimulatedGateway): Entry[] =>
  root.if.map((element) => entryOf(element, gateway));

/** The types of a task's triggers and conditions. Others are told as unknown. */
export const ELEMENTS = ['timer', 'timespan', 'astro', 'device.status', 'ir', 'logic.operator'];

function conditionHolds(element: Element, gateway: SimulatedGateway, now: Date): boolean {
  const { type, op, time = '', week: days, startTime: from, endTime: until, start, end } = element;
  if (type === 'timespan') return isBetween({ from: from!, until: until!, days, start, end }, now);
  // Times are compared as text, so both need the same padded form: "07:05" comes before "07:30".
  // Any operator but "<=" means from that time on.
  const isTime = op === '<=' ? timeOf(now) <= time : timeOf(now) >= time;
  if (type === 'timer') return isTime && isOn(days, now) && isWithin(start, end, now);
  return isMet(entryOf(element, gateway), gateway, now);
}

/** Conditions count from left to right, with "and" or "or" between each two. */
export function taskConditionsHold({ root }: TaskRecord, gateway: SimulatedGateway, now: Date): boolean {
  // Starting with true and "and" lets a task without conditions run, and leaves the first
  // condition to decide alone.
  let result = true;
  let isOr = false;
  for (const element of root.then[0].if) {
    if (element.type === 'logic.operator') {
      isOr = element.op === 'OR';
      continue;
    }
    // Worked out before it is joined, so that thresholds further right are still looked at when
    // the result is already settled. There is no precedence: true OR false AND false becomes (true
    // or false) and false, which is false.
    const next = conditionHolds(element, gateway, now);
    result = isOr ? result || next : result && next;
  }
  return result;
}

/**
 * The position is the number sent to the gateway, so the order must stay: "ledRed" is found at 3
 * and gives the data 0103.
 */
const LED_COLOURS = ['Off', 'Green', 'Blue', 'Red', 'Yellow', 'White', 'Purple', 'Cyan'];

/** What leaves the house: the element's fields stand in a record of their own, or beside its type. */
interface Sent {
  message?: string;
  recipients?: string;
  notification?: { message?: string; email?: string; device?: string };
}
/**
 * `message` is either the text itself or a record that holds everything. Inside a record a
 * `notification` goes before plain fields, and an email before a device.
 */
function sentBy({ message, recipients, ...element }: Element): string {
  const sent = (typeof message === 'object' ? message : { message, recipients }) as Sent;
  const { message: text, email, device } = sent.notification ?? {};
  if (element.subtype === 'http.action') return `a request to ${element.hostname}${element.pathname ?? ''}`;
  return `“${text ?? sent.message ?? ''}” to ${email ?? device ?? sent.recipients ?? 'nobody'}`;
}

/**
 * Tries the gateway's own light first, then cloud devices, which are named by module and id
 * without a lookup here, and last the devices of the gateway.
 */
function deviceAction(element: Element, gateway: SimulatedGateway): Action {
  const { ref, value = '' } = element.command ?? {};
  if (element.gwRgb) {
    const colour = LED_COLOURS.findIndex((name) => ref?.value === `led${name}`);
    return { command: `/cmd?XC_FNC=SendSC&type=RGB&data=010${colour}` };
  }
  if (element.cloud && ref) {
    const { module: sys, id: device } = element.device ?? {};
    return { device: { mod: 'cloud', sys, data: { device } }, command: ref.value, value: ref.ext };
  }
  const { sid, id } = referenceIn(element, gateway, decodeCommand(String(ref?.value ?? value)).value);
  const command = typeof ref?.value === 'object' ? (ref.value as Values) : decodeCommand(String(ref?.value ?? value));
  const { cmd = command.value, value: given } = command as Values;
  // An explicit `ext` beside the command wins. Otherwise a command such as { value: 'dimTo', ext:
  // 30 } sends "dimTo" with 30, while one with a `cmd` of its own sends that with its `value`.
  const data = { cmd, value: ref?.ext ?? (cmd === command.value ? (command as Values).ext : given) };
  // Without a `sid` the action names the device by id, falling back on the id in the record when
  // the lookup found nothing.
  if (!sid) return { id: id ?? element.device?.id ?? '', command: String(data.cmd), value: data.value };
  return { command: '/cmd', value: { XC_FNC: 'SendGenericCmd', id: sid, data } };
}

/** Players have a number at the gateway that drives them; the K2+ knows them by their addresses. */
function soundAction({ device, command }: Element): Action {
  // The `ip` steps in only where the record has no `address`.
  const { id, ip, address = ip } = device ?? {};
  const { ref, ...sound } = command ?? {};
  return { command: 'alarm', value: ref?.ext ?? sound, ...(id ? { id } : { speaker: address ?? '' }) };
}

const ACTIONS: Record<string, (element: Element, gateway: SimulatedGateway) => Action> = {
  wait: ({ value }) => ({ delay: Number(value) }),
  command: deviceAction,
  audio: soundAction,
  // The app keeps it for the cloud.
  cloud_action: () => ({}),
};
const sending = (element: Element): Action => ({ sends: sentBy(element) });

/**
 * A subtype without an entry in `ACTIONS` is taken for something sent out of the house. Each
 * element gives one action, so the order of waits and commands is kept.
 */
export const taskActions = ({ root }: TaskRecord, gateway: SimulatedGateway): Action[] =>
  root.then[0].then.map((element) => (own(ACTIONS, element.subtype) ?? sending)(element, gateway));
