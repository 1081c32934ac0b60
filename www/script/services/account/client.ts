/** Makes a client of the account service out of its table of operations. */
import { calledBack } from '../../core/async';
import { RequestFailure, type ServiceOperation } from '../../core/operations';
import type { Reader } from '../../core/readers';
import { fittingStorage } from '../../core/storage';

export interface AccountOperation extends ServiceOperation {
  /** Before anybody has signed in. */
  isPublic?: boolean;
  /** Goes on with the service's answer; the result takes its place. */
  follow?: (answer: unknown) => unknown;
  /** What the callbacks get where it isn't the failure, or null and the answer. */
  fails?: unknown[];
  gives?: (answer: unknown) => unknown[];
}

/** An answer of another form fails like a refused request. As an empty list it would tell the user that all is gone. */
export const reading =
  <T>(read: Reader<T>) =>
  (answer: unknown): T => {
    try {
      return read(answer);
    } catch {
      throw new RequestFailure(200, JSON.stringify(answer));
    }
  };

// biome-ignore lint/suspicious/noExplicitAny: each operation has arguments and results of its own.
type Values = any[];
type Rows = Record<string, (...args: Values) => AccountOperation>;
type Callback = ((...results: Values) => void) | null;

/** Own arguments first, then the callbacks for failure and success, of which exactly one is called, once. */
type Calls<R extends Rows> = {
  [Name in keyof R]: (...args: [...Parameters<R[Name]>, failure?: Callback, success?: Callback]) => void;
};

/** The answer to a change may get lost: then the service's records tell whether it was made. */
export const orMade = <T>(change: Promise<T>, isMade: () => Promise<boolean>): Promise<T | undefined> =>
  change.catch(async (failure) => {
    if (!(await isMade().catch(() => false))) throw failure;
    return undefined;
  });

abstract class ServiceClient {
  /** Without a given authorisation, the stored one serves. */
  constructor(protected readonly _auth: string | null = fittingStorage.getItem('accountAuth')) {}

  abstract execute(operation: AccountOperation): Promise<unknown>;
}

function run(client: ServiceClient, operation: AccountOperation, failure?: Callback, success?: Callback): void {
  const { follow, fails, gives } = operation;
  const answer = client.execute(operation);
  const work = answer.then((told) => (follow ? follow(told) : told));
  const outcome = work.then(
    (answer) => () => success?.(...(gives?.(answer) ?? [null, answer])),
    (error) => () => failure?.(...(fails ?? (error === undefined ? [] : [error]))),
  );
  calledBack(outcome, (_none, tell) => tell?.());
}

type Constructor<T> = abstract new (auth?: string | null) => T;

export function clientOf<R extends Rows>(rows: R): Constructor<ServiceClient & Calls<R>> {
  abstract class Client extends ServiceClient {}
  for (const [name, row] of Object.entries(rows)) {
    Object.defineProperty(Client.prototype, name, {
      value(this: ServiceClient, ...args: Values) {
        const [failure, success] = args.slice(row.length);
        run(this, row(...args.slice(0, row.length)), failure, success);
      },
    });
  }
  return Client as unknown as Constructor<ServiceClient & Calls<R>>;
}
