/** Hubs and devices of other vendors on the LAN: the home gateway drives them, the app keeps the matching records. */
import { SystemData } from '../../../modules/systemdata';
import { isSame, isSameIndex } from '../../../modules/systemdata/identity';
import { isSameHub, isSameLanDevice } from '../../../modules/systemdata/identity/lan';
import type { Done, GatewayError, GatewayObject, GatewaySystem } from '../../core/gateway';
import type { DeviceInfo, DeviceRecord, GatewayInfo, GatewayRecord, ToldDevice } from '../../core/records';
import { MGateway } from '../gateway';

/** Without an error the gateway has accepted the change, and the records say so too. */
type Finished = (error?: GatewayError | string | null) => void;
/**
 * addDevice and updateDevice share these arguments and pass them on unopened. The last one joins
 * the record only after the gateway has answered, so the request doesn't carry it.
 */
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

  /**
   * The id from the answer is written into the passed hub object itself, so the caller's object
   * changes and the match below already sees it.
   */
  createGateway(name: string, hub: GatewayInfo, done: Finished): void {
    this.ask('addGateway', hub, done, (id) => {
      if (!id) return done('No id');
      const info = Object.assign(hub, { id });
      // The gateway counts too: the same hub behind a second gateway is a record of its own.
      const isIt = (one: GatewayRecord): boolean =>
        isSameHub(one.info, hub) && isSameIndex(one.info.gateway, hub.gateway);
      const [known] = SystemData.getGateways(isIt, true);
      if (known) SystemData.saveGateway({ ...known, name, info });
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
    // The stored info goes to the gateway and to forgetHub, as the caller's copy may differ from
    // it; a hub that isn't stored is taken as given.
    const stored = SystemData.getGateways(({ index }) => index === hub.index, true)[0] ?? hub;
    this.ask('deleteGateway', stored.info, done, () => {
      forgetHub(stored);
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
      // Nothing is stored without an id, since the id ties the record to the gateway's entry.
      if (!id) return done('No id');
      const gateway = this._uxaGwInfo.index;
      const device = {
        name,
        room,
        info: Object.assign(info, { id, sys: 'uxa', common_type: 'dev', gateway }, extra),
      };
      // One that another phone has deleted gets a new id, and its old one may be another device's.
      const isIt = ({ info: one }: DeviceRecord): boolean =>
        one.mod === info.mod &&
        isSameIndex(one.gateway, gateway) &&
        isSameLanDevice(one, info, (address = isSame(one.id, id)) => address);
      // If the matcher passes undefined for the address, the default parameter above lets the ids
      // decide.
      const [known] = SystemData.getDevices(isIt);
      // Later spreads win: the known record keeps its index and the info fields that the new one
      // lacks, and the rest is replaced.
      if (known) SystemData.saveDevice({ ...known, ...device, info: { ...known.info, ...device.info } });
      else SystemData.addDevice(device);
      done();
    });
  }

  setPassword(id: string, password: string, done: Done): void {
    this._sys.setPassword?.(this._uxa, id, password, done);
  }

  /**
   * An error goes straight to done and next isn't called, which leaves the records as they were.
   * On success next has to call done itself.
   */
  private ask(name: Operation, subject: ToldDevice, done: Finished, next: (id?: string) => void): void {
    const operation = this._sys[name] as GatewaySystem['addDevice'];
    if (!operation) return done(`no ${name}`);
    // The function runs detached from its system, so it can't rely on this. A numeric id such as 7
    // becomes '7', and a missing one stays falsy for the checks in next.
    operation(this._uxa, subject, (error, _reply, id) => (error ? done(error) : next(id && String(id))));
  }
}

/** Its devices go with it: nobody drives them any more. */
export function forgetHub(hub: GatewayRecord): void {
  SystemData.deleteDevices((device) => isBehind(device, hub));
  SystemData.deleteGateways(({ index }) => index === hub.index);
}

/** Devices name the gateway that drives them, and the hub by its id there. */
function isBehind({ info }: DeviceRecord, hub: GatewayRecord): boolean {
  const { id } = hub.info;
  // A hub without an id claims no devices this way. With one, both parts must fit: gid 1 at
  // gateway 2 doesn't belong to hub 1 at gateway 1.
  const isDriven = id !== undefined && isSame(info.gid, id) && isSameIndex(info.gateway, hub.info.gateway);
  return isSameIndex(info.gateway, hub.index) || isDriven;
}
