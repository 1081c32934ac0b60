/**
 * From which end the positions of a shade are counted. People read what its detail screen shows: how far it is closed.
 * Most drives tell and want how far it is open.
 */
import { devicemanager } from '../../../modules/gateway/devicemanager';
import type { DeviceInfo } from '../../core/records';
import { isTrue } from '../../devices/state-control';

const UP = ['up', 'moveUp'];
const OPEN = '100';

/** Whether people read this state of the device from the other end. */
export function isTurned(info: Partial<DeviceInfo>, state: unknown, kind = devicemanager.kindOf(info)): boolean {
  const { sys, module, _positionInverted } = info;
  if (sys === 'cloudservice') return module === 'homematic' && state === 'position' && isTrue(_positionInverted);
  const moves = kind.command?.filter(({ name }) => UP.includes(name)) ?? [];
  const up = moves.flatMap(({ sets = [] }) => sets).find((move) => move.state === state);
  if (!up) return false;
  const usual = up.to?.[0] === OPEN;
  return devicemanager.speechOf(info).isTurned?.(info, usual) ?? usual;
}
