/** Takes the tasks of the older alarm away, and gives the home the alarm of the rules. */
import { ALARM_TASK, type Task, taskManager } from '../../../../modules/taskmanager';
import type { GatewayRecord } from '../../../core/records';
import { alarmRulesGateway, prepareAlarm } from '../../../services/alarm';
import { ask, MGateway, uxaGateways } from '../../../services/gateway';
import { FramedScreen } from '../../../settings/gateways/screen';
import { MFormBuilder } from '../../../ui/forms';
import { text } from '../../../ui/markup';
import { MNoty } from '../../../ui/noty';
import { busy } from '../../../ui/overlay';
import { isAlarmPin, request } from './requests';

export class MAlarmConvertView extends FramedScreen {
  private readonly form = new MFormBuilder();

  constructor(private readonly record: GatewayRecord) {
    super();
  }

  protected draw(): void {
    this.form
      .addInfo(text('t_info_convert_alarm'))
      .addPasswordInput({ name: 'pin', label: text('pin_current'), type: 'number' })
      .addButton('activate-new-alarm-btn', text('activate'), 'blue', () => void this.convert())
      .appendTo(this.content);
  }

  private async convert(): Promise<void> {
    const pin = this.form.getValue('pin');
    if (!isAlarmPin(pin)) return;
    // Disarming shows whether the PIN is right, before anything goes.
    const notice = await busy(text('pleasewait'), async () => {
      const [error] = await request(this.record, 'setActive', { pin, active: false });
      if (error) return 't_err_alarmpin';
      return (await replaceAlarm(pin)) ? null : 't_err_converting_alarm';
    });
    if (notice) MNoty.info(text(notice));
    else this.leave(1);
  }
}

/** False when a task is left, or may be. */
async function replaceAlarm(alarmPin: string): Promise<boolean> {
  for (const task of (await alarmTasks()) ?? []) {
    await new Promise((resolve) => taskManager.deleteTask({ ...task, alarmPin }, resolve));
    await ask(task.uxa, 'disableAlarmTask');
  }
  await prepareAlarm(alarmRulesGateway());
  return (await alarmTasks())?.length === 0;
}

/** Null when a gateway doesn't tell. */
const alarmTasks = (): Promise<Task[] | null> =>
  new Promise((resolve) => {
    const gateways = uxaGateways().filter((record) => !MGateway.isK2Plus(record));
    taskManager.getAllTasks(
      gateways.map((record) => MGateway.getUXA(record)!),
      (error, tasks) => resolve(error ? null : tasks.filter(({ id }) => id === ALARM_TASK)),
    );
  });
