/** Who arms is leaving the home's Wi-Fi, and who disarms, perhaps before a siren, is coming back to it: requests get lost. */
import { inTime } from '../../core/async';
import { type GatewayError, NO_ANSWER } from '../../core/gateway';

/** Milliseconds. A gateway that is there has long answered by then. */
const PATIENCE = 3000;
const TRIES = 3;
/** When a request ends so late without an answer, the gateway is off, and the later ones wait in vain too. */
const LONGEST = 9000;

/** Sends again what has no answer yet, or got none, and gives the first answer; the last failure when there is none. */
export function insist<T>(send: (isAgain: boolean) => Promise<T>, isLost: (answer: T) => boolean): Promise<T> {
  const begun = Date.now();
  return new Promise((resolve) => {
    let sent = 0;
    let lost = 0;
    let timer: ReturnType<typeof setTimeout>;
    const end = (answer: T): void => {
      clearTimeout(timer);
      sent = TRIES;
      resolve(answer);
    };
    const isOver = (): boolean => Date.now() - begun > LONGEST;
    const next = (): void => {
      clearTimeout(timer);
      if (sent === TRIES) return;
      // After a night asleep nobody stands there any more, and somebody may have armed it again.
      timer = setTimeout(() => isOver() || next(), PATIENCE);
      void send(sent++ > 0).then((answer) => {
        if (!isLost(answer) || ++lost === TRIES || isOver()) end(answer);
        else if (lost === sent) next();
      });
    };
    next();
  });
}

export const isSilence = (error: GatewayError | null): boolean => error?.code === NO_ANSWER;

/**
 * Has a gateway do what makes no difference twice. `isDone` asks it whether only its answer got lost: it would sound its
 * signal once more.
 */
export async function carryThrough(
  send: () => Promise<GatewayError | null>,
  isDone: () => Promise<GatewayError | boolean>,
): Promise<GatewayError | null> {
  let isOver = false;
  const sendIfOpen = async (isAgain: boolean): Promise<GatewayError | null> => {
    const found = isAgain && (await isDone());
    if (typeof found !== 'boolean') return found;
    // The user has been told by then that it failed.
    return found || isOver ? null : send();
  };
  const error = await insist(sendIfOpen, isSilence);
  isOver = true;
  if (!isSilence(error)) return error;
  // The answer to the last one may have got lost as well, as when the phone has slept over it.
  const found = await inTime(isDone(), PATIENCE).catch(() => false);
  return found === true ? null : error;
}
