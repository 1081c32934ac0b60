/** Hubs and devices of other vendors on the LAN: the home gateway drives them, the app keeps the matching records. */
import { SystemData } from '../../../modules/systemdata';
import { isSame, isSameIndex, lanDevicesMeant } from '../../../modules/systemdata/identity';
import { isSameHub, lanNotices } from '../../../modules/systemdata/identity/lan';
import type { Done, GatewayError, GatewayObject, GatewaySystem } from '../../core/gateway';
import type { DeviceInfo, DeviceRecord, GatewayInfo, GatewayRecord, ToldDevice } from '../../core/records';
import { text } from '../../ui/markup';
import { MNoty } from '../../ui/noty';
import { MGateway } from '../gateway';

lanNotices.tellGone = () => {
  // After what the row says of a command that failed.
  setTimeout(() => MNoty.warning(text('t_gone')));
};

/** Without an error the gateway has accepted the change, and the records say so too. */
type Finished = (error?: GatewayError | string | null) => void;
type LanDevice = [
  name: string,
  room: number | undefined,
  info: ToldDevice,
  done: Finished,
  extra?: Partial<DeviceInfo>,
];
type Operation = 'addGateway' | 'updateGateway' | 'deleteGateway' | 'addDevice' | 'updateDevice';

export class MIpDeviceHandler {
  readonly _uxa: GatewayObject;

  constructor(
    readonly _uxaGwInfo: GatewayRecord,
    readonly _sys: GatewaySystem,
  ) {
    this._uxa = MGateway.getUXA(_uxaGwInfo)!;
  }

  createGateway(name: string, hub: GatewayInfo, done: Finished): void {
    this.ask('addGateway', hub, done, (id) => {
      if (!id) return done('No id');
      const info = Object.assign(hub, { id });
      const isIt = (one: GatewayRecord): boolean =>
        isSameHub(one.info, hub) && isSameIndex(one.info.gateway, hub.gateway);
      const [known] = SystemData.getGateways(isIt, true);
      // The user may have given it a name of his own.
      if (known) SystemData.saveGateway({ ...known, info });
      else SystemData.addGateway(name, info);
      done();
    });
  }

  updateGateway(hub: GatewayRecord, done: Finished): void {
    this.ask('updateGateway', hub.info, done, () => {
      SystemData.saveGateway(hub);
      done();
    });
  }

  deleteGateway(hub: GatewayRecord, done: Finished): void {
    const stored = SystemData.getGateways(({ index }) => index === hub.index, true)[0] ?? hub;
    this.ask('deleteGateway', stored.info, done, () => {
      SystemData.deleteDevices((device) => isBehind(device, stored));
      SystemData.deleteGateways(({ index }) => index === stored.index);
      done();
    });
  }

  addDevice(...device: LanDevice): void {
    this.keepDevice('addDevice', device);
  }
  updateDevice(...device: LanDevice): void {
    this.keepDevice('updateDevice', device);
  }
  private keepDevice(operation: Operation, [name, room, info, done, extra]: LanDevice): void {
    this.ask(operation, info, done, (id) => {
      if (!id) return done('No id');
      const gateway = this._uxaGwInfo.index;
      const device = {
        name,
        room,
        info: Object.assign(info, { id, sys: 'uxa', common_type: 'dev', gateway }, extra),
      };
      const known = lanDevicesMeant(id, this._uxaGwInfo).find((one) => one.info.mod === info.mod);
      if (known) SystemData.saveDevice({ ...known, ...device });
      else SystemData.addDevice(device);
      done();
    });
  }

  setPassword(id: string, password: string, done: Done): void {
    this._sys.setPassword?.(this._uxa, id, password, done);
  }

  private ask(name: Operation, subject: ToldDevice, done: Finished, next: (id?: string) => void): void {
    const operation = this._sys[name] as GatewaySystem['addDevice'];
    if (!operation) return done(`no ${name}`);
    operation(this._uxa, subject, (error, _reply, id) => (error ? done(error) : next(id && String(id))));
  }
}

/** Devices name the gateway that drives them, and the hub by its id there. */
function isBehind({ info }: DeviceRecord, hub: GatewayRecord): boolean {
  const { id } = hub.info;
  const isDriven = id !== undefined && isSame(info.gid, id) && isSameIndex(info.gateway, hub.info.gateway);
  return isSameIndex(info.gateway, hub.index) || isDriven;
}
