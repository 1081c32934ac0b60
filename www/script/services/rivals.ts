/**
 * Two gateways that both call themselves the primary, as earlier versions could leave them. The app tells which of them
 * is likely to be it, and the user decides: rules and alarm of a home must not change places by themselves.
 */
import { MDemoHandler } from '../core/modes';
import type { GatewayRecord } from '../core/records';
import { storage } from '../core/storage';
import { MSelectDlg } from '../ui/dialogs';
import { text } from '../ui/markup';
import { ask, MGateway } from './gateway';
import { readGatewayIds } from './gateway-ids';

/** Pairs of gateways, by their MAC addresses, that belong to homes of their own. */
const SEPARATE = 'separateHomes';

/**
 * Who was the primary before has the other among its secondaries, or else the alarm that is in use. Without either it is
 * the one by which this phone goes, which may be out of reach just now.
 */
export async function likelyPrimary(rivals: GatewayRecord[]): Promise<GatewayRecord> {
  const likely = await Promise.all(
    rivals.map(async (record) => {
      const gateway = MGateway.getUXA(record)!;
      const [[, ids], [, rules]] = await Promise.all([readGatewayIds(gateway), ask(gateway, '/api/rules')]);
      const hasOther = rivals.some((other) => other !== record && !!ids?.entriesOf(other).length);
      const hasAlarm = Object.values(rules).some(isAlarmInUse);
      return { record, weight: Number(hasOther) * 4 + Number(hasAlarm) * 2 + Number(!!record.info._primary) };
    }),
  );
  return likely.reduce((best, one) => (one.weight > best.weight ? one : best)).record;
}
const isAlarmInUse = (rule: { type?: string; trigger?: unknown[] } | null): boolean =>
  rule?.type === 'alarm' && !!rule.trigger?.length;

let isAsking = false;

/** Who closes the question is asked again at the next start. */
export function askForPrimary(
  rivals: GatewayRecord[],
  likely: GatewayRecord,
  chosen: (one: GatewayRecord) => void,
): void {
  const homes = rivals
    .map(({ info }) => String(info.mac).toLowerCase())
    .sort()
    .join(' ');
  const separate = storage.getJson<string[]>(SEPARATE) ?? [];
  if (isAsking || MDemoHandler.isDemo() || separate.includes(homes)) return;
  isAsking = true;
  const closed = (): void => {
    isAsking = false;
  };
  const offered = [likely, ...rivals.filter((record) => record !== likely)];
  const entries = offered.map((record) => ({
    text: record.name,
    icon: 'settings/gateway.png',
    subtext: record === likely ? text('likely_main_gateway') : record.info.ip,
    value: record as GatewayRecord | null,
  }));
  new MSelectDlg([...entries, { text: text('separate_homes'), value: null }])
    .setTitle(text('which_main_gateway'))
    .setCallback((record) => {
      closed();
      if (record) chosen(record);
      else storage.setJson(SEPARATE, [...separate, homes]);
    })
    .setOverlayCallback(closed)
    .show();
}
