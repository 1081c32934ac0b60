/** Taking the phone into another Wi-Fi network, and finding the fan in the one that it was sent to. */
import type { Fan, FanAnswer } from '../../../modules/lan/gealan';
import { inTime, pause } from '../../core/async';
import { unlessDone } from '../../core/gateway';
import { XC } from '../../core/host';
import type { Scope } from '../../core/scope';
import { text } from '../../ui/markup';
import { MNoty } from '../../ui/noty';
import { askFan, reasonOf } from './fans';

export interface Login {
  ssid: string;
  password: string;
}
interface Answer {
  error?: unknown;
  code?: string;
}

/** Milliseconds for joining a network: phones ask their user first. */
const PATIENCE = 60_000;
const FIRST_IOS = 12;

/** Whether the app can take the phone into another network. Elsewhere the user does. */
export function canSwitchWifi(): boolean {
  const version = Number.parseInt(XC.host?.getOSVersion?.() ?? '', 10);
  return XC.type === 'Android' || (XC.type === 'iOS' && version >= FIRST_IOS);
}

/** An answer without `error` says that the phone is in the network. */
export const joinWifi = ({ ssid, password }: Login): Promise<Answer> =>
  inTime<Answer>(XC.ask('networkmanager', 'connectWifi', { ssid, password }), PATIENCE).catch((error: unknown) => ({
    error: reasonOf(error),
  }));

export function tellNotJoined({ error, code }: Answer): void {
  if (code === 'requesting-location-permission') MNoty.info(text('wifiGrantLocationPermission'));
  else MNoty.error(text('connectWifiError', reasonOf(error)), false);
}

export const ACCESS_POINT_NAME = 'GEALAN_AP_';
export const accessPointOf = (mac: unknown): string =>
  ACCESS_POINT_NAME + (typeof mac === 'string' && mac ? mac.slice(-6).toUpperCase() : 'XXXX');

export type Addresses = FanAnswer<'readIpMac'>;

const NOWHERE = '0.0.0.0';
const READS = 13;
const BETWEEN_READS = 2500;

/** A fan needs a while to join a network. Without an address at the end, there may be an error to tell. */
export async function addressesAtHome(fan: Fan, scope: Scope): Promise<{ found?: Addresses; error?: unknown }> {
  let error: unknown;
  for (let read = 0; read < READS && !scope.ended; read++) {
    if (read) await scope.pause(BETWEEN_READS);
    error = undefined;
    const found = await askFan(fan, 'readIpMac').catch((reason: unknown) => {
      error = reason ?? 'error';
    });
    if (found?.STAIPAddress && found.STAIPAddress !== NOWHERE) return { found };
  }
  return { error };
}

/** A fan that changes its network may be gone before its answer has come. */
export async function sendTo(fan: Fan, { ssid, password }: Login): Promise<void> {
  const isThere = async (): Promise<boolean> => {
    await pause(BETWEEN_READS);
    return (await askFan(fan, 'readWifiSettings')).ConnectedAP?.ssid === ssid;
  };
  const failure = await askFan(fan, 'selectSTA', ssid, password).catch((error: unknown) => unlessDone(error, isThere));
  if (failure) throw failure;
}

/** Each name once, as several routers may share it. */
export async function networksAround(fan: Fan): Promise<string[]> {
  const { Net } = await askFan(fan, 'readWlanScan');
  const names = new Set(Net.map(({ SSID }) => SSID));
  return [...names].sort((one, other) => one.localeCompare(other));
}
