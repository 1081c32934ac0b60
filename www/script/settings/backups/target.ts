/** The gateway that a backup goes onto: found in the network, opened with its password, and given a new one. */
import { CODES } from '../../../modules/gateway';
import type { FoundGateway } from '../../../modules/gateway/wire';
import { SystemData } from '../../../modules/systemdata';
import type { Reply } from '../../core/gateway';
import { hardwareOf } from '../../core/hardware';
import type { GatewayInfo, GatewayRecord } from '../../core/records';
import type { Scope } from '../../core/scope';
import { gatewayWithMac } from '../../services/gateway';
import { givePassword } from '../../services/gateway-password';
import { askPassword, isOwnRouter, readGateway } from '../../services/joining';
import { withPassword } from '../../services/proof';
import { registerAgain, storeProven } from '../../services/registration';
import { searchAnew } from '../../services/search';
import { join, text } from '../../ui/markup';
import { MNoty } from '../../ui/noty';
import { busy } from '../../ui/overlay';
import { isOfLength } from '../gateways/passwords';
import { askNewPassword, pick } from './questions';

export interface Target {
  name: string;
  info: GatewayInfo;
  /** What the gateway tells of its EnOcean radio, when it was asked. */
  radio?: { remainingBaseAdrChanges?: number };
}

const SEARCH_TIME = 5_000;

export const targetRecord = ({ name, info }: Target): GatewayRecord => ({ index: 0, name, info });
const targetOf = (entry: FoundGateway): Target => ({ name: entry.NAME, info: SystemData.getK3Info({ ...entry }) });
/** Once it is in the home's network. */
const takesBackups = (entry: FoundGateway): boolean => !!hardwareOf(entry.HWV).takesBackups && !isOwnRouter(entry);

/** Null when there is none, or none that can be used: the user has been told. */
export async function findTarget(owner: Scope): Promise<Target | null> {
  const found = await busy(join(text('searching'), '...'), () => searchAnew(SEARCH_TIME, owner));
  if (owner.ended) return null;
  const [first, ...others] = found.filter(takesBackups);
  if (!first) MNoty.info(text('setup_no_gateway_detected'));
  if (!first || !others.length) return first ? targetOf(first) : null;
  const entries = [first, ...others].map((value) => ({
    text: `${value.IP} (${value.MAC})`,
    subtext: value.NAME,
    value,
  }));
  const chosen = await pick(owner, 'select_gateway', entries);
  return chosen ? opened(owner, targetOf(chosen)) : null;
}

async function opened(owner: Scope, target: Target): Promise<Target | null> {
  const { data, isRefused } = await busy(null, () => readGateway(target.info.ip ?? ''));
  if (owner.ended) return null;
  const told = isRefused ? await authorise(owner, target) : data;
  if (isRefused && !told) return null;
  if (!told) MNoty.error(text('t_error_getting_gw_info'));
  else if (told.locked) MNoty.info(text('t_info_gateway_locked'));
  else return { ...target, radio: told.ENOCEAN };
  return null;
}

/** Asks for the gateway's password until it is right, and keeps it. Null when the user doesn't know it. */
export async function authorise(owner: Scope, { info, name }: Target): Promise<Reply | null> {
  MNoty.info(text('gatewayPwProtected'));
  const found = await askPassword({ scope: owner, address: info.ip ?? '', hint: name });
  if (!found?.data) return null;
  info.password = found.password;
  return found.data;
}

/** False when the gateway has no new password: the user has been told, or has cancelled. */
export async function chooseNewPassword(owner: Scope, target: Target): Promise<boolean> {
  const password = (await askNewPassword(owner))?.trim();
  if (password === undefined || !isOfLength(password)) return false;
  const error = await busy(null, () => givePassword(targetRecord(target), password));
  if (error?.code === CODES.password) return !!(await authorise(owner, target)) && chooseNewPassword(owner, target);
  if (error) MNoty.error(text('t_error_set_gw_pwd'));
  else keepPassword(target, password);
  return !error;
}

/**
 * Kept at once, as the user may go no further with the restore. The gateway may be one of his, or a secondary that only
 * other phones have: its primary has to know the new password.
 */
function keepPassword(target: Target, password: string): void {
  target.info.password = password;
  const known = gatewayWithMac(target.info.mac);
  if (known) storeProven(known, withPassword(known.info, password));
  else void registerAgain(targetRecord(target));
}
