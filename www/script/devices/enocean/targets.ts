/** What the user lets a device be shown as. Teach-ins leave other words in the same field, which name no pictures. */
import type { DeviceInfo } from '../../core/records';
import type { Folder } from '../kit/looks';

const among =
  (targets: string, otherwise: string): Folder =>
  ({ _target = '' }: DeviceInfo) =>
    targets.split(' ').includes(_target) ? _target : otherwise;

export const opening = among('window door sliding_door contact', 'window');
export const consumer = among('light switch', 'switch');
export const knob = among('light button', 'switch');
export const shade = among('shutter blind', 'shutter');
