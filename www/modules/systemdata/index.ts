/** The configuration store: every gateway, room, device and scene record of the app, live and saved at once. */
import type {
  ActionRecord,
  DeviceInfo,
  DeviceRecord,
  Filter,
  GatewayInfo,
  GatewayRecord,
  QrCodeRecord,
  RoomRecord,
  SceneRecord,
} from '../../script/core/records';
import {
  addSecrets,
  type Configuration,
  configurationOf,
  emptyHome,
  type Home,
  type IndexedKind,
  readHome,
  type ScenesDocument,
  type SensorGroup,
  scenesOf,
  writeScenes,
  writeSensorGroups,
  writeSystem,
} from './configuration';
import { addressesOf, isSameDevice, isSameIndex } from './identity/same';

export type { Configuration, ScenesDocument, SensorGroup } from './configuration';

export interface DeviceRemoval {
  /** Take the records out of the app. */
  records: boolean;
  /** Unlearn the devices on their gateways. */
  unlearn: boolean;
  /** Called once; the error is the first that a gateway gave. */
  done?: (error: unknown) => void;
}

type Indexed = { index: number };

const matching = <T>(list: T[], filter?: Filter<T>): T[] =>
  filter ? list.filter((record) => filter(record)) : [...list];
export const isHub = ({ info }: GatewayRecord): boolean => info.gateway !== undefined && !info.hwv;
const byOrder = (one: SceneRecord | ActionRecord, other: SceneRecord | ActionRecord): number =>
  Number(one.order ?? 0) - Number(other.order ?? 0);

class SystemDataStore {
  /** The app shows the notice for a refused duplicate. */
  addDeviceDuplicate: ((quiet?: boolean) => void) | null = null;
  /** Forgets the states of one device, or of all when the whole configuration changes. */
  dropStates: ((index?: number) => void) | null = null;
  /** Makes a device's gateway forget it. */
  unlearnDevice: ((device: DeviceRecord, done: (error: unknown) => void) => void) | null = null;

  private _home: Home | null = null;
  /** The user's own home while the demo runs. */
  private kept: Home | null = null;
  private lookup: Map<string, DeviceRecord[]> | null = null;

  private get home(): Home {
    this._home ??= readHome();
    return this._home;
  }
  private get macros(): SceneRecord[] {
    return this.home.scenes.groups[0]!.macros;
  }

  /** Reads everything again. At the start it is called once the credentials are there. */
  init(): void {
    if (this.kept) return;
    this._home = readHome();
    this.lookup = null;
  }

  // The whole configuration

  load(): Configuration {
    return this.home.system;
  }
  save(config: Partial<Configuration>): void {
    const { last } = this.home.system;
    this.home.system = configurationOf(config);
    // Configurations travel without secrets: gateways that the user had before keep theirs.
    if (!this.kept) addSecrets(this.home.system);
    for (const [kind, index] of Object.entries(last) as [IndexedKind, number][]) this.raiseLast(kind, index);
    this.dropStates?.();
    this.store();
  }
  reset(): void {
    this.save({});
  }

  /** The demo's home lives in memory: what is stored stays the user's, also when the app ends during the demo. */
  enterDemo(config: Partial<Configuration>): void {
    this.kept ??= this.home;
    this._home = { ...emptyHome(), system: configurationOf(config) };
    this.lookup = null;
  }
  leaveDemo(): void {
    if (!this.kept) return;
    this._home = this.kept;
    this.kept = null;
    this.lookup = null;
  }

  // Gateways

