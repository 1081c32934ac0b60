/** The stored form of the user's home: one object for gateways, rooms, devices and what belongs to them. */
import type {
  ActionRecord,
  DeviceRecord,
  GatewayRecord,
  QrCodeRecord,
  RoomRecord,
  SceneRecord,
} from '../../script/core/records';
import { storage } from '../../script/core/storage';
import { hasSecrets, restoreSecrets, withoutSecrets } from './secrets';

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
  const lists = { gateways: [], rooms: [], devices: [], qrcodes: [], actions: [] };
  const system: Configuration = { ...lists, ...stored, last: { ...stored?.last } };
  for (const record of [...system.gateways, ...system.rooms, ...system.devices]) {
    record.name = String(record.name ?? '');
    if ('info' in record) readAsText(record.info as Record<string, unknown>);
  }
  return system;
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
  const groups = stored?.groups?.length ? stored.groups : [{ macros: [] }];
  for (const group of groups) group.macros ??= [];
  return { ...stored, groups };
}

export function emptyHome(): Home {
  return { system: configurationOf(), scenes: scenesOf(), sgroups: null };
}

export function readHome(): Home {
  const system = configurationOf(storage.getJson(KEYS.system));
  // A configuration that came from a gateway or an older version may hold secrets in the clear.
  const isPlain = [...system.gateways, ...system.devices].some(hasSecrets);
  addSecrets(system);
  if (isPlain) writeSystem(system);
  return { system, scenes: scenesOf(storage.getJson(KEYS.scenes)), sgroups: storage.getJson(KEYS.sgroups) };
}

/** Gives the records their stored secrets back. */
export function addSecrets({ gateways, devices }: Configuration): void {
  for (const gateway of gateways) restoreSecrets('gateways', gateway);
  for (const device of devices) restoreSecrets('devices', device);
}

export function writeSystem(system: Configuration): void {
  const { gateways, devices } = system;
  storage.setJson(KEYS.system, { ...system, ...withoutSecrets({ gateways, devices }) });
}

export function writeScenes(scenes: ScenesDocument): void {
  storage.setJson(KEYS.scenes, scenes);
}

export function writeSensorGroups(groups: SensorGroup[] | null): void {
  if (groups) storage.setJson(KEYS.sgroups, groups);
  else storage.removeItem(KEYS.sgroups);
}
