/** A task while it is edited. Its elements stay in the form in which the gateway stores them. */
import type { Task, TaskElement, TaskRoot, TaskToSave } from '../../../modules/taskmanager';
import type { Keeping } from '../../services/keeping';
import type { TextKey } from '../../texts/keys';
import { type Entries, entriesIn } from '../editor/entries';
import { MTaskSkeletons } from '../model/tasks';

/** What the app has added for itself stays out of sight, at the end of its list. */
const isShown = ({ internal, subtype }: TaskElement): boolean => !internal && subtype !== 'cloud_action';
const isKept = ({ internal }: TaskElement): boolean => !!internal;

/** Triggers or actions. */
class Elements {
  private readonly shown: TaskElement[];
  private readonly kept: TaskElement[];
  readonly entries: Entries<TaskElement>;

  constructor(list: readonly TaskElement[] = []) {
    this.shown = list.filter(isShown);
    this.kept = list.filter(isKept);
    this.entries = entriesIn(this.shown);
  }
  toRecord = (): TaskElement[] => [...this.shown, ...this.kept];
}

interface Condition {
  /** Stands before it in the record; that of the first one is not stored. */
  operator?: TaskElement;
  element: TaskElement;
}

function conditionsIn(list: readonly TaskElement[]): Condition[] {
  const conditions: Condition[] = [];
  let operator: TaskElement | undefined = MTaskSkeletons.operator();
  for (const element of list) {
    if (element.type === 'logic.operator') operator = element;
    else {
      conditions.push({ operator, element });
      operator = undefined;
    }
  }
  return conditions;
}

const joined = (conditions: readonly Condition[]): TaskElement[] =>
  conditions.flatMap(({ operator, element }, index) => (index && operator ? [operator, element] : [element]));

/** Conditions, joined by operators: each goes with the condition that it stands before. */
export class Conditions {
  private readonly shown: Condition[];
  private readonly kept: Condition[];
  readonly entries: Entries<TaskElement>;

  constructor(list: readonly TaskElement[] = []) {
    const conditions = conditionsIn(list);
    this.shown = conditions.filter(({ element }) => isShown(element));
    this.kept = conditions.filter(({ element }) => isKept(element));
    const { shown } = this;
    this.entries = {
      all: () => structuredClone(shown.map(({ element }) => element)),
      put(element, index) {
        if (index === undefined) shown.push({ operator: MTaskSkeletons.operator(), element });
        else shown[index]!.element = element;
      },
      remove: (index) => void shown.splice(index, 1),
      move: () => {},
    };
  }

  operatorBefore = (index: number): string => String(this.shown[index]?.operator?.op ?? 'AND');
  setOperatorBefore(index: number, op: string): void {
    const condition = this.shown[index];
    if (condition) condition.operator = { ...MTaskSkeletons.operator(), ...condition.operator, op };
  }

  toRecord = (): TaskElement[] => joined([...this.shown, ...this.kept]);
}

export class EditedTask {
  readonly triggers: Elements;
  readonly conditions: Conditions;
  readonly actions: Elements;

  constructor(
    public name: string,
    private readonly loaded: TaskRoot = MTaskSkeletons.task.root,
  ) {
    const [block] = loaded.then;
    this.triggers = new Elements(loaded.if);
    this.conditions = new Conditions(block.if);
    this.actions = new Elements(block.then);
  }

  get root(): TaskRoot {
    return rootWith(this.loaded, {
      triggers: this.triggers.toRecord(),
      conditions: this.conditions.toRecord(),
      actions: this.actions.toRecord(),
    });
  }
}

interface Lists {
  triggers: TaskElement[];
  conditions: TaskElement[];
  actions: TaskElement[];
}
const listsOf = ({ if: triggers, then: [block] }: TaskRoot): Lists => ({
  triggers,
  conditions: block.if,
  actions: block.then,
});
const rootWith = (root: TaskRoot, { triggers, conditions, actions }: Lists): TaskRoot => ({
  ...root,
  if: triggers,
  // biome-ignore lint/suspicious/noThenProperty: so the record calls what follows a trigger.
  then: [{ ...root.then[0], if: conditions, then: actions }],
});

const NAMES = {
  name: 'name',
  triggers: 'trigger',
  conditions: 'conditions',
  actions: 'actions',
} satisfies Record<string, TextKey>;

/** A task by itself, as its gateway keeps it. */
export type KeptTask = Omit<TaskToSave, 'uxa'>;
const partsOf = ({ name, root }: Pick<Task, 'name' | 'root'>) => {
  const { conditions, ...lists } = listsOf(root);
  // Each condition is merged with the operator before it.
  return { name, ...lists, conditions: conditionsIn(conditions) };
};
export type Parts = ReturnType<typeof partsOf>;

export const keeping: Keeping<KeptTask, Parts> = {
  names: NAMES,
  partsOf,
  recordOf({ name, conditions, ...lists }, there, { alarmPin, ...edited }) {
    const task = there ?? edited;
    const root = rootWith(task.root, { ...lists, conditions: joined(conditions) });
    return { ...task, name, root, ...(alarmPin && { alarmPin }) };
  },
  // Without any condition the actions would run always.
  fitting: [{ parts: ['conditions'], doFit: ({ conditions, actions }) => conditions.length > 0 || !actions.length }],
};

/** Lists may hold the ids of the elements alone: such a task must not be edited, as the rest would be lost. */
export const isWhole = (root: TaskRoot | undefined): root is TaskRoot =>
  !!root?.if &&
  !!root.then?.[0] &&
  Object.values<TaskElement[]>({ ...listsOf(root) })
    .flat()
    .every(({ id, type }) => type || id === undefined);

/** As lists and pages name it. */
export const taskName = ({ name, isAlarmTask }: Pick<Task, 'name' | 'isAlarmTask'>): string =>
  isAlarmTask ? `ALARM: ${name}` : name;
