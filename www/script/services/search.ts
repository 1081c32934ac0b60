/** Who is in the network that the phone is in: the one search for all who look for gateways. */
import { UXAGatewayAdmin } from '../../modules/gateway';
import type { FoundGateway } from '../../modules/gateway/wire';
import { pause } from '../core/async';
import { Scope } from '../core/scope';
import { sameMac } from './gateway';

/** Gateways answer within this time. */
const SEARCH_TIME = 3_000;
const LOOK = 100;
/** What others get to answer in once the gateway itself has. */
const OTHERS = 500;

/** All that have answered since the start of the app, or since the list was emptied. */
const foundGateways = (): FoundGateway[] => Object.values(UXAGatewayAdmin.detectedGateways);

/** A search ends early with the screen that wants it. */
export async function searchNetwork(time = SEARCH_TIME, scope = new Scope()): Promise<FoundGateway[]> {
  UXAGatewayAdmin.detectGateways();
  await scope.pause(time);
  return foundGateways();
}

/** Without those that answered earlier: a gateway may have left the network, or be at another address by now. */
export function searchAnew(time?: number, scope?: Scope): Promise<FoundGateway[]> {
  UXAGatewayAdmin.detectedGateways = {};
  return searchNetwork(time, scope);
}

/** Requests wait for this one: it ends soon after the gateway has answered, and those that may have its old address. */
export async function searchFor(mac: string): Promise<FoundGateway[]> {
  const before = foundGateways();
  const answered = (): FoundGateway[] => foundGateways().filter((entry) => !before.includes(entry));
  UXAGatewayAdmin.detectGateways();
  for (let left = SEARCH_TIME; left > 0; left -= LOOK) {
    await pause(LOOK);
    if (answered().some(({ MAC }) => sameMac(MAC, mac))) left = Math.min(left, OTHERS);
  }
  return answered();
}
