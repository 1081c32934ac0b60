/** Seconds between the PIN and the armed alarm. The app keeps them for each mode, and counts them itself. */
import { SystemData } from '../../../modules/systemdata';
import type { GatewayRecord } from '../../core/records';
import type { AlarmMode } from '../../services/alarm';

type WithDelays = GatewayRecord & { _delay?: Partial<Record<AlarmMode, string | number>> };

/** They are kept as text, where "0" means none as well. */
export const delayOf = ({ _delay }: WithDelays, mode: AlarmMode): number => Number(_delay?.[mode]) || 0;

export function saveDelay(record: WithDelays, mode: AlarmMode, seconds: number): void {
  record._delay = { ...record._delay, [mode]: String(seconds) };
  SystemData.saveGateway(record);
}
