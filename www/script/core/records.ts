/** The records that the whole app shares: gateways, rooms, devices, scenes, and what travels between them. */
import { pathPart } from './format';

/** Radio systems and vendors add fields of their own; what several families read has its type here. */
export interface GatewayInfo {
  /** "uxa" for the user's gateways and the LAN hubs behind them, "cloudservice" for the cloud's stand-in. */
  sys: string;
  ip?: string;
  mac?: string;
  /** Hardware code, such as "C3"; LAN hubs have none. */
  hwv?: string;
  /** The hardware code as older records keep it. */
  version?: string;
  firmware?: string;
  /** Kept in the credential store; the record holds it only in memory. */
  password?: string;
  /** A stored access hash; wins over the password. */
  at?: string;
  sid?: string;
  /** The gateway's cloud server: a host, optionally with ":" and a port. */
  server?: string;
  _primary?: boolean;
  _secondary?: boolean;
  _token?: string;
  _cloudAccessActive?: boolean;
  /** LAN hubs: the hub's kind, its id on the home gateway, and that gateway's index. */
  type?: string;
  id?: string;
  gateway?: number;
  address?: string;
  [field: string]: unknown;
}

export interface GatewayRecord {
  index: number;
  name: string;
  info: GatewayInfo;
}

export interface RoomRecord {
  index: number;
  name: string;
  /** The kind of room, also the name of its icon. */
  type: string;
  order?: number;
  _isRoomless?: boolean;
  _pctImport?: boolean;
  [field: string]: unknown;
}

/** A loaded configuration may hold any type, so only a plain name becomes part of the path. */
export const roomIcon = ({ type }: Pick<RoomRecord, 'type'>): string => `icons/rooms/${pathPart(type)}.png`;

/**
 * What a device is, from the outside in: who drives it (`sys`); where that is no gateway's radio, the vendor on the LAN
 * (`mod`) or the outside cloud (`module`); its radio system, or else its kind there (`type`); a radio device's kind
 * (`data`). A socket is { sys: 'uxa', type: 'IT', data: 'switch' } or { sys: 'uxa', mod: 'fritz', type: 'switch' }.
 */
export interface DeviceInfo {
  /** A gateway: "uxa" or "hm"; the maker's cloud: "cloudservice"; the phone itself: "gealan", "sonos" or "alpha2". */
  sys: string;
  /** Radio system, such as "ENOCEAN"; on the LAN and behind clouds the device's kind. */
  type?: string;
  subtype?: string;
  /** Kind or profile within its radio system, such as "a5-14-01". */
  data?: string;
  address?: string;
  sid?: string;
  id?: string;
  /** Vendor on the LAN, such as "fritz": the gateway knows the device by its `id`. */
  mod?: string;
  /** Outside cloud, such as "hue". */
  module?: string;
  /** Index of the gateway record. */
  gateway?: number;
  /** Id of the LAN hub on the gateway. */
  gid?: string;
  vendor?: string;
  /** "grp" for a device group. */
  common_type?: string;
  _target?: string;
  /** "k2+" for a device of the K2+. */
  _ver?: string;
  _isFav?: boolean;
  _favOrder?: number;
  _hidden?: boolean;
  [field: string]: unknown;
}

/** The maker's cloud leads to it, and no gateway. */
export const isBehindCloud = ({ sys }: Partial<DeviceInfo>): boolean => sys === 'cloudservice';
export const isHomematic = (info: DeviceInfo): boolean =>
  info.type === 'HM' || (isBehindCloud(info) && info.module === 'homematic');

/** What a gateway is told of a device or hub on the LAN. It answers with the id that the app's own record needs. */
export interface ToldDevice {
  id?: string;
  mod?: string;
  [field: string]: unknown;
}

export interface DeviceRecord {
  index: number;
  name: string;
  /** Index of the room; none for a device without a room. */
  room?: number;
  order?: number;
  info: DeviceInfo;
}

export interface SceneRecord {
  index: number;
  name: string;
  _isFav?: boolean;
  _favOrder?: number;
  [field: string]: unknown;
}

export interface ActionRecord {
  id: string | number;
  /** Index of the gateway that keeps the scene. */
  gateway?: number;
  name?: string;
  fav?: boolean;
  _favOrder?: number;
  [field: string]: unknown;
}

export interface QrCodeRecord {
  index: number;
  name: string;
  vendor: string;
  code: string;
  [field: string]: unknown;
}

type NamedFields<T> = { [K in keyof T as string extends K ? never : K]: T[K] };
/** A record that has no index yet. `Omit` alone would forget every field of a type that may have others. */
export type New<T extends { index: number }> = Omit<NamedFields<T>, 'index'> & { [field: string]: unknown };

export type Filter<T> = (record: T) => boolean;

/** A device's states by name; "?" stands for one that has not come in yet. */
export type StateValue = boolean | number | string;
export type StateMap = Record<string, StateValue>;
export const UNKNOWN_STATE = '?';

export function isKnown(value: unknown): value is StateValue {
  return value !== undefined && value !== null && value !== UNKNOWN_STATE;
}

/** What a view asks of a device. `id` is added on the way for devices of a LAN vendor module. */
export interface DeviceCommand {
  value: string;
  ext?: number | string | readonly unknown[] | { readonly [part: string]: unknown };
  id?: string;
  [field: string]: unknown;
}
