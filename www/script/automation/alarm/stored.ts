/** The alarm's rules as they stand on their gateway. Whoever changes one reads it anew: other phones change them too. */
import type { GatewayObject } from '../../core/gateway';
import {
  type AlarmMode,
  type AlarmRule,
  type AlarmTrigger,
  type DeviceReference,
  MKxAlarmHandler2,
  type RulesById,
} from '../../services/alarm';
import { saveRule } from '../../services/save-rule';
import { isReadable } from '../model/readable';

/** Each mode has two rules: one warns, the other rings. */
export type AlarmKind = 'prealarm' | 'alarm';

export const ruleIdOf = (mode: AlarmMode, kind: AlarmKind): number => MKxAlarmHandler2.ids[mode][kind];

/** The sensors of a trigger; none in one that another writer has left odd. */
export const referencesIn = (trigger: AlarmTrigger): DeviceReference[] =>
  (isReadable(trigger) && trigger.state?.devices) || [];

/** Fails when the gateway doesn't tell, as by way of the cloud. */
export async function readRules(
  gateway: GatewayObject,
  type: 'alarm' | 'alarmactivation' = 'alarm',
): Promise<RulesById> {
  const rules = await new Promise<RulesById | undefined>((resolve) =>
    MKxAlarmHandler2.getAlarmRules(gateway, type, (_errors, found) => resolve(found[gateway._mac])),
  );
  if (!rules) throw new Error('no rules');
  return rules;
}

export async function readRule(gateway: GatewayObject, id: number): Promise<AlarmRule> {
  const rule = (await readRules(gateway))[id];
  if (!rule) throw new Error('no such rule');
  return rule;
}

/** `change` gets the rule as it is now, and gives it back with only that changed which the user has changed. */
export async function changeRule(
  gateway: GatewayObject,
  id: number,
  change: (rule: AlarmRule) => AlarmRule,
): Promise<void> {
  await saveRule(gateway, id, change(await readRule(gateway, id)));
}
