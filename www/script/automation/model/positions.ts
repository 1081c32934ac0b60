/**
 * From which end the positions of a shade are counted. People read what its detail screen shows: how far it is closed.
 * Most drives tell and want how far it is open.
 */
import { devicemanager } from '../../../modules/gateway/devicemanager';
import type { CommandStatusMap } from '../../../modules/gateway/kit/kinds';
import type { DeviceInfo } from '../../core/records';
import { isTrue } from '../../devices/state-control';

const UP = ['up', 'moveUp'];
const OPEN = '100';
/** They hang from a rail and move sideways. */
const RAILS = ['curtain', 'lamella'];

/** Whether people read this state of the device from the other end. */
export function isTurned(info: Partial<DeviceInfo>, state: unknown): boolean {
  const { sys, module, mod, type, data, vendor, _target = '', _direction, _positionInverted } = info;
  const isOtherWay = (type === 'HM' || module === 'homematic' || mod === 'fritz') && isTrue(_positionInverted);
  if (sys === 'cloudservice') return module === 'homematic' && state === 'position' && isOtherWay;
  const map: CommandStatusMap = devicemanager.getSystem(info as DeviceInfo)?.DM.getCommandStatusMap(info) ?? {};
  const moves = map.command?.filter(({ name }) => UP.includes(name)).flatMap(({ sets = [] }) => sets) ?? [];
  const up = moves.find((move) => move.state === state);
  // The screen of a Z-Wave shutter shows what the node tells.
  if (!up || type === 'ZWAVE2') return false;
  if (RAILS.includes(_target) && (type === 'HM' || type === 'ERFAL')) {
    const isErfal = type === 'ERFAL' || (vendor === 'erfal' && data === 'ip_blind');
    return isErfal && _direction === 'rtl';
  }
  return (up.to?.[0] === OPEN) !== isOtherWay;
}
