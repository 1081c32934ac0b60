/** Which gateway keeps the alarm, and of which generation that is. */
import { CFG } from '../../core/config';
import { MDemoHandler } from '../../core/modes';
import type { GatewayRecord } from '../../core/records';
import { text } from '../../ui/markup';
import { MNoty } from '../../ui/noty';
import { alarmTrouble, MGateway, primaryGateway, uxaGateways } from '../gateway';
import { NO_ALARM_TASK } from './older';

export interface AlarmGateway {
  gateway: GatewayRecord;
  /** "alarm2" is the alarm of the rules, "alarm" the older one with its task. */
  kind: 'alarm' | 'alarm2';
}

/**
 * The gateway whose rules are the alarm: the primary, or the first that could be one. A secondary has no alarm of its
 * own, also when this app doesn't know its primary.
 */
export const alarmRulesGateway = (): GatewayRecord | undefined =>
  MGateway.getLocalPrimary() ??
  uxaGateways().find((gateway) => !gateway.info._secondary && MGateway.isPrimaryCandidate(gateway));

/** The user has been told when there is none, unless this is only about keeping a picture up to date. */
export async function findAlarmGateway(isQuiet = false): Promise<AlarmGateway | null> {
  const primary = await primaryGateway();
  const found = primary ? { gateway: primary, kind: 'alarm2' as const } : await findOlder();
  if (!found && !isQuiet && !MDemoHandler.isDemo()) MNoty.warning(text(alarmTrouble()));
  return found;
}

async function findOlder(): Promise<AlarmGateway | null> {
  for (const gateway of uxaGateways()) {
    const answer = await hasTask(gateway);
    if (answer === true) return { gateway, kind: 'alarm' };
    if (answer !== NO_ALARM_TASK) return null;
  }
  const gateway = alarmRulesGateway();
  return gateway && CFG.defaults.hasAlarm2 ? { gateway, kind: 'alarm2' } : null;
}

/** True, or why not. */
const hasTask = (gw: GatewayRecord): Promise<unknown> =>
  new Promise((resolve) =>
    MGateway.getAlarmHandler(gw).getState({
      gw,
      success: () => resolve(true),
      failure: (error) => resolve(error ?? null),
    }),
  );
