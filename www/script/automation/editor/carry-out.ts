/** The one way in which an editor or a list changes something on a gateway. */

import type { GatewayRecord } from '../../core/records';
import { confirmed, deletionConfirmed } from '../../devices/confirm';
import { MGateway } from '../../services/gateway';
import type { TextKey } from '../../texts/keys';
import type { Child } from '../../ui/dom';
import { text } from '../../ui/markup';
import { MNoty } from '../../ui/noty';
import { busy } from '../../ui/overlay';
import { askOne } from './ask';
import { type Side, Undecided } from './merge';

export interface Job<T> {
  /** Asked first. What is deleted is named. */
  question?: Child;
  deletes?: string;
  /** Must answer and be unlocked; the user is told otherwise. */
  gateway?: GatewayRecord | null;
  waiting?: Child;
  /**
   * Rejects when it fails. `promised` makes that of a call with a callback. Where another phone has changed the same
   * thing, it is called again with the side that shall stay.
   */
  request: (side?: Side) => Promise<T>;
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
  while (outcome && 'error' in outcome && outcome.error instanceof Undecided) {
    const side = await askSide(outcome.error);
    if (!side) return null;
    outcome = await busy(waiting, () => attempt(job, side));
  }
  if (!outcome) return null;
  if ('error' in outcome) {
    MNoty.warning(typeof failed === 'string' ? text(failed) : failed(outcome.error));
    return null;
  }
  if (done) MNoty.success(text(done));
  return outcome;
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
  if (gateway !== undefined && !(await answers(gateway))) return null;
  try {
    return { result: await request(side) };
  } catch (error) {
    return { error };
  }
}

/** Whether a gateway can be changed now. Otherwise the user is told why. */
const answers = (gateway: GatewayRecord | null): Promise<boolean> =>
  new Promise((resolve) => MGateway.checkGatewayState(gateway as GatewayRecord, resolve));
