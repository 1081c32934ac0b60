/** How the user hears what has become of the alarm. A failure stays: who is about to leave may look only later. */
import type { GatewayRecord } from '../../../core/records';
import { type AlarmMode, armedModes, MAlarmWatch, MKxAlarmHandler2 } from '../../../services/alarm';
import type { TextKey } from '../../../texts/keys';
import { el } from '../../../ui/dom';
import { join, type Markup, text } from '../../../ui/markup';
import { MNoty } from '../../../ui/noty';
import type { Failure } from './requests';

/** What still stands, wherever the user has been since. */
let warnings: HTMLElement[] = [];

export function warn(...lines: Markup[]): void {
  const list = el('ul', null, ...lines.map((line) => el('li', null, line)));
  warnings.push(list);
  MNoty.warning(list, false);
}
/** With the next PIN they are no longer true. */
export function forgetWarnings(): void {
  MNoty.takeOff(warnings);
  warnings = [];
}

/** What was done, unless something is left that the user has to know. */
export function tellAll(done: Markup, left: Markup[]): void {
  if (left.length) warn(done, ...left);
  else MNoty.success(done);
}

/** The mode is named: another one may have failed just before, or be armed meanwhile. */
export const inMode = (mode: AlarmMode, words: Markup): Markup => join(text(`${mode}_mode`), ': ', words);

export function tellArmed(mode: AlarmMode, gaps: Markup | null = null): void {
  tellAll(inMode(mode, text('alarm_activated')), gaps ? [gaps] : []);
}

/** A line for each rule that is as it was, unless the PIN is the reason; and why nothing is known of them. */
export function tellFailure(mode: AlarmMode, { rules, notice }: Failure, line: TextKey): void {
  if (notice === 'invalid_pin') return warn(inMode(mode, text(notice)));
  const lines = rules.map((id) => inMode(mode, text(line, text(MKxAlarmHandler2.types[id]!))));
  warn(...lines, ...(notice ? [text(notice)] : []));
}

/** Nothing was armed from here. A key, or another phone, may have done so meanwhile, which only the gateway knows. */
export async function tellNotArmed(record: GatewayRecord, tell: () => void): Promise<void> {
  const status = await MAlarmWatch.ask(record);
  const [mode] = armedModes(status);
  if (mode) tellArmed(mode);
  else if (status.rules) tell();
  else warn(join(text('t_error_alarm_status'), ` IP: ${record.info.ip ?? ''}`));
}
