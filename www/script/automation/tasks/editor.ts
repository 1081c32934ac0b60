/** The editor of a task: when this, and if that, then those. */
import type { Task } from '../../../modules/taskmanager';
import { promised } from '../../core/async';
import type { GatewayError } from '../../core/gateway';
import { View } from '../../core/view';
import { isLockedCode, MGateway } from '../../services/gateway';
import { type Child, el } from '../../ui/dom';
import { MEvents } from '../../ui/events';
import { MFormBuilder } from '../../ui/forms';
import { Guard } from '../../ui/guard';
import { MInfy } from '../../ui/infy';
import { join, text } from '../../ui/markup';
import { MNoty } from '../../ui/noty';
import { MPageHandler } from '../../ui/pages';
import { getCurrentLangKey } from '../../ui/utils';
import { ask, askOne, Picker } from '../editor/ask';
import { link } from '../editor/card';
import { carryOut } from '../editor/carry-out';
import { Container } from '../editor/container';
import type { Side } from '../editor/merge';
import { taskManagerFor } from '../model/task-manager';
import { MTaskSkeletons } from '../model/tasks';
import { actionCards, conditionCards, MTaskEditElements, triggerCards } from './elements';
import type { TaskHome } from './home';
import { readTasks } from './reading';
import { EditedTask, isWhole, TaskMerger } from './record';

const LONGEST_NAME = 40;

export class MEditTaskView extends View {
  private readonly form = new MFormBuilder();
  private readonly edited: EditedTask;
  private readonly merger: TaskMerger;
  private readonly guard: Guard;
  private readonly parts: Container[];
  private readonly sentNames: string[] = [];

