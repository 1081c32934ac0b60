/** One teach-in at the gateway, and why it may come to nothing. */
import { isAnswerLost } from '../../../../modules/commandhandler';
import { Systems } from '../../../../modules/gateway';
import type { GatewayError, GatewayObject, Params, Reply } from '../../../core/gateway';
import { closedBy } from '../../../services/gateway';
import type { TextKey } from '../../../texts/keys';
import { findKnown, findNew } from './found';

export const GATEWAY_FULL = '010007';

/** Without a text of its own it is told as the screen tells every failure. */
export class LearnFailure extends Error {
  readonly textKey?: TextKey;

  constructor(
    textKey?: TextKey,
    readonly reason?: unknown,
  ) {
    super('nothing taught in');
    // A gateway without room, or that takes nothing, is no matter of trying again, whatever the screen says of other failures.
    const error = reason as Partial<GatewayError> | undefined;
    this.textKey = error?.code === GATEWAY_FULL ? 't_error_max_devices' : (closedBy(error) ?? textKey);
  }
  /** Whether only the answer may be missing, and the gateway has done what it was asked for. */
  get isLost(): boolean {
    return isAnswerLost(this.reason);
  }
}

/** The user knows already what went wrong, and nothing more is said. */
export class ToldFailure extends LearnFailure {}

/** An operation of the gateway module: the error comes first, then what was learned. */
export type LearnOperation = (done: (error: unknown, result?: unknown) => void) => void;

export function learned(operation: LearnOperation, textKey?: TextKey): Promise<Reply> {
  return new Promise((resolve, reject) => {
    operation((error, result) => {
      if (error) reject(new LearnFailure(textKey, error));
      else resolve((result ?? {}) as Reply);
    });
  });
}

interface NewDeviceOptions {
  textKey?: TextKey;
  /** Whether the gateway waits until it hears a device. Otherwise it answers at once. */
  isListening?: boolean;
  /** Whether a device that the gateway has already is as good as a new one. */
  takesKnown?: boolean;
}
/** The same for what gives the gateway a new device of the system: it is found there when the answer gets lost. */
export async function learnedDevice(
  system: string,
  gateway: GatewayObject,
  operation: LearnOperation,
  { textKey, isListening = true, takesKnown = false }: NewDeviceOptions = {},
): Promise<Reply> {
  try {
    return await learned(operation, textKey);
  } catch (error) {
    if (!(error instanceof LearnFailure)) throw error;
    const found = error.isLost
      ? await findNew(system, gateway, isListening)
      : takesKnown && (await findKnown(system, gateway, error.reason));
    if (!found) throw error;
    return found;
  }
}

/** For what may be done twice: asks once more when the answer got lost. */
async function repeated(operation: LearnOperation, textKey?: TextKey): Promise<Reply> {
  try {
    return await learned(operation, textKey);
  } catch (error) {
    if (error instanceof LearnFailure && error.isLost) return learned(operation, textKey);
    throw error;
  }
}

const isKnown = (error: unknown): boolean => /already exists/i.test(Object(error).message);
/** Takes a device into the gateway's list. A first try whose answer got lost, or another phone, may have done so before. */
export const registered = (operation: LearnOperation, textKey?: TextKey): Promise<Reply> =>
  repeated((done) => operation((error, result) => done(isKnown(error) ? null : error, result)), textKey);

export function learnWith(system: string, gateway: GatewayObject, parameters: Params | null): Promise<Reply> {
  const learn: LearnOperation = (done) => {
    const { learn } = Systems[system] ?? {};
    if (learn) learn(gateway, parameters, done);
    else done(new Error(`${system} teaches nothing in`));
  };
  return learnedDevice(system, gateway, learn, { takesKnown: true });
}

/** Gateways answer with one device or a list of them. Nothing, and what isn't a device, is a failure as well. */
export function resultsIn(reply: Reply | null | undefined, isDevice: (result: Reply) => boolean): Reply[] {
  const results = (Array.isArray(reply) ? reply : [reply]).filter((result) => result && isDevice(result));
  if (!results.length) throw new LearnFailure();
  return results;
}
