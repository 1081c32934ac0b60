/** The lists of an alarm rule that its editor changes. Other phones, and other screens of the alarm, change them too. */
import { sameContent } from '../../../core/format';
import { type AlarmRule, MKxAlarmHandler2, SIGNAL } from '../../../services/alarm';
import type { Entries, Entry } from '../../editor/entries';

/** Where the editor's own entries begin: the first two of an event are its signal, which has a screen of its own. */
export const FIRST = { trigger: 0, actions: 0, onactivation: SIGNAL + 1, ondeactivation: SIGNAL + 1 } as const;
export type ListName = keyof typeof FIRST;
const LISTS = Object.keys(FIRST) as ListName[];

/** With all its lists. Those of events have a signal, without which an action would take its place. */
export function complete(rule: AlarmRule): AlarmRule {
  const { trigger, actions, onactivation, ondeactivation } = MKxAlarmHandler2.alarmSkeleton('');
  const lists = Object.entries({ trigger, actions, onactivation, ondeactivation }).map(([name, empty = []]) => {
    const list = (rule[name] ?? []) as Entry[];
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

const has = (list: Entry[], entry: Entry): boolean => list.some((known) => sameContent(known, entry));

/** Where both have changed a list, what one of them has added stays, and what one has removed goes. */
function merged(before: Entry[], edited: Entry[], now: Entry[]): Entry[] {
  if (sameContent(edited, before)) return now;
  if (sameContent(now, before)) return edited;
  const kept = edited.filter((entry) => !has(before, entry) || has(now, entry));
  return [...kept, ...now.filter((entry) => !has(before, entry) && !has(edited, entry))];
}

/** The rule as it is now on its gateway, with what the user has changed since `before`. */
export function withChanges(before: AlarmRule, edited: AlarmRule, now: AlarmRule): AlarmRule {
  const current = complete(now);
  const lists = LISTS.map((name) => {
    const first = FIRST[name];
    const own = (rule: AlarmRule): Entry[] => (rule[name] ?? []).slice(first);
    return [name, [...current[name]!.slice(0, first), ...merged(own(before), own(edited), own(current))]];
  });
  return { ...current, ...Object.fromEntries(lists) };
}
