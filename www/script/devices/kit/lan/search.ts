/** Searches the LAN for the hubs and devices of one vendor. */
import type { Found, FoundAll } from '../../../../modules/lan/discovery';
import type { TextKey } from '../../../texts/keys';
import { text } from '../../../ui/markup';
import { busyUntilLeft, LEFT } from '../../../ui/overlay';
import { withAddress } from './address';
import { answerTo } from './home';

/** Modules answer when their time is up, or soon after. */
const PATIENCE = 10_000;

/** Null after a failure, and nothing when the user has left the search. Answers without a proper address are dropped. */
export async function searched<T extends Found>(
  discover: (milliseconds: number, done: FoundAll<T>) => void,
  milliseconds: number,
  waiting: TextKey = 'searching_may_take_some_time',
): Promise<T[] | null | undefined> {
  const search = answerTo<T[]>((done) => discover(milliseconds, done), milliseconds + PATIENCE).then(
    (found) => withAddress(found ?? []),
    () => null,
  );
  const found = await busyUntilLeft(text(waiting), search);
  return found === LEFT ? undefined : found;
}
