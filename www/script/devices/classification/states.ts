/** Which of a device's states tells whether it is open, closed or alarmed. */
import { own } from '../../core/own';
import type { DeviceRecord } from '../../core/records';
import { classificationKey } from './key';

/**
 * Looked up by the lowered key, so new entries need lower case.
 */
const MAIN_STATES: Record<string, string> = {
  'a5-14-01': 'contact',
  'd5-00-01': 'contact',
  'f6-10-00': 'window',
  smoke_co_alarm: 'smoke_alarm_state',
};
const IT_STATES: Record<string, string> = { window: 'windowState', door: 'doorState' };

export const MStateFactory = {
  get({ info }: DeviceRecord): string {
    const key = classificationKey(info);
    // The first table wins whatever the type is. The second counts for type IT only, and 'state'
    // is left for the rest.
    return own(MAIN_STATES, key) ?? (info.type === 'IT' ? own(IT_STATES, key) : undefined) ?? 'state';
  },
  // The set drops repeats, as two keys share 'contact'.
  getAllStateNames: (): string[] => [...new Set([...Object.values(MAIN_STATES), ...Object.values(IT_STATES), 'state'])],
};
