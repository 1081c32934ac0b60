/** Requests of the older alarm as promises, and what the user is told when one fails. */
import { CODES } from '../../../../modules/gateway';
import { NO_ANSWER } from '../../../core/gateway';
import { own } from '../../../core/own';
import type { GatewayRecord } from '../../../core/records';
import type { View } from '../../../core/view';
import { type AlarmOptions, armingNote, insist } from '../../../services/alarm';
import { MGateway } from '../../../services/gateway';
import type { TextKey } from '../../../texts/keys';
import { text } from '../../../ui/markup';
import { MNoty } from '../../../ui/noty';

type Operation = 'getState' | 'setPin' | 'setDelay' | 'setActive' | 'getTasks' | 'selectAlarmTask';
/** "none" when the gateway gave no answer. */
export type HandlerFailure = 'none' | { msg?: string; code?: string };
// biome-ignore lint/suspicious/noExplicitAny: each operation has a result of its own.
type Answer = [null, any] | [HandlerFailure];

export const askHandler = (gw: GatewayRecord, name: Operation, options: Partial<AlarmOptions> = {}): Promise<Answer> =>
  new Promise((resolve) => {
    const handler = MGateway.getAlarmHandler(gw);
    handler[name]({
      ...options,
      gw,
      success(result) {
        if (name === 'setActive') armingNote.take(gw, !!options.active);
        resolve([null, result]);
      },
      failure: (error) => resolve([!error || error.code === NO_ANSWER ? 'none' : error]),
    });
  });

/** Sent again where it got lost: unlike arming, which begins the delay anew, a setting makes no difference twice. */
export const sendSetting: typeof askHandler = (...request) =>
  insist(
    () => askHandler(...request),
    ([failure]) => failure === 'none',
  );
export const disarm = (gw: GatewayRecord, pin: string): Promise<Answer> =>
  sendSetting(gw, 'setActive', { pin, active: false });

/** By what the handlers say, or by the gateway's code. */
const NOTICES: Record<string, TextKey> = {
  'pin error': 'invalid_pin',
  '010000': 'invalid_pin',
  [CODES.password]: 'gatewayPwProtected2',
  'alarm task active': 'error_alarm_active',
};

export const alarmNotice = (error: HandlerFailure): TextKey =>
  error === 'none' ? 'request_error' : (own(NOTICES, error.msg) ?? own(NOTICES, error.code) ?? 'unknown_error');

const LENGTH = 4;

/** Whether it may be sent at all; the user is told otherwise. */
export function isAlarmPin(pin: string, screen?: View, isCurrent = true): boolean {
  if (pin.length === LENGTH) return true;
  MNoty.within(screen).info(text(pin || !isCurrent ? 'pin_length_error' : 'alarm_settings_pin_required'));
  return false;
}
