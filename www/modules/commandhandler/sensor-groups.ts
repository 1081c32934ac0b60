/** Which gateway has a sensor group: its record, which came with a configuration, doesn't say. */
import { inTime } from '../../script/core/async';
import type { GatewayObject } from '../../script/core/gateway';
import { hardwareOf } from '../../script/core/hardware';
import type { GatewayRecord } from '../../script/core/records';
import { listedDevices } from '../gateway/kit/addresses';
import { type SensorGroup, SystemData } from '../systemdata';
import { isSame, type ListedDevice } from '../systemdata/identity';

/** A gateway that is away doesn't hold up the scene. */
const PATIENCE = 3_000;

/** The likeliest first: the radio of the older generation has such groups. */
export function possibleKeepers(): GatewayRecord[] {
  const isOlder = ({ info }: GatewayRecord): boolean =>
    hardwareOf(info.hwv || info.version || 'E1').generation === 'K2';
  const gateways = SystemData.getGateways(({ info }) => info.sys === 'uxa');
  return [...gateways.filter(isOlder), ...gateways.filter((record) => !isOlder(record))];
}

/** The gateway that lists the group; where none does, as one may be silent, the likeliest. */
export async function keeperOf(
  { adr, sid }: SensorGroup,
  gateways: readonly GatewayObject[],
): Promise<GatewayObject | undefined> {
  const [likeliest, ...others] = gateways;
  if (!others.length) return likeliest;
  // Each gateway counts its ids for itself: where the address is known, it decides.
  const isGroup = (entry: ListedDevice): boolean =>
    isSame(entry.type, 'SGROUP') && (adr ? isSame(entry.adr, adr) : isSame(entry.sid, sid));
  const listing = (gateway: GatewayObject): Promise<GatewayObject> =>
    new Promise((resolve, reject) =>
      listedDevices(gateway, (_error, entries) =>
        (entries as ListedDevice[]).some(isGroup) ? resolve(gateway) : reject(new Error('not here')),
      ),
    );
  return inTime(Promise.any(gateways.map(listing)), PATIENCE).catch(() => likeliest);
}
