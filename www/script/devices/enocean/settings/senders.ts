/**
 * Some actuators have a sender at the gateway for each of their channels, and one for the whole actuator. When the last
 * channel is deleted, what is left of them has to go too: the next sync would bring it back as a new device.
 */
import { Systems } from '../../../../modules/gateway';
import { listedDevices } from '../../../../modules/gateway/kit/addresses';
import { devicesOn, isSame, unitOf } from '../../../../modules/systemdata/identity';
import type { DeviceRecord } from '../../../core/records';
import { MGateway } from '../../../services/gateway';

export async function deleteSendersOf({ info }: DeviceRecord): Promise<void> {
  const gateway = MGateway.getUXA(MGateway.getGatewayByIndex(info.gateway));
  const unit = unitOf(info.type, info.address);
  if (!gateway || isSame(info.address, unit) || devicesOn(info).length) return;
  const addresses = await new Promise<string[]>((resolve) =>
    listedDevices(gateway, (_error, entries) => {
      const left = entries.filter(({ type, adr }) => isSame(type, info.type) && unitOf(type, adr) === unit);
      resolve(left.map(({ adr }) => String(adr)).sort());
    }),
  );
  // The gateway may forget the others with the first one.
  for (const address of addresses)
    await new Promise<void>((resolve) => Systems.ENOCEAN?.delSensor?.(gateway, address, () => resolve()));
}
