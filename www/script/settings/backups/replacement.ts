/** Puts the new gateway into the place of the old one, in the app's configuration or in one that is loaded with it. */
import { isHub, SystemData } from '../../../modules/systemdata';
import type { GatewayInfo, GatewayRecord } from '../../core/records';
import type { Scope } from '../../core/scope';
import { type AppData, replaceAppData } from '../../services/backup/app-data';
import { MGateway, sameMac, uxaGateways } from '../../services/gateway';
import { placeTakenBy } from '../../services/gateway-ids';
import { withPassword } from '../../services/proof';
import { MEvents } from '../../ui/events';
import { join, type Markup, text } from '../../ui/markup';
import { MNoty } from '../../ui/noty';
import { pick } from './questions';
import { succeeded } from './successor';
import type { Target } from './target';

const isGateway = (record: GatewayRecord): boolean => record.info.sys === 'uxa' && !isHub(record);

/** Nothing when there is none, which is told, or when the user chooses none. */
export async function chooseReplaced(owner: Scope, loaded: AppData | null): Promise<GatewayRecord | undefined> {
  const candidates = loaded ? loaded.system.gateways.filter(isGateway) : uxaGateways();
  if (!candidates.length) MNoty.error(text('t_error_gateway_replacement'));
  if (candidates.length < 2) return candidates[0];
  const entries = candidates.map((value) => ({ text: value.name, subtext: value.info.ip, value }));
  return pick(owner, 'select_gateway_replacement', entries);
}

/**
 * The old gateway's password and hash don't open the new one. The primary, and with it every rule, goes on knowing a
 * secondary under the id of the one that it replaces.
 */
function movedTo(
  { at: _at, password: _password, _token, _typedIp, ...kept }: GatewayInfo,
  { info }: Target,
): GatewayInfo {
  const { ip, mac, hwv, version, firmware, password } = info;
  return { ...kept, ...placeTakenBy(kept, mac), ip, mac, hwv, version, firmware, ...(password && { password }) };
}

const recordsOf = (loaded: AppData | null): GatewayRecord[] => loaded?.system.gateways ?? uxaGateways();
/** The new gateway's own record, when it has one already. */
const knownAs = ({ index: other }: GatewayRecord, { info: { mac } }: Target, gateways: GatewayRecord[]) =>
  gateways.find(({ index, info }) => index !== other && sameMac(info.mac, mac));

/**
 * Lets the restore give the new gateway the old one's id at the cloud, which that one's record still has. Where the app
 * has the new gateway already, both stay, and each needs an id of its own.
 */
export function passOnCloudId(replaced: GatewayRecord, target: Target, loaded: AppData | null): void {
  if (!knownAs(replaced, target, recordsOf(loaded))) target.info.sid = replaced.info.sid;
}

/** The result is what the user has to put right himself. Nothing changes before that is known. */
export function replaceGateway(replaced: GatewayRecord, target: Target, loaded: AppData | null): Markup | null {
  const gateways = recordsOf(loaded);
  const known = knownAs(replaced, target, gateways);
  const wasK2Plus = MGateway.isK2Plus(known ?? replaced);
  const { password } = target.info;
  // A gateway that has a record already keeps it, with the password that has opened it.
  const changed = known
    ? { ...known, info: { ...known.info, ...(password && withPassword(known.info, password)) } }
    : { ...replaced, info: movedTo(replaced.info, target) };
  if (loaded) {
    const records = gateways.map((record) => (record.index === changed.index ? changed : record));
    replaceAppData({ ...loaded, system: { ...loaded.system, gateways: records } });
    MEvents.trigger(MEvents.GATEWAY_ADDED);
  } else if (!SystemData.saveGateway(changed)) return text('t_error_replace_gw_data');
  // The restore has emptied the gateway, and backups don't hold its role.
  succeeded(changed, wasK2Plus);
  if (known) return join(text('t_error_gw_ip_exists'), '. ', text('t_change_gateway_ip_manually'));
  MEvents.trigger(MEvents.GATEWAY_EDITED, changed.index);
  return null;
}
