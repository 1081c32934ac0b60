/** The alarm rules' stored form, and the changes that are made to it. */
import type { DeviceReference } from '../../../modules/systemdata/identity/references';
import { own } from '../../core/own';
import type { DeviceRecord } from '../../core/records';
import { MUI } from '../../ui/mui';
import type { GatewayIds } from '../gateway-ids';

export interface AlarmTrigger {
  state?: { devices?: DeviceReference[]; [field: string]: unknown };
  /** Entry delay in seconds. */
  delay?: string;
}
export interface AlarmEntry {
  delay?: number;
  rule?: string | number;
  command?: unknown;
  value?: unknown;
  state?: AlarmTrigger['state'];
  [field: string]: unknown;
}
export interface AlarmRule {
  active: string | number;
  restricted: true;
  name: string;
  type: 'alarm' | 'alarmactivation';
  trigger?: AlarmTrigger[];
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

/** The place of the signal's command, behind the pause. */
export const SIGNAL = 1;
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

type Id = string | number | null | undefined;

/** The gateway that a reference names; without one it is the rule's own. */
const placeOf = (gateway: Id, ids: GatewayIds): number | string => ids.indexOf(gateway) ?? String(gateway);
/** Ids repeat at other gateways. */
const sameRef = (id: Id, gateway: Id, sid: Id, place: number | string, ids: GatewayIds): boolean =>
  String(id) === String(sid) && placeOf(gateway, ids) === place;

const isSameDevice = (one: DeviceReference, other: DeviceReference, ids: GatewayIds): boolean =>
  one.device && other.device
    ? sameRef(one.device.id, one.device.gateway, other.device.id, placeOf(other.device.gateway, ids), ids)
    : !!one.id && one.id === other.id;

/** `ids` are those of the rule's gateway. */
export function searchForDevice(
  device: DeviceReference,
  list: 'trigger' | 'actions',
  rule: AlarmRule,
  ids: GatewayIds,
): { index: number; trigger: DeviceReference } | false {
  for (const [index, entry] of (rule[list] ?? []).entries()) {
    const devices = entry.state?.devices;
    // Another writer may have left something else than devices there.
    const trigger = Array.isArray(devices) && devices.find((known) => known && isSameDevice(known, device, ids));
    if (trigger) return { index, trigger };
  }
  return false;
}

/** Pre-alarm rules by the alarm rule that they belong to. */
const PRE_ALARM: Record<string, number> = { 9997: 9996, 9999: 9998 };
const isPreAlarm = ({ rule }: AlarmEntry): boolean => Object.values(PRE_ALARM).includes(Number(rule));

/** Each change gives the rule to save, or null when it stays as it is. */
export type RuleChange = (rule: AlarmRule) => AlarmRule | null;

export const addPreAlarm: RuleChange = (rule) => {
  const { actions = [] } = rule;
  if (actions.some(isPreAlarm)) return null;
  const alarm = actions.findLast((action) => action.rule !== undefined);
  if (!alarm) return rule;
  const preAlarm = { rule: own(PRE_ALARM, alarm.rule) ?? PRE_ALARM[9997], command: alarm.command };
  return { ...rule, actions: [preAlarm, ...actions] };
};

export const removePreAlarm: RuleChange = (rule) => {
  const { actions = [] } = rule;
  if (!actions.length) return rule;
  const last = actions.findLastIndex(isPreAlarm);
  return last < 0 ? null : { ...rule, actions: actions.filter((_, index) => index !== last) };
};

/** A trigger whose last device goes, goes too; the others go on guarding. */
export function withoutDevices(trigger: AlarmTrigger, isGone: (reference: DeviceReference) => boolean): AlarmTrigger[] {
  const devices = trigger?.state?.devices;
  if (!Array.isArray(devices)) return [trigger];
  const left = devices.filter((reference) => !reference || !isGone(reference));
  if (left.length === devices.length) return [trigger];
  return left.length ? [{ ...trigger, state: { ...trigger.state, devices: left } }] : [];
}

/** Takes a device out of everything that the rule does with it. */
export const removeDevice =
  (removed: DeviceRecord | undefined, ids: GatewayIds): RuleChange =>
  (rule) => {
    const { sid, gateway = ids.primary.index } = removed?.info ?? {};
    if (!sid) return rule;
    const isOther = (id: Id, named: unknown): boolean => !sameRef(id, named as Id, sid, Number(gateway), ids);
    const isKept = (entry: AlarmEntry): boolean => isOther((entry.value as { id?: string })?.id, entry.gateway);
    const isRemoved = ({ device }: DeviceReference): boolean => !isOther(device?.id, device?.gateway);
    const left: AlarmRule = {
      ...rule,
      trigger: rule.trigger?.flatMap((trigger) => withoutDevices(trigger, isRemoved)),
    };
    left.actions = rule.actions?.filter(isKept);
    for (const list of ['onactivation', 'ondeactivation'] as const) {
      // The first two places are the signal's, whatever becomes of its device.
      const cleared = rule[list]?.map((entry, index) => (index === SIGNAL && !isKept(entry) ? {} : entry));
      left[list] = cleared?.filter((entry, index) => index <= SIGNAL || isKept(entry));
    }
    return left;
  };
