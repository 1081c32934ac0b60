/** The gateway has an entry for each key that it has learned, and forgets only the last one with the device. */
import { codesOf, type Fx3Code } from '../../../modules/gateway/systems/fx3';
import { SystemData } from '../../../modules/systemdata';
import type { GatewayObject } from '../../core/gateway';
import { ask, MGateway } from '../../services/gateway';
import { addSettings } from '../kit/settings';

const addressesIn = (codes: readonly Fx3Code[]): string[] => codes.map(({ address }) => address);

/** Keys of one remote control may share an address, and a device may stand in two rooms: what is in use stays. */
export async function forgetKeys(gateway: GatewayObject | null, codes: readonly Fx3Code[]): Promise<void> {
  const used = SystemData.getDevices(({ info }) => info.type === 'FX3').flatMap(({ info }) =>
    addressesIn(codesOf(info)),
  );
  for (const adr of new Set(addressesIn(codes))) {
    if (gateway && !used.includes(adr)) await ask(gateway, 'delSensor', { type: 'FX3', adr });
  }
}

addSettings({
  when: ({ type }) => type === 'FX3',
  cleanUp: (device) =>
    forgetKeys(
      MGateway.getUXAByDevice(device),
      codesOf(device.info).filter(({ address }) => address !== device.info.address),
    ),
});
