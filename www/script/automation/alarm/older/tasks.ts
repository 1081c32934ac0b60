/** The tasks of a K2+, which join its alarm or leave it. */
import type { Task } from '../../../../modules/taskmanager';
import type { GatewayRecord } from '../../../core/records';
import { uxaGateways } from '../../../services/gateway';
import { FramedScreen } from '../../../settings/gateways/screen';
import type { TextKey } from '../../../texts/keys';
import { MEvents } from '../../../ui/events';
import { text } from '../../../ui/markup';
import { MNoty } from '../../../ui/noty';
import { openScreen } from '../../../ui/routes';
import { MEmptyListView, MListView } from '../../../ui/widgets';
import { askOne } from '../../editor/ask';
import { choiceOf } from './gateways';
import { askAlarmPin } from './pin';
import { alarmNotice, askHandler, sendSetting } from './requests';

type Listed = Pick<Task, 'id' | 'name' | 'isAlarmTask'>;

/**
 * Shows the tasks with an icon for what a tap will do: leave the alarm or join it. A tap asks for
 * the PIN, sends the change and leaves the screen once the gateway has taken it. Until then the
 * list stays as it was loaded.
 */
export class MAlarmTasksView extends FramedScreen {
  constructor(private readonly gateway: GatewayRecord) {
    super();
  }

  protected draw(): void {
    void this.load();
    this.scope.add(MEvents.on(MEvents.TASK_EDITED, () => void this.load()));
  }
  private async load(): Promise<void> {
    const [error, tasks] = await this.wait(() => askHandler(this.gateway, 'getTasks'));
    // The answer may come after the user has left; then nothing is drawn and no error is shown.
    if (this.scope.ended) return;
    // Cleared before the error is looked at, so a failed reload leaves an empty screen rather than
    // an outdated list.
    this.content.replaceChildren();
    if (error) MNoty.error(text(alarmNotice(error)));
    else this.drawTasks(Array.isArray(tasks) ? tasks : []);
  }

  private drawTasks(tasks: Listed[]): void {
    if (!tasks.length) {
      return new MEmptyListView()
        .setDescription(text('t_warning_no_tasks_yet'))
        .setCallback(() => void this.addTask())
        .render(this.content);
    }
    const rows = tasks.map((task) => ({
      text: task.name,
      icon: `icons/${task.isAlarmTask ? 'delete' : 'add'}.png`,
      task,
    }));
    new MListView()
      .setList(rows)
      .hideArrowIcon()
      .setAutoScroll(false)
      .setCallback(({ task }) => this.askPin(task))
      .render(this.content);
  }

  private async addTask(): Promise<void> {
    const gateways = uxaGateways();
    const list = gateways.map((value) => choiceOf(value, value));
    // Asks only where there is a choice. With no gateway at all this is undefined, and the tap has
    // no effect.
    const gateway = gateways.length > 1 ? await askOne(list, { title: text('t_error_gw_select') }) : gateways[0];
    // Checked again because the user may have left the screen while the question was open.
    if (gateway && this.isInUse) openScreen('task-edit', null, [], gateway);
  }

  private askPin({ id, isAlarmTask }: Listed): void {
    const toggle = async (pin: string): Promise<TextKey | null> => {
      // Names the state wanted, not a switch: for a task in the alarm it sends false, and sending
      // false again changes nothing. `sendSetting` relies on this when it repeats a request that
      // got no answer.
      const change = { id, pin, isAlarmTask: !isAlarmTask };
      const [error] = await sendSetting(this.gateway, 'selectAlarmTask', change);
      return error && (error === 'none' ? 'unknown_error' : alarmNotice(error));
    };
    const dialog = askAlarmPin(toggle, () => {
      this.leave();
      MNoty.success(text(isAlarmTask ? 'task_detached' : 'task_attached'));
    });
    // The dialog would otherwise stay open over another page when this screen ends first.
    this.scope.onEnd(() => dialog.hide());
  }
}
