/** The words in which a gateway speaks of a Homematic device. The record's version names them, by whichever road it came. */
import { SystemData } from '../../../modules/systemdata';
import { isSame, isSameIndex } from '../../../modules/systemdata/identity';
import type { DeviceInfo, GatewayRecord } from '../../core/records';
import { MEvents } from '../../ui/events';
import { MGateway } from '../gateway';

const NEWER = 'k2+';

/** All gateways speak the newer words for Homematic IP, and the K2+ for the classic devices too. */
export const homematicVersion = (info: Partial<DeviceInfo>): Pick<DeviceInfo, '_ver'> =>
  info.data?.startsWith('ip_') || MGateway.isAtK2Plus(info) ? { _ver: NEWER } : {};

/**
 * Gives the gateway's Homematic devices the words that it speaks. To be called when another model has taken the place of a
 * gateway, after its record was saved.
 */
export function renewHomematicVersions({ index, info: { hwv } }: GatewayRecord): void {
  const own = SystemData.getDevices(({ info }) => isSame(info.type, 'HM') && isSameIndex(info.gateway, index));
  const outdated = hwv ? own.filter(({ info }) => (info._ver === NEWER) !== !!homematicVersion(info)._ver) : [];
  for (const device of outdated) {
    const { _ver, ...info } = device.info;
    SystemData.saveDevice({ ...device, info: { ...info, ...homematicVersion(info) } });
    SystemData.dropStates?.(device.index);
    MEvents.trigger(MEvents.DEVICE_EDITED, device.index);
  }
}
