/** Why a gateway has not taught an EnOcean device in, as its errors tell. */
import type { GatewayError } from '../../core/gateway';
import { LearnFailure } from '../kit/learn';

/** The gateway has an entry for the device, which must be deleted first. */
export class KnownDevice extends LearnFailure {
  constructor(
    readonly address: string,
    reason: unknown,
  ) {
    super('t_learn_error', reason);
  }
}

/** The words stand anywhere in the message: "address 0512AB34 already exists, delete first". */
const KNOWN = ['address', 'already', 'exists', 'delete', 'first'];
/** The entry's address in that message. */
const ADDRESS = /\baddress\s+(?!already\b)(\S+)/i;
const OUT_OF_MEMORY = '01000D';

export function learnFailureOf(error: Partial<GatewayError> | null | undefined): LearnFailure {
  const message = error?.message ?? '';
  if (KNOWN.every((word) => message.includes(word))) {
    const [, address] = ADDRESS.exec(message) ?? [];
    return address ? new KnownDevice(address, error) : new LearnFailure('t_learn_error', error);
  }
  if (message === 'learning process running') return new LearnFailure('t_learn_error_learn_running', error);
  if (error?.code === OUT_OF_MEMORY) return new LearnFailure('t_learn_error_out_of_memory', error);
  return new LearnFailure(undefined, error);
}
