/** Sends commands to devices, keeps the current state of every device, and tells the views about changes. */
import { type Done, type GatewayError, type GatewayObject, gatewayError, NO_ANSWER } from '../../script/core/gateway';
import { MDemoHandler } from '../../script/core/modes';
import {
  type DeviceCommand,
  type DeviceRecord,
  type RoomRecord,
  type StateMap,
  type StateValue,
  UNKNOWN_STATE,
} from '../../script/core/records';
import type { Subscription } from '../../script/core/scope';
import { devicemanager } from '../gateway/devicemanager';
import { once } from '../gateway/once';
import { type SensorGroup, SystemData } from '../systemdata';
import { devicesMeant, lanDevicesMeant } from '../systemdata/identity';
import { isStop } from './meaning';
import { Subscribers } from './subscribers';
import { Turns } from './turns';

export { mayRepeat } from './meaning';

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

const NO_GATEWAY = gatewayError(NO_ANSWER, 'no gateway for this device');

class CommandHandlerService {
  /** Set by the gateway model: the object through which a device is reached, none without a gateway record. */
  gatewayOf: (device: DeviceRecord) => GatewayObject | null = () => null;
  /** Drivers by `info.sys`; a vendor's devices behind the gateway share the rest. "cloudservice" is set by `cloud`. */
  readonly drivers = new Map<string, DeviceDriver>();
  /** The firmware update reads the gateway's console lines. */
  refreshUpdateStates: ((line: string, address: string) => void) | null = null;
  getGealanFanFactory: (() => unknown) | null = null;

  private states = new Map<number, Map<string, StateValue>>();
  private subscribers = new Subscribers();
  private readonly turns = new Turns();

  set cloud(driver: DeviceDriver) {
    this.drivers.set('cloudservice', driver);
  }

  // States

  getCurrentState(key: string): StateValue {
    const [device, name] = parseKey(key);
    return this.states.get(device)?.get(name) ?? UNKNOWN_STATE;
  }
  setState(key: string, value: StateValue): void {
    const [device, name] = parseKey(key);
    const known = this.states.get(device);
    if (known) known.set(name, value);
    else this.states.set(device, new Map([[name, value]]));
    this.subscribers.update(device, name, value);
  }
  setStates(device: DeviceRecord, states: StateMap): void {
    for (const [name, value] of Object.entries(states)) this.setState(`${device.index}:${name}`, value);
  }
  deleteDeviceStates(index: number): void {
    this.states.delete(Number(index));
  }
  /** Nothing is known any more, as after a change of the whole configuration. */
  dropStates(): void {
    this.states.clear();
  }

  // Commands

  /**
   * The flag marks programming commands and refreshes; they go the same way. The way is the one of this moment, also for
   * a command that has to wait for its turn.
   */
  execute(index: number, command: DeviceCommand, _isProgramming?: boolean, callback?: (error?: unknown) => void): void {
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
    if (command.value === 'refresh') send(done);
    else this.turns.take(device.index, isStop(device.info, command), send, done);
  }
  /** Sensor groups have numbers of their own, so a device may have the same. They live on the first gateway. */
  executeGroup(group: SensorGroup, command: DeviceCommand, callback?: (error?: unknown) => void): void {
    const done = once<Done>((error) => callback?.(error ?? undefined));
    const gatewayIndex = SystemData.getGateways(({ info }) => info.sys === 'uxa')[0]?.index;
    const info = { sys: 'uxa', type: 'SGROUP', address: group.adr, sid: group.sid, gateway: gatewayIndex };
    const gateway = this.gatewayOf({ index: group.index, name: group.name, info });
    if (!gateway) return done(NO_GATEWAY);
    gateway.executeCommandCravlon(info, command, done);
  }
  private driverOf({ info }: DeviceRecord): DeviceDriver | undefined {
    return this.drivers.get(info.sys);
  }

  // State reads

