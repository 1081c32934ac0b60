/** The alarm of the older generation: a task of its own, or at a K2+ all tasks that are attached to it. */
import type { SimulatedGateway, Values } from './gateway';
import { fail } from './refusal';

export const ALARM_TASK = 'FF';
const WRONG_PIN = '010000';
/** Stands for the PIN of the alarm's task until one is set. */
const UNSET_PIN = 'D5A8';

const hasOwnTask = ({ about }: SimulatedGateway): boolean => about.hwv !== 'EA';

export function checkAlarmPin(gateway: SimulatedGateway, pin: unknown): void {
  const known = hasOwnTask(gateway) ? (gateway.alarm.pin ?? UNSET_PIN) : gateway.pin;
  if (String(pin) !== known) fail(WRONG_PIN, 'pin error');
}
/** The K2+ has one PIN for everything. */
export function setAlarmPin(gateway: SimulatedGateway, pin: string): void {
  if (hasOwnTask(gateway)) gateway.alarm.pin = pin;
  else gateway.pin = pin;
}

export const isAlarmTask = ({ id, isAlarmTask }: Values): boolean => !!isAlarmTask || id === ALARM_TASK;

/** Whoever arms has this time to leave. */
export function beginDelay({ alarm }: SimulatedGateway, seconds: number): void {
  alarm.guardsFrom = Date.now() + (seconds || 0) * 1000;
}
export function isGuarding({ alarm, tasks }: SimulatedGateway, now: Date): boolean {
  const isArmed = alarm.active || tasks.some(({ id, active }) => id === ALARM_TASK && Number(active) === 1);
  return isArmed && now.getTime() >= (alarm.guardsFrom ?? 0);
}
