/**
 * SmartGuard sensors in the alarm: they join and leave the rules of a gateway. Whatever changes these rules runs one
 * after another, because each change writes a whole rule.
 */
import { devicemanager } from '../../../../modules/gateway';
import { succeeds } from '../../../core/async';
import type { GatewayObject } from '../../../core/gateway';
import type { DeviceInfo, DeviceRecord, GatewayRecord } from '../../../core/records';
import { type AlarmRule, type DeviceReference, MKxAlarmHandler2 } from '../../../services/alarm';
import { MGateway } from '../../../services/gateway';
import { readGatewayIds } from '../../../services/gateway-ids';
import { saveRule } from '../../../services/save-rule';
import { text } from '../../../ui/markup';
import { MNoty } from '../../../ui/noty';
import { busy } from '../../../ui/overlay';
import { keeperOfRules } from '../../settings/links';

type Trigger = NonNullable<AlarmRule['trigger']>[number];
type RulesById = Record<string, AlarmRule>;
type Sensor = Pick<DeviceRecord, 'info'>;

/** The rule that is armed switches the sensor's own alarm on, and waits for it. */
const ROLES = {
  prealarm: { on: 'preAlarmOn', off: 'preAlarmOff', state: 'pre_alarm' },
  alarm: { on: 'alertOn', off: 'alertOff', state: 'alarm' },
};

/** The home has one alarm, at its primary gateway, whichever gateway hears the sensor. */
export const alarmGatewayOf = (record?: GatewayRecord): GatewayObject | null =>
  record ? MGateway.getUXA(keeperOfRules(record)) : null;

/** None in remote mode; null when the gateway doesn't tell. */
const rulesOf = (gateway: GatewayObject): Promise<RulesById | null> =>
  new Promise((resolve) =>
    MKxAlarmHandler2.getAlarmRules(gateway, 'alarm', (errors, rules) =>
      resolve(errors?.[gateway._mac] ? null : (rules[gateway._mac] ?? {})),
    ),
  );

export function triggerOf(rule: string, template: Trigger, reference: DeviceReference): Trigger {
  const trigger = structuredClone(template);
  const { devices = [], data = [], ...state } = trigger.state ?? {};
  const role = ROLES[MKxAlarmHandler2.types[rule]!];
  const own = role && { onactivate: { command: role.on }, ondeactivate: { command: role.off } };
  const awaited = role ? [{ value: role.state, states: ['true'] }] : [];
  const watched = { devices: [...devices, reference], data: [...(data as unknown[]), ...awaited] };
  return { ...trigger, state: { ...state, ...watched, ...own } };
}

/** The user is told when a rule was not changed; the sensor works without the alarm too. */
export async function addToAlarm(sensor: Sensor, gateway: GatewayObject): Promise<void> {
  const hasJoined = await busy(null, () => joinAlarm(sensor.info, gateway));
  if (!hasJoined) MNoty.warning(text('t_err_add_to_alarm'));
}

/** False when a rule was not changed. */
export async function joinAlarm(info: DeviceInfo, gateway: GatewayObject): Promise<boolean> {
  const rules = await rulesOf(gateway);
  if (!rules || !info.sid) return false;
  if (!Object.keys(rules).length) return true;
  const template = devicemanager.getSystem(info)?.DM.getCommandStatusMap(info).alarm;
  if (!template) return true;
  const [error, ids] = await readGatewayIds(gateway);
  const named = ids?.idOf(info.gateway);
  if (error || !ids || named === null || named === undefined) return false;
  const reference = { device: { id: info.sid, ...(named && { gateway: named }) } };
  const join = async (id: string): Promise<boolean> => {
    // Read anew: somebody may have armed it meanwhile, and the old rule would disarm it.
    const rule = (await rulesOf(gateway))?.[id];
    if (!rule) return false;
    if (MKxAlarmHandler2.searchForDevice(reference, 'trigger', rule, ids)) return true;
    const trigger = [...(rule.trigger ?? []), triggerOf(id, template, reference)];
    return succeeds(saveRule(gateway, id, { ...rule, trigger, id: undefined }));
  };
  let isComplete = true;
  for (const id of Object.keys(rules)) isComplete = (await join(id)) && isComplete;
  return isComplete;
}

/** True when a rule was not changed, or none could be read. */
const hasFailed = (gateway: GatewayObject, ...change: [boolean, 'alarm' | 'alarmactivation', DeviceRecord?]) =>
  new Promise<boolean>((resolve) => {
    const [withPreAlarm, type, removed] = change;
    void MKxAlarmHandler2.updateAlarmRules(gateway, withPreAlarm, resolve, type, removed);
  });

/** Whoever arms the alarm by a key arms the pre-alarm with it. */
export async function addToActivationRules(gateway: GatewayObject): Promise<void> {
  if (await busy(null, () => hasFailed(gateway, true, 'alarmactivation'))) MNoty.warning(text('t_err_add_to_alarm'));
}

/** For a sensor that the app has forgotten. With the last one the pre-alarm goes from the keys. */
export async function leaveAlarm(sensor: DeviceRecord, gateway: GatewayObject): Promise<void> {
  const isIncomplete = await busy(null, async () => {
    const isStillThere = await hasFailed(gateway, false, 'alarm', sensor);
    const isLast = !MKxAlarmHandler2.hasPreAlarmDevices();
    return (isLast && (await hasFailed(gateway, false, 'alarmactivation'))) || isStillThere;
  });
  if (isIncomplete) MNoty.warning(text('t_err_remove_from_alarm'));
}
