/** What arming and disarming ask of the gateways, always one after another. */
import { CODES } from '../../../../modules/gateway';
import { type GatewayError, NO_ANSWER } from '../../../core/gateway';
import { MRemoteHandler } from '../../../core/modes';
import type { GatewayRecord } from '../../../core/records';
import { type AlarmMode, MKxAlarmHandler2 } from '../../../services/alarm';
import { ask, MGateway, type Secondary, sameMac, uxaGateways } from '../../../services/gateway';
import type { TextKey } from '../../../texts/keys';
import { MEvents } from '../../../ui/events';
import type { RulesById } from '../stored';

const MODES = ['presence', 'absence'] as const;

/** The gateways that are locked while the alarm is armed, its own first. Null when it doesn't tell: the user knows. */
export async function guardedGateways(record: GatewayRecord): Promise<GatewayRecord[] | null> {
  if (MRemoteHandler.isRemote()) return MGateway.getLocalConnectedGws().filter(MGateway.hasAlarm2);
  const [error, secondaries] = await new Promise<[unknown, Secondary[]]>((resolve) =>
    MGateway.getSecondaryGateways(MGateway.getUXA(record)!, (...answer) => resolve(answer)),
  );
  if (error) return null;
  const known = secondaries.map(({ mac }) => mac && uxaGateways().find(({ info }) => sameMac(info.mac, mac)));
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

/** Nobody has looked at the PIN. */
export const isUnanswered = ({ code }: GatewayError): boolean => code === NO_ANSWER;

export const checkPin = async (gateway: GatewayRecord, pin: string): Promise<GatewayError | null> =>
  (await ask(MGateway.getUXA(gateway)!, '/pwd', { pin }))[0];

/**
 * The modes that are armed, first the one in which somebody is at home. Null when the gateway doesn't tell. With rules
 * that were read before, nothing is asked.
 */
export const readArmed = (record: GatewayRecord, rules?: RulesById | null): Promise<AlarmMode[] | null> =>
  new Promise((resolve) =>
    MKxAlarmHandler2.getAlarmState(
      record,
      (errors, state) => resolve(Object.keys(errors).length ? null : MODES.filter((mode) => state[mode])),
      false,
      rules,
    ),
  );

export interface Failure {
  /** The rules that are as they were. */
  rules: number[];
  /** The reason, where it is one for all of them. */
  notice?: TextKey;
}

function reasonOf(errors: GatewayError[]): TextKey | undefined {
  if (errors.every(({ code }) => code === CODES.pin)) return 'invalid_pin';
  return errors.every(isUnanswered) ? 't_error_getting_gw_info' : undefined;
}

/** Null when all rules of the mode were switched. Whatever came of it, everybody looks at the alarm anew. */
export async function switchAlarm(
  record: GatewayRecord,
  on: boolean,
  pin: string,
  mode: AlarmMode,
): Promise<Failure | null> {
  const failure = await new Promise<Failure | null>((resolve) => {
    void MKxAlarmHandler2.activateAlarm(MGateway.getUXA(record)!, on, pin, mode, (rules, _finished, errors) =>
      resolve(rules && { rules, notice: reasonOf(errors) }),
    );
  });
  MEvents.trigger(MEvents.ALARM_UPDATE);
  return failure;
}
