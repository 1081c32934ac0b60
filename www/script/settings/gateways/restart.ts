/** Restarts a gateway and waits until it is back. */
import { pause } from '../../core/async';
import { NO_ANSWER } from '../../core/gateway';
import { isTooLate } from '../../core/patience';
import type { GatewayRecord } from '../../core/records';
import { ask } from '../../services/gateway';
import { gatewayOf } from './screen';

const BEFORE_RESET = 2_000;
const BEFORE_QUESTIONS = 4_000;
const QUESTIONS = 10;
/** A gateway that starts refuses connections at once: without a pause all questions would be over before it is up. */
const BETWEEN_QUESTIONS = 5_000;

const restarts = new Map<number, Promise<void>>();
/** While there is one, the gateway's silence is no trouble. */
export const restartOf = ({ index }: GatewayRecord): Promise<void> | undefined => restarts.get(index);

/** Goes on when the user leaves the screen. */
export function restartGateway(record: GatewayRecord): Promise<void> {
  const restart = comesBack(record).finally(() => restarts.delete(record.index));
  restarts.set(record.index, restart);
  return restart;
}

async function comesBack(record: GatewayRecord): Promise<void> {
  const asked = Date.now();
  await ask(gatewayOf(record), '/custom/resetST');
  await pause(BEFORE_RESET);
  if (isTooLate(asked)) return;
  await ask(gatewayOf(record), '/reset');
  await pause(BEFORE_QUESTIONS);
  for (let questions = 0; questions < QUESTIONS; questions++) {
    const next = pause(BETWEEN_QUESTIONS);
    const [error] = await ask(gatewayOf(record), '/info');
    if (error?.code !== NO_ANSWER) return;
    await next;
  }
}
