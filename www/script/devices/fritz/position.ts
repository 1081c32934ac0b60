/** Which way a FRITZ!Box shutter counts. */
import type { DeviceInfo } from '../../core/records';

/** 100 is open, unless the record says that its positions are the other way round. */
export const isInverted = ({ _positionInverted }: DeviceInfo): boolean => _positionInverted !== true;
