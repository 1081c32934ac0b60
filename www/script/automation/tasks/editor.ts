/** The editor of a task: when this, and if that, then those. */
import type { Task } from '../../../modules/taskmanager';
import { type GatewayError, NO_ANSWER } from '../../core/gateway';
import { View } from '../../core/view';
import type { Side } from '../../services/keeping';
import { type Child, el } from '../../ui/dom';
import { MEvents } from '../../ui/events';
import { MFormBuilder } from '../../ui/forms';
import { Guard } from '../../ui/guard';
import { MInfy } from '../../ui/infy';
import { join, text } from '../../ui/markup';
import { MNoty } from '../../ui/noty';
import { MPageHandler } from '../../ui/pages';
import { getCurrentLangKey } from '../../ui/utils';
import { askBy, Picker } from '../editor/ask';
import { carryOut } from '../editor/carry-out';
import { Container, type ContainerConfig } from '../editor/container';
import { MTaskSkeletons } from '../model/tasks';
import { MOperatorTaskItemView } from './cards/operator';
import { MTaskEditElementFactory, MTaskEditElements } from './elements';
import type { TaskHome } from './home';
import { keepTask } from './keeper';
import { EditedTask, type KeptTask } from './record';

/**
 * Puts a task together or changes it, and writes it to its gateway. One EditedTask is shared by
 * the view: the name field and the three containers work on it, and `record` reads from it what is
 * to be saved. The guard watches the same name and root for changes that would be lost. Saving
 * runs from the checks, through the PIN for tasks of the alarm, to the keeper, and the page is
 * left only after that has worked.
 */
const LONGEST_NAME = 40;

/**
 * The keys are also used to index EditedTask, MTaskEditElementFactory and MTaskEditElements, so a
 * list renamed or added here has to be renamed or added there too.
 */
const LISTS = {
  triggers: { kind: 'if', question: 'rules_select_triggerdevicedevice', addText: 'task_add_trigger', isSortable: true },
  conditions: { kind: 'and', question: 'rules_select_conditiontype', addText: 'task_add_conditions' },
  actions: { kind: 'then', question: 'rules_select_actiontype', addText: 'task_add_action', isSortable: true },
} as const;

const MTaskContainerView = (
  list: keyof typeof LISTS,
  home: TaskHome,
  edited: EditedTask,
  between?: ContainerConfig['between'],
): Container =>
  new Container({
    ...LISTS[list],
    entries: edited[list].entries,
    cards: MTaskEditElementFactory[list](home),
    // A function, so what can be added is worked out when the container asks for it, while the
    // cards above are made at once.
    elements: () => MTaskEditElements[list](home),
    between,
  });

export class MEditTaskView extends View {
  private readonly form = new MFormBuilder();
  private readonly edited: EditedTask;
  private readonly keeper: ReturnType<typeof keepTask>;
  private readonly guard: Guard;
  private readonly parts: Container[];

  /** `tasks` are those of the list: no two have the same name. */
  constructor(
    private readonly home: TaskHome,
    private readonly task: Task | null,
    private readonly tasks: readonly Task[] = [],
  ) {
    super();
    // Has to come before the keeper: for a new task `record` is read in the next line, and it
    // takes name and root from `edited`.
    this.edited = new EditedTask(task?.name ?? text('new_task').toString(), task?.root);
    this.keeper = keepTask(home.uxa, task ?? this.record);
    this.guard = new Guard(() => [this.edited.name, this.edited.root], 'confirm_task_edit_leave');
    this.parts = this.containers();
    // From here on changes count. Whatever is put into the task later, as by addTrigger, makes the
    // guard ask before the page is left.
    this.guard.begin();
  }

  /** For an element that the task is to begin with. It counts as a change. */
  addTrigger(element: Task['root']['if'][number]): this {
    this.edited.triggers.entries.put(element);
    return this;
  }

  render(container: HTMLElement): void {
    const { form, edited, parts } = this;
    form.addInputText({
      name: 'name',
      label: text('name'),
      value: edited.name,
      // The name is kept trimmed, so one of blanks alone becomes empty and is reported as missing,
      // and blanks at the ends don't count towards the longest length.
      editCallback: ({ value }) => {
        edited.name = value.trim();
      },
    });
    const place = el('div', { class: 'automation' });
    const buttons = new MFormBuilder().addButton('save', text('save'), 'blue', () => void this.save());
    container.append(el('div', { class: 'task-editor' }, form.build(), place, buttons.build()));
    for (const part of parts) this.show(part, place);
    // The help is only for new tasks. It is hidden when the scope of the view ends, so that it
    // doesn't stay over the next page.
    if (this.task) return;
    MInfy.setKey(`taskmanager/${getCurrentLangKey('en')}`).show();
    this.scope.onEnd(() => MInfy.hide());
  }

