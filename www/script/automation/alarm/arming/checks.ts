/** Older versions stored some sensors without what they must say before the alarm is armed. */
import type { AlarmMode, AlarmRule, AlarmTrigger, RulesById } from '../../../services/alarm';
import { MGateway } from '../../../services/gateway';
import type { GatewayIds } from '../../../services/gateway-ids';
import { alarmTemplate } from '../../model/alarm-triggers';
import { asList } from '../../model/readable';
import { deviceOf } from '../../model/references';
import { changeRule, referencesIn, ruleIdOf } from '../stored';

/** Adds the check where there is none. All else in the trigger stays as it was chosen. */
function withCheck(trigger: AlarmTrigger, ids: GatewayIds): AlarmTrigger {
  const [reference, ...others] = referencesIn(trigger);
  if (!reference || others.length || asList(trigger.state?.check as unknown[]).length) return trigger;
  const device = deviceOf(reference, ids);
  const check = device && alarmTemplate(device, ids.primary)?.check;
  return check ? { ...trigger, state: { ...trigger.state, check } } : trigger;
}

/**
 * Without a check, a gateway isn't armed while a sensor reports what sets off the alarm: a motion sensor sees whoever is
 * about to leave.
 */
export async function addChecks(mode: AlarmMode, rules: RulesById, ids: GatewayIds): Promise<void> {
  const add = (rule: AlarmRule): AlarmRule => ({
    ...rule,
    trigger: rule.trigger?.map((trigger) => withCheck(trigger, ids)),
  });
  for (const kind of ['prealarm', 'alarm'] as const) {
    const id = ruleIdOf(mode, kind);
    const isComplete = asList(rules[id]?.trigger).every((trigger) => withCheck(trigger, ids) === trigger);
    // Where it can't be stored, the gateway decides as before.
    if (!isComplete) await changeRule(MGateway.getUXA(ids.primary)!, id, add).catch(() => {});
  }
}
