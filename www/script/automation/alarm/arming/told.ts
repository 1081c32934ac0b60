/** How the user hears what has become of the alarm. */
import { type AlarmMode, type AlarmStatus, armedIn, MKxAlarmHandler2 } from '../../../services/alarm';
import { MHeartbeat } from '../../../services/heartbeat';
import { el } from '../../../ui/dom';
import { join, type Markup, text } from '../../../ui/markup';
import { MNoty } from '../../../ui/noty';
import type { SwitchFailure } from './requests';

type Check = (status: AlarmStatus) => boolean;
/** Armings that have failed, whichever page has told them, and what the gateways say once that is over. */
let failures: [HTMLElement, Check][] = [];

/** Comes back until it is tapped away, or over: who is about to leave may look only later. */
export function tellNotArmed(isOver: Check, ...lines: Markup[]): void {
  const list = el('ul', null, ...lines.map((line) => el('li', null, line)));
  failures.push([list, isOver]);
  MNoty.lasting(list);
}
/** With the next PIN all of them; else those that another phone, or a key, has made good. */
export function forgetFailures(status?: AlarmStatus): void {
  const over = failures.filter(([, isOver]) => !status || isOver(status));
  failures = failures.filter((failure) => !over.includes(failure));
  MNoty.takeOff(over.map(([list]) => list));
}

/** What was done, and whatever is left that the user has to know. */
export function tellAll(done: Markup, left: Markup[]): void {
  if (left.length) MNoty.warnings([done, ...left]);
  else MNoty.success(done);
}

/** The mode is named: another one may have failed just before, or be armed meanwhile. */
const inMode = (mode: AlarmMode, words: Markup): Markup => join(text(`${mode}_mode`), ': ', words);

export const tellArmed = (mode: AlarmMode, gaps: Markup | null = null): void =>
  tellAll(inMode(mode, text('alarm_activated')), gaps ? [gaps] : []);

export const tellStayedOff = (mode: AlarmMode, reason: Markup = text('t_error_activating_alarm')): void =>
  tellNotArmed((status) => armedIn(status, mode) === 'armed', inMode(mode, reason));

/** A line for each rule that is as it was, and the reason where it is one for all. */
export function tellNotSwitched(mode: AlarmMode, on: boolean, { rules, notice }: SwitchFailure): void {
  const line = on ? 't_error_check_windows' : 't_err_deactivating_alarm';
  const kinds = rules.map((id) => MKxAlarmHandler2.types[id]!);
  const lines = kinds.map((kind) => inMode(mode, text(line, text(kind))));
  if (notice) lines.push(text(notice));
  // Where only the answer got lost, the gateways are still to be locked, which others do as they arm.
  const isOver: Check = ({ rules: told }) =>
    kinds.every((kind) => told?.[mode][kind]) && MHeartbeat.getLockedGateways().length > 0;
  if (on && notice !== 'invalid_pin') tellNotArmed(isOver, ...lines);
  else MNoty.warnings(lines);
}
