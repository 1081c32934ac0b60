/** The lists of an alarm rule that its editor changes. Other phones, and other screens of the alarm, change them too. */
import { type AlarmRule, MKxAlarmHandler2, SIGNAL } from '../../../services/alarm';
import { Merger, type Side } from '../../../services/keeping';
import type { TextKey } from '../../../texts/keys';
import type { Entries, Entry } from '../../editor/entries';
import { asList } from '../../model/readable';

/** Where the editor's own entries begin: the first two of an event are its signal, which has a screen of its own. */
export const FIRST = { trigger: 0, actions: 0, onactivation: SIGNAL + 1, ondeactivation: SIGNAL + 1 } as const;
export type ListName = keyof typeof FIRST;
const LISTS = Object.keys(FIRST) as ListName[];

/** With all its lists. Those of events have a signal, without which an action would take its place. */
export function withAllLists(rule: AlarmRule): AlarmRule {
  const { trigger, actions, onactivation, ondeactivation } = MKxAlarmHandler2.alarmSkeleton('');
  const lists = Object.entries({ trigger, actions, onactivation, ondeactivation }).map(([name, empty = []]) => {
    const list = asList(rule[name] as Entry[]);
    return [name, [...list, ...empty.slice(list.length)]];
  });
  return { ...rule, ...Object.fromEntries(lists) };
}

/** Some entries of a list, by their place among those that are shown. The others stay where they are. */
export function shownOf(entries: Entries, isShown: (entry: Entry, index: number) => boolean): Entries {
  const places = (): number[] => entries.all().flatMap((entry, index) => (isShown(entry, index) ? [index] : []));
  return {
    all: () => entries.all().filter(isShown),
    put: (entry, index) => entries.put(entry, index === undefined ? undefined : places()[index]),
    remove: (index) => entries.remove(places()[index]!),
    move(index, by) {
      const shown = places();
      if (shown[index + by] !== undefined) entries.move(shown[index]!, by);
    },
  };
}

const NAMES = {
  trigger: 'trigger',
  actions: 'actions',
  onactivation: 'onactivation',
  ondeactivation: 'ondeactivation',
} satisfies Record<ListName, TextKey>;

/** Without the signals, which other screens change. */
const ownLists = (rule: AlarmRule): Record<string, Entry[]> =>
  Object.fromEntries(LISTS.map((name) => [name, (rule[name] ?? []).slice(FIRST[name])]));

/** Gives the rule as it is now on its gateway, with what the user has changed in its lists. */
export class ListMerger extends Merger<AlarmRule, Record<string, Entry[]>> {
  constructor(opened: AlarmRule) {
    super(opened, ownLists, { names: NAMES });
  }
  ruleOf(edited: AlarmRule, now: AlarmRule, side?: Side): AlarmRule {
    const current = withAllLists(now);
    const merged = this.merge(edited, current, side);
    const lists = LISTS.map((name) => [name, [...current[name]!.slice(0, FIRST[name]), ...merged[name]!]]);
    return { ...current, ...Object.fromEntries(lists) };
  }
}
