/** Takes the tasks of the older alarm away, and gives the home the alarm of the rules. */
import type { GatewayRecord } from '../../../core/records';
import { alarmRulesGateway, hasAlarmRules, readAlarmTasks, removeAlarmTask } from '../../../services/alarm';
import { MGateway } from '../../../services/gateway';
import { FramedScreen } from '../../../settings/gateways/screen';
import type { TextKey } from '../../../texts/keys';
import { MFormBuilder } from '../../../ui/forms';
import { text } from '../../../ui/markup';
import { MNoty } from '../../../ui/noty';
import { busy } from '../../../ui/overlay';
import { alarmNotice, disarm, isAlarmPin } from './requests';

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
    if (!isAlarmPin(pin, this)) return;
    const notice = await busy(text('pleasewait'), () => convert(this.record, pin));
    if (notice) MNoty.info(text(notice));
    else this.leave(1);
  }
}

/** The older alarm guards until a gateway has the rules of the new one. Gives what is wrong, or null. */
async function convert(record: GatewayRecord, pin: string): Promise<TextKey | null> {
  const keeper = alarmRulesGateway();
  if (!keeper || !(await hasAlarmRules(keeper))) return 't_err_converting_alarm';
  const found = await readAlarmTasks();
  if (!found.isComplete) return 't_err_converting_alarm';
  const [first] = found.tasks;
  const asked = first?.uxa._gateway ?? (MGateway.isK2Plus(record) && record);
  // Disarming shows whether the PIN is right, before anything goes.
  const [refused] = asked ? await disarm(asked, pin) : [];
  if (refused) return alarmNotice(refused) === 'invalid_pin' ? 't_err_alarmpin' : 't_err_converting_alarm';
  for (const task of found.tasks) await removeAlarmTask(task, pin);
  const { tasks, isComplete } = await readAlarmTasks();
  return isComplete && !tasks.length ? null : 't_err_converting_alarm';
}
