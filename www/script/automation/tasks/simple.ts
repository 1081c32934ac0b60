/** The list on the dashboards: automations are run from it, and switched. */
import type { Task } from '../../../modules/taskmanager';
import { MRemoteHandler } from '../../core/modes';
import { gatewayWithMac } from '../../services/gateway';
import { text } from '../../ui/markup';
import { MNoty } from '../../ui/noty';
import type { ListedRule } from '../model/rules';
import { runRule, runTask, switchRule } from './changes';
import type { Reading } from './gathering';
import { AutomationListView, gatewayNameOf, otherGatewayOf } from './lists';
import { type Automation, type Automations, askForOwnAutomations } from './reading';
import { controlButton, plainRow, stateButton, taskState } from './rows';

const icon = 'taskmanager/task.png';
/** Quick answers need no overlay, which would only flicker. */
const QUICK = 1000;

/** From afar, rules are switched through the cloud, which the gateway must allow. */
function isReachedByCloud({ mac }: ListedRule): boolean {
  // At home the rule passes without a look at the gateway. From afar its gateway must be found and
  // have _rcs set, so a mac that belongs to no known gateway counts as not allowed, and the user
  // is told.
  const isOpen = !MRemoteHandler.isRemote() || !!gatewayWithMac(mac)?.info._rcs;
  if (!isOpen) MNoty.info(text('t_activate_rcs'));
  return isOpen;
}

export class MSimpleTaskListView extends AutomationListView {
  protected readonly nothing = 't_warning_no_tasks_yet';

  override onAdd(): void {
    if (MRemoteHandler.isRemote()) MNoty.info(text('t_not_in_remotemode'));
    else super.onAdd();
  }

  /**
   * Leaves out the tasks marked isAlarmTask and keeps each reading's gateway, so that gathering
   * works as in the full list.
   */
  protected override ask(): Reading<Automation>[] {
    return askForOwnAutomations();
  }
  protected override cover(work: () => Promise<void>): Promise<void> {
    // The work starts at once, and the overlay is given the same promise, so nothing is asked
    // twice. Work that ends after 300 ms cancels the timer and no overlay appears; after 1000 ms
    // the overlay stays until the work is done.
    const working = work();
    const cancel = this.scope.after(QUICK, () => void super.cover(() => working));
    return working.finally(cancel);
  }

  protected rowsOf({ tasks, rules }: Automations): (() => HTMLElement)[] {
    return [...tasks.map((task) => () => taskRow(task)), ...rules.map((rule) => () => ruleRow(rule))];
  }
}

function taskRow(task: Task): HTMLElement {
  const controls = [taskState(task), controlButton(['taskmanager/play.png', 'execute', () => runTask(task)])];
  return plainRow({ icon, name: task.name, subtext: gatewayNameOf(task), controls });
}

function ruleRow(rule: ListedRule): HTMLElement {
  // The check stands first: when it refuses, switchRule is not called and the button gets false,
  // so the record and the picture stay as they were.
  const state = stateButton(rule, async (active) => isReachedByCloud(rule) && switchRule(rule, active));
  const controls = [state, controlButton(['taskmanager/play.png', 'execute', () => runRule(rule)])];
  return plainRow({ icon, name: rule.name, subtext: otherGatewayOf(rule), controls });
}