  override canDestroy = (): boolean => this.guard.mayLeave();

  private containers(): Container[] {
    const { home, edited } = this;
    const { conditions } = edited;
    // Stands between two conditions. A chosen operator is stored first and the list is drawn again
    // afterwards, so that the cards show the new state.
    const operator = (index: number): Child =>
      MOperatorTaskItemView(conditions.operatorBefore(index), home, (chosen) => {
        conditions.setOperatorBefore(index, chosen);
        // Index 1 is the place of the conditions in the array returned below, so that order must
        // stay. `parts` is set by the time anyone can choose.
        this.parts[1]!.loadElements();
      });
    return [
      MTaskContainerView('triggers', home, edited, () => text('or')),
      MTaskContainerView('conditions', home, edited, operator),
      MTaskContainerView('actions', home, edited),
    ];
  }

  // On the gateway

  private problems(): Child[] {
    const { name } = this.edited;
    // Each gateway numbers its own tasks.
    const isOwn = ({ id, uxa }: Task): boolean => id === this.task?.id && uxa._mac === this.task.uxa._mac;
    // Names are compared without regard to case: "party" is taken when another task is called
    // "Party". The task itself is left out, or it could not be saved under its own name.
    const isTaken = this.tasks.some((other) => !isOwn(other) && other.name.toLowerCase() === name.toLowerCase());
    // Only the first problem of the name is told. A name of 40 characters passes, one of 41 is too
    // long. If nothing is wrong this is false and adds no line.
    const wrong = !name ? 'name_missing' : name.length > LONGEST_NAME ? 'name_too_long' : isTaken && 'task_name_exists';
    return [...this.parts.flatMap((part) => part.problems()), ...(wrong ? [text(wrong)] : [])];
  }

  private async save(): Promise<void> {
    const problems = this.problems();
    if (problems.length) return MNoty.within(this).warnings(problems);
    // Only tasks of the alarm need a PIN. Without one the saving ends quietly here, and the editor
    // stays open with all changes.
    const alarmPin = this.task?.isAlarmTask ? await askBy(new PinPicker(), { title: '', ok: text('ok') }) : undefined;
    if (this.task?.isAlarmTask && !alarmPin) return;
    // The record is read anew at each request. The PIN is added to what is sent and never put into
    // `edited`, so the guard doesn't see it.
    const request = (side?: Side) => this.keeper.save({ ...this.record, ...(alarmPin && { alarmPin }) }, side);
    const gone = (): void => MEvents.trigger(MEvents.TASK_DELETED);
    if (!(await carryOut({ request, failed: reasonOf, canBeNew: true, gone }))) return;
    // canDestroy asks the guard, so it has to let go before the page is left. Lists hear of the
    // change after that.
    this.guard.release();
    MPageHandler.back();
    MEvents.trigger(MEvents.TASK_EDITED);
  }
  private get record(): KeptTask {
    const { name, root } = this.edited;
    // The gateway object is no part of what is kept. A new task starts from a copy of the
    // skeleton, which all new tasks share and which must not be changed. Name and root come last
    // below, so the edited ones win.
    const { uxa: _uxa, ...task } = this.task ?? { ...structuredClone(MTaskSkeletons.task), uxa: null };
    return { ...task, name, root };
  }
}

function reasonOf(error: unknown): Child {
  const { code, msg, message } = error as Partial<GatewayError>;
  // Two failures have words of their own: no answer, and the message "pin error". For others the
  // message of the gateway is shown as it came, then that of the error, then the error as text.
  const known = code === NO_ANSWER ? 'no_connection' : msg === 'pin error' && 'invalid_pin';
  return join(text('error_saving'), known ? text(known) : (msg ?? message ?? String(error)));
}

class PinPicker extends Picker<string> {
  private readonly form = new MFormBuilder();

  render(container: HTMLElement): void {
    container.append(this.form.addPasswordInput({ name: 'pin', label: text('enter_pin'), type: 'number' }).build());
  }
  /**
   * An empty field keeps the picker from being closed with its button for OK, as there would be no
   * PIN to hand over.
   */
  override get cantClose(): boolean {
    return !this.getData();
  }
  getData(): string {
    return this.form.getValue('pin');
  }
}
