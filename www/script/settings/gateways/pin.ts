/** What gateways are asked with their PIN, and how the user is told of the outcome. */
import { CODES } from '../../../modules/gateway';
import { CFG } from '../../core/config';
import { type GatewayError, NO_ANSWER, unlessDone } from '../../core/gateway';
import type { GatewayRecord } from '../../core/records';
import type { View } from '../../core/view';
import { carryThrough } from '../../services/alarm';
import { ask } from '../../services/gateway';
import { MHeartbeat } from '../../services/heartbeat';
import type { TextKey } from '../../texts/keys';
import { type Markup, text } from '../../ui/markup';
import { MNoty } from '../../ui/noty';
import { PIN_LENGTH } from './pin-pad';
import { gatewayOf, noticeFor } from './screen';

export type LockCommand = '/lock' | '/unlock';
const wordOf = (command: LockCommand) => text(command === '/lock' ? 'locked2' : 'unlocked2');

const isWrongPin = ({ code }: GatewayError): boolean => code === CODES.password || code === CODES.pin;

export function isPin(pin: string, screen: View): boolean {
  if (pin.length !== PIN_LENGTH) MNoty.within(screen).info(text('pin_length_error'));
  return pin.length === PIN_LENGTH;
}

export const checkPin = async (record: GatewayRecord, pin: string): Promise<GatewayError | null> =>
  (await ask(gatewayOf(record), '/pwd', { pin }))[0];
/** An empty reply says yes. One with any other, or with none, counts as a gateway with a PIN of its own. */
export async function hasFactoryPin(record: GatewayRecord): Promise<boolean> {
  const [error, reply] = await ask(gatewayOf(record), '/pwd', { pin: CFG.alarm.defaultPin });
  return !error && !Object.keys(reply).length;
}

/** The dashboard shows the new state at once. */
export async function sendPin(record: GatewayRecord, command: LockCommand, pin: string): Promise<GatewayError | null> {
  const gateway = gatewayOf(record);
  const isDone = async (): Promise<GatewayError | boolean> => {
    const [unknown, { locked }] = await ask(gateway, '/info');
    return unknown ?? (locked === true) === (command === '/lock');
  };
  const error = await carryThrough(async () => (await ask(gateway, command, { pin }))[0], isDone);
  MHeartbeat.beatAtOnce();
  return error;
}

/**
 * Why a gateway has refused a PIN, or what goes with one; null when it has not said. It refuses a wrong password in the same
 * words as a wrong PIN, but "/info" takes no PIN.
 */
export async function pinProblemOf(record: GatewayRecord, error: GatewayError): Promise<TextKey | null> {
  if (error.code === NO_ANSWER) return 't_error_getting_gw_info';
  const [refused, { mode }] = await ask(gatewayOf(record), '/info');
  if (refused?.code === CODES.password) return 'gatewayPwProtected2';
  if (String(mode) === '0') return 'gateway_in_recovery';
  return isWrongPin(error) ? 'invalid_pin' : null;
}

export const notDone = (command: LockCommand): Markup => text('t_info_lock_gateway_err', wordOf(command));
export function tellLocked(error: GatewayError | null, command: LockCommand): void {
  if (error) MNoty.info(isWrongPin(error) ? text('invalid_pin') : notDone(command));
  else MNoty.success(text('t_info_lock_gateway_success', wordOf(command)));
}

/** Null when the gateway has the new PIN, else the notice. */
export async function changePin(record: GatewayRecord, pin: string, apin: string): Promise<TextKey | null> {
  const [refusal] = await ask(gatewayOf(record), '/config', { apin, pin });
  // It has the new one when it takes that.
  const error = await unlessDone(refusal, async () => !(await checkPin(record, apin)));
  return error && (isWrongPin(error) ? 'invalid_pin' : noticeFor(error, 'errorgateway'));
}
