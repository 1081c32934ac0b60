/** The connection over which a backup goes onto a gateway. It tells a refused record from a gateway that is gone. */
import { CODES } from '../../../modules/gateway';
import {
  type GatewayError,
  type GatewayObject,
  gatewayError,
  NO_ANSWER,
  type Params,
  type Reply,
} from '../../core/gateway';
import type { GatewayRecord } from '../../core/records';
import { ask, MGateway } from '../gateway';

export type Target = Pick<GatewayRecord, 'info'>;
type Request = () => Promise<[GatewayError | null, Reply?]>;

const REQUEST_TIMEOUT = 30_000;
const PAUSE = 2_000;
/** What a gateway says to an entry that it has taken before, though its answer never came. */
const TAKEN = /already exists/i;
/** How long a gateway may be away: after its reset, and in the middle of a restore. */
const RESET_LIMIT = 300_000;
const ABSENCE_LIMIT = 60_000;

/** Ends the restore where it is. */
export class Aborted extends Error {
  constructor(readonly reason: GatewayError) {
    super(reason.message);
  }
}

export class RestoreSession {
  readonly target: Target;
  readonly gateway: GatewayObject;
  readonly failed: unknown[] = [];
  readonly done: unknown[] = [];

  constructor({ info }: Target) {
    this.target = { info: { ...info } };
    this.gateway = MGateway.getUXA(this.target as GatewayRecord)!;
    // A gateway that was reset is no longer known to the cloud: the way back must not lead through it.
    this.gateway.setCloudAccess(false);
  }

  /** True when the gateway has accepted it. */
  async send(target: string, params: Params | null, method?: 'POST'): Promise<boolean> {
    return this.carryOut(() => ask(this.gateway, target, params, { method, timeout: REQUEST_TIMEOUT }));
  }
  /** The same for a new entry: the gateway answers with what it has made of it, or with nothing when that is nothing. */
  async add(target: string, entry: Params, method?: 'POST'): Promise<boolean> {
    const options = { method, timeout: REQUEST_TIMEOUT };
    return this.carryOut(
      () =>
        new Promise((resolve) =>
          this.gateway._executeRequest(target, entry, options, (error, reply) =>
            resolve([error ?? (reply ? null : gatewayError(CODES.invalid, 'empty reply'))]),
          ),
        ),
    );
  }
  async carryOut(request: Request): Promise<boolean> {
    return !(await this.attempt(request));
  }

  /** A gateway that is away and comes back in time is asked once more. */
  private async attempt(request: Request): Promise<GatewayError | null> {
    let [error] = await request();
    if (error?.code === NO_ANSWER) {
      await this.waitForGateway(ABSENCE_LIMIT, error);
      [error] = await request();
      if (error && TAKEN.test(error.message)) return null;
    }
    if (error?.code === CODES.password) throw new Aborted(error);
    return error;
  }

  /** Notes what became of an entry in the one list or the other. */
  note(isDone: boolean, done: unknown, failed: unknown = done): void {
    if (isDone) this.done.push(done);
    else this.failed.push(failed);
  }

  async reset(): Promise<void> {
    const error = await this.attempt(() =>
      ask(this.gateway, 'fEEPReset', { type: 'ff' }, { timeout: REQUEST_TIMEOUT }),
    );
    if (error) throw new Aborted(error);
    await this.waitForGateway(RESET_LIMIT);
    // What can be restored depends on it, and the app's record may be old or lack it.
    const [, { msv }] = await ask(this.gateway, '/info');
    if (msv) this.target.info.firmware = msv;
  }

  /** The first question comes after a pause: a gateway that was just reset still answers for a moment. */
  private async waitForGateway(limit: number, reason?: GatewayError): Promise<void> {
    let error: GatewayError | null | undefined = reason;
    for (const end = Date.now() + limit; Date.now() < end; ) {
      await new Promise((resolve) => setTimeout(resolve, PAUSE));
      [error] = await ask(this.gateway, 'GetSI', null, { timeout: 20_000 });
      if (!error) return;
      if (error.code === CODES.password) break;
    }
    throw new Aborted(error!);
  }
}