  /** Hubs that a gateway drives on the LAN are gateway records too, and are left out unless asked for. */
  getGateways(filter?: Filter<GatewayRecord>, withHubs = false): GatewayRecord[] {
    return matching(this.home.system.gateways, filter).filter((gateway) => withHubs || !isHub(gateway));
  }
  addGateway(name: string, info: GatewayInfo): GatewayRecord {
    const gateway = { index: this.nextIndex('gateways'), name, info };
    this.home.system.gateways.push(gateway);
    this.store();
    return gateway;
  }
  saveGateway(gateway: GatewayRecord): boolean {
    return this.replace('gateways', gateway);
  }
  deleteGateways(filter: Filter<GatewayRecord>): void {
    this.remove('gateways', filter);
  }
  anyUxaGwsStored(): boolean {
    return this.home.system.gateways.some((gateway) => gateway.info.sys === 'uxa');
  }
  _getGatewayByDevice(device: DeviceRecord): GatewayRecord | undefined {
    return this.home.system.gateways.find(({ index }) => isSameIndex(index, device.info.gateway));
  }
  /** The info of a gateway that was found by a search. */
  getK3Info(entry: Record<string, unknown>): GatewayInfo {
    return gatewayInfo({
      name: entry.NAME,
      ip: entry.IP,
      mac: entry.MAC,
      hwv: entry.HWV,
      firmware: entry.VER,
      server: entry.SERVER,
    });
  }
  /** The info of a gateway that told about itself. */
  getK2PlusInfo(data: Record<string, unknown>): GatewayInfo {
    return gatewayInfo({
      name: data.name,
      ip: data.ip,
      mac: data.mac,
      hwv: data.HWV ?? data.hwv,
      firmware: data.msv,
      server: data.server,
    });
  }

  // Rooms

  getRooms(filter?: Filter<RoomRecord>): RoomRecord[] {
    return matching(this.home.system.rooms, filter);
  }
  addRoom(room: Omit<RoomRecord, 'index'>): RoomRecord {
    const stored = { ...room, index: this.nextIndex('rooms') } as RoomRecord;
    this.home.system.rooms.push(stored);
    this.store();
    return stored;
  }
  saveRoom(room: RoomRecord): boolean {
    return this.replace('rooms', room);
  }
  deleteRooms(filter: Filter<RoomRecord>): void {
    this.remove('rooms', filter);
  }

  // Devices

  getDevices(filter?: Filter<DeviceRecord>): DeviceRecord[] {
    return matching(this.home.system.devices, filter);
  }
  anyDevicesStored(): boolean {
    return this.home.system.devices.length > 0;
  }
  getDevice(index: number | string): DeviceRecord | undefined {
    return this.home.system.devices.find((device) => device.index === Number(index));
  }
  /**
   * The devices that live on this address or have this id at their gateway, whichever gateway that is: `./identity` tells
   * which of them is meant. State messages come often, so they are not searched one by one.
   */
  findDevices(field: Named, value: unknown): DeviceRecord[] {
    this.lookup ??= lookupOf(this.home.system.devices);
    const name = String(value ?? '').toLowerCase();
    // Records are live: one may have changed and not been saved yet.
    return (this.lookup.get(`${field}:${name}`) ?? []).filter(({ info }) => namesOf(info, field).includes(name));
  }
  /** Refuses a device that it has, unless the user wants it `again`, as for a second room. */
  addDevice<T extends Omit<DeviceRecord, 'index'>>(
    device: T | null | undefined,
    quiet?: boolean,
    again?: boolean,
  ): (T & Indexed) | false {
    if (!device) return false;
    if (!again && this.home.system.devices.some(({ info }) => isSameDevice(info, device.info))) {
      this.addDeviceDuplicate?.(quiet);
      return false;
    }
    const stored = Object.assign(device, { index: this.nextIndex('devices') });
    this.home.system.devices.push(stored);
    this.store();
    return stored;
  }
  saveDevice(device: DeviceRecord): boolean {
    return this.replace('devices', device);
  }
  /**
   * With the filter alone or `local` true only the app forgets the devices; with `local` false their gateways forget
   * them as well. With `remote` true the gateways come first, and the records stay unless `local` is true too.
   */
  deleteDevices(
    filter: Filter<DeviceRecord>,
    local?: boolean,
    remote?: boolean,
    _isIrCode?: boolean,
    done?: (error: unknown) => void,
  ): void {
    this.removeDevices(filter, { records: !remote || !!local, unlearn: !!remote || local === false, done });
  }
  removeDevices(filter: Filter<DeviceRecord>, { records, unlearn, done }: DeviceRemoval): void {
    const devices = this.getDevices(filter);
    if (records) {
      this.remove('devices', filter);
      for (const device of devices) this.dropStates?.(device.index);
    }
    const waiting = unlearn && this.unlearnDevice ? devices : [];
    let open = waiting.length;
    let failure: unknown = null;
    if (!open) done?.(null);
    for (const device of waiting) {
      this.unlearnDevice?.(device, (error) => {
        failure ??= error;
        if (--open === 0) done?.(failure);
      });
    }
  }

