/**
 * All that the app keeps of the user's home, as one. Whoever loads a configuration reads, decrypts and checks everything
 * first, and then replaces the present one in one go: what fails on the way changes nothing.
 */
import { AES } from '../../../modules/crypt';
import {
  type Configuration,
  isHub,
  type ScenesDocument,
  type SensorGroup,
  SystemData,
} from '../../../modules/systemdata';
import { configurationOf } from '../../../modules/systemdata/configuration';
import { knownIn, peerPlaceOf } from '../../../modules/systemdata/identity/peer';
import { hasSecrets } from '../../../modules/systemdata/secrets';
import { publicInfo } from '../../../modules/taskmanager';
import { isPlainRecord } from '../../core/readers';
import type { DeviceRecord, GatewayRecord } from '../../core/records';
import { storage } from '../../core/storage';
import { MUI } from '../../ui/mui';
import { sameMac, uxaGateways } from '../gateway';
import { isKnownServer } from '../proof';

export interface AppData {
  system: Configuration;
  scenes?: ScenesDocument;
  theme?: string | null;
  sgroups?: SensorGroup[];
  weatherLocation?: string;
  weatherCity?: string;
}

/** Why a text is no configuration. */
type Problem = 't_error_decrypting_config' | 't_error_loading_data' | 't_error_loading_devices';

export const _configStorageKey = {
  system: 'system',
  groups: 'sgroups',
  theme: 'theme',
  scenes: 'scenes',
  weatherLocation: 'weatherLocation',
  weatherCity: 'weatherCity',
} as const;
const PLACE = [_configStorageKey.weatherLocation, _configStorageKey.weatherCity];

const isList = (value: unknown, fits: (entry: unknown) => boolean = isPlainRecord): boolean =>
  Array.isArray(value) && value.every(fits);

/** An odd entry, such as null, doesn't spoil the others; a home without one of its three lists is none. */
function systemIn(value: unknown): Configuration | null {
  if (!isPlainRecord(value)) return null;
  const { gateways, rooms, devices } = value;
  return [gateways, rooms, devices].every(Array.isArray) ? configurationOf(value) : null;
}
const isScenes = (value: unknown): boolean =>
  isPlainRecord(value) &&
  isList(value.groups ?? [], (group) => isPlainRecord(group) && Array.isArray(group.macros ?? []));

/** Null when a part isn't what the app could work with. Parts that a configuration leaves out are none. */
export async function checkedAppData(value: unknown): Promise<AppData | null> {
  const system = isPlainRecord(value) && systemIn(value.system);
  if (!isPlainRecord(value) || !system) return null;
  const { scenes, sgroups } = value;
  const isFine = (!scenes || isScenes(scenes)) && (!sgroups || isList(sgroups));
  if (!isFine) return null;
  const gateways = await Promise.all(system.gateways.map(withKnownServer));
  return { ...value, system: { ...system, gateways } } as AppData;
}

/** Anybody may have written the file, and the account's login goes to the servers of gateways and clouds. */
async function withKnownServer(record: GatewayRecord): Promise<GatewayRecord> {
  const { server, moduleInfo: _servers, _typedIp, ...info } = record.info;
  const isKnown = !!server && (await isKnownServer(info, server));
  return { ...record, info: { ...info, ...(isKnown && { server }) } };
}

const weatherPlace = (): Pick<AppData, 'weatherLocation' | 'weatherCity'> =>
  Object.fromEntries(
    PLACE.flatMap((key) => {
      const stored = storage.getItem(key);
      return stored ? [[key, stored]] : [];
    }),
  );

/** A copy, in the order in which configurations are written. */
export function currentAppData(): AppData {
  const sgroups = SystemData.loadSGroups();
  return structuredClone({
    system: SystemData.load(),
    scenes: SystemData.loadScenes(),
    theme: storage.getItem(_configStorageKey.theme),
    ...(sgroups?.length && { sgroups }),
    ...weatherPlace(),
  });
}

/** The same, where anybody can read it: without passwords. What is stored may be older, or gone, on a full phone. */
export function publicSystem(): Configuration {
  const plain = <T extends GatewayRecord | DeviceRecord>(record: T): T => ({
    ...record,
    info: publicInfo(record.info),
  });
  const system = SystemData.load();
  return { ...system, gateways: system.gateways.map(plain), devices: system.devices.map(plain) };
}

/** Takes the place of the present configuration. What `data` leaves out stays, but for the place of the weather. */
export function replaceAppData(data: AppData): void {
  const { system, scenes, theme, sgroups } = data;
  SystemData.save(withKnownPlaces(system));
  if (scenes) SystemData.saveScenes(scenes);
  if (sgroups) SystemData.saveSGroups(sgroups);
  // The theme is a part of picture paths: only one that the app has is taken.
  if (theme) MUI.setTheme(theme);
  for (const key of PLACE) {
    const place = data[key];
    if (place) storage.setItem(key, place);
    else storage.removeItem(key);
  }
}
/** Files on a gateway have no place of the weather: the user's own stays. */
export const withPresentPlace = (data: AppData): AppData => ({ ...data, ...weatherPlace() });

/** What the app has found out of its gateways, whatever a file says. */
const ROLE = ['_typedIp', '_primary', '_secondary', '_replaces'];

/**
 * Gateways that the app knows stay where they are, whichever number they get, and so does all else that has a login here:
 * a file may be old, or anybody's.
 */
function withKnownPlaces(system: Configuration): Configuration {
  const find = knownIn(SystemData.load());
  const hasPrimary = hasOwnPrimary(system.gateways);
  const withRole = (record: GatewayRecord): GatewayRecord => {
    const known = find('gateways', record, system) as GatewayRecord | undefined;
    if (!known) return hasPrimary ? { ...record, info: { ...record.info, _primary: undefined } } : record;
    if (known.info.sys !== 'uxa' || isHub(known)) return placed('gateways', record);
    const role = Object.fromEntries(ROLE.map((field) => [field, known.info[field]]));
    return { ...record, info: { ...record.info, ...role, ...peerPlaceOf(known, record) } };
  };
  const placed = <T extends GatewayRecord | DeviceRecord>(kind: 'gateways' | 'devices', record: T): T => {
    const known = find(kind, record, system);
    if (!known || !hasSecrets(known)) return record;
    return { ...record, info: { ...record.info, ...peerPlaceOf(known, record) } };
  };
  return {
    ...system,
    gateways: system.gateways.map(withRole),
    devices: system.devices.map((record) => placed('devices', record)),
  };
}

/** Whether the primary by which the app goes is among them: it stays the only one. */
const hasOwnPrimary = (gateways: GatewayRecord[]): boolean =>
  uxaGateways().some(({ info }) => !!info._primary && gateways.some((one) => sameMac(one.info.mac, info.mac)));

/** The content of an encrypted text, or why there is none. A wrong password gives no text at all. */
export async function decrypted(text: string, password: string): Promise<{ content: object } | { problem: Problem }> {
  const plain = await AES.decodeString(text, password);
  if (!plain) return { problem: 't_error_decrypting_config' };
  try {
    const content: unknown = JSON.parse(plain);
    if (content === null) return { problem: 't_error_loading_devices' };
    return typeof content === 'object' ? { content } : { problem: 't_error_loading_data' };
  } catch {
    return { problem: 't_error_loading_data' };
  }
}
