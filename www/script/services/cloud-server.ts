/** Each model of gateway has a cloud server of its own, which the maker's service names. */
import { CFG } from '../core/config';
import { envelopeOf, send } from '../core/operations';

const TIMEOUT = 5_000;

/** The host of a model's server. Without an answer it is the one that all have in common. */
export async function cloudServerOf(hwv?: string): Promise<string> {
  const query = { path: 'service/getCCS', query: { type: hwv }, timeout: TIMEOUT } as const;
  const reply = await send(CFG.links.getCCS || CFG.links.webservice, query).catch(() => null);
  const { ccs } = (envelopeOf(reply).XC_SUC ?? {}) as { ccs?: unknown };
  return typeof ccs === 'string' && /^[\w.-]+$/.test(ccs) ? ccs : CFG.links.cloudAccessServer;
}
