/**
 * All that the app keeps of the user's home, as one. Whoever loads a configuration reads, decrypts and checks everything
 * first, and then replaces the present one in one go: what fails on the way changes nothing.
 */
import { AES } from '../../../modules/crypt';
import { type Configuration, type ScenesDocument, type SensorGroup, SystemData } from '../../../modules/systemdata';
import { hasSecrets } from '../../../modules/systemdata/secrets';
import type { DeviceRecord, GatewayRecord } from '../../core/records';
import { storage } from '../../core/storage';
import { MUI } from '../../ui/mui';
import { sameMac, uxaGateways } from '../gateway';

export interface AppData {
  system: Configuration;
  scenes?: ScenesDocument;
  theme?: string | null;
  sgroups?: SensorGroup[];
  weatherLocation?: string;
  weatherCity?: string;
}

/** Why a text is no configuration. */
export type Problem = 't_error_decrypting_config' | 't_error_loading_data' | 't_error_loading_devices';

export const _configStorageKey = {
  system: 'system',
  groups: 'sgroups',
  theme: 'theme',
  scenes: 'scenes',
  weatherLocation: 'weatherLocation',
  weatherCity: 'weatherCity',
} as const;
const PLACE = [_configStorageKey.weatherLocation, _configStorageKey.weatherCity];

type Entry = Record<string, unknown>;
const isRecord = (value: unknown): value is Entry =>
  typeof value === 'object' && value !== null && !Array.isArray(value);
const isList = (value: unknown, fits: (entry: unknown) => boolean = isRecord): boolean =>
  Array.isArray(value) && value.every(fits);
const hasInfo = (entry: unknown): boolean => isRecord(entry) && isRecord(entry.info);

function isSystem(value: unknown): value is Configuration {
  if (!isRecord(value)) return false;
  const { gateways, rooms, devices, qrcodes = [], actions = [] } = value;
  return [isList(gateways, hasInfo), isList(rooms), isList(devices, hasInfo), isList(qrcodes), isList(actions)].every(
    Boolean,
  );
}
const isScenes = (value: unknown): boolean =>
  isRecord(value) && isList(value.groups ?? [], (group) => isRecord(group) && isList(group.macros ?? []));

/** Null when a part isn't what the app could work with. Parts that a configuration leaves out are none. */
export function checkedAppData(value: unknown): AppData | null {
  if (!isRecord(value) || !isSystem(value.system)) return null;
  const { scenes, sgroups } = value;
  const isFine = (!scenes || isScenes(scenes)) && (!sgroups || isList(sgroups));
  return isFine ? (value as unknown as AppData) : null;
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

/** Takes the place of the present configuration. What `data` leaves out stays, but for the place of the weather. */
export function replaceAppData(data: AppData): void {
  const { system, scenes, theme, sgroups } = data;
  const hubs = SystemData.getGateways(undefined, true);
  const known = SystemData.getDevices();
  SystemData.save({
    ...system,
    gateways: system.gateways.map(asKnown).map((record) => withOwnPlace(record, hubs)),
    devices: system.devices.map((record) => withOwnPlace(record, known)),
  });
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

/** Where a gateway is, and by which logins it is reached. */
const PLACE_OF_GATEWAY = ['ip', '_foundIp', 'server', '_primary', '_secondary', '_replaces'];
const LOGIN = ['password', 'at', '_token'];

/**
 * Gateways that the app knows stay where they are, whichever number they get: passwords go to the address and the server
 * of a record, and a file may be old, or anybody's.
 */
function asKnown(record: GatewayRecord, _order: number, all: GatewayRecord[]): GatewayRecord {
  const known = uxaGateways().find(({ info }) => !!info.mac && sameMac(info.mac, record.info.mac))?.info;
  if (!known) return hasOwnPrimary(all) ? { ...record, info: { ...record.info, _primary: undefined } } : record;
  const hasLogin = !!(known.password || known.at);
  const own = [...PLACE_OF_GATEWAY, ...(hasLogin ? LOGIN : [])].map((field) => [field, known[field]]);
  return { ...record, info: { ...record.info, ...Object.fromEntries(own) } };
}

/** Whether the primary by which the app goes is among them: it stays the only one. */
const hasOwnPrimary = (gateways: GatewayRecord[]): boolean =>
  uxaGateways().some(({ info }) => !!info._primary && gateways.some((one) => sameMac(one.info.mac, info.mac)));

/** Hubs, fans and others with a login of their own get that back by their number, and it goes to this place. */
const PLACE_OF_PEER = ['ip', 'address', 'port', 'server'];

function withOwnPlace<T extends GatewayRecord | DeviceRecord>(record: T, present: T[]): T {
  const { mac, id } = record.info;
  const isSame = ({ index, info }: T): boolean =>
    index === record.index && (mac ? sameMac(info.mac, mac) : !!id && info.id === id);
  const known = present.find((one) => isSame(one) && hasSecrets(one))?.info;
  if (!known) return record;
  const place = PLACE_OF_PEER.filter((field) => field in known || field in record.info);
  return { ...record, info: { ...record.info, ...Object.fromEntries(place.map((field) => [field, known[field]])) } };
}

/** The content of an encrypted text, or why there is none. A wrong password gives no text at all. */
export async function decrypted(text: string, password: string): Promise<{ content: unknown } | { problem: Problem }> {
  const plain = await AES.decodeString(text, password);
  if (!plain) return { problem: 't_error_decrypting_config' };
  try {
    const content: unknown = JSON.parse(plain);
    return content === null ? { problem: 't_error_loading_devices' } : { content };
  } catch {
    return { problem: 't_error_loading_data' };
  }
}
