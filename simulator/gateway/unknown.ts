/** What rules and tasks hold that these gateways can't run. It stays without effect, so whoever stored it has to hear it. */
import { ACTIONS, type Action } from './acting';
import { ELEMENTS, type TaskRecord } from './task-elements';
import { CONDITIONS, type Entry, TRIGGERS } from './watching';

const without = (fields: string[], entries: object[] = []): object[] =>
  entries.filter((entry) => !fields.some((field) => field in entry));

const unknownActions = (actions: Action[] = []): object[] => [
  ...without(ACTIONS, actions),
  ...actions.flatMap(({ if: { and, or } = {}, then, else: otherwise }) => [
    ...without(CONDITIONS, and),
    ...without(CONDITIONS, or),
    ...unknownActions(then),
    ...unknownActions(otherwise),
  ]),
];

export const unknownInRule = ({ trigger, actions }: { trigger?: Entry[]; actions?: Action[] }): object[] => [
  ...without(TRIGGERS, trigger),
  ...unknownActions(actions),
];

export const unknownInTask = ({ root }: TaskRecord): object[] =>
  [...root.if, ...root.then[0].if].filter(({ type = '' }) => !ELEMENTS.includes(type));
