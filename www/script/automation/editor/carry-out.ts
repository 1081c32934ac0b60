/** The one way in which an editor or a list changes something on a gateway. */
import type { GatewayError } from '../../core/gateway';
import type { GatewayRecord } from '../../core/records';
import { confirmed, deletionConfirmed } from '../../devices/confirm';
import { MGateway, takesChanges } from '../../services/gateway';
import { Gone, type Side, Undecided } from '../../services/keeping';
import type { TextKey } from '../../texts/keys';
import type { Child } from '../../ui/dom';
import { text } from '../../ui/markup';
import { MNoty } from '../../ui/noty';
import { busy } from '../../ui/overlay';
import { askOne } from './ask';

export interface Job<T> {
  /** Asked before anything else. */
  question?: Child;
  /** The name of what the job deletes: the question then shows it. */
  deletes?: string;
  /** Must answer and be unlocked; the user is told otherwise. */
  gateway?: GatewayRecord | null;
  waiting?: Child;
  /**
   * Rejects when it fails. Where another phone has changed the same thing, it is called again with the side that the
   * user wants to keep.
   */
  request: (side?: Side) => Promise<T>;
  /** An editor's record that has gone can be stored as a new one: then the request is called again with "mine". */
  canBeNew?: boolean;
  /** Called after the user was told that another phone has deleted the record, and saves no new one: lists read again. */
  gone?: () => unknown;
  done?: TextKey;
  failed?: TextKey | ((error: unknown) => Child);
}

/** Asks, covers the app, checks the gateway, requests, uncovers and tells. Nothing when it was not done. */
export async function carryOut<T>(job: Job<T>): Promise<{ result: T } | null> {
  const { question, deletes, waiting = text('pleasewait'), done, failed = 'error_general' } = job;
  const isWanted =
    !question || (await (deletes === undefined ? confirmed(question) : deletionConfirmed(question, deletes)));
  if (!isWanted) return null;
  let outcome = await busy(waiting, () => attempt(job));
  while (outcome && 'error' in outcome) {
    const side = await decided(outcome.error, job);
    if (side === null) return null;
    if (!side) break;
    outcome = await busy(waiting, () => attempt(job, side));
  }
  if (!outcome) return null;
  if ('error' in outcome) {
    if (MGateway.evalErrorCode(outcome.error as GatewayError, job.gateway)) return null;
    MNoty.warning(typeof failed === 'string' ? text(failed) : failed(outcome.error));
    return null;
  }
  if (done) MNoty.success(text(done));
  return outcome;
}

/** The side that the user keeps where another phone was faster; null ends the job. Undefined for all other failures. */
async function decided(error: unknown, { canBeNew, gone }: Job<unknown>): Promise<Side | null | undefined> {
  if (error instanceof Undecided) return (await askSide(error)) ?? null;
  if (!(error instanceof Gone)) return undefined;
  if (!canBeNew) tellGone(gone);
  else if (await confirmed(text('t_gone_save_new'))) return 'mine';
  else gone?.();
  return null;
}
export function tellGone(gone?: () => unknown): void {
  MNoty.warning(text('t_gone'));
  gone?.();
}

const askSide = ({ things }: Undecided): Promise<Side | undefined> => {
  const changed = things.map((thing) => text(thing)).join(', ');
  const list = [
    { value: 'mine', text: text('keep_mine') },
    { value: 'theirs', text: text('keep_theirs') },
  ] as const;
  return askOne<Side>([...list], { title: text('t_changed_twice', changed) });
};

async function attempt<T>(
  { gateway, request }: Job<T>,
  side?: Side,
): Promise<{ result: T } | { error: unknown } | null> {
  if (gateway !== undefined && !(await takesChanges(gateway as GatewayRecord))) return null;
  try {
    return { result: await request(side) };
  } catch (error) {
    return { error };
  }
}
