/** The fans as the phone speaks to them. All screens of one fan share its object. */
import { CommandHandler } from '../../../modules/commandhandler';
import { Fan, type FanAnswer, type FanOperation } from '../../../modules/lan/gealan';
import { isUnproven, PeerRefusal } from '../../../modules/lan/peer';
import { SystemData } from '../../../modules/systemdata';
import { OddAnswer } from '../../core/readers';
import type { DeviceInfo } from '../../core/records';
import { MUI } from '../../ui/mui';
import { answerTo } from '../kit/lan/home';

/** Where every fan is in its own network. */
export const FAN_ACCESS_POINT = '192.168.4.1';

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

CommandHandler.getGealanFanFactory = () => {
  const fans = SystemData.getDevices(({ info }) => info.mod === 'gealan' && info.type === 'fan');
  for (const { info } of fans) MGealanFanFactory.getFan(info);
  return MGealanFanFactory;
};

/** What an operation of the fan answers. */
export const askFan = <O extends FanOperation>(fan: Fan, operation: O, ...values: unknown[]): Promise<FanAnswer<O>> =>
  answerTo<FanAnswer<O>>((done) => fan[operation](...values, done));

/** Why a fan could not be asked, for the end of a notice: in its own words where it has some. */
export function reasonOf(error: unknown): string {
  if (typeof error === 'string') return error;
  if (error instanceof PeerRefusal) return error.message;
  if (isUnproven(error)) return MUI.text('certificate_unknown');
  return MUI.text(error instanceof OddAnswer ? 'answer_unreadable' : 'no_connection');
}

export const isAtGateway = ({ mod }: DeviceInfo): boolean => !!mod;
