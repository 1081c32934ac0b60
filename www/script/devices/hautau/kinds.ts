/** What rows and screens ask of a HAUTAU device's record. */
import type { DeviceInfo } from '../../core/records';

/** These drives have a state of their own for a motor that is blocked. */
export const tellsBlocked = ({ subtype = '' }: DeviceInfo): boolean => ['drive', 'ska20cd'].includes(subtype);
/** The larger fan has a fourth level and an automatic, and measures the air. */
export const isVentra302 = ({ model }: DeviceInfo): boolean => Number(model) === 105;