  // Scenes of the app, and what it adds to the gateways' action scenes

  getScenes(filter?: Filter<SceneRecord>): SceneRecord[] {
    return matching(this.macros, filter);
  }
  addScene(scene: Omit<SceneRecord, 'index'>): SceneRecord {
    const order = this.hasScenesOrder() ? { order: this.getHighestActionOrder() + 1 } : {};
    const stored = { ...order, ...scene, index: this.nextIndex('scenes') } as SceneRecord;
    this.macros.push(stored);
    this.store();
    this.storeScenes();
    return stored;
  }
  saveScene(scene: SceneRecord): boolean {
    const isStored = overwrite(this.macros, scene);
    if (isStored) this.storeScenes();
    return isStored;
  }
  deleteScenes(filter: Filter<SceneRecord>): void {
    this.raiseLast('scenes');
    this.store();
    for (const group of this.home.scenes.groups) group.macros = group.macros.filter((scene) => !filter(scene));
    this.storeScenes();
  }
  loadScenes(): ScenesDocument {
    return this.home.scenes;
  }
  saveScenes(scenes: ScenesDocument): void {
    this.home.scenes = scenesOf(scenes);
    this.storeScenes();
  }

  getActions(filter?: Filter<ActionRecord>): ActionRecord[] {
    return matching(this.home.system.actions, filter);
  }
  /** Adds the row when its scene has none yet. */
  updateAction(action: ActionRecord): void {
    const { actions } = this.home.system;
    const known = actions.find(
      (row) => String(row.id) === String(action.id) && isSameIndex(row.gateway, action.gateway),
    );
    if (known) Object.assign(known, action);
    else actions.push(action);
    this.store();
  }
  deleteAction(filter: Filter<ActionRecord>): void {
    this.home.system.actions = this.home.system.actions.filter((row) => !filter(row));
    this.store();
  }

  /** App scenes and action scenes in one order. */
  hasScenesOrder(): boolean {
    return !!this.home.system.scenesOrder;
  }
  setScenesOrder(): void {
    this.home.system.scenesOrder = true;
    let order = this.getHighestActionOrder();
    for (const scene of this.macros) scene.order ??= ++order;
    this.store();
    this.storeScenes();
  }
  getHighestActionOrder(): number {
    return Math.max(0, ...this.ordered().map((entry) => Number(entry.order ?? 0)));
  }
  _moveAction(order: number, direction: 'up' | 'down'): void {
    const entries = this.ordered();
    const from = entries.findIndex((entry) => entry.order === order);
    const other = entries[direction === 'up' ? from - 1 : from + 1];
    if (from < 0 || !other) return;
    [entries[from]!.order, other.order] = [other.order, entries[from]!.order];
    this.store();
    this.storeScenes();
  }
  _moveScene(from: number, to: number): void {
    if (!this.macros[from] || !this.macros[to]) return;
    this.macros.splice(to, 0, ...this.macros.splice(from, 1));
    this.storeScenes();
  }
  private ordered(): (SceneRecord | ActionRecord)[] {
    return [...this.macros, ...this.home.system.actions].sort(byOrder);
  }

  // Sensor groups of the older generation

  getSGroups(filter?: Filter<SensorGroup>): SensorGroup[] {
    return matching(this.home.sgroups ?? [], filter);
  }
  loadSGroups(): SensorGroup[] | null {
    return this.home.sgroups;
  }
  saveSGroups(groups: SensorGroup[] | null): void {
    this.home.sgroups = groups;
    if (!this.kept) writeSensorGroups(groups);
  }
  deleteSGroups(filter: Filter<SensorGroup>): void {
    const left = this.getSGroups((group) => !filter(group));
    this.saveSGroups(left.length ? left : null);
  }

