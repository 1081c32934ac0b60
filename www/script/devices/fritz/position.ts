/** What the row and the detail screen of a FRITZ!Box shutter have in common. */
import type { DeviceInfo } from '../../core/records';
import type { ButtonLine } from '../kit/buttons';

/** 100 is open, unless the record says that its positions are the other way round. */
export const isInverted = ({ _positionInverted }: DeviceInfo): boolean => _positionInverted !== true;

export const MOVES: readonly ButtonLine[] = [
  ['btn_up', 'up'],
  ['btn_stop', 'stop'],
  ['btn_down', 'down'],
];
