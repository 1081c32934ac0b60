/**
 * Two gateways that both call themselves the primary, as earlier versions could leave them. The app tells which of them
 * is likely to be it, and the user decides: rules and alarm of a home must not change places by themselves.
 */
import { NO_ANSWER } from '../core/gateway';
import { MDemoHandler } from '../core/modes';
import type { GatewayRecord } from '../core/records';
import { storage } from '../core/storage';
import { MSelectDlg } from '../ui/dialogs';
import type { Child } from '../ui/dom';
import { type EventHandle, MEvents } from '../ui/events';
import { text } from '../ui/markup';
import { MAccountHandler } from './account';
import { askList, MGateway } from './gateway';
import { readGatewayIds } from './gateway-ids';

/** Pairs of gateways, by their MAC addresses, that belong to homes of their own. */
const SEPARATE = 'separateHomes';

interface Likely {
  record: GatewayRecord;
  /** They may be gone for good: nobody is advised to choose them. */
  silent: GatewayRecord[];
}

/**
 * Who was the primary before has the other among its secondaries, or else the alarm that is in use. Without either it is
 * the one by which this phone goes, which may be out of reach just now.
 */
export async function likelyPrimary(rivals: GatewayRecord[]): Promise<Likely> {
  const likely = await Promise.all(
    rivals.map(async (record) => {
      const gateway = MGateway.getUXA(record)!;
      const [[, ids], [unread, rules]] = await Promise.all([readGatewayIds(gateway), askList(gateway, '/api/rules')]);
      const hasOther = rivals.some((other) => other !== record && !!ids?.entriesOf(other).length);
      const hasAlarm = Object.values(rules).some(isAlarmInUse);
      const isSilent = unread?.code === NO_ANSWER;
      return { record, isSilent, weight: Number(hasOther) * 4 + Number(hasAlarm) * 2 + Number(!!record.info._primary) };
    }),
  );
  const { record } = likely.reduce((best, one) => (one.weight > best.weight ? one : best));
  return { record, silent: likely.filter(({ isSilent }) => isSilent).map((one) => one.record) };
}
const isAlarmInUse = (rule: { type?: string; trigger?: unknown[] } | null): boolean =>
  rule?.type === 'alarm' && !!rule.trigger?.length;

let isAsking = false;
let waiting: EventHandle | null = null;

/** Who closes the question is asked again at the next start. */
export function askForPrimary(rivals: GatewayRecord[], likely: Likely, chosen: (one: GatewayRecord) => void): void {
  // Before the sign-in anybody may hold the phone. The first heartbeat tells that the dashboard is open.
  if (!new MAccountHandler().getAuth()) {
    waiting ??= MEvents.on(MEvents.HEARTBEAT_OK, MEvents.HEARTBEAT_FAILED, () => {
      waiting?.off();
      waiting = null;
      askForPrimary(rivals, likely, chosen);
    });
    return;
  }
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
  const offered = [likely.record, ...rivals.filter((record) => record !== likely.record)];
  const adviceOn = (record: GatewayRecord): Child => {
    if (likely.silent.includes(record)) return text('gateway_silent_now');
    return record === likely.record ? text('likely_main_gateway') : record.info.ip;
  };
  const entries = offered.map((record) => ({
    text: record.name,
    icon: 'settings/gateway.png',
    subtext: adviceOn(record),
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
