/** Restarts a gateway and waits until it is back. */
import type { GatewayRecord } from '../../core/records';
import type { Scope } from '../../core/scope';
import { ask } from '../../services/gateway';
import { pause } from '../../services/joining';
import { gatewayOf } from './screen';

const BEFORE_RESET = 2_000;
const BEFORE_QUESTIONS = 4_000;
/** A gateway takes a while to start, and refuses connections meanwhile. */
const BETWEEN_QUESTIONS = 3_000;
const QUESTIONS = 10;

export async function restartGateway(record: GatewayRecord, scope: Scope): Promise<void> {
  await ask(gatewayOf(record), '/custom/resetST');
  await pause(scope, BEFORE_RESET);
  await ask(gatewayOf(record), '/reset');
  await pause(scope, BEFORE_QUESTIONS);
  for (let question = 1; question <= QUESTIONS && !scope.ended; question++) {
    const [error] = await ask(gatewayOf(record), '/info');
    if (!error) return;
    if (question < QUESTIONS) await pause(scope, BETWEEN_QUESTIONS);
  }
}
