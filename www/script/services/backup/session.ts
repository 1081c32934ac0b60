/** The connection over which a backup goes onto a gateway. It tells a refused record from a gateway that is gone. */
import { CODES } from '../../../modules/gateway';
import { pause } from '../../core/async';
import {
  type GatewayError,
  type GatewayObject,
  gatewayError,
  NO_ANSWER,
  type Params,
  type Reply,
} from '../../core/gateway';
import { Patience } from '../../core/patience';
import type { GatewayRecord } from '../../core/records';
import { ask, MGateway } from '../gateway';
import { isDevice, listedIn } from './form';

export type RestoreTarget = Pick<GatewayRecord, 'info'>;
type Request = () => Promise<[GatewayError | null, Reply?]>;

const REQUEST_TIMEOUT = 30_000;
const ANSWER_TIMEOUT = 20_000;
const PAUSE = 2_000;
const TRIES = 5;
/** How long a gateway may be away before anything has changed there, and after that: it takes its time to start. */
const FIRST_LIMIT = 60_000;
const LIMIT = 300_000;
/** Gateways begin their reset a while after their answer. What was written before that would be erased. */
const RESET_DELAY = 10_000;
/** Awake, it takes no longer to empty a gateway. After a night it may hold what its users have changed since. */
const LATEST_RESET = 600_000;

/** Ends the restore where it is. */
export class Aborted extends Error {
  constructor(readonly reason: GatewayError) {
    super(reason.message);
  }
}

export class RestoreSession {
  readonly target: RestoreTarget;
  readonly gateway: GatewayObject;
  readonly failed: unknown[] = [];
  readonly done: unknown[] = [];
  /** From the request for its reset on, whatever has become of that. */
  isEmptied = false;
  private readonly begun = Date.now();

  constructor({ info }: RestoreTarget) {
    this.target = { info: { ...info } };
    this.gateway = MGateway.getUXA(this.target as GatewayRecord)!;
    // A gateway that was reset is no longer known to the cloud: the way back must not lead through it.
    this.gateway.setCloudAccess(false);
  }

  /** True when the gateway has accepted it. */
  async send(target: string, params: Params | null, method?: 'POST'): Promise<boolean> {
    return this.carryOut(() => this.write(target, params, method));
  }
  /**
   * The same for a new entry, which the end of the restore looks for. One whose first answer got lost may be there already:
   * a refusal says nothing then.
   */
  async add(target: string, params: Params | null, method?: 'POST'): Promise<boolean> {
    return !(await this.attempt(() => this.write(target, params, method), true));
  }
  async carryOut(request: Request): Promise<boolean> {
    return !(await this.attempt(request));
  }
  private write(target: string, params: Params | null, method?: 'POST'): ReturnType<typeof ask> {
    return ask(this.gateway, target, params, { method, timeout: REQUEST_TIMEOUT });
  }

  /** A gateway that is away and comes back in time is asked again. */
  private async attempt(request: Request, isLookedFor = false): Promise<GatewayError | null> {
    for (let tries = 1; ; tries++) {
      const [error] = await request();
      if (error?.code === CODES.password) throw new Aborted(error);
      if (error?.code !== NO_ANSWER) return isLookedFor && tries > 1 ? null : error;
      if (tries === TRIES) return error;
      await this.waitForGateway();
    }
  }

  /** What became of an entry in the one list or the other. */
  noteResult(isDone: boolean, done: unknown, failed: unknown = done): void {
    if (isDone) this.done.push(done);
    else this.failed.push(failed);
  }

  async reset(): Promise<void> {
    // While the gateway is away, nothing has changed there.
    await this.attempt(() => this.ask('GetSI'));
    for (let tries = 1; !(await this.isReset()); tries++) {
      if (tries === TRIES) throw new Aborted(gatewayError(CODES.invalid, 'no reset'));
    }
    // What can be restored depends on it, and the app's record may be old or lack it.
    const [, { msv }] = await ask(this.gateway, '/info');
    if (msv) this.target.info.firmware = msv;
  }

  /** False when the answer got lost and the gateway has kept its devices: the request never arrived. */
  private async isReset(): Promise<boolean> {
    if (Date.now() - this.begun > LATEST_RESET) throw new Aborted(gatewayError(NO_ANSWER, 'too late'));
    const [refused] = await ask(this.gateway, 'fEEPReset', { type: 'ff' }, { timeout: REQUEST_TIMEOUT });
    if (refused && refused.code !== NO_ANSWER) throw new Aborted(refused);
    this.isEmptied = true;
    await pause(RESET_DELAY);
    await this.waitForGateway();
    if (!refused) return true;
    const [unread, entries] = await this.ask('getStates');
    return !!unread || !listedIn(entries).some(isDevice);
  }

  /** After its reset a gateway refuses requests for a while. Otherwise, or in the end, a refusal tells that it is back, too. */
  private async waitForGateway(): Promise<void> {
    const patience = new Patience(this.isEmptied ? LIMIT : FIRST_LIMIT);
    for (;;) {
      await pause(PAUSE);
      const [error] = await this.ask('GetSI');
      if (error?.code === CODES.password) throw new Aborted(error);
      const isOver = patience.isOver();
      if (!error || (error.code !== NO_ANSWER && (isOver || !this.isEmptied))) return;
      if (isOver) throw new Aborted(error);
    }
  }

  ask(target: string, params: Params | null = null): ReturnType<typeof ask> {
    return ask(this.gateway, target, params, { timeout: ANSWER_TIMEOUT });
  }
}