  // QR codes

  getQrCodes(filter?: Filter<QrCodeRecord>): QrCodeRecord[] {
    return matching(this.home.system.qrcodes, filter);
  }
  addQrCode(code: Omit<QrCodeRecord, 'index'>): boolean {
    this.home.system.qrcodes.push({ ...code, index: this.nextIndex('qrcodes') } as QrCodeRecord);
    this.store();
    return true;
  }
  saveQrCode(code: QrCodeRecord): boolean {
    return this.replace('qrcodes', code);
  }
  deleteQrCodes(filter: Filter<QrCodeRecord>): void {
    this.remove('qrcodes', filter);
  }

  // What all kinds share

  /** Records that were deleted meanwhile stay deleted. */
  private replace<K extends 'gateways' | 'rooms' | 'devices' | 'qrcodes'>(
    kind: K,
    record: Configuration[K][number],
  ): boolean {
    const isStored = overwrite(this.home.system[kind] as Indexed[], record);
    if (isStored) this.store();
    return isStored;
  }
  private remove<K extends 'gateways' | 'rooms' | 'devices' | 'qrcodes'>(
    kind: K,
    filter: Filter<Configuration[K][number]>,
  ): void {
    const { system } = this.home;
    const left = (system[kind] as Configuration[K][number][]).filter((record) => !filter(record));
    this.raiseLast(kind);
    system[kind] = left as Configuration[K];
    this.store();
  }
  private nextIndex(kind: IndexedKind): number {
    this.raiseLast(kind);
    const { last } = this.home.system;
    last[kind] = (last[kind] ?? 0) + 1;
    return last[kind];
  }
  private raiseLast(kind: IndexedKind, atLeast = 0): void {
    const { system } = this.home;
    const records: Indexed[] = kind === 'scenes' ? this.macros : system[kind];
    system.last[kind] = Math.max(atLeast, system.last[kind] ?? 0, ...records.map(({ index }) => Number(index) || 0));
  }
  private store(): void {
    this.lookup = null;
    if (!this.kept) writeSystem(this.home.system);
  }
  private storeScenes(): void {
    if (!this.kept) writeScenes(this.home.scenes);
  }
}

/** Takes a changed record over into the live one, which rows and services may hold. */
function overwrite(records: Indexed[], changed: Indexed): boolean {
  const live = records.find((record) => record.index === Number(changed.index));
  if (!live) return false;
  if (live === changed) return true;
  for (const field of Object.keys(live))
    if (!(field in changed)) delete (live as unknown as Record<string, unknown>)[field];
  Object.assign(live, JSON.parse(JSON.stringify(changed)), { index: live.index });
  return true;
}

const NAMED = ['address', 'sid', 'id'] as const;
type Named = (typeof NAMED)[number];

/** In lower case. Devices without an address have no address in common. */
function namesOf(info: DeviceInfo, field: Named): string[] {
  if (field === 'address') return addressesOf(info).map((address) => address.toLowerCase());
  return info[field] ? [String(info[field]).toLowerCase()] : [];
}

function lookupOf(devices: DeviceRecord[]): Map<string, DeviceRecord[]> {
  const lookup = new Map<string, DeviceRecord[]>();
  for (const device of devices) {
    for (const field of NAMED) {
      for (const name of namesOf(device.info, field)) {
        const key = `${field}:${name}`;
        const known = lookup.get(key);
        if (known) known.push(device);
        else lookup.set(key, [device]);
      }
    }
  }
  return lookup;
}

function gatewayInfo(found: Record<string, unknown>): GatewayInfo {
  const known = Object.entries(found).filter(([, value]) => value !== undefined);
  return { sys: 'uxa', ...Object.fromEntries(known), ...(found.hwv ? { version: String(found.hwv) } : {}) };
}

export const SystemData = new SystemDataStore();
