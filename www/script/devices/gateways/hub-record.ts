/** A hub's record at its home gateway, which other phones change and delete too. */
import { recordPath } from '../../../modules/gateway/wire';
import { isSame } from '../../../modules/systemdata/identity';
import { hasDevicesOf, isSameHub } from '../../../modules/systemdata/identity/lan';
import type { GatewayInfo, GatewayRecord } from '../../core/records';
import { MGateway } from '../../services/gateway';
import { Gone, merge } from '../../services/keeping';
import type { MIpDeviceHandler } from '../../services/lan';
import { readSingle } from '../../services/single-record';
import { answerTo, homeGatewayOf } from '../kit/lan/home';

type Access = Pick<GatewayInfo, 'address' | 'ip' | 'user' | 'pwd'>;
const accessIn = ({ address, ip, user, pwd }: GatewayInfo): Access => ({ address, ip, user, pwd });

/** Some hubs have a token alone. */
const isSameLogin = (one: GatewayInfo, other: GatewayInfo): boolean =>
  (one.user ?? '') === (other.user ?? '') && isSame(one.pwd, other.pwd);
/** One that has moved is known by its login. */
const isMeant = (hub: GatewayInfo, there: GatewayInfo): boolean =>
  isSameHub(hub, there) || (isSame(hub.type, there.type) && isSameLogin(hub, there));

/**
 * As the gateway has it now. `Gone` when it was deleted, or its number is another hub's. Another phone may have told the
 * gateway already where the user says that it is.
 */
async function currentHub(info: GatewayInfo, edited = info): Promise<GatewayInfo> {
  const home = MGateway.getUXA(homeGatewayOf(info.gateway));
  const [error, there] = home ? await readSingle(home, recordPath('gtw', info.id)) : [new Error('no gateway')];
  if (error) throw error;
  if (!there) throw new Gone();
  const hub = there as GatewayInfo;
  const isIt = [info, edited].some((one) => isMeant(one, hub));
  // One without a login is known by its devices.
  if (!isIt && !(isSame(info.type, hub.type) && (await hasDevicesOf(home!, info)))) throw new Gone();
  return hub;
}

export const hasGone = (info: GatewayInfo): Promise<boolean> =>
  currentHub(info).then(
    () => false,
    (error) => error instanceof Gone || Promise.reject(error),
  );

/** Only what was changed here is new to the gateway. The app's record follows. */
export async function updateHub(handler: MIpDeviceHandler, { info }: GatewayRecord, hub: GatewayRecord): Promise<void> {
  const there = await currentHub(info, hub.info);
  const access = merge({ base: accessIn(info), mine: accessIn(hub.info), theirs: accessIn(there) }, { names: {} });
  const changed = { ...hub, info: { ...there, ...hub.info, ...access } };
  await answerTo((done) => handler.updateGateway(changed, done));
}
