/** Reads everything that a gateway tells about itself, or finds out why it doesn't. */
import { CODES } from '../../../modules/gateway';
import { type GatewayError, NO_ANSWER } from '../../core/gateway';
import type { GatewayRecord } from '../../core/records';
import { ccVersion } from '../../services/firmware/versions';
import { ask, MGateway } from '../../services/gateway';
import { loadGatewayConfig } from '../../services/gateway-files';
import { isFrom } from '../../services/proof';
import { takeOver } from '../../services/refresh';
import { registerAgain } from '../../services/registration';
import { text } from '../../ui/markup';
import { MNoty } from '../../ui/noty';
import { gatewayOf, type SystemInfo } from './screen';

export type Trouble =
  /** It wants another password than the app knows. */
  | 'protected'
  | 'silent'
  /** It answers, but can't tell about its system: its firmware is damaged. */
  | 'corrupt'
  /** It was left in its recovery mode. */
  | 'recovery'
  | 'refused';

type Reading = { info: SystemInfo } | { trouble: Trouble };

export async function readSystem(record: GatewayRecord): Promise<Reading> {
  const gateway = gatewayOf(record);
  const [[unread, system], [error, info]] = await Promise.all([ask(gateway, 'GetSI'), ask(gateway, '/info')]);
  const trouble = troubleIn(record, unread, error, info);
  if (trouble) return { trouble };
  // Something else has its address by now.
  if (!isFrom(record.info, info)) return { trouble: 'silent' };
  const [[, { type }], fwCC] = await Promise.all([loadGatewayConfig(gateway), radioFirmware(record)]);
  void takeOver(record, info);
  void registerAgain(record);
  return { info: { ...system, fwCC, ...info, type } };
}

function troubleIn(
  record: GatewayRecord,
  unread: GatewayError | null,
  error: GatewayError | null,
  { mode }: SystemInfo,
): Trouble | null {
  if ([unread, error].some((one) => one?.code === CODES.password)) return 'protected';
  if (error) return error.code === NO_ANSWER ? 'silent' : 'refused';
  if (!unread) return null;
  // The heartbeat goes by the same sign.
  if (String(mode) === '0') return 'recovery';
  const isUnknown = unread.code === NO_ANSWER || unread.code === CODES.invalid;
  return isUnknown && !MGateway.isK3Plus(record) ? 'corrupt' : 'refused';
}

/** Only one model has a second chip whose firmware is kept up to date. */
async function radioFirmware(record: GatewayRecord): Promise<string | undefined> {
  if (MGateway.getGatewayType(record) !== 'corvane') return undefined;
  const version = await ccVersion(record.info);
  if (typeof version === 'string') return version;
  MNoty.error(text('errorGettingFw'));
  return '';
}
