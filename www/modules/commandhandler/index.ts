/** Sends commands to devices and reads their states, each on the road that leads to its device. */
import { type Done, type GatewayError, type GatewayObject, gatewayError, NO_ANSWER } from '../../script/core/gateway';
import { MDemoHandler } from '../../script/core/modes';
import type { DeviceCommand, DeviceRecord, StateMap } from '../../script/core/records';
import { devicemanager } from '../gateway/devicemanager';
import { once } from '../gateway/once';
import { type SensorGroup, SystemData } from '../systemdata';
import { devicesMeant, lanDevicesMeant } from '../systemdata/identity';
import { isGoal, isStop, outdates } from './meaning';
import { StateStore } from './store';
import { Turns } from './turns';

export { isDrive, mayRepeat, outcomeOf } from './meaning';
export type { Moment } from './states';

type Failed = (error: GatewayError) => void;

/** Devices that are not behind a home gateway: those of the cloud, and those that the app drives itself. */
export interface DeviceDriver {
  execute(device: DeviceRecord, command: DeviceCommand, done: Done): void;
  getStates?(device: DeviceRecord, done: Done<StateMap>): void;
}

/** One entry of a gateway's state list. */
export interface StateEntry {
  type?: string;
  adr?: string;
  sid?: string;
  state?: StateMap | string;
  [field: string]: unknown;
}

/** Models of the older generation. */
const OLDER = /^E[1267]$/i;

const NO_GATEWAY = gatewayError(NO_ANSWER, 'no gateway for this device');

class CommandHandlerService extends StateStore {
  /** Set by the gateway model: the object through which a device is reached, none without a gateway record. */
  gatewayOf: (device: DeviceRecord) => GatewayObject | null = () => null;
  /** Drivers by `info.sys`; a vendor's devices behind the gateway share the rest. "cloudservice" is set by `cloud`. */
  readonly drivers = new Map<string, DeviceDriver>();
  /** Takes the gateway's console lines while its firmware is updated; nobody else reads them. */
  refreshUpdateStates: ((line: string, address: string) => void) | null = null;
  /** Set by the family of ventilation fans: gives the objects through which the phone speaks to them. */
  getGealanFanFactory: (() => unknown) | null = null;

  private readonly turns = new Turns();
  /** Devices of which a read has told nothing sure, since they were just commanded. */
  private readonly missed = new Set<number>();

  set cloud(driver: DeviceDriver) {
    this.drivers.set('cloudservice', driver);
  }

  // Commands

  /**
   * The flag marks programming commands and refreshes; they go the same way. The way is the one of this moment, also for
   * a command that has to wait for its turn. Of the user's own wishes only the last one counts: those that wait give way.
   */
  execute(
    index: number,
    command: DeviceCommand,
    _isProgramming?: boolean,
    callback?: (error?: unknown) => void,
    isWish = false,
  ): void {
    const done = once<Done>((error) => callback?.(error ?? undefined));
    const device = SystemData.getDevice(index);
    if (!device || MDemoHandler.isDemo()) return done(NO_GATEWAY);
    const driver = this.driverOf(device);
    const gateway = driver ? null : this.gatewayOf(device);
    if (!driver && !gateway) return done(NO_GATEWAY);
    const send = (answered: Done): void => {
      if (driver) driver.execute(device, command, answered);
      else gateway?.executeCommandCravlon(device.info, command, answered);
    };
    // Asking a device for its states changes nothing: no finger waits for that.
    if (command.value === 'refresh') return send(done);
    const end = this.states.command(device.index);
    const isLast = isStop(device.info, command);
    this.turns.take(device.index, {
      isStop: isLast,
      mayRepeat: isLast || isGoal(device.info, command),
      wish: isWish ? command : undefined,
      outdates: (older) => !!older.wish && isWish && outdates(device.info, command, older.wish),
      send,
      done: once<Done>((error) => {
        end();
        done(error);
        if (!this.states.isCommanded(device.index) && this.missed.delete(device.index)) this.getStatesForDevice(device);
      }),
    });
  }
  /** Sensor groups have numbers of their own, so a device may have the same. Only the older gateways know them. */
  executeGroup(group: SensorGroup, command: DeviceCommand, callback?: (error?: unknown) => void): void {
    const done = once<Done>((error) => callback?.(error ?? undefined));
    const gateways = SystemData.getGateways(({ info }) => info.sys === 'uxa');
    const older = gateways.find(({ info }) => OLDER.test(info.hwv || info.version || 'E1')) ?? gateways[0];
    const info = { sys: 'uxa', type: 'SGROUP', address: group.adr, sid: group.sid, gateway: older?.index };
    const gateway = this.gatewayOf({ index: group.index, name: group.name, info });
    if (!gateway) return done(NO_GATEWAY);
    gateway.executeCommandCravlon(info, command, done);
  }
  private driverOf({ info }: DeviceRecord): DeviceDriver | undefined {
    return this.drivers.get(info.sys);
  }

