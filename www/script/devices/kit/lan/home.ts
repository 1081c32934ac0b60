/** The home gateway that drives hubs and devices of other vendors on the LAN, and how it is asked to take them. */
import { Systems } from '../../../../modules/gateway';
import { isUnproven } from '../../../../modules/lan/peer';
import { inTime, promised } from '../../../core/async';
import type { GatewayRecord } from '../../../core/records';
import { MGateway } from '../../../services/gateway';
import { MIpDeviceHandler } from '../../../services/lan';
import type { TextKey } from '../../../texts/keys';

/** The names of the vendors' systems in the gateway module. */
export type Vendor = 'Alpha' | 'Fritz' | 'Hautau' | 'JUNGHOME' | 'Siegenia' | 'Sonos' | 'Winkhaus';

/** A stored record names the gateway that drives it; what is new goes to the primary. */
export const homeGatewayOf = (index?: number): GatewayRecord | undefined =>
  (index === undefined ? undefined : MGateway.getGatewayByIndex(index)) ??
  MGateway.getLocalPrimary() ??
  MGateway.getFirstGw();

/** Without a gateway there is nobody to take a hub or device. */
export function handlerFor(vendor: Vendor, index?: number): MIpDeviceHandler {
  const gateway = homeGatewayOf(index);
  const system = Systems[vendor];
  if (!gateway || !system) throw new Error('no gateway');
  return new MIpDeviceHandler(gateway, system);
}

/** What a call answers that takes a callback with the error first. */
export const answerTo = <T>(call: Parameters<typeof promised<T>>[0], limit?: number): Promise<T> =>
  inTime(promised(call), limit);

/** How the user is told that a hub or device on the LAN could not be asked. */
export const noticeOf = (error: unknown, usual: TextKey = 'request_error'): TextKey =>
  isUnproven(error) ? 'certificate_unknown' : usual;
