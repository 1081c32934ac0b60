/** Addresses as the gateways store them in commands, from the longer or older forms of the records. */
import { devicemanager } from '../../../modules/gateway/devicemanager';
import { SystemData } from '../../../modules/systemdata';
import type { DeviceInfo } from '../../core/records';
import { MGateway } from '../../services/gateway';
import { systemOf } from './offers';

interface Asked {
  info: Partial<DeviceInfo>;
  address: string;
  isKx: boolean;
  /** The kind of device that the address is compared with. */
  candidate?: string;
}

const same = (address: string): string => address;

/** A Homematic device that has one address for all its channels. */
function ownerOf(address: string): string | undefined {
  const [known] = SystemData.getDevices(
    ({ info }) => !!info.address && String(info.address).startsWith(address.slice(0, 6)),
  );
  return known?.info.typecode === '00A7' ? known.info.address : undefined;
}

/** The first row that fits decides. */
const ROWS: [test: (asked: Asked) => unknown, stored: (address: string, asked: Asked) => string][] = [
  [({ info }) => info._ver === 'k2+', same],
  [({ info, isKx, address }) => isHm(info, isKx) && address.length === 8 && info.typecode === '002D', same],
  [
    ({ info, isKx, address }) => isHm(info, isKx) && address.length === 10 && ownerOf(address),
    (address) => ownerOf(address)!,
  ],
  [
    ({ info, isKx, address }) => isHm(info, isKx) && address.length === 8,
    (address, { candidate }) => address.slice(0, 6) + (candidate === 'button' ? '01' : address.slice(6)),
  ],
  [({ info }) => info.sys === 'alpha2' || (info.sys === 'uxa' && info.mod), same],
  [({ info, address }) => isWhole(info, address), same],
  [() => true, (address) => address.slice(0, 8)],
];

const isHm = ({ type }: Partial<DeviceInfo>, isKx: boolean): boolean => type === 'HM' && isKx;
const isWhole = ({ type, data }: Partial<DeviceInfo>, address: string): boolean =>
  (type === 'ENOCEAN' && address.includes(':') && data === 'opus_bridge_switch2k') ||
  data === 'eltako_relay2' ||
  data === 'eltako_fms61';

export function normalizeAddress(info: Partial<DeviceInfo> | null | undefined, candidate?: string): string {
  const address = String(info?.address ?? '');
  if (!info || !address) return '';
  const isKx = MGateway.isKxMode();
  const { storedAddress } = devicemanager.speechOf(info.type);
  if (storedAddress && info._ver !== 'k2+') return storedAddress(address, isKx);
  const resolve = systemOf(info as DeviceInfo)?._resolveAddress;
  if (resolve) return resolved(info, address, isKx, (data) => resolve(data));
  const [, stored] = ROWS.find(([test]) => test({ info, address, isKx, candidate }))!;
  return stored(address, { info, address, isKx, candidate });
}

type Resolver = (data: string) => string | { address: string } | undefined;

/** Systems whose telegrams name a device otherwise than its record. */
function resolved({ type, data }: Partial<DeviceInfo>, address: string, isKx: boolean, resolve: Resolver): string {
  const isLong = type === 'IT' && (address.length >= 10 || data === 'bell');
  const isCut = isLong || (type === 'WA' && isKx && address.length === 10);
  const isShort = type === 'IT' && address.length === 3;
  const found = resolve(isCut ? address.slice(0, 8) : isShort ? address : address.replaceAll('.', ''));
  return (typeof found === 'object' ? found.address : found) ?? '';
}
