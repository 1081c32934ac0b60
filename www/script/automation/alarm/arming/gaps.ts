/** What an armed alarm doesn't guard: it may have no sensors, or some that have been deleted. */
import { type Task, taskManager } from '../../../../modules/taskmanager';
import { inTime, promised } from '../../../core/async';
import type { GatewayRecord } from '../../../core/records';
import { type AlarmMode, readAlarmTasks } from '../../../services/alarm';
import { ask, MGateway } from '../../../services/gateway';
import { readGatewayIds } from '../../../services/gateway-ids';
import { devicesIn } from '../../../services/sync/records';
import { type Markup, text } from '../../../ui/markup';
import { type DeviceReference, deviceOf } from '../../model/references';
import { askHandler } from '../older/requests';
import { readRule, referencesIn, ruleIdOf } from '../stored';

/** Whoever leaves the house isn't held up by it. */
const PATIENCE = 4000;

/** Null when there is nothing to tell, and by way of the cloud, where rules can't be read. */
export const gapsIn = (record: GatewayRecord, mode: AlarmMode): Promise<Markup | null> =>
  inTime(findGaps(record, mode), PATIENCE).catch(() => null);

/** The same for the older alarm, which is a task of each gateway. At a K2+ it is those tasks that have joined it. */
export const olderGapsIn = (gateways: GatewayRecord[]): Promise<Markup | null> =>
  inTime(findOlderGaps(gateways), PATIENCE).catch(() => null);

async function findOlderGaps(gateways: GatewayRecord[]): Promise<Markup | null> {
  const guarding = await Promise.all(gateways.map(mayGuard));
  return guarding.includes(true) ? null : text('alarm_without_sensors');
}

/** Also where a gateway doesn't tell. */
async function mayGuard(gateway: GatewayRecord): Promise<boolean> {
  if (MGateway.isK2Plus(gateway)) {
    const [error, tasks] = await askHandler(gateway, 'getTasks');
    return !!error || tasks.some((task: Task) => task.isAlarmTask);
  }
  const [task] = (await readAlarmTasks([gateway])).tasks;
  if (!task) return true;
  await promised((done) => taskManager.fetchDetailData(task, done));
  return task.root.if.length > 0;
}

async function findGaps(record: GatewayRecord, mode: AlarmMode): Promise<Markup | null> {
  const gateway = MGateway.getUXA(record)!;
  const { trigger = [] } = await readRule(gateway, ruleIdOf(mode, 'alarm'));
  const references = trigger.flatMap(referencesIn);
  if (!references.length) return text('alarm_without_sensors');
  const [error, ids] = await readGatewayIds(gateway);
  if (error) return null;
  const placeOf = ({ device, gateway = device?.gateway }: DeviceReference) => ids.indexOf(gateway);
  const places = new Set(references.map(placeOf));
  const lists = new Map(await Promise.all([...places].map(async (place) => [place, await sidsAt(place)] as const)));
  // Other phones may have sensors that this one doesn't know: their gateway says whether they are there.
  const isGone = (reference: DeviceReference): boolean => {
    const sids = lists.get(placeOf(reference));
    return !!reference.device?.id && !!sids?.length && !sids.includes(String(reference.device.id));
  };
  const names = references
    .filter(isGone)
    .map((reference) => deviceOf(reference, ids)?.name ?? String(reference.device!.id));
  return names.length ? text('alarm_sensors_gone', [...new Set(names)].join(', ')) : null;
}

/** Of all radio devices; none when their gateway doesn't tell. */
async function sidsAt(index: number | undefined): Promise<(string | undefined)[]> {
  const gateway = MGateway.getUXA(MGateway.getGatewayByIndex(index));
  return gateway ? devicesIn((await ask(gateway, 'GetStates'))[1]).map(({ sid }) => sid) : [];
}