  // State reads

  protected override readOnceMore(device: DeviceRecord): void {
    if (this.states.isCommanded(device.index)) this.missed.add(device.index);
    else this.getStatesForDevice(device);
  }

  getStatesForDevice(device: DeviceRecord, done?: Done<StateMap>): void {
    const asked = this.beginRead();
    const finish = once<Done<StateMap>>((error, states) => {
      // The reply to a refused read tells the error, not the device's states.
      if (!error && states) this.takeStates(device, states, asked);
      done?.(error, error ? undefined : states);
    });
    const driver = this.driverOf(device);
    if (driver) return driver.getStates ? driver.getStates(device, finish) : finish(null, {});
    const gateway = this.gatewayOf(device);
    if (!gateway) return finish(NO_GATEWAY);
    const system = devicemanager.getSystem(device.info, gateway._gateway);
    if (system?.getStatesCravlon) return system.getStatesCravlon(gateway, device.info, finish);
    this.readGateway(gateway, device, finish);
  }
  /** The states of one radio device, or of all that the gateway has. */
  readGateway(gateway: GatewayObject, device: DeviceRecord | null, done: Done<StateMap>): void {
    const asked = this.beginRead();
    const sink = {
      storeStates: (index: number | undefined, entries: StateEntry[]) => this.storeStates(index, entries, asked),
    };
    gateway.getStates(sink, device, (error) => done(error));
  }
  /** One request for each gateway, however many devices it has. */
  getStatesForDevices(devices: DeviceRecord[], failed?: Failed | null, _isForced?: boolean): void {
    void this.readDevices(
      devices,
      once<Failed>((error) => failed?.(error)),
    );
  }
  /** The same, with those as the result whose gateway didn't tell their states. */
  async readDevices(devices: DeviceRecord[], failed?: Failed): Promise<DeviceRecord[]> {
    const reads = this.gatewaysOf(devices).map(async ({ gateway, devices: known }) => {
      const buffered = known.some(({ info }) => info.mod) ? this.readBuffered(gateway) : true;
      const error = await new Promise<GatewayError | null>((resolve) => this.readGateway(gateway, null, resolve));
      if (error) failed?.(error);
      const isBuffered = await buffered;
      return known.filter(({ info }) => (info.mod ? !isBuffered : error));
    });
    return (await Promise.all(reads)).flat();
  }
  private gatewaysOf(devices: DeviceRecord[]): { gateway: GatewayObject; devices: DeviceRecord[] }[] {
    const gateways = new Map<number, { gateway: GatewayObject; devices: DeviceRecord[] }>();
    for (const device of devices) {
      if (this.driverOf(device)) continue;
      const index = Number(device.info.gateway);
      const known = gateways.get(index);
      const gateway = known?.gateway ?? this.gatewayOf(device);
      if (known) known.devices.push(device);
      else if (gateway) gateways.set(index, { gateway, devices: [device] });
    }
    return [...gateways.values()];
  }
  /** The last known states of a gateway's LAN devices by device id; `_T` is their time on the gateway's clock. */
  getStatesBuffered(gateway: GatewayObject, callback: (states?: Record<string, StateMap>) => void): void {
    gateway._executeRequest('/api/states', null, null, (error, reply) => callback(error ? undefined : reply));
  }
  /** Each gateway counts its devices from 1. False after a failure. */
  private readBuffered(gateway: GatewayObject): Promise<boolean> {
    const asked = this.beginRead();
    const { _gateway } = gateway;
    return new Promise((resolve) =>
      this.getStatesBuffered(gateway, (states) => {
        for (const [id, { _T, ...state }] of Object.entries(states ?? {})) {
          for (const device of _gateway ? lanDevicesMeant(id, _gateway) : []) this.takeStates(device, state, asked);
        }
        resolve(!!states);
      }),
    );
  }
  /** Takes over what a gateway told about its radio devices when it was asked. */
  storeStates(gatewayIndex: number | undefined, entries: StateEntry[], asked = this.beginRead()): void {
    if (gatewayIndex === undefined) return;
    for (const entry of entries) {
      if (!entry?.adr || !entry.type) continue;
      for (const device of devicesMeant(entry, [{ index: gatewayIndex }])) {
        this.takeStates(device, devicemanager.decodeStates(device.info, entry), asked);
      }
    }
  }
}

export const CommandHandler = new CommandHandlerService();

SystemData.dropStates = (index) =>
  index === undefined ? CommandHandler.dropStates() : CommandHandler.deleteDeviceStates(index);
SystemData.unlearnDevice = (device, done) => {
  const gateway = CommandHandler.gatewayOf(device);
  if (gateway) devicemanager.unlearn(gateway, device.info, done);
  else done(NO_GATEWAY);
};
