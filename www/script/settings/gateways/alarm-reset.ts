/** Gives a gateway its alarm as it was on the first day: the rules go and come anew, only the pre-alarm sensors return. */
import { SystemData } from '../../../modules/systemdata';
import { readRules } from '../../automation/alarm/stored';
import type { GatewayObject } from '../../core/gateway';
import { isTooLate } from '../../core/patience';
import type { DeviceRecord } from '../../core/records';
import { confirmed } from '../../devices/confirm';
import { addToActivationRules, joinAlarm } from '../../devices/enocean/rehau/alarm';
import { MKxAlarmHandler2 } from '../../services/alarm';
import { takesChanges, uxaGateways } from '../../services/gateway';
import { readGatewayIds } from '../../services/gateway-ids';
import { saveRule } from '../../services/save-rule';
import { MEvents } from '../../ui/events';
import { join, type Markup, text } from '../../ui/markup';
import { MNoty } from '../../ui/noty';
import { type Administration, gatewayOf, refusedAsLocked } from './screen';

export async function askToResetAlarm({ record, info, wait }: Administration): Promise<void> {
  if (refusedAsLocked(info)) return;
  const question = text('confirm_reset_alarm');
  if (!(await confirmed(question, text('yes'), text('no'), { title: record.name, deletes: true }))) return;
  const asked = Date.now();
  const ids = await wait(() => idsOf(gatewayOf(record)));
  if (!ids) return MNoty.info(text('t_error_getting_alarmrules'));
  // Another phone may have locked it since this page was opened.
  if (!(await wait(() => takesChanges(record)))) return;
  // An alarm that was armed while the phone slept stays so.
  if (isTooLate(asked)) return MNoty.warning(text('t_info_err_reset_alarm'));
  const problems = await wait(() => resetAlarm(gatewayOf(record), ids));
  if (problems.length) MNoty.warnings(problems, false);
  else MNoty.success(text('t_suc_reset_alarm'));
}

/** Goes on to its end, also when the user has left: half an alarm would be worse than either. */
async function resetAlarm(gateway: GatewayObject, ids: string[]): Promise<Markup[]> {
  let isComplete = true;
  const note = (error: unknown): void => {
    if (error) isComplete = false;
  };
  for (const id of ids) await saveRule(gateway, id, null).catch(note);
  forgetDelays();
  await MKxAlarmHandler2.addAlarmRules(gateway, note);
  MEvents.trigger(MEvents.ALARM_UPDATE);
  const left = isComplete ? [] : [text('t_info_err_reset_alarm')];
  for (const { name, info } of await sensorsFor(gateway)) {
    if (!(await joinAlarm(info, gateway))) left.push(join(name, ': ', text('t_err_add_to_alarm')));
  }
  await addToActivationRules(gateway);
  return left;
}

/** The alarm's own rules first, then its keys. Null when the gateway doesn't tell, as in remote mode. */
async function idsOf(gateway: GatewayObject): Promise<string[] | null> {
  const ids: string[] = [];
  for (const type of ['alarm', 'alarmactivation'] as const) {
    const rules = await readRules(gateway, type).catch(() => null);
    if (!rules) return null;
    ids.push(...Object.keys(rules));
  }
  return ids;
}

/** The app counts the delay before the alarm is armed itself. */
function forgetDelays(): void {
  for (const record of uxaGateways()) {
    if (!('_delay' in record)) continue;
    delete record._delay;
    SystemData.saveGateway(record);
  }
}

/** Rules can only watch devices of the gateway itself, and of others that it knows. */
async function sensorsFor(gateway: GatewayObject): Promise<DeviceRecord[]> {
  const sensors = SystemData.getDevices(({ info }) => MKxAlarmHandler2.preAlarmDevices.includes(String(info.data)));
  if (!sensors.length) return [];
  const [error, ids] = await readGatewayIds(gateway);
  return error ? sensors : sensors.filter(({ info }) => ids.idOf(info.gateway) !== null);
}
