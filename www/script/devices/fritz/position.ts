/** What the rows and the detail screens of the FRITZ!Box's devices have in common. */
import type { DeviceInfo } from '../../core/records';
import { upStopDown } from '../kit/buttons';

/** The box knows after a while what its devices have done. */
export const LATER = { waits: [1500] };

/** Of a shutter: 100 is open, unless the record says that its positions are the other way round. */
export const tellsOpening = ({ _positionInverted }: DeviceInfo): boolean => _positionInverted !== true;

export const SHUTTER_MOVES = upStopDown('up', 'down');
