/** For the `speech` of shades: from which end people count the positions of a device. */
import type { DeviceInfo } from '../../../script/core/records';

type Shade = Partial<DeviceInfo>;

/** Curtains and slats that hang from a rail move sideways. */
export const isOnRail = ({ _target }: Shade): boolean => _target === 'curtain' || _target === 'lamella';

/** The user can have the positions turned round in the settings of the device. */
export const asChosen = ({ _positionInverted }: Shade, usual: boolean): boolean =>
  usual !== (String(_positionInverted) === 'true');
