/** The stored form of the user's home: one object for gateways, rooms, devices and what belongs to them. */
import { isPlainRecord } from '../../script/core/readers';
import type {
  ActionRecord,
  DeviceRecord,
  GatewayRecord,
  QrCodeRecord,
  RoomRecord,
  SceneRecord,
} from '../../script/core/records';
import { guarded } from '../../script/core/scope';
import { storage } from '../../script/core/storage';
import { knownIn } from './identity/peer';
import { hasSecrets, passSecrets, restoreSecrets, withoutSecrets } from './secrets';

export interface Configuration {
  gateways: GatewayRecord[];
  rooms: RoomRecord[];
  devices: DeviceRecord[];
  qrcodes: QrCodeRecord[];
  /** What the app adds to the gateways' action scenes: name, favourite flag, order. */
  actions: ActionRecord[];
  /** App scenes and action scenes share one order. */
  scenesOrder?: boolean;
  /** The highest index ever given by kind: an index that was in use once is never given again. */
  last: Partial<Record<IndexedKind, number>>;
  [further: string]: unknown;
}
export type IndexedKind = 'gateways' | 'rooms' | 'devices' | 'qrcodes' | 'scenes';

/** The document that gateways, backups and the voice export carry as it is. */
export interface ScenesDocument {
  groups: { macros: SceneRecord[]; [field: string]: unknown }[];
  [field: string]: unknown;
}

export interface SensorGroup {
  index: number;
  name: string;
  type: string;
  sid?: string;
  adr?: string;
  [field: string]: unknown;
}

/** All that the store keeps. The demo has one of its own, which is never written. */
export interface Home {
  system: Configuration;
  scenes: ScenesDocument;
  sgroups: SensorGroup[] | null;
}

const KEYS = { system: 'system', scenes: 'scenes', sgroups: 'sgroups' } as const;

export function configurationOf(stored?: Partial<Configuration> | null): Configuration {
  const given = isPlainRecord(stored) ? stored : {};
  const system: Configuration = {
    ...given,
    gateways: recordsIn<GatewayRecord>(given.gateways).filter(hasInfo),
    rooms: recordsIn(given.rooms),
    devices: recordsIn<DeviceRecord>(given.devices).filter(hasInfo),
    qrcodes: recordsIn(given.qrcodes),
    actions: recordsIn(given.actions),
    last: { ...given.last },
  };
  for (const record of [...system.gateways, ...system.rooms, ...system.devices]) {
    record.name = String(record.name ?? '');
    if ('info' in record) readAsText(record.info as Record<string, unknown>);
  }
  for (const device of system.devices) if (isIndexText(device.room)) device.room = Number(device.room);
  for (const { info } of system.gateways) {
    // Older versions stored it under this name only. The hubs behind a gateway have none.
    if (info.sys === 'uxa' && info.gateway === undefined && !info.hwv && info.version) info.hwv = info.version;
  }
  return system;
}

const hasInfo = ({ info }: GatewayRecord | DeviceRecord): boolean => isPlainRecord(info);
const isIndexText = (value: unknown): boolean => typeof value === 'string' && /^\d+$/.test(value);

/** Older configurations have indexes as text, gaps in their lists, or records by index in the place of lists. */
function recordsIn<T>(list: unknown): T[] {
  const records = Object.values(Object(list)).filter(isPlainRecord);
  for (const record of records) if (isIndexText(record.index)) record.index = Number(record.index);
  return records as T[];
}

/** What every screen reads as text. */
const TEXTS = 'address ip mac hwv version firmware server type subtype data vendor mod module _target'.split(' ');

/** Configurations also come from other phones and programs, and an odd value in one would stop the app at each start. */
function readAsText(info: Record<string, unknown>): void {
  for (const field of TEXTS) {
    if (typeof info[field] === 'number') info[field] = String(info[field]);
    else if (info[field] && typeof info[field] !== 'string') delete info[field];
  }
}

export function scenesOf(stored?: Partial<ScenesDocument> | null): ScenesDocument {
  const groups = recordsIn<ScenesDocument['groups'][number]>(stored?.groups);
  for (const group of groups) {
    group.macros = recordsIn(group.macros);
    for (const scene of group.macros) scene.commands = recordsIn(scene.commands);
  }
  return { ...stored, groups: groups.length ? groups : [{ macros: [] }] };
}

export function newHome(): Home {
  return { system: configurationOf(), scenes: scenesOf(), sgroups: null };
}

export function readHome(): Home {
  const system = configurationOf(storage.getJson(KEYS.system));
  // A configuration that came from a gateway or an older version may hold secrets in the clear.
  const isPlain = [...system.gateways, ...system.devices].some(hasSecrets);
  for (const kind of PROTECTED) for (const record of system[kind]) restoreSecrets(kind, record);
  if (isPlain) guarded(() => writeSystem(system));
  const sgroups = storage.getJson<SensorGroup[]>(KEYS.sgroups);
  return {
    system,
    scenes: scenesOf(storage.getJson(KEYS.scenes)),
    sgroups: sgroups && recordsIn<SensorGroup>(sgroups),
  };
}

const PROTECTED = ['gateways', 'devices'] as const;

/** Configurations travel without secrets: what the user had before keeps its own. */
export function keepSecrets(former: Configuration, loaded: Configuration): void {
  const find = knownIn(former);
  for (const kind of PROTECTED) {
    for (const record of loaded[kind]) {
      const known = find(kind, record, loaded);
      if (known) passSecrets(kind, known, record);
    }
  }
}

function writeSystem(system: Configuration): void {
  const { gateways, devices } = system;
  storage.setJson(KEYS.system, { ...system, ...withoutSecrets({ gateways, devices }) });
}

/** How each part of the home is kept. */
export const writePart: Record<keyof Home, (home: Home) => void> = {
  system: ({ system }) => writeSystem(system),
  scenes: ({ scenes }) => storage.setJson(KEYS.scenes, scenes),
  sgroups: ({ sgroups }) => {
    if (sgroups) storage.setJson(KEYS.sgroups, sgroups);
    else storage.removeItem(KEYS.sgroups);
  },
};
