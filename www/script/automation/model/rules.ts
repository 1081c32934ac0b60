/** The records of rules: what the primary gateway runs, and what new rules and entries begin with. */
import { toTaskmanagerDate } from '../../core/format';
import type { DeviceRecord } from '../../core/records';
import { MUI } from '../../ui/mui';
import type { DeviceReference } from './references';
import { kindOf } from './references';
import { EVERY_DAY } from './tasks';
import { isNumber } from './values';

/** What a device must report: one of several values, or a number on one side of a threshold. */
export interface StateTest {
  value: string;
  states?: unknown[];
  comp?: { operator: string; value: unknown; hyst?: number };
  [field: string]: unknown;
}
export interface DeviceState {
  devices: DeviceReference[];
  data: StateTest[];
  [field: string]: unknown;
}
/** A state of a device behind an outside cloud. */
export interface CloudState {
  sys?: string;
  data: { connection?: unknown; id?: string; state?: string; [field: string]: unknown };
  comp: { operator: string; value: unknown; [field: string]: unknown };
  [field: string]: unknown;
}
/** A telegram for which the gateway listens. */
export interface RadioEvent {
  sys: 'vantrel';
  data: { type: string | null; data: string | null };
}
/** A trigger or condition: exactly one of these, and whatever other phones add. */
export interface RuleEntry {
  state?: DeviceState | CloudState;
  event?: RadioEvent;
  astro?: string;
  time?: string | { from: string; until: string; days: string };
  days?: string;
  earliest?: string;
  latest?: string;
  [field: string]: unknown;
}

/** What is said to the gateway's function interface. */
export interface CommandRecord {
  XC_FNC: string;
  type?: string | null;
  data?: unknown;
  address?: string;
  id?: string;
  gateway?: string;
  [field: string]: unknown;
}
export interface RuleAction {
  command?: string | CommandRecord | null;
  value?: unknown;
  gateway?: string | number;
  id?: string | number | null;
  group?: string | number | null;
  device?: DeviceReference['device'];
  delay?: number;
  action?: string | number | null;
  rule?: string | number | null;
  legacycloudaction?: string | null;
  if?: { and?: RuleEntry[]; or?: RuleEntry[] };
  then?: RuleAction[];
  else?: RuleAction[];
  [field: string]: unknown;
}
export interface Rule {
  type: string;
  executable?: boolean;
  active: number | string;
  name: string;
  days: string;
  start: string;
  end: string | null;
  /** The conditional block, if there is one, stands last. */
  actions: RuleAction[];
  trigger: RuleEntry[];
  order?: number;
  cloudId?: string | number;
  [field: string]: unknown;
}
/** A rule from a list: with its id, and the MAC address of its gateway. Neither is ever stored in it. */
export type ListedRule = Rule & { id: string; mac: string };

/** What other writers may leave out. Without days, every day counts. */
export const completedRule = (rule: Rule): Rule => ({ ...rule, name: rule.name ?? '', days: rule.days ?? EVERY_DAY });

/** An entry and its place in the rule; null for a new one. */
interface Holder<T> {
  data: T;
  index: number | null;
}
const hold = <T>(data: T): Holder<T> => ({ data, index: null });

/** The calendar date where the phone is: in the evening, others already have tomorrow. */
export const getDateToday = (): string => toTaskmanagerDate(new Date());

/** "sunset+30": the event, and the minutes after it; before it they are negative. */
export function getDelay(astro: string): { event: string; delay: number } {
  const [, event = astro, delay = 0] = /^([a-z]+)([+-]\d+)$/.exec(astro) ?? [];
  return { event, delay: Number(delay) };
}
export const writeAstro = (event: string, delay: number): string => `${event}${delay > 0 ? '+' : ''}${delay || ''}`;

interface Chosen {
  command?: string | null;
  value?: unknown;
}
/** A code with its radio system, or a state's name with the value that it begins with. */
interface TriggerDefault {
  data: string | null | { value: string; state?: unknown };
  type?: string | null;
}

const isGeneric = (name?: string | null): boolean => name?.toLowerCase() === 'sendgenericcmd';
const withValue = ({ value }: Chosen): { value?: unknown } => (value === undefined || value === null ? {} : { value });

/** LAN devices have an id instead of the radio's. */
function stateReference({ info }: DeviceRecord, gateway?: string | number | null): DeviceReference {
  const place = gateway === undefined || gateway === null || gateway === '' ? {} : { gateway: String(gateway) };
  return kindOf(info) === 'lan' ? { id: info.id, ...place } : { device: { id: info.sid ?? null, ...place } };
}

