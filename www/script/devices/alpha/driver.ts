/** Zones that older configurations hold without a home gateway: the phone speaks to their hub itself. */
import { CommandHandler, type DeviceDriver } from '../../../modules/commandhandler';
import { resolveZone } from '../../../modules/lan/alpha';
import { SystemData } from '../../../modules/systemdata';
import type { GatewayError } from '../../core/gateway';
import type { DeviceRecord } from '../../core/records';
import { hubAddress } from '../gateways/hub';
import { numberIn } from '../state-control';

/**
 * Resolved anew for each command and each reading, so a changed hub address takes effect at once.
 * An address stored with the device itself wins over the hub's.
 */
function zoneOf({ info }: DeviceRecord) {
  const hubs = SystemData.getGateways((hub) => hub.info.sys === 'alpha2', true);
  // Without a stored gateway Number gives NaN, which equals no index, so the first hub is taken.
  const hub = hubs.find(({ index }) => index === Number(info.gateway)) ?? hubs[0];
  return resolveZone({ ip: (info.ip as string | undefined) ?? (hub && hubAddress(hub.info)), address: info.address });
}

const driver: DeviceDriver = {
  execute: (device, { value }, done) =>
    zoneOf(device).execute(numberIn(value) ?? value, (error) => done(error as GatewayError | null)),
  getStates: (device, done) => zoneOf(device).getStates((error, states) => done(error as GatewayError | null, states)),
};
// Importing this module is enough to register the driver.
CommandHandler.drivers.set('alpha2', driver);
