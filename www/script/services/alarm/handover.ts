/**
 * What becomes of the alarm when another gateway becomes the main one. The app arms and disarms it there alone: an alarm
 * that stayed armed at the former one, or a key that still arms it, would go off and nobody could end it.
 */
import { Rules } from '../../../modules/gateway';
import type { GatewayError, GatewayObject } from '../../core/gateway';
import type { GatewayRecord } from '../../core/records';
import { text } from '../../ui/markup';
import { MNoty } from '../../ui/noty';
import { closedBy } from '../gateway';
import { insist, isSilence } from './insisting';
import type { AlarmRule } from './rule';
import type { RulesById } from './rules';

const rules = new Rules();
const isActive = ({ active }: AlarmRule): boolean => Number(active) === 1;
const isKey = ({ type }: AlarmRule): boolean => type === 'alarmactivation';

/** A gateway that is silent or takes nothing now is asked again later, and keeps its role until then. */
const isForLater = (error: GatewayError): boolean => isSilence(error) || !!closedBy(error);

/** The first error. What is left for later stays on, so that the user is told of it then. */
async function switchRules(
  gateway: GatewayObject,
  isMeant: (rule: AlarmRule) => boolean,
  active: '0' | 1,
): Promise<{ changed: AlarmRule[]; error: GatewayError | null }> {
  const [unread, found] = await new Promise<[GatewayError | null, RulesById?]>((resolve) =>
    rules.getRulesbyGw(gateway, null, (error, read) => resolve([error, read as RulesById | undefined])),
  );
  const changed = Object.entries(found ?? {}).filter(([, rule]) => isMeant(rule));
  let error = unread;
  for (const [id, rule] of changed) {
    const send = () =>
      new Promise<GatewayError | null>((resolve) => rules.save(id, gateway, { ...rule, active }, resolve));
    const refused = await insist(send, isSilence);
    error ??= refused;
    if (refused && isForLater(refused)) break;
  }
  return { changed: changed.map(([, rule]) => rule), error };
}

/** Whoever had it armed hears that it no longer is. An error when that has to wait. */
export async function endAlarm(gateway: GatewayObject, record: GatewayRecord): Promise<GatewayError | null> {
  const isOfAlarm = (rule: AlarmRule): boolean => isActive(rule) && (rule.type === 'alarm' || isKey(rule));
  const { changed, error } = await switchRules(gateway, isOfAlarm, '0');
  if (error && isForLater(error)) return error;
  if (error) MNoty.warning(text('former_alarm_still_on', record.name), false);
  else if (!changed.every(isKey)) MNoty.warning(text('former_alarm_ended', record.name), false);
  return null;
}

/** A gateway that is the main one again gets back the keys that it had as such. An error when that has to wait. */
export async function wakeAlarmKeys(gateway: GatewayObject): Promise<GatewayError | null> {
  const { error } = await switchRules(gateway, (rule) => isKey(rule) && !isActive(rule), 1);
  return error && isForLater(error) ? error : null;
}
