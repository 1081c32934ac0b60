/** Sees to it that every gateway with the current alarm has its alarm rules, and nothing left of the older alarm. */
import type { GatewayError, GatewayObject } from '../../core/gateway';
import { MDemoHandler, MRemoteHandler } from '../../core/modes';
import type { GatewayRecord } from '../../core/records';
import { storage } from '../../core/storage';
import { MEvents } from '../../ui/events';
import { MGateway, primaryOrError, uxaGateways } from '../gateway';
import { lacks } from '../single-record';
import { removeEmptyAlarmTask } from './older';
import { MKxAlarmHandler2, missingIn, type RulesById } from './rules';

/** One gateway, or all. A secondary whose primary this app doesn't know is left alone: the alarm is there. */
export async function prepareAlarm(record?: GatewayRecord | null): Promise<void> {
  const [error, primary] = await primaryOrError();
  const all = record ? [record] : uxaGateways();
  const gateways = error ? [] : all.filter((one) => MGateway.hasAlarm2(one) && (primary || !one.info._secondary));
  const cleaned = Promise.all(gateways.filter(MGateway.isKx).map(removeEmptyAlarmTask));
  const failures = error ? [error] : [];
  for (const gateway of gateways) failures.push(...(await completeRules(gateway)));
  await cleaned;
  // The demo may have begun meanwhile: its gateways never answer.
  if (MDemoHandler.isDemo()) return;
  const mayUseCloud = storage.getItem('auto_use_cloud_access') === 'true' && MRemoteHandler.isRemoteAvailable();
  if (failures.length && mayUseCloud && !MRemoteHandler.isRemote()) MRemoteHandler.toggleRemote();
  MEvents.trigger(MEvents.ALARM_UPDATE);
}

/**
 * Writes only what is missing: rules that are there hold the user's sensors and sirens, also one that another writer has
 * left without its type.
 */
async function completeRules(record: GatewayRecord): Promise<GatewayError[]> {
  const gateway = MGateway.getUXA(record)!;
  const [errors, missing] = await readMissing(gateway);
  for (const id of missing ?? []) {
    if (await lacks(gateway, 'rle', id)) await MKxAlarmHandler2.addAlarmRules(gateway, null, undefined, [id]);
  }
  return Object.values(errors ?? {});
}

/** The alarm rules that a gateway lacks; null when it doesn't tell. */
async function readMissing(gateway: GatewayObject): Promise<[Record<string, GatewayError> | null, number[] | null]> {
  const [errors, rules] = await new Promise<[Record<string, GatewayError> | null, Record<string, RulesById>]>(
    (resolve) => MKxAlarmHandler2.getAlarmRules(gateway, null, (...answer) => resolve(answer)),
  );
  const found = rules[gateway._mac];
  return [errors, found ? missingIn(Object.keys(found)) : null];
}

/** Whether a gateway holds all its alarm rules, once those that were missing have been written. */
export async function hasAlarmRules(record: GatewayRecord): Promise<boolean> {
  await prepareAlarm(record);
  const [, missing] = await readMissing(MGateway.getUXA(record)!);
  return missing?.length === 0;
}
