/** Smart locks. What a button does is said at once: the lock itself takes some seconds. */
import { own } from '../../core/own';
import type { StateValue } from '../../core/records';
import type { TextKey } from '../../texts/keys';
import { text } from '../../ui/markup';
import { MNoty } from '../../ui/noty';
import { type ButtonLine, ButtonRow, type Look, type MarkLine, type ReadPlan, type ValueLine } from '../kit/rows';

/**
 * Keyed by command. 'open' and 'unlatch' share a text, since both pull the latch; a command
 * without an entry is sent silently.
 */
const NOTICES: Record<string, TextKey> = {
  unlock: 'unlock_running',
  lock: 'lock_running',
  lock_n_go: 'lock_n_go_running',
  lock_n_go_with_unlatch: 'lock_n_go_with_unlatch_running',
  unlatch: 'unlatch_running',
  open: 'unlatch_running',
};

/** Pictures by what the lock says that it has done, or is doing. */
const lockLook = (pictures: Record<string, string>, other: string): Look => {
  // One key may name several states, parted by blanks: 'locked locking' becomes two entries with
  // the same picture, so a lock under way already shows its goal.
  const words = new Map(Object.entries(pictures).flatMap(([states, path]) => states.split(' ').map((s) => [s, path])));
  // A state that is missing or not in the table, such as undefined, gets the `other` picture.
  return { states: ['state'], picture: (_info, state) => words.get(String(state)) ?? other };
};

abstract class LockRow extends ButtonRow {
  /**
   * The notice comes before the command and doesn't wait for its result, so it also appears when
   * the command fails later. The buttons of both locks come through here.
   */
  protected override send(command: string): void {
    const notice = own(NOTICES, command);
    if (notice) MNoty.info(text(notice));
    super.send(command);
  }
}

export class MNukiListItemView extends LockRow {
  protected readonly look = lockLook(
    {
      'locked locking': 'icons/nuki/door_lock.png',
      'unlocked unlocking': 'icons/nuki/door_unlock.png',
      'unlatched unlatching': 'icons/nuki/door_unlatch.png',
    },
    'icons/nuki/door_stateless.png',
  );
  /**
   * Each line pairs a picture with the command it sends. A new command also needs an entry in
   * NOTICES if it is to be announced.
   */
  protected readonly buttons: readonly ButtonLine[] = [
    ['icons/nuki/buttons/door_unlock.png', 'unlock'],
    ['icons/nuki/buttons/door_lock.png', 'lock'],
    ['icons/nuki/buttons/door_unlatch_timer.png', 'lock_n_go_with_unlatch'],
    ['icons/nuki/buttons/door_timer.png', 'lock_n_go'],
    ['icons/nuki/buttons/door_unlatch.png', 'unlatch'],
  ];
}

const LOW_BATTERY = 20;
/**
 * The empty string is tested first because Number('') is 0 and would count as low. An undefined
 * level becomes NaN and isn't low either. The limit itself is still fine: 19 warns, 20 doesn't.
 */
const isLow = (battery: StateValue): boolean => battery !== '' && Number(battery) < LOW_BATTERY;

export class MTedeeListItemView extends LockRow {
  protected readonly look = lockLook(
    {
      'locked locking': 'icons/sensors/locked.png',
      'unlocked unlocking': 'icons/sensors/unlocked.png',
      'pulled pulling': 'icons/door/open.png',
    },
    'icons/door/undefined.png',
  );
  protected readonly buttons: readonly ButtonLine[] = [
    ['btn_unlock', 'unlock'],
    ['btn_lock', 'lock'],
    ['btn_door_open', 'open'],
  ];
  protected readonly battery: readonly ValueLine[] = [['battery', '%']];
  protected override readonly marks: readonly MarkLine[] = [
    [['battery'], (battery) => (isLow(battery!) ? 'icons/sensors/battery.png' : null)],
  ];
  protected override _renderRightItem(container: HTMLElement): void {
    this.addValues(container, this.battery);
  }

  /** A door that was opened locks itself again after a while. */
  protected override readsAfter(command: string): ReadPlan {
    // An opening gets four waits instead of two, so that the row can follow the door from pulled
    // to locked again.
    return { waits: command === 'open' ? [0, 2000, 2000, 4000] : [0, 4000] };
  }
}
