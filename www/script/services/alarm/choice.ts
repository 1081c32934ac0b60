/** Which gateway keeps the alarm that is set up, and of which generation that is. */
import { MDemoHandler } from '../../core/modes';
import type { GatewayRecord } from '../../core/records';
import { primaryGateway, tellAlarmTrouble } from '../gateway';
import { MAlarmWatch } from './status';

export interface AlarmGateway {
  gateway: GatewayRecord;
  /** "alarm2" is the alarm of the rules, "alarm" the older one with its task. */
  kind: 'alarm' | 'alarm2';
}

/** The user has been told when there is none. */
export async function getAlarmGw(): Promise<AlarmGateway | null> {
  const primary = await primaryGateway();
  if (primary) return { gateway: primary, kind: 'alarm2' };
  const { keeper, older } = await MAlarmWatch.ask();
  if (keeper) return { gateway: keeper, kind: 'alarm2' };
  if (older[0]) return { gateway: older[0].gateway, kind: 'alarm' };
  if (!MDemoHandler.isDemo()) void tellAlarmTrouble();
  return null;
}
