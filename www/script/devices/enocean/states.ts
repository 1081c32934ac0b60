/** What EnOcean gateways say of a state that is set: true, "true", 1, "on", or the name of what was found. */
import { isKnown } from '../../core/records';

/** A state that isn't known yet is not set, so that it alarms nobody. */
export const isOn = (value: unknown): boolean => isKnown(value) && !['', 'false', 'off', '0'].includes(String(value));
