/** Restarts a gateway and finds out whether it is back. */
import { pause } from '../../core/async';
import { isTooLate, Patience } from '../../core/patience';
import type { GatewayRecord } from '../../core/records';
import { ask } from '../../services/gateway';
import { probe } from '../../services/proof';
import { gatewayOf } from './screen';

const BEFORE_RESET = 2_000;
/** Milliseconds between two questions: until the gateway goes down, and while it starts and refuses connections. */
const [WHILE_UP, WHILE_DOWN] = [1_000, 3_000];
const PATIENCE = 60_000;

/** One that has answered all the time has not restarted. */
export type Restart = 'back' | 'away' | 'not restarted';

const restarting = new Set<number>();
/** Its silence is no trouble meanwhile. */
export const isRestarting = ({ index }: GatewayRecord): boolean => restarting.has(index);

/** Goes on when the user leaves the screen: the end is told in any case. */
export async function restartGateway(record: GatewayRecord): Promise<Restart> {
  restarting.add(record.index);
  return comesBack(record).finally(() => restarting.delete(record.index));
}

async function comesBack(record: GatewayRecord): Promise<Restart> {
  const asked = Date.now();
  await ask(gatewayOf(record), '/custom/resetST');
  await pause(BEFORE_RESET);
  if (isTooLate(asked)) return 'not restarted';
  await ask(gatewayOf(record), '/reset');
  const patience = new Patience(PATIENCE);
  let wasDown = false;
  do {
    await pause(wasDown ? WHILE_DOWN : WHILE_UP);
    const isDown = ['silent', 'other'].includes(await probe(record.info, gatewayOf(record)));
    if (wasDown && !isDown) return 'back';
    wasDown ||= isDown;
  } while (!patience.isOver());
  return wasDown ? 'away' : 'not restarted';
}
