/**
 * The older alarm of a home that has a main gateway by now. It goes on guarding by itself until the user converts it,
 * while the alarm of the rules, which the pad arms, is still empty.
 */
import type { GatewayRecord } from '../../core/records';
import { MConfirmDlg } from '../../ui/dialogs';
import { text } from '../../ui/markup';
import { openScreen } from '../../ui/routes';
import { isEmptyTask, readAlarmTasks } from './older';

interface LeftAlarm {
  /** Where it still guards. */
  gateway?: GatewayRecord;
  /** No gateway has its task any more. */
  isGone: boolean;
}

export async function findOlderAlarm(): Promise<LeftAlarm> {
  const { tasks, isComplete } = await readAlarmTasks();
  const gateway = tasks.find((task) => !isEmptyTask(task))?.uxa._gateway;
  return { ...(gateway && { gateway }), isGone: isComplete && !tasks.length };
}

/** `next` is called when the user doesn't want to see to it now. */
export function tellOlderAlarm(gateway: GatewayRecord, next?: () => void): void {
  new MConfirmDlg({
    title: text('attention'),
    body: text('t_info_older_alarm_guards', gateway.name),
    okText: text('alarm_settings'),
    callback: () => openScreen('older-alarm-settings', gateway),
    cancelCallback: next,
  }).show();
}
