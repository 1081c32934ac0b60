/** The identities of a gateway's Elero radio. A gateway without any gets them from the account service, once. */
import { CFG } from '../../core/config';
import type { GatewayObject, Reply } from '../../core/gateway';
import { hardwareOf } from '../../core/hardware';
import { send } from '../../core/operations';
import type { GatewayRecord } from '../../core/records';
import { ask } from '../../services/gateway';
import type { TextKey } from '../../texts/keys';

const SUCCESS = '{XC_SUC}';
const ID = /^[\dA-F]{6}/i;

/** Drives that are bound already know the gateway by its identities: those that are there stay, however many. */
function missing({ HWV, EID, ER }: Reply): number {
  if (hardwareOf(HWV).hasEleroIds || ER?.ADR) return 0;
  return EID ? 3 : 4;
}

export function idsIn(reply: string): string[] {
  if (!reply.startsWith(SUCCESS)) return [];
  try {
    const { adr } = Object(JSON.parse(reply.slice(SUCCESS.length))) as { adr?: unknown };
    return [adr].flat().flatMap((id) => ID.exec(String(id))?.[0] ?? []);
  } catch {
    return [];
  }
}

async function fetchIds({ info }: GatewayRecord, count: number): Promise<string[]> {
  const query = { XC_FNC: 'getEleroKey', SID: info.sid, count };
  try {
    return idsIn(String(await send(CFG.links.webservice, { path: 'config', query, reply: 'text' })));
  } catch {
    return [];
  }
}

/** What went wrong; nothing when the gateway's radio is ready. */
export async function prepareRadio(gateway: GatewayObject, record: GatewayRecord): Promise<TextKey | undefined> {
  const [error, about] = await ask(gateway, 'GetSI');
  if (error) return 't_error_getting_gw_info';
  const count = missing(about);
  if (!count) return undefined;
  const ids = await fetchIds(record, count);
  if (!ids.length) return 'error_setting_EID';
  const [refused] = await ask(gateway, 'setConfig', { type: 'ER', adr: ids.join('') });
  return refused ? 'error_setting_EID' : undefined;
}
