/** What gateways are asked with their PIN, and how the user is told of the outcome. */
import { CODES } from '../../../modules/gateway';
import type { GatewayError } from '../../core/gateway';
import type { GatewayRecord } from '../../core/records';
import { ask } from '../../services/gateway';
import { MHeartbeat } from '../../services/heartbeat';
import type { TextKey } from '../../texts/keys';
import { join, text } from '../../ui/markup';
import { MNoty } from '../../ui/noty';
import { PIN_LENGTH } from './pin-pad';
import { gatewayOf, noticeFor } from './screen';

export type LockCommand = '/lock' | '/unlock';
const wordOf = (command: LockCommand) => text(command === '/lock' ? 'locked2' : 'unlocked2');

const isWrongPin = ({ code }: GatewayError): boolean => code === CODES.password || code === CODES.pin;

export function isPin(pin: string): boolean {
  if (pin.length !== PIN_LENGTH) MNoty.info(text('pin_length_error'));
  return pin.length === PIN_LENGTH;
}

/** The dashboard shows the new state at once. */
export async function sendPin(record: GatewayRecord, command: LockCommand, pin: string): Promise<GatewayError | null> {
  const [error] = await ask(gatewayOf(record), command, { pin });
  MHeartbeat.beatAtOnce();
  return error;
}

/** One of several gateways is named. */
export function tellLocked(error: GatewayError | null, command: LockCommand, oneOf?: GatewayRecord): void {
  if (!error) return MNoty.success(text('t_info_lock_gateway_success', wordOf(command)));
  const notice = isWrongPin(error) ? text('invalid_pin') : text('t_info_lock_gateway_err', wordOf(command));
  MNoty.info(oneOf ? join(oneOf.name, ': ', notice) : notice);
}

/** Null when the gateway has the new PIN, else the notice. */
export async function changePin(record: GatewayRecord, pin: string, apin: string): Promise<TextKey | null> {
  const [error] = await ask(gatewayOf(record), '/config', { apin, pin });
  return error && (isWrongPin(error) ? 'invalid_pin' : noticeFor(error, 'errorgateway'));
}
