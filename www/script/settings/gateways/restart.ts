/** Restarts a gateway and finds out whether it is back. */
import type { GatewayRecord } from '../../core/records';
import { Scope } from '../../core/scope';
import { ask } from '../../services/gateway';
import { pause } from '../../services/joining';
import { probe } from '../../services/proof';
import { gatewayOf } from './screen';

const BEFORE_RESET = 2_000;
const BEFORE_QUESTIONS = 4_000;
/** A gateway takes a while to start, and refuses connections meanwhile. */
const BETWEEN_QUESTIONS = 3_000;
const PATIENCE = 60_000;

const restarting = new Set<number>();
/** Its silence is no trouble meanwhile. */
export const isRestarting = ({ index }: GatewayRecord): boolean => restarting.has(index);

/** Goes on when the user leaves the screen: the end is told in any case. */
export async function restartGateway(record: GatewayRecord): Promise<boolean> {
  restarting.add(record.index);
  return comesBack(record).finally(() => restarting.delete(record.index));
}

async function comesBack(record: GatewayRecord): Promise<boolean> {
  const scope = new Scope();
  await ask(gatewayOf(record), '/custom/resetST');
  await pause(scope, BEFORE_RESET);
  await ask(gatewayOf(record), '/reset');
  await pause(scope, BEFORE_QUESTIONS);
  for (const end = Date.now() + PATIENCE; Date.now() < end; await pause(scope, BETWEEN_QUESTIONS)) {
    if (!['silent', 'other'].includes(await probe(record.info, gatewayOf(record)))) return true;
  }
  return false;
}
