/** Where the entries of a container are kept: all that cards and containers know of the record that is edited. */
import type { MStore } from '../../core/store';
import { asList } from '../model/readable';

/** One trigger, condition, action or step. */
export type Entry = object;

export interface Entries<E extends Entry = Entry> {
  /** In their order. They are copies: only the other functions change something. */
  all(): E[];
  /** Without an index the entry is a new one, and comes last. */
  put(entry: E, index?: number): void;
  remove(index: number): void;
  /** Trades places with a neighbour; at the end of the list nothing happens. */
  move(index: number, by: 1 | -1): void;
}

const copy = <T>(value: T): T => JSON.parse(JSON.stringify(value));

/** Entries of a plain list, such as those of a task or a scene. */
export const entriesIn = <E extends Entry>(list: E[]): Entries<E> => ({
  all: () => copy(list),
  put: (entry, index) => void list.splice(index ?? list.length, index === undefined ? 0 : 1, copy(entry)),
  remove: (index) => void list.splice(index, 1),
  move: (index, by) => moveIn(list, index, by),
});

function moveIn<E>(list: E[], index: number, by: number): void {
  const target = index + by;
  if (target < 0 || target >= list.length) return;
  list.splice(target, 0, ...list.splice(index, 1));
}

/** An action of an editor's store. For a new entry the reducer sets `index`, so that the caller learns its place. */
export interface ListAction {
  type: string;
  data?: unknown;
  index?: number | null;
  to?: 'up' | 'down';
  devices?: Entry[];
}

/** Entries in an editor's store: `name` begins the types of its actions, such as "RULE.TRIGGER". */
export const storedEntries = <S, E extends Entry>(
  store: MStore<S, ListAction>,
  name: string,
  read: (state: S) => readonly E[] | null | undefined,
  payload?: unknown,
): Entries<E> => ({
  all() {
    const state = store.getState();
    return state ? asList(read(state)) : [];
  },
  put: (data, index) => store.dispatch({ type: `${name}.EDIT`, data, index }, payload),
  remove: (index) => store.dispatch({ type: `${name}.REMOVE`, index }, payload),
  move: (index, by) => store.dispatch({ type: `${name}.MOVE`, index, to: by < 0 ? 'up' : 'down' }, payload),
});

const CHANGE = /^(.+)\.(EDIT|REMOVE|MOVE)$/;

/**
 * A reducer's part for lists: finds the list that an action names and changes it in place. False when the action is
 * none of a list, or its list isn't there.
 */
export function changeList(
  action: ListAction,
  listOf: (name: string, isNew: boolean) => unknown[] | undefined,
): boolean {
  const [, name, change] = CHANGE.exec(action.type) ?? [];
  const { index, data, to } = action;
  const isNew = index === undefined || index === null;
  const list = name && listOf(name, change === 'EDIT' && isNew);
  if (!list) return false;
  if (change === 'EDIT') {
    action.index = isNew ? list.length : index;
    list[action.index] = data;
  } else if (!isNew && change === 'REMOVE') list.splice(index, 1);
  else if (!isNew) moveIn(list, index, to === 'up' ? -1 : to === 'down' ? 1 : 0);
  return true;
}
