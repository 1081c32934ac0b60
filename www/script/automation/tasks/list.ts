/** The page on which tasks and rules are switched, put into order, copied, changed and deleted. */
import type { Task } from '../../../modules/taskmanager';
import type { ListedRule } from '../model/rules';
import { copyRule, deleteRule, deleteTask, editRule, editTask, moveRule } from './changes';
import { AutomationListView, gatewayNameOf, otherGatewayOf } from './lists';
import { type Automations, rulesAt } from './reading';
import { taskName } from './record';
import { controlButton, listCard, ruleState, taskState } from './rows';

/**
 * Turns the tasks and rules that were found into one list of cards, with the buttons that change
 * them. The tasks stand first and the rules after them, and rowNear counts on that order when it
 * looks for a row. What the buttons do is left to the functions of the changes.
 */
const icon = 'taskmanager/task.png';

export class MTaskListView extends AutomationListView {
  protected readonly nothing = 'no_tasks';

  /**
   * Functions are returned instead of elements, so a card is built only when its row is called
   * for.
   */
  protected rowsOf({ tasks, rules }: Automations): (() => HTMLElement)[] {
    return [...tasks.map((task) => () => this.taskCard(task)), ...rules.map((rule) => () => this.ruleCard(rule))];
  }

  /** Those of the alarm are switched and deleted with it. */
  private taskCard(task: Task): HTMLElement {
    const edit = controlButton(['taskmanager/edit.png', 'edit', () => editTask(task, this.found.tasks)]);
    const remove = controlButton(['taskmanager/delete.png', 'delete', () => deleteTask(task)]);
    const controls = task.isAlarmTask ? [edit] : [taskState(task), edit, remove];
    return listCard({ icon, name: taskName(task), subtext: gatewayNameOf(task), controls });
  }

  private ruleCard(rule: ListedRule): HTMLElement {
    // Rules are moved among those of their own gateway, as the list may hold rules of several.
    const rules = rulesAt(rule.mac, this.found.rules);
    const controls = [
      controlButton(['icons/arrow_down.png', 'move_down', () => moveRule(rule, rules, 1)]),
      controlButton(['icons/arrow_up.png', 'move_up', () => moveRule(rule, rules, -1)]),
      controlButton(['taskmanager/copy.png', 'copy', () => copyRule(rule, this.found)]),
      ruleState(rule),
      controlButton(['taskmanager/edit.png', 'edit', () => editRule(rule, rules)]),
      controlButton(['taskmanager/delete.png', 'delete', () => deleteRule(rule)]),
    ];
    return listCard({ icon, name: rule.name, subtext: otherGatewayOf(rule), controls });
  }

  /** After a deletion, what stands near the place of the rule that is gone. */
  protected override rowNear(target: number): number | undefined {
    const { tasks, rules } = this.found;
    // With two tasks, rules 7, 3, 5 and target 4, the order of search is 4, 5, 3. Rule 5 is found
    // at place 2 among the rules, so the row is 2 + 2 = 4. If only rules above target + 1 are
    // left, there is no row.
    const ids = rules.map(({ id }) => Number(id));
    const below = ids.filter((id) => id < target).sort((one, other) => other - one);
    const id = [target, target + 1, ...below].find((known) => ids.includes(known));
    return id === undefined ? undefined : tasks.length + ids.indexOf(id);
  }
}