  getStatesForDevice(device: DeviceRecord, done?: Done<StateMap>): void {
    const finish = once<Done<StateMap>>((error, states) => {
      // The reply to a refused read tells the error, not the device's states.
      if (!error && states) this.setStates(device, states);
      done?.(error, error ? undefined : states);
    });
    const driver = this.driverOf(device);
    if (driver) return driver.getStates ? driver.getStates(device, finish) : finish(null, {});
    const gateway = this.gatewayOf(device);
    if (!gateway) return finish(NO_GATEWAY);
    const system = devicemanager.getSystem(device.info, gateway._gateway);
    if (system?.getStatesCravlon) return system.getStatesCravlon(gateway, device.info, finish);
    gateway.getStates(this, device, (error) => finish(error));
  }
  /** One request for each gateway, however many devices it has. */
  getStatesForDevices(devices: DeviceRecord[], failed?: Failed | null, _isForced?: boolean): void {
    const report = once<Failed>((error) => failed?.(error));
    const gateways = new Map<number, { gateway: GatewayObject; hasLanDevices: boolean }>();
    for (const device of devices) {
      if (this.driverOf(device)) continue;
      const index = Number(device.info.gateway);
      const entry = gateways.get(index);
      if (entry) entry.hasLanDevices ||= !!device.info.mod;
      else {
        const gateway = this.gatewayOf(device);
        if (gateway) gateways.set(index, { gateway, hasLanDevices: !!device.info.mod });
      }
    }
    for (const { gateway, hasLanDevices } of gateways.values()) {
      gateway.getStates(this, null, (error) => error && report(error));
      if (hasLanDevices) this.getStatesBuffered(gateway, (states) => this.storeBuffered(gateway, states));
    }
  }
  getStatesForLocations(rooms: RoomRecord[], _isForced?: boolean): void {
    const indexes = new Set(rooms.map((room) => room.index));
    this.getStatesForDevices(SystemData.getDevices(({ room }) => room !== undefined && indexes.has(room)));
  }
  /** The last known states of a gateway's LAN devices by device id; `_T` is their time on the gateway's clock. */
  getStatesBuffered(gateway: GatewayObject, callback: (states?: Record<string, StateMap>) => void): void {
    gateway._executeRequest('/api/states', null, null, (error, reply) => callback(error ? undefined : reply));
  }
  /** Each gateway counts its devices from 1. */
  private storeBuffered({ _gateway }: GatewayObject, states: Record<string, StateMap> = {}): void {
    for (const [id, { _T, ...state }] of Object.entries(states)) {
      for (const device of _gateway ? lanDevicesMeant(id, _gateway) : []) this.setStates(device, state);
    }
  }
  /** Takes over what a gateway told about its radio devices. */
  storeStates(gatewayIndex: number | undefined, entries: StateEntry[]): void {
    if (gatewayIndex === undefined) return;
    for (const entry of entries) {
      if (!entry?.adr || !entry.type) continue;
      for (const device of devicesMeant(entry, [{ index: gatewayIndex }])) {
        this.setStates(device, devicemanager.decodeStates(device.info, entry));
      }
    }
  }

  // Subscriptions

  subscribeForDevice(
    device: DeviceRecord,
    update: (name: string, value?: StateValue) => void,
    refresh?: () => void,
    noConnection?: () => void,
    spinner?: () => void,
  ): Subscription {
    return this.subscribers.add([device], { update, refresh, noConnection, spinner });
  }
  subscribeForStateOnDevices(names: string[], devices: DeviceRecord[], changed: () => void): Subscription {
    return this.subscribers.add(devices, { update: (name) => names.includes(name) && changed() });
  }
  clearSubscribers(): void {
    this.subscribers.clear();
  }
  refreshSubscribers(): void {
    this.subscribers.refreshAll();
  }
  showSpinnerForSubscribers(devices: DeviceRecord[]): void {
    for (const { index } of devices) this.subscribers.notify('spinner', index);
  }
  showNoConnectionForSubscriber(index: number): void {
    this.subscribers.notify('noConnection', index);
  }
}

/** "12:level"; a bare index is the device's main value, which has no name. */
function parseKey(key: string): [number, string] {
  const [index = '', ...name] = String(key).split(':');
  return [Number(index), name.join(':')];
}

export const CommandHandler = new CommandHandlerService();

SystemData.dropStates = (index) =>
  index === undefined ? CommandHandler.dropStates() : CommandHandler.deleteDeviceStates(index);
SystemData.unlearnDevice = (device, done) => {
  const gateway = CommandHandler.gatewayOf(device);
  if (gateway) devicemanager.unlearn(gateway, device.info, done);
  else done(NO_GATEWAY);
};
