/** The configuration store: every gateway, room, device and scene record of the app, live and saved at once. */
import { LONGEST_TOLD_NAME } from '../../script/core/readers';
import type {
  ActionRecord,
  DeviceInfo,
  DeviceRecord,
  Filter,
  GatewayInfo,
  GatewayRecord,
  New,
  QrCodeRecord,
  RoomRecord,
  SceneRecord,
} from '../../script/core/records';
import {
  type Configuration,
  configurationOf,
  type Home,
  type IndexedKind,
  keepSecrets,
  newHome,
  readHome,
  type ScenesDocument,
  type SensorGroup,
  scenesOf,
  writePart,
} from './configuration';
import { addressesOf, isSameDevice, isSameIndex } from './identity/same';

export type { Configuration, ScenesDocument, SensorGroup } from './configuration';

interface DeviceRemoval {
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

const placeOf = ({ order }: SceneRecord | ActionRecord): number => Number(order ?? Number.MAX_SAFE_INTEGER);
/** App scenes and action scenes by their places; those without one come last. */
export const byOrder = (one: SceneRecord | ActionRecord, other: SceneRecord | ActionRecord): number =>
  placeOf(one) - placeOf(other);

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
  /** Changed since it was written. What is done in one go is written once, when all of it is done. */
  private readonly unwritten = new Set<keyof Home>();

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
    for (const part of this.unwritten) this.write(part);
    this._home = readHome();
    this.lookup = null;
  }

  // The whole configuration

  load(): Configuration {
    return this.home.system;
  }
  save(config: Partial<Configuration>): void {
    const former = this.home.system;
    // `keepSecrets` looks for the present records' secrets in the credential store.
    this.write('system');
    this.home.system = configurationOf(config);
    if (!this.kept) keepSecrets(former, this.home.system);
    for (const [kind, index] of Object.entries(former.last) as [IndexedKind, number][]) this.raiseLast(kind, index);
    this.dropStates?.();
    this.lookup = null;
    this.store();
  }
  /** Written at once: the caller removes stored entries next. */
  reset(): void {
    this.save({});
    this.write('system');
  }

  /** The demo's home lives in memory: what is stored stays the user's, also when the app ends during the demo. */
  enterDemo(config: Partial<Configuration>): void {
    this.kept ??= this.home;
    this._home = { ...newHome(), system: configurationOf(config) };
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
  addRoom(room: New<RoomRecord>): RoomRecord {
    const stored = { ...room, index: this.nextIndex('rooms') };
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
    this.lookup ??= namedIn(new Map(), this.home.system.devices);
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
    if (!again && NAMED.some((field) => this.hasSame(device.info, field))) {
      this.addDeviceDuplicate?.(quiet);
      return false;
    }
    const stored = Object.assign(device, { index: this.nextIndex('devices') });
    this.home.system.devices.push(stored);
    this.storeDevice(stored);
    return stored;
  }
  saveDevice(device: DeviceRecord): boolean {
    const stored = overwrite(this.home.system.devices, device);
    if (stored) this.storeDevice(stored);
    return !!stored;
  }
  private hasSame(info: DeviceInfo, field: Named): boolean {
    return this.findDevices(field, info[field]).some((known) => isSameDevice(known.info, info));
  }
  private storeDevice(device: DeviceRecord): void {
    if (this.lookup) namedIn(this.lookup, [device]);
    this.store();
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
  addScene(scene: New<SceneRecord>): SceneRecord {
    const order = this.hasScenesOrder() ? { order: this.getHighestActionOrder() + 1 } : {};
    const stored = { ...order, ...scene, index: this.nextIndex('scenes') };
    this.macros.push(stored);
    this.store();
    this.store('scenes');
    return stored;
  }
  saveScene(scene: SceneRecord): boolean {
    const isStored = !!overwrite(this.macros, scene);
    if (isStored) this.store('scenes');
    return isStored;
  }
  deleteScenes(filter: Filter<SceneRecord>): void {
    this.raiseLast('scenes');
    this.store();
    for (const group of this.home.scenes.groups) group.macros = group.macros.filter((scene) => !filter(scene));
    this.store('scenes');
  }
  loadScenes(): ScenesDocument {
    return this.home.scenes;
  }
  saveScenes(scenes: ScenesDocument): void {
    this.home.scenes = scenesOf(scenes);
    this.store('scenes');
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

  /** App scenes and action scenes in one order. Older configurations have it without saying so. */
  hasScenesOrder(): boolean {
    return !!this.home.system.scenesOrder || this.macros.some(({ order }) => order !== undefined);
  }
  /** Each gets a place of its own, unless all have one. */
  setScenesOrder(): void {
    this.home.system.scenesOrder = true;
    const entries = this.ordered();
    const places = entries.map(({ order }) => order);
    const isNumbered = new Set(places).size === places.length && places.every(Number.isInteger);
    if (!isNumbered) for (const [index, entry] of entries.entries()) entry.order = index + 1;
    this.store();
    this.store('scenes');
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
    this.store('scenes');
  }
  _moveScene(from: number, to: number): void {
    if (!this.macros[from] || !this.macros[to]) return;
    this.macros.splice(to, 0, ...this.macros.splice(from, 1));
    this.store('scenes');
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
    this.store('sgroups');
  }
  deleteSGroups(filter: Filter<SensorGroup>): void {
    const left = this.getSGroups((group) => !filter(group));
    this.saveSGroups(left.length ? left : null);
  }

  // QR codes

  getQrCodes(filter?: Filter<QrCodeRecord>): QrCodeRecord[] {
    return matching(this.home.system.qrcodes, filter);
  }
  addQrCode(code: New<QrCodeRecord>): boolean {
    this.home.system.qrcodes.push({ ...code, index: this.nextIndex('qrcodes') });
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
  private replace<K extends 'gateways' | 'rooms' | 'qrcodes'>(kind: K, record: Configuration[K][number]): boolean {
    const isStored = !!overwrite(this.home.system[kind] as Indexed[], record);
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
    this.lookup = null;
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
    let last = Math.max(atLeast, system.last[kind] ?? 0);
    for (const { index } of records) if (Number(index) > last) last = Number(index);
    system.last[kind] = last;
  }
  private store(part: keyof Home = 'system'): void {
    if (this.kept || this.unwritten.has(part)) return;
    this.unwritten.add(part);
    queueMicrotask(() => this.write(part));
  }
  private write(part: keyof Home): void {
    if (this.unwritten.delete(part)) writePart[part](this.kept ?? this.home);
  }
}

/** Takes a changed record over into the live one, which rows and services may hold, and gives that. */
function overwrite<T extends Indexed>(records: T[], changed: Indexed): T | undefined {
  if (records.includes(changed as T)) return changed as T;
  const live = records.find((record) => record.index === Number(changed.index));
  if (!live) return undefined;
  for (const field of Object.keys(live))
    if (!(field in changed)) delete (live as unknown as Record<string, unknown>)[field];
  return Object.assign(live, JSON.parse(JSON.stringify(changed)), { index: live.index });
}

const NAMED = ['address', 'sid', 'id'] as const;
type Named = (typeof NAMED)[number];

/** In lower case. Devices without an address have no address in common. */
function namesOf(info: DeviceInfo, field: Named): string[] {
  if (field === 'address') return addressesOf(info).map((address) => address.toLowerCase());
  return [String(info[field] ?? '').toLowerCase()].filter(Boolean);
}

/** Adds the devices under all their names. */
function namedIn(lookup: Map<string, DeviceRecord[]>, devices: DeviceRecord[]): Map<string, DeviceRecord[]> {
  for (const device of devices) {
    for (const field of NAMED) {
      for (const name of namesOf(device.info, field)) {
        const key = `${field}:${name}`;
        const known = lookup.get(key);
        if (!known) lookup.set(key, [device]);
        else if (!known.includes(device)) known.push(device);
      }
    }
  }
  return lookup;
}

function gatewayInfo(found: Record<string, unknown>): GatewayInfo {
  const short = (value: unknown): unknown => (typeof value === 'string' ? value.slice(0, LONGEST_TOLD_NAME) : value);
  const known = Object.entries(found).flatMap(([name, value]) => (value === undefined ? [] : [[name, short(value)]]));
  return { sys: 'uxa', ...Object.fromEntries(known), ...(found.hwv ? { version: String(found.hwv) } : {}) };
}

export const SystemData = new SystemDataStore();
