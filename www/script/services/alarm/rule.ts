/** The alarm rules' stored form, and the changes that are made to it. */
import type { DeviceRecord } from '../../core/records';
import { MUI } from '../../ui/mui';
import type { GatewayIds } from '../gateway-ids';

export interface DeviceReference {
  /** LAN devices. */
  id?: string;
  /** Radio devices, by their id on the gateway; `gateway` names another one than the rule's. */
  device?: { id?: string; gateway?: string | number; [field: string]: unknown };
  [field: string]: unknown;
}
interface Trigger {
  state?: { devices?: DeviceReference[]; [field: string]: unknown };
  /** Entry delay in seconds. */
  delay?: string;
}
export interface AlarmEntry {
  delay?: number;
  rule?: string | number;
  command?: unknown;
  value?: unknown;
  state?: Trigger['state'];
  [field: string]: unknown;
}
export interface AlarmRule {
  active: string | number;
  restricted: true;
  name: string;
  type: 'alarm' | 'alarmactivation';
  trigger?: Trigger[];
  actions?: AlarmEntry[];
  /** "1": open windows and doors keep the gateway from arming. */
  checktriggers?: string | number;
  /** Signals: a pause, then the command, which is empty without a device for it. */
  oncheckfail?: AlarmEntry[];
  onchecksuccess?: AlarmEntry[];
  onactivation?: AlarmEntry[];
  ondeactivation?: AlarmEntry[];
  [field: string]: unknown;
}

const signal = (): AlarmEntry[] => [{ delay: 0 }, {}];

export const alarmSkeleton = (name = MUI.text('alarm')): AlarmRule => ({
  active: '0',
  restricted: true,
  name,
  type: 'alarm',
  checktriggers: '1',
  oncheckfail: signal(),
  onchecksuccess: [{ delay: 0 }],
  onactivation: signal(),
  ondeactivation: signal(),
  actions: [],
  trigger: [],
});

/** A key: pressed, it arms or disarms. */
export const alarmActivationRuleSkeleton = (): AlarmRule => ({
  active: 1,
  restricted: true,
  name: 'activate alarm',
  type: 'alarmactivation',
  trigger: [],
  actions: [],
});

const isSame = (one: DeviceReference, other: DeviceReference): boolean =>
  one.device && other.device ? one.device.id === other.device.id : !!one.id && one.id === other.id;

export function searchForDevice(
  device: DeviceReference,
  list: 'trigger' | 'actions',
  rule: AlarmRule,
): { index: number; trigger: DeviceReference } | false {
  for (const [index, entry] of (rule[list] ?? []).entries()) {
    const trigger = entry.state?.devices?.find((known) => isSame(known, device));
    if (trigger) return { index, trigger };
  }
  return false;
}

/** Pre-alarm rules by the alarm rule that they belong to. */
const PRE_ALARM: Record<string, number> = { 9997: 9996, 9999: 9998 };
const isPreAlarm = ({ rule }: AlarmEntry): boolean => Object.values(PRE_ALARM).includes(Number(rule));

/** Each change gives the rule to save, or null when it stays as it is. */
export type Change = (rule: AlarmRule) => AlarmRule | null;

export const addPreAlarm: Change = (rule) => {
  const { actions = [] } = rule;
  if (actions.some(isPreAlarm)) return null;
  const alarm = actions.findLast((action) => action.rule !== undefined);
  if (!alarm) return rule;
  const preAlarm = { rule: PRE_ALARM[String(alarm.rule)] ?? PRE_ALARM[9997], command: alarm.command };
  return { ...rule, actions: [preAlarm, ...actions] };
};

export const removePreAlarm: Change = (rule) => {
  const { actions = [] } = rule;
  if (!actions.length) return rule;
  const last = actions.findLastIndex(isPreAlarm);
  return last < 0 ? null : { ...rule, actions: actions.toSpliced(last, 1) };
};

/**
 * Takes a device out of everything that the rule does with it. Devices of several gateways may have the same id: an
 * entry names its device's gateway, unless that is the rule's own.
 */
export const removeDevice =
  (removed: DeviceRecord | undefined, ids: GatewayIds): Change =>
  (rule) => {
    const { sid, gateway = ids.primary.index } = removed?.info ?? {};
    if (!sid) return rule;
    const isOther = (id: unknown, named: unknown): boolean =>
      String(id) !== String(sid) || ids.indexOf(named as string | undefined) !== Number(gateway);
    const left: AlarmRule = {
      ...rule,
      trigger: rule.trigger?.filter(({ state }) => {
        const device = state?.devices?.[0]?.device;
        return isOther(device?.id, device?.gateway);
      }),
    };
    for (const list of ['actions', 'onactivation', 'ondeactivation'] as const) {
      left[list] = rule[list]?.filter((entry) => isOther((entry.value as { id?: string })?.id, entry.gateway));
    }
    return left;
  };
