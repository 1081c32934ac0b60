/** The fans as the phone speaks to them. All screens of one fan share its object. */
import { CommandHandler } from '../../../modules/commandhandler';
import { Fan, type FanOperation } from '../../../modules/lan/gealan';
import { SystemData } from '../../../modules/systemdata';
import type { DeviceInfo } from '../../core/records';
import { MEvents } from '../../ui/events';
import { answerTo } from '../kit/lan/home';

/** Where every fan is in its own network. */
export const ACCESS_POINT = '192.168.4.1';

interface FanAddress {
  ip?: string;
  address?: string;
  port?: number;
  username?: string;
  password?: string;
  mac?: string;
}

export const MGealanFanFactory = {
  cache: undefined as Map<string, Fan> | undefined,

  /** The first object made for a MAC address serves all who ask later. */
  getFan(info: FanAddress | DeviceInfo, { ignoreCache = false } = {}): Fan {
    const { ip, address, port, username, password, mac } = info as FanAddress;
    this.cache ??= new Map();
    const known = mac && !ignoreCache ? this.cache.get(mac) : undefined;
    if (known) return known;
    const fan = new Fan(ip || address || '', port, username, password);
    if (mac) this.cache.set(mac, fan);
    return fan;
  },
  getCachedFans(): Map<string, Fan> | undefined {
    return this.cache;
  },
  /** A fan that is set up anew may have another address and password. */
  forget(mac: string): void {
    this.cache?.delete(mac);
  },
};

const fansBehind = () => SystemData.getDevices(({ info }) => info.mod === 'gealan' && info.type === 'fan');

CommandHandler.getGealanFanFactory = () => {
  for (const { info } of fansBehind()) MGealanFanFactory.getFan(info);
  return MGealanFanFactory;
};

MEvents.on(MEvents.DEVICE_DELETED, () => {
  const stored = new Set(SystemData.getDevices().map(({ info }) => info.mac));
  for (const mac of MGealanFanFactory.getCachedFans()?.keys() ?? [])
    if (!stored.has(mac)) MGealanFanFactory.forget(mac);
});

/** What an operation of the fan answers. */
export const ask = <T = unknown>(fan: Fan, operation: FanOperation, ...values: unknown[]): Promise<T> =>
  answerTo<T>((done) => fan[operation](...values, done));

/** Told behind what went wrong. */
export const reasonOf = (error: unknown): string => String((error as Error | null)?.message ?? error ?? '');

export const isAtGateway = ({ mod }: DeviceInfo): boolean => !!mod;
