/** The elements of tasks in the words of rules, so that one engine runs both. */
import { decodeCommand } from '../../www/modules/gateway/wire';
import type { Action } from './automation';
import type { SimulatedGateway, Values } from './gateway';
import { type Entry, isMet, isOn, timeOf } from './watching';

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
  active?: unknown;
  root: { if: Element[]; then: [{ if: Element[]; then: Element[] }] };
  [field: string]: unknown;
}

/** Records may hold a longer address than the gateway's. */
function referenceIn({ device }: Element, gateway: SimulatedGateway): { sid?: string; id?: string } {
  const { type, address = '', sid, id } = device ?? {};
  const found = gateway.devices.find(
    ({ about }) =>
      (!!sid && about.sid === sid) ||
      (!!id && about.id === id) ||
      (about.type === type && !!address && about.address === address),
  );
  return found?.about ?? {};
}

function stateEntry(element: Element, gateway: SimulatedGateway): Entry {
  const { status = '', op, value, code, hysteresis, device } = element;
  if (code) return { event: { data: { type: device?.type, data: code } } };
  const { sid, id } = referenceIn(element, gateway);
  const hyst = Math.abs(Number(value) - Number((hysteresis || undefined)?.value ?? value));
  const test = op === '=' ? { states: [value] } : { comp: { operator: String(op), value, hyst } };
  const reference = id && !sid ? { id } : { device: { id: sid } };
  return { state: { devices: [reference], data: [{ value: status, ...test }] } };
}

/** Thresholds remember whether they were passed, so each element has one entry. */
const entries = new WeakMap<Element, Entry>();
function entryOf(element: Element, gateway: SimulatedGateway): Entry {
  const known =
    entries.get(element) ?? (element.type === 'device.status' ? stateEntry(element, gateway) : (element as Entry));
  entries.set(element, known);
  return known;
}

export const taskTriggers = ({ root }: TaskRecord, gateway: SimulatedGateway): Entry[] =>
  root.if.map((element) => entryOf(element, gateway));

function conditionHolds(element: Element, gateway: SimulatedGateway, now: Date): boolean {
  const { type, op, time = '', week, startTime: from, endTime: until } = element;
  if (type === 'timespan') return isMet({ time: { from: from!, until: until!, days: week } }, gateway, now);
  if (type === 'timer') return isOn(week, now) && (op === '<=' ? timeOf(now) <= time : timeOf(now) >= time);
  return isMet(entryOf(element, gateway), gateway, now);
}

/** From the left to the right, with an operator between each two. */
export function taskConditionsHold({ root }: TaskRecord, gateway: SimulatedGateway, now: Date): boolean {
  let result = true;
  let isOr = false;
  for (const element of root.then[0].if) {
    if (element.type === 'logic.operator') {
      isOr = element.op === 'OR';
      continue;
    }
    const next = conditionHolds(element, gateway, now);
    result = isOr ? result || next : result && next;
  }
  return result;
}

export const taskActions = ({ root }: TaskRecord, gateway: SimulatedGateway): Action[] =>
  root.then[0].then.map((element) => {
    if (element.subtype === 'wait') return { delay: Number(element.value) };
    const { ref, value = '' } = element.command ?? {};
    if (element.cloud && ref) {
      const { module: sys, id: device } = element.device ?? {};
      return { device: { mod: 'cloud', sys, data: { device } }, command: ref.value, value: ref.ext };
    }
    const { sid, id } = referenceIn(element, gateway);
    if (element.subtype === 'audio') return { id, command: 'alarm', value: element.command };
    if (element.subtype !== 'command' || !(sid || id)) return {};
    const command = typeof ref?.value === 'object' ? (ref.value as Values) : decodeCommand(String(ref?.value ?? value));
    const { cmd = command.value, value: given } = command as Values;
    const data = { cmd, value: ref?.ext ?? (cmd === command.value ? (command as Values).ext : given) };
    if (id && !sid) return { id, command: String(data.cmd), value: data.value };
    return { command: '/cmd', value: { XC_FNC: 'SendGenericCmd', id: sid, data } };
  });
