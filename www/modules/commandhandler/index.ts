/** Sends commands to devices and reads their states, each on the road that leads to its device. */
import { pause } from '../../script/core/async';
import { type Done, type GatewayError, type GatewayObject, gatewayError, NO_ANSWER } from '../../script/core/gateway';
import { MDemoHandler } from '../../script/core/modes';
import { soon } from '../../script/core/patience';
import type { DeviceCommand, DeviceRecord, RoomRecord, StateMap } from '../../script/core/records';
import { devicemanager } from '../gateway/devicemanager';
import { once } from '../gateway/once';
import { type SensorGroup, SystemData } from '../systemdata';
import { devicesMeant, lanDevicesMeant } from '../systemdata/identity';
import { isAnswerLost, isGoal, isStop, outdates } from './meaning';
import { keeperOf, possibleKeepers } from './sensor-groups';
import { StateStore } from './store';
import { Turns } from './turns';
import { Witness } from './witness';

export { isAnswerLost, isDrive, mayRepeat, outcomeOf } from './meaning';
export type { Moment } from './states';

type Failed = (error: GatewayError) => void;

/** Devices that are not behind a home gateway: those of the cloud, and those that the app drives itself. */
export interface DeviceDriver {
  execute(device: DeviceRecord, command: DeviceCommand, done: Done): void;
  getStates?(device: DeviceRecord, done: Done<StateMap>): void;
}

/** One entry of a gateway's state list. */
interface StateEntry {
  type?: string;
  adr?: string;
  sid?: string;
  state?: StateMap | string;
  [field: string]: unknown;
}

/** Milliseconds for which devices are asked what became of a command before it counts as failed, and between two reads. */
const LOOK = 3000;
const NEXT_LOOK = 1000;

const NO_GATEWAY = gatewayError(NO_ANSWER, 'no gateway for this device');

class CommandHandlerService extends StateStore {
  /** Set by the gateway model: the object through which a device is reached, none without a gateway record. */
  gatewayOf: (device: DeviceRecord) => GatewayObject | null = () => null;
  /** Drivers by `info.sys`; a vendor's devices behind the gateway share the rest. "cloudservice" is set by `cloud`. */
  readonly drivers = new Map<string, DeviceDriver>();
  /** Takes the gateway's console lines while its firmware is updated; nobody else reads them. */
  refreshUpdateStates: ((line: string, address: string) => void) | null = null;
  /** For scripts from outside: makes an object for each ventilation fan and gives their factory. */
  getGealanFanFactory: (() => unknown) | null = null;

  private readonly turns = new Turns();
  /** Devices whose read has met a command: they are read once more when that has ended. */
  private readonly missed = new Set<number>();

  set cloud(driver: DeviceDriver) {
    this.drivers.set('cloudservice', driver);
  }

  // Commands

  /**
   * A command that has to wait for its turn still goes to the gateway, or through the cloud, as it would have gone now.
   * With `isWish` the user has given it himself: then it takes the place of such commands that still wait and lead to the
   * same end. Programming commands and refreshes are marked, but sent like all others.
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
    // Asking a device for its states changes nothing, so it needs no turn.
    if (command.value === 'refresh') return send(done);
    let end = (): void => {};
    /** Until its answer is told, the command is under way, and so it is when it is sent once more. */
    const begin = (tell: Done): Done => {
      const ended = once(this.states.command(device.index));
      end = ended;
      return once<Done>((error) => {
        ended();
        tell(error);
        if (!this.states.isCommanded(device.index) && this.missed.delete(device.index)) this.getStatesForDevice(device);
      });
    };
    const stops = isStop(device.info, command);
    this.turns.take(device.index, {
      isStop: stops,
      mayRepeat: stops || isGoal(device.info, command),
      wish: isWish ? command : undefined,
      outdates: (older) => !!older.wish && isWish && outdates(device.info, command, older.wish),
      send: (answered) => send(this.witnessed(device, command, answered, () => end())),
      done: begin(done),
      beginAgain: () => begin(() => {}),
    });
  }
  /** Passes on the answer to the command. One that got lost is looked for at the device, after `beforeReading`. */
  private witnessed(device: DeviceRecord, command: DeviceCommand, answered: Done, beforeReading: () => void): Done {
    const witness = new Witness(this.states, device, command);
    return (error, reply) => {
      if (!isAnswerLost(error) || !witness.isThere) return answered(error, reply);
      if (witness.saysYes()) return answered(null);
      // A read that meets a command tells nothing.
      beforeReading();
      const { members } = witness;
      const isSeen = (): boolean => witness.saysYes();
      void this.look(members.length ? members : [device], isSeen).then(() => answered(isSeen() ? null : error, reply));
    };
  }
  /** Has devices tell what became of a command whose answer got lost. A drive takes a moment until it has moved. */
  private look(devices: readonly DeviceRecord[], isSeen: () => boolean): Promise<void> {
    const [device, ...others] = devices;
    const read = (): Promise<unknown> =>
      others.length
        ? this.getStatesForDevices([...devices])
        : new Promise<void>((resolve) => (device ? this.getStatesForDevice(device, () => resolve()) : resolve()));
    const end = Date.now() + LOOK;
    const reads = async (): Promise<void> => {
      while (!isSeen() && Date.now() < end) {
        await read();
        if (!isSeen()) await pause(NEXT_LOOK);
      }
    };
    return Promise.race([reads(), pause(LOOK)]);
  }
  /** Gives a question for later: whether what was begun now has changed any of the devices. */
  watch(devices: readonly DeviceRecord[]): () => Promise<boolean> {
    const begun = this.states.now();
    const isChanged = (): boolean => devices.some(({ index }) => this.states.hasChanged(index, begun));
    return async () => {
      if (devices.length) await this.look(devices, isChanged);
      return isChanged();
    };
  }
  /** Sensor groups have numbers of their own, so a device may have the same. */
  executeGroup(group: SensorGroup, command: DeviceCommand, callback?: (error?: unknown) => void): void {
    const done = once<Done>((error) => callback?.(error ?? undefined));
    const info = { sys: 'uxa', type: 'SGROUP', address: group.adr, sid: group.sid };
    const gateways = possibleKeepers().flatMap(({ index }) => {
      const gateway = this.gatewayOf({ index: group.index, name: group.name, info: { ...info, gateway: index } });
      return gateway ? [gateway] : [];
    });
    soon(keeperOf(group, gateways)).then((keeper) => {
      if (keeper) keeper.executeCommandCravlon(info, command, done);
      else done(NO_GATEWAY);
    }, done);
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
  getStatesForLocations(rooms: RoomRecord[], isForced?: boolean): void {
    const devices = SystemData.getDevices(({ room }) => rooms.some(({ index }) => index === room));
    void this.getStatesForDevices(devices, null, isForced);
  }
  /** One request for each gateway, however many devices it has. Gives those whose gateway didn't tell their states. */
  async getStatesForDevices(
    devices: DeviceRecord[],
    failed?: Failed | null,
    _isForced?: boolean,
  ): Promise<DeviceRecord[]> {
    const tellFailed = once<Failed>((error) => failed?.(error));
    const reads = this.gatewaysOf(devices).map(async ({ gateway, devices: known }) => {
      const buffered = known.some(({ info }) => info.mod) ? this.readBuffered(gateway) : true;
      const error = await new Promise<GatewayError | null>((resolve) => this.readGateway(gateway, null, resolve));
      if (error) tellFailed(error);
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
  /** Takes over those states. False after a failure. */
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
