/** Hands a fan over to the home gateway, which drives it from then on. */
import { Systems } from '../../../../modules/gateway';
import { SystemData } from '../../../../modules/systemdata';
import type { DeviceRecord, GatewayRecord } from '../../../core/records';
import { MIpDeviceHandler } from '../../../services/lan';
import { homeGatewayOf } from '../../kit/lan/home';
import type { NewDevice } from '../../kit/learn/base';

type Finished = (error?: unknown) => void;

export class MGealanIpDeviceHandler {
  private readonly gateway: GatewayRecord;
  private readonly handler: MIpDeviceHandler;

  constructor() {
    const gateway = homeGatewayOf();
    if (!gateway || !Systems.Gealan) throw new Error('no gateway');
    this.gateway = gateway;
    this.handler = new MIpDeviceHandler(gateway, Systems.Gealan);
  }

  /** A fan that was set up again keeps its entry, its record and its name there; its address may be a new one. */
  addOntoGateway({ name: ownName, room, info: { ip, mac } }: NewDevice, done: Finished): void {
    const known = mac ? this.knownWith(mac) : undefined;
    const name = known?.name ?? ownName;
    const info = { name, mod: 'gealan', address: ip, type: 'fan', mac };
    if (known) this.handler.updateDevice(name, room, { ...known.info, ...info, ip: undefined }, done);
    else this.handler.addDevice(name, room, info, done);
  }
  private knownWith(mac: unknown): DeviceRecord | undefined {
    const { index } = this.gateway;
    return SystemData.getDevices(
      ({ info }) => info.mod === 'gealan' && info.mac === mac && Number(info.gateway) === index,
    )[0];
  }
}
