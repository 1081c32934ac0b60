/** Gives a gateway its alarm as it was on the first day: the rules go and come anew, only the pre-alarm sensors return. */
import { Rules } from '../../../modules/gateway';
import { SystemData } from '../../../modules/systemdata';
import type { GatewayObject } from '../../core/gateway';
import type { DeviceRecord } from '../../core/records';
import { confirmed } from '../../devices/confirm';
import { addToActivationRules, addToAlarm } from '../../devices/enocean/rehau/alarm';
import { MKxAlarmHandler2 } from '../../services/alarm';
import { uxaGateways } from '../../services/gateway';
import { readGatewayIds } from '../../services/gateway-ids';
import { MEvents } from '../../ui/events';
import { text } from '../../ui/markup';
import { MNoty } from '../../ui/noty';
import { type Administration, gatewayOf, refusedAsLocked } from './screen';

type Outcome = 't_suc_reset_alarm' | 't_info_err_reset_alarm' | 't_error_getting_alarmrules';

export async function askToResetAlarm({ record, info, wait }: Administration): Promise<void> {
  if (refusedAsLocked(info)) return;
  const question = text('confirm_reset_alarm');
  if (!(await confirmed(question, text('yes'), text('no'), { title: record.name, deletes: true }))) return;
  const outcome = await wait(() => resetAlarm(gatewayOf(record)));
  if (outcome === 't_suc_reset_alarm') MNoty.success(text(outcome));
  else MNoty.info(text(outcome));
}

/** Goes on to its end, also when the user has left: half an alarm would be worse than either. */
async function resetAlarm(gateway: GatewayObject): Promise<Outcome> {
  const ids = await idsOf(gateway);
  if (!ids) return 't_error_getting_alarmrules';
  let isComplete = true;
  const rules = new Rules();
  for (const id of ids) {
    if (await new Promise((resolve) => rules.save(id, gateway, null, resolve))) isComplete = false;
  }
  forgetDelays();
  await MKxAlarmHandler2.addAlarmRules(gateway, (error) => {
    if (error) isComplete = false;
  });
  MEvents.trigger(MEvents.ALARM_UPDATE);
  const sensors = await sensorsFor(gateway);
  if (!sensors) isComplete = false;
  for (const sensor of sensors ?? []) await addToAlarm(sensor, gateway);
  await addToActivationRules(gateway);
  return isComplete ? 't_suc_reset_alarm' : 't_info_err_reset_alarm';
}

/** The alarm's own rules first, then its keys. Null when the gateway doesn't tell, as in remote mode. */
async function idsOf(gateway: GatewayObject): Promise<string[] | null> {
  const ids: string[] = [];
  for (const type of ['alarm', 'alarmactivation'] as const) {
    const rules = await new Promise<object | undefined>((resolve) =>
      MKxAlarmHandler2.getAlarmRules(gateway, type, (_errors, found) => resolve(found[gateway._mac])),
    );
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

/** Rules can only watch devices of the gateway itself, and of others that it knows. Null when it doesn't tell them. */
async function sensorsFor(gateway: GatewayObject): Promise<DeviceRecord[] | null> {
  const sensors = SystemData.getDevices(({ info }) => MKxAlarmHandler2.preAlarmDevices.includes(String(info.data)));
  if (!sensors.length) return [];
  const [error, ids] = await readGatewayIds(gateway);
  return error ? null : sensors.filter(({ info }) => ids.idOf(info.gateway) !== null);
}
