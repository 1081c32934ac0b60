/** Hands a fan over to the home gateway, which drives it from then on. */
import { Systems } from '../../../../modules/gateway';
import { MIpDeviceHandler } from '../../../services/lan';
import { homeGatewayOf } from '../../kit/lan/home';
import type { NewDevice } from '../../kit/learn/base';

type Finished = (error?: unknown) => void;

export class MGealanIpDeviceHandler {
  private readonly handler: MIpDeviceHandler;

  constructor() {
    const gateway = homeGatewayOf();
    if (!gateway || !Systems.Gealan) throw new Error('no gateway');
    this.handler = new MIpDeviceHandler(gateway, Systems.Gealan);
  }

  /** A fan that was set up again keeps its entry and its record there. */
  addOntoGateway({ name, room, info: { ip, mac } }: NewDevice, done: Finished): void {
    this.handler.addDevice(name, room, { name, mod: 'gealan', address: ip, type: 'fan', mac }, done);
  }
}
