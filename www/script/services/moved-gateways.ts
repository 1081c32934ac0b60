/** Finds gateways that have got another address, for every connection to one. */
import { finder, type Sought } from '../../modules/gateway/presence';
import type { FoundGateway } from '../../modules/gateway/wire';
import type { GatewayRecord } from '../core/records';
import { sameMac, uxaGateways } from './gateway';
import { MHeartbeat } from './heartbeat';
import { type Answerer, newPlaceOf, type Place, probe } from './proof';
import { storeProven } from './registration';
import { searchFor } from './search';
import { storeInfo } from './stored-gateways';

/** Takes over the address where a search has found the gateway, once it has answered there. Null when it hasn't moved. */
export async function followMove(record: GatewayRecord, found: FoundGateway[], old?: Answerer): Promise<Place | null> {
  const place = await newPlaceOf(record.info, found, old);
  if (place?.answer === 'itself') {
    storeProven(record, { ip: place.ip });
    MHeartbeat.noteMoved(record);
  }
  return place;
}

/** Many requests at once wait for the same gateway. */
const searches = new WeakMap<object, Promise<Place | null>>();

async function find(sought: Sought, answer: Promise<Answerer>): Promise<Place | null> {
  const { _ip, _mac } = sought;
  if (!_mac) return answer.then(() => null);
  const record = uxaGateways().find(({ info }) => sameMac(info.mac, _mac));
  // It was found while this request was on its way.
  if (record?.info.ip && record.info.ip !== _ip) return { ip: record.info.ip, answer: await probe(record.info) };
  const key = record ?? sought;
  const search = searches.get(key) ?? seek(_ip, _mac, answer, record).finally(() => searches.delete(key));
  searches.set(key, search);
  return search;
}

async function seek(
  ip: string,
  mac: string,
  answer: Promise<Answerer>,
  record: GatewayRecord | undefined,
): Promise<Place | null> {
  const [found, old] = await Promise.all([searchFor(mac), answer]);
  const isHere = found.some((entry) => entry.IP === ip && sameMac(entry.MAC, mac));
  if (isHere) return old === 'other' ? { ip, answer: 'itself' } : null;
  return record ? followMove(record, found, old) : null;
}

function name(record: GatewayRecord, mac: string): boolean {
  const { info } = record;
  if (info.mac) return sameMac(info.mac, mac);
  const others = uxaGateways().filter((other) => other.index !== record.index && sameMac(other.info.mac, mac));
  // A gateway that was stored twice has one address.
  if (others.length) return others.every((other) => other.info.ip === info.ip);
  storeInfo(record, { mac });
  return true;
}

export const findMovedGateways = (): unknown => Object.assign(finder, { find, name });