  /** `tasks` are those of the list: no two have the same name. */
  constructor(
    private readonly home: TaskHome,
    private readonly task: Task | null,
    private readonly tasks: readonly Task[] = [],
  ) {
    super();
    this.edited = new EditedTask(task?.name ?? text('new_task').toString(), task?.root);
    this.merger = new TaskMerger(task ?? this.edited);
    this.guard = new Guard(() => [this.edited.name, this.edited.root], 'confirm_task_edit_leave');
    this.parts = this.containers();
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
      editCallback: ({ value }) => {
        edited.name = value.trim();
      },
    });
    const place = el('div', { class: 'automation' });
    const buttons = new MFormBuilder().addButton('save', text('save'), 'blue', () => void this.save());
    container.append(el('div', { class: 'task-editor' }, form.build(), place, buttons.build()));
    for (const part of parts) this.show(part, place);
    if (this.task) return;
    MInfy.setKey(`taskmanager/${getCurrentLangKey('en')}`).show();
    this.scope.onEnd(() => MInfy.hide());
  }

  override canDestroy = (): boolean => this.guard.mayLeave();

  private containers(): Container[] {
    const { home, edited } = this;
    const { triggers, conditions, actions } = edited;
    return [
      new Container({
        kind: 'if',
        entries: triggers.entries,
        cards: triggerCards(home),
        elements: () => MTaskEditElements.triggers(home),
        question: 'rules_select_triggerdevicedevice',
        empty: 'trigger',
        between: () => text('or'),
        isSortable: true,
      }),
      new Container({
        kind: 'and',
        entries: conditions.entries,
        cards: conditionCards(home),
        elements: () => MTaskEditElements.conditions(home),
        question: 'rules_select_conditiontype',
        empty: 'conditions',
        between: (index) => this.operator(index),
      }),
      new Container({
        kind: 'then',
        entries: actions.entries,
        cards: actionCards(home),
        elements: () => MTaskEditElements.actions(home),
        question: 'rules_select_actiontype',
        empty: 'actions',
        isSortable: true,
      }),
    ];
  }

  /** Only the K2+ also joins conditions by "or". What another gateway has stored stays, and is shown as it is. */
  private operator(index: number): Child {
    const { conditions } = this.edited;
    const operator = conditions.operatorBefore(index);
    const shown = text(operator === 'OR' ? 'or' : 'and');
    if (MGateway.isKxMode()) return shown;
    return link(shown, async () => {
      const list = [
        { value: 'AND', text: text('and') },
        { value: 'OR', text: text('or') },
      ];
      const chosen = await askOne(list, { title: text('operator'), current: operator });
      if (!chosen || this.scope.ended) return;
      conditions.setOperatorBefore(index, chosen);
      this.parts[1]!.load();
    });
  }

  // On the gateway

  private problems(): Child[] {
    const { name } = this.edited;
    // Each gateway numbers its own tasks.
    const isOwn = ({ id, uxa }: Task): boolean => id === this.task?.id && uxa._mac === this.task.uxa._mac;
    const isTaken = this.tasks.some((other) => !isOwn(other) && other.name.toLowerCase() === name.toLowerCase());
    const wrong = !name ? 'name_missing' : name.length > LONGEST_NAME ? 'name_too_long' : isTaken && 'task_name_exists';
    return [...this.parts.flatMap((part) => part.problems()), ...(wrong ? [text(wrong)] : [])];
  }

  private async save(): Promise<void> {
    const problems = this.problems();
    if (problems.length) return MNoty.warnings(problems);
    const alarmPin = this.task?.isAlarmTask ? await ask(new PinPicker(), { title: '', ok: text('ok') }) : undefined;
    if (this.task?.isAlarmTask && !alarmPin) return;
    const saved = await carryOut({ request: (side) => this.store(alarmPin, side), failed: reasonOf });
    if (!saved) return;
    this.guard.release();
    MPageHandler.back();
    MEvents.trigger(MEvents.TASK_EDITED);
  }

  private async store(alarmPin?: string, side?: Side): Promise<void> {
    const { uxa, gateway } = this.home;
    const now = await this.stored();
    const record = {
      ...structuredClone(MTaskSkeletons.task),
      ...now,
      ...this.merger.taskOf(this.edited, now, side),
      uxa,
      ...(alarmPin && { alarmPin }),
    };
    await promised((done) => taskManagerFor(gateway).saveTask(record, done));
  }

  /** As it is on the gateway now. One that is gone becomes a new one: its id may be another's. */
  private async stored(): Promise<Task | null> {
    const { task, edited, merger, home } = this;
    const { tasks, hasFailed } = await readTasks([task?.uxa ?? home.uxa]);
    if (hasFailed) throw new Error(text('t_error_getting_gw_info').toString());
    // A new one is there already when only its answer got lost.
    const found = tasks.find(({ id, name }) => (task ? id === task.id : this.sentNames.includes(name)));
    this.sentNames.push(edited.name);
    const now = found ? await withDetails(found) : null;
    return now && (task || merger.isOwn(now)) ? now : null;
  }
}

/** A copy with all of its elements, as the gateway has them now. Rejects when they can't be had. */
export async function withDetails(task: Task): Promise<Task> {
  const copy = { ...task };
  await promised((done) => taskManagerFor(task.uxa._gateway).fetchDetailData(copy, done));
  if (!isWhole(copy.root)) throw new Error('no details');
  return copy;
}

function reasonOf(error: unknown): Child {
  const { code, msg, message } = error as Partial<GatewayError>;
  if (isLockedCode(code)) return text('t_info_gateway_locked');
  return join(text('error_saving'), msg === 'pin error' ? text('invalid_pin') : (msg ?? message ?? String(error)));
}

class PinPicker extends Picker<string> {
  private readonly form = new MFormBuilder();

  render(container: HTMLElement): void {
    container.append(this.form.addPasswordInput({ name: 'pin', label: text('enter_pin'), type: 'number' }).build());
  }
  override get cantClose(): boolean {
    return !this.getData();
  }
  getData(): string {
    return this.form.getValue('pin');
  }
}
