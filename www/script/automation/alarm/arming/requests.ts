/** What arming and disarming ask of the gateways, always one after another. */
import { CODES } from '../../../../modules/gateway';
import type { GatewayError } from '../../../core/gateway';
import type { GatewayRecord } from '../../../core/records';
import { type AlarmMode, type AlarmStatus, isSilence, MAlarmWatch, MKxAlarmHandler2 } from '../../../services/alarm';
import { askList, gatewayWithMac, MGateway, secondariesIn } from '../../../services/gateway';
import type { TextKey } from '../../../texts/keys';
import { MEvents } from '../../../ui/events';
import { busy } from '../../../ui/overlay';

/** The gateways that are locked while the alarm is armed, its own first. Null when it doesn't tell. */
export async function guardedGateways(record: GatewayRecord): Promise<GatewayRecord[] | null> {
  const [error, reply] = await busy(null, () => askList(MGateway.getUXA(record)!, '/api/gateways'));
  if (error) return null;
  const known = secondariesIn(reply).map(({ mac }) => gatewayWithMac(mac));
  const others = known.filter((one): one is GatewayRecord => !!one && one !== record && MGateway.hasAlarm2(one));
  return [...new Set([record, ...others])];
}

export interface Refusal {
  error: GatewayError;
  gateway: GatewayRecord;
}

/** Stops at the first gateway that refuses. */
export async function firstRefusal(
  gateways: GatewayRecord[],
  send: (gateway: GatewayRecord) => Promise<GatewayError | null>,
): Promise<Refusal | null> {
  for (const gateway of gateways) {
    const error = await send(gateway);
    if (error) return { error, gateway };
  }
  return null;
}

export interface SwitchFailure {
  /** The rules that are as they were. */
  rules: number[];
  /** The reason, where it is one for all of them. */
  notice?: TextKey;
}

/** Milliseconds, for a gateway that has not answered just before. */
const PATIENCE_WITH_SILENT = 4000;

function reasonOf(errors: GatewayError[]): TextKey | undefined {
  if (errors.every(({ code }) => code === CODES.pin)) return 'invalid_pin';
  return errors.every(isSilence) ? 't_error_getting_gw_info' : undefined;
}

/** No failure when all rules of the mode are as they were to be: answers get lost, so the gateway is asked for them. */
export async function switchAlarm(
  record: GatewayRecord,
  on: boolean,
  pin: string,
  mode: AlarmMode,
): Promise<[SwitchFailure | null, AlarmStatus]> {
  const { ids } = MKxAlarmHandler2;
  const [failed, errors] = await new Promise<[number[] | null, GatewayError[]]>((resolve) => {
    void MKxAlarmHandler2.activateAlarm(MGateway.getUXA(record)!, on, pin, mode, (rules, _finished, all) =>
      resolve([rules, all]),
    );
  });
  const status = await MAlarmWatch.ask(record, errors.some(isSilence) ? PATIENCE_WITH_SILENT : undefined);
  MEvents.trigger(MEvents.ALARM_UPDATE);
  const isAsItWas = (id: number): boolean => {
    const told = status.rules?.[mode];
    return !told || told[id === ids[mode].alarm ? 'alarm' : 'prealarm'] !== on;
  };
  const rules = (failed ?? []).filter(isAsItWas);
  return [rules.length ? { rules, notice: reasonOf(errors) } : null, status];
}
