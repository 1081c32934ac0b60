/** When two device records mean the same device, and on which addresses a record lives. The store itself asks here. */
import type { DeviceInfo } from '../../../script/core/records';

const SAME = ['type', 'gid', 'mod', 'module', 'connection'];
const ADDRESSES = ['address', 'sid', 'id'];

const text = (value: unknown): string => String(value ?? '').toLowerCase();
/** A Homematic device has one name of the system when it was taught in here, and another when its gateway told of it. */
const systemOf = ({ sys }: DeviceInfo): string => (text(sys) === 'hm' ? 'uxa' : text(sys));

/** Ids, addresses and types, whoever wrote them. What one doesn't have is nothing in common. */
export const isSame = (one: unknown, other: unknown): boolean => text(one) !== '' && text(one) === text(other);

const numberOf = (index: unknown): number => (text(index) === '' ? Number.NaN : Number(index));
/** Indexes of gateways and groups: older configurations hold them as text. */
export const isSameIndex = (one: unknown, other: unknown): boolean => numberOf(one) === numberOf(other);

/** A device without any address is never the same as another. What only one record knows does not tell them apart. */
export function isSameDevice(one: DeviceInfo, other: DeviceInfo): boolean {
  if (systemOf(one) !== systemOf(other) || SAME.some((field) => text(one[field]) !== text(other[field]))) return false;
  if (!Object.is(numberOf(one.gateway), numberOf(other.gateway))) return false;
  const shared = ADDRESSES.filter((field) => text(one[field]) && text(other[field]));
  return shared.length > 0 && shared.every((field) => isSame(one[field], other[field]));
}

interface Lived {
  /** A remote control whose keys were learned one by one has an address for each. */
  functions?: { codes?: unknown };
  /** The first motor of a shade that has two; the second one's address is the device's. */
  _firstMotor?: unknown;
}

/** All addresses under which a gateway knows this record, its own first. */
export function addressesOf(info: Partial<DeviceInfo>): string[] {
  const { functions, _firstMotor } = info as Lived;
  const codes = Array.isArray(functions?.codes) ? functions.codes : [];
  const all = [info.address, _firstMotor, ...codes.map((code) => Object(code).address)];
  return [...new Set(all.map((address) => String(address ?? '')))].filter(Boolean);
}

/** What is special about the addresses of a radio system. */
export interface Addressing {
  /** They are counted or set by hand: each gateway may have the same ones, and other systems too. */
  areCounted?: boolean;
  /** Their last two of eight digits name the channel; all others write a colon before it. */
  endWithChannel?: boolean;
}
/** By the system's type in lower case. Each family's own row says it. */
export const addressing = new Map<string, Addressing>();

const WITH_CHANNEL = /^([\da-f]{6})[\da-f]{2}$/;

/** What a gateway learns and forgets as a whole: the actuator without its channel. */
export function unitOf(type: unknown, address: unknown): string {
  const [unit = ''] = text(address).split(':');
  return (addressing.get(text(type))?.endWithChannel && WITH_CHANNEL.exec(unit)?.[1]) || unit;
}
