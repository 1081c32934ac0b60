/** Messages that rules, tasks and the alarm send: some the account service keeps, others a gateway among its actions. */
import { CFG } from '../../core/config';
import { gatewayError, NO_ANSWER, type Reply } from '../../core/gateway';
import { type RequestFailure, type ServiceOperation, send } from '../../core/operations';
import { asText, asWord, listOf, openRecordOf, optional } from '../../core/readers';
import type { GatewayRecord } from '../../core/records';
import { MAccountHandler } from '../../services/account';

export const SUCCESS = '{XC_SUC}';
/** Smaller ids belong to messages of the service's own. */
export const OWN = 0xff;
/** Ids are hexadecimal. */
export const numberOf = (aid: string): number => Number.parseInt(aid, 16);

/** What lists tell of a message. */
export interface Summary {
  aid: string;
  name: string;
  snsType?: string;
}

const asSummaries = listOf<Summary>(openRecordOf({ aid: asWord, name: (told) => optional(asText)(told) ?? '' }));

/** Without an answer it fails as gateways do: a `Keeper` then looks whether it was done. */
export const askService = (
  name: string,
  { info }: GatewayRecord,
  { query, ...operation }: Partial<ServiceOperation> = {},
): Promise<unknown> =>
  send(
    CFG.links.webservice,
    { path: 'ux2/m.php', query: { XC_FNC: name, SID: info.sid, ...query }, ...operation },
    new MAccountHandler().getAuth(),
  ).catch((error: RequestFailure) => {
    throw error.status === 0 ? gatewayError(NO_ANSWER, error.message) : error;
  });

/** Fails without an answer. */
export async function messagesOf(gateway: GatewayRecord): Promise<Summary[]> {
  const found = asSummaries(await askService('listMessage', gateway, { reply: 'json' }));
  return found.filter(({ aid }) => numberOf(aid) > OWN);
}

/** Null when the service has no such message any more. */
export async function messageBy(gateway: GatewayRecord, aid: string): Promise<Record<string, unknown> | null> {
  const answer = String(await askService('getMessage', gateway, { query: { AID: aid }, reply: 'text' }));
  if (answer === SUCCESS) return null;
  if (!answer.startsWith(SUCCESS)) throw new Error('no message');
  return JSON.parse(answer.slice(SUCCESS.length));
}

/** A message among a gateway's actions. */
export interface NotificationAction extends Reply {
  id: string;
  notification: {
    desc?: string;
    message?: string;
    app?: string;
    email?: string;
    device?: string;
    [field: string]: unknown;
  };
}

export const filterNotifications = (actions: Reply): NotificationAction[] =>
  Object.entries(actions)
    .filter(([, action]) => action?.notification)
    .map(([id, action]) => ({ ...action, id }));
