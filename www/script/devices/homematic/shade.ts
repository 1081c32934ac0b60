/** What the row and the detail screen of Homematic shades have in common: which end is which, and the commands. */
import { type DeviceInfo, isBehindCloud } from '../../core/records';
import { MGateway } from '../../services/gateway';
import { isTrue } from '../state-control';
import { chosenTarget, isIp } from './names';

interface ShadeCommands {
  up: string;
  down: string;
  moveTo: string;
  tiltTo: string;
}

export function shadeCommands(info: DeviceInfo): ShadeCommands {
  if (isBehindCloud(info)) return { up: 'up', down: 'down', moveTo: 'position', tiltTo: 'rotation' };
  const [up, down] = !isIp(info) && MGateway.isAtK2Plus(info) ? ['up', 'down'] : ['moveUp', 'moveDown'];
  const tiltTo = ['ip_shading', 'ip_jalousie'].includes(info.data ?? '') ? 'lamellaTo' : 'rotation';
  return { up: up!, down: down!, moveTo: 'moveTo', tiltTo };
}

/**
 * Most shades tell how far they are open, and so run against the screen, which shows how far they are closed. The cloud
 * and classic blinds at older gateways count like the screen. The user can turn it round in the settings.
 */
export function isInverted(info: DeviceInfo): boolean {
  const countsOpen = !isBehindCloud(info) && (info.data !== 'blind' || MGateway.isAtK2Plus(info));
  return countsOpen !== isTrue(info._positionInverted);
}

/** Products without slats, whatever drives them. */
const PLAIN = ['roller', 'double_roller', 'flyscreen', 'curtain', 'lamella'];

export function hasSlats(info: DeviceInfo): boolean {
  if (isBehindCloud(info) && info.type === 'blind') return true;
  const { data, _lamella } = info;
  const drivesSlats = data === 'ip_jalousie' || (data === 'ip_shading' && (isTrue(_lamella) || _lamella === 1));
  return drivesSlats && (isBehindCloud(info) || !PLAIN.includes(info._target ?? ''));
}

/** Curtains and slats that hang from a rail move sideways. */
export const railOf = (info: DeviceInfo): 'curtain' | 'lamella' | undefined =>
  (['curtain', 'lamella'] as const).find((rail) => rail === info._target);

export const productOf = (info: DeviceInfo): string => chosenTarget(info) ?? info.data ?? 'shutter';
