/** The names under which a zone tells its states. Those that the phone drives itself count in fifths of a degree. */
import type { DeviceInfo } from '../../core/records';

const LINKED = { target: 'state', measured: 'temperature' };
const DIRECT = { target: 'target_temp', measured: 'actual_temp' };

export const isDirect = ({ sys }: DeviceInfo): boolean => sys === 'alpha2';
export const temperatureNamesOf = (info: DeviceInfo): typeof LINKED => (isDirect(info) ? DIRECT : LINKED);

const FIFTHS = 5;
/** In two decimals, without the noise of a division. */
export const inDegrees = (fifths: number): number => Math.round((fifths / FIFTHS) * 100) / 100;
export const inFifths = (degrees: number): number => Math.round(degrees * FIFTHS);
