/** A device with several addresses has an entry for each at its gateway. All of them are deleted with the device. */
import { SystemData } from '../../../modules/systemdata';
import { addressesOf, isBehind, isSame } from '../../../modules/systemdata/identity';
import type { GatewayObject } from '../../core/gateway';
import { ask, MGateway } from '../../services/gateway';
import type { SettingsRow } from './rows';

/** Keys of one remote control may share an address, and a device may stand in two rooms: what is in use stays. */
export async function forgetAddresses(
  gateway: GatewayObject | null,
  type: string | undefined,
  addresses: readonly string[],
): Promise<void> {
  const place = gateway?._gateway;
  if (!gateway || !place) return;
  const others = SystemData.getDevices((device) => isSame(device.info.type, type) && isBehind(device, place));
  const used = new Set(others.flatMap(({ info }) => addressesOf(info)));
  for (const adr of new Set(addresses)) if (!used.has(adr)) await ask(gateway, 'delSensor', { type, adr });
}

/** The entry of the first address is the device itself, and has gone with it by now. */
export const furtherAddresses: SettingsRow = {
  when: (info) => addressesOf(info).length > 1,
  cleanUp: (device) =>
    forgetAddresses(MGateway.getUXAByDevice(device), device.info.type, addressesOf(device.info).slice(1)),
};
