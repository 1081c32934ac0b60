/** What the screens that speak to the fan itself share: a wait that the user may leave, and a notice when it fails. */
import { View } from '../../core/view';
import { areaOf } from '../../services/joining';
import type { TextKey } from '../../texts/keys';
import type { Child } from '../../ui/dom';
import { text } from '../../ui/markup';
import { MNoty } from '../../ui/noty';
import { busy } from '../../ui/overlay';
import { reasonOf } from './fans';

/** The key of a text that has a place for the reason; null to tell the reason alone. */
export type FailureKey = TextKey | null;

export const tellFailure = (failure: FailureKey, error: unknown): void =>
  MNoty.error(failure ? text(failure as 'errorFanRead', reasonOf(error)) : reasonOf(error));

export abstract class FanView extends View {
  protected root!: HTMLElement;

  /** Covers the page while the work is under way. Its header stays in use: a fan that is off takes its time. */
  protected wait<T>(content: Child, work: () => Promise<T>): Promise<T> {
    return busy(content, work, areaOf(this.root));
  }
  /** Null after a failure, of which the user has been told, and when he has left meanwhile. */
  protected async attempt<T>(failure: FailureKey, work: () => Promise<T>, waiting?: Child): Promise<T | null> {
    try {
      const result = await (waiting === undefined ? work() : this.wait(waiting, work));
      return this.scope.ended ? null : result;
    } catch (error) {
      if (!this.scope.ended) tellFailure(failure, error);
      return null;
    }
  }
}

/** For operations that answer nothing: `attempt` gives null after a failure, so a success has to be something else. */
export const trueOnceDone = (work: Promise<unknown>): Promise<true> => work.then(() => true);