/** Entries that say what is to be done. Each member gives a new one. */
export const MAlarmSkeletons = {
  command(
    type: string | null,
    data: unknown,
    name?: string | null,
    address?: string | null,
    sid?: string | null,
  ): Holder<{ command: CommandRecord }> {
    const command: CommandRecord = isGeneric(name)
      ? { XC_FNC: name!, data: { cmd: data }, ...(sid && { id: sid }) }
      : { XC_FNC: name ?? 'SendSC', type: type ?? null, data: data ?? null, ...(address && { address }) };
    return hold({ command });
  },
  cloud: (chosen: Chosen, { info }: DeviceRecord): Holder<RuleAction> =>
    hold({
      device: { mod: 'cloud', sys: info.module, data: { device: info.id ?? null } },
      command: chosen.command ?? null,
      ...withValue(chosen),
    }),
  ip: (chosen: Chosen, { info }: DeviceRecord): Holder<RuleAction> =>
    hold({
      command: chosen.command ?? null,
      ...withValue(chosen),
      ...(info.common_type === 'grp' ? { group: info.id ?? null } : { id: info.id ?? null }),
    }),
  ir: ({ key }: { key: string }, { info }: DeviceRecord): Holder<RuleAction> =>
    hold({ id: info.id ?? null, command: key }),
  gatewayNotification: (): Holder<RuleAction> => hold({ action: null, type: null }),
  actions: {
    led: (): Holder<{ command: CommandRecord }> => hold({ command: { XC_FNC: 'SendSC', type: 'RGB', data: '0103' } }),
    break: (): Holder<RuleAction> => hold({ delay: 1000 }),
    audio: (
      id?: string | null,
      file?: string | null,
      volume?: number | string,
      time?: number | string,
    ): Holder<RuleAction> =>
      hold({
        id: id ?? null,
        command: 'alarm',
        value: { file: file ? `file://file/public/${file}` : null, volume: volume ?? null, time: time ?? null },
      }),
    legacyCloud: (): Holder<RuleAction> => hold({ legacycloudaction: null }),
    ruleActivateDeactivate: (rule?: number | null): Holder<RuleAction> =>
      hold({ rule: rule ?? null, name: '', command: 'activate' }),
    scene: (action?: number | null): Holder<RuleAction> => hold({ action: action ?? null }),
  },
};

/** Each member gives a new record. `gateway` is the number by which the primary knows a device's other gateway. */
export const MRulesSkeletons = {
  ...MAlarmSkeletons,
  rule: (): Rule => ({
    type: 'rule',
    executable: true,
    active: 1,
    name: MUI.text('new_task'),
    days: EVERY_DAY,
    start: getDateToday(),
    end: null,
    actions: [],
    trigger: [],
  }),
  trigger: {
    device({ data, type }: TriggerDefault, device: DeviceRecord, gateway?: string | number | null): Holder<RuleEntry> {
      if (data === null || typeof data === 'string') {
        return hold({ event: { sys: 'vantrel', data: { type: type ?? null, data } } });
      }
      const { value, state } = data;
      const test: StateTest = isNumber(state)
        ? { value, comp: { operator: '>=', value: state } }
        : { value, states: state === undefined || state === null ? [] : [state] };
      return hold({ state: { devices: [stateReference(device, gateway)], data: [test] } });
    },
    /** A value from a list is met exactly, also when it is a number. */
    cloud({ state, value }: { state?: string; value?: unknown }, { info }: DeviceRecord): Holder<RuleEntry> {
      const { module: sys, connection, id } = info;
      const { values } = Object(Object(info.states)[state ?? '']) as { values?: unknown[] };
      const operator = isNumber(value) && !values ? '>=' : '=';
      return hold({ state: { sys, data: { connection, id, state }, comp: { value, operator } } });
    },
    astro: (days?: string | null): Holder<RuleEntry> => hold({ astro: 'sunrise', days: days ?? EVERY_DAY }),
    time: (days?: string | null): Holder<RuleEntry> => hold({ time: '12:00', days: days ?? EVERY_DAY }),
  },
  condition: {
    time: (days?: string | null): Holder<RuleEntry> =>
      hold({ time: { from: '07:30', until: '16:20', days: days ?? EVERY_DAY } }),
  },
};
