/** The button in a gateway's housing. Held until the light flashes orange it takes less away than until it flashes red. */
import { CFG } from '../../www/script/core/config';
import { FACTORY_PIN, GREEN, type SimulatedGateway } from './gateway';
import { forgetAll } from './restoring';

const hasWifi = ({ about }: SimulatedGateway): boolean =>
  !!Object.values(CFG.gateways).find(({ version }) => version === about.hwv)?.hasWifi;

/** Orange: network, password and PIN are gone, and the devices stay. Red: it is as it was sold. */
export async function pressReset(gateway: SimulatedGateway, until: 'orange' | 'red'): Promise<void> {
  if (until === 'red') {
    forgetAll(gateway);
    gateway.light = GREEN;
  }
  Object.assign(gateway, { password: null, pin: FACTORY_PIN, isLocked: false, isInRecovery: false, wifi: '' });
  await gateway.rest();
  gateway.isAccessPoint = hasWifi(gateway);
}
