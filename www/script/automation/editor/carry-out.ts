/** The one way in which an editor or a list changes something on a gateway. */

import type { GatewayRecord } from '../../core/records';
import { confirmed, deletionConfirmed } from '../../devices/confirm';
import { MGateway } from '../../services/gateway';
import type { TextKey } from '../../texts/keys';
import type { Child } from '../../ui/dom';
import { text } from '../../ui/markup';
import { MNoty } from '../../ui/noty';
import { busy } from '../../ui/overlay';

export interface Job<T> {
  /** Asked first. What is deleted is named. */
  question?: Child;
  deletes?: string;
  /** Must answer and be unlocked; the user is told otherwise. */
  gateway?: GatewayRecord | null;
  waiting?: Child;
  /** Rejects when it fails. `promised` makes that of a call with a callback. */
  request: () => Promise<T>;
  done?: TextKey;
  failed?: TextKey | ((error: unknown) => Child);
}

/** Asks, covers the app, checks the gateway, requests, uncovers and tells. Nothing when it was not done. */
export async function carryOut<T>(job: Job<T>): Promise<{ result: T } | null> {
  const { question, deletes, waiting = text('pleasewait'), done, failed = 'error_general' } = job;
  const isWanted =
    !question || (await (deletes === undefined ? confirmed(question) : deletionConfirmed(question, deletes)));
  if (!isWanted) return null;
  const outcome = await busy(waiting, () => attempt(job));
  if (!outcome) return null;
  if ('error' in outcome) {
    MNoty.warning(typeof failed === 'string' ? text(failed) : failed(outcome.error));
    return null;
  }
  if (done) MNoty.success(text(done));
  return outcome;
}

async function attempt<T>({ gateway, request }: Job<T>): Promise<{ result: T } | { error: unknown } | null> {
  if (gateway !== undefined && !(await answers(gateway))) return null;
  try {
    return { result: await request() };
  } catch (error) {
    return { error };
  }
}

/** Whether a gateway can be changed now. Otherwise the user is told why. */
const answers = (gateway: GatewayRecord | null): Promise<boolean> =>
  new Promise((resolve) => MGateway.checkGatewayState(gateway as GatewayRecord, resolve));
