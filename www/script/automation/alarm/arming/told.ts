/** How the user hears what has become of the alarm. A failure stays: who is about to leave may look only later. */
import type { GatewayRecord } from '../../../core/records';
import { Scope } from '../../../core/scope';
import { type AlarmMode, armedIn, armedModes, MAlarmWatch, MKxAlarmHandler2 } from '../../../services/alarm';
import type { TextKey } from '../../../texts/keys';
import { el } from '../../../ui/dom';
import { join, type Markup, text } from '../../../ui/markup';
import { MNoty } from '../../../ui/noty';
import type { Failure } from './requests';

/** Those that are still shown, whichever page has told them. */
let warnings: HTMLElement[] = [];

function put(lines: Markup[]): HTMLElement {
  const list = el('ul', null, ...lines.map((line) => el('li', null, line)));
  warnings.push(list);
  MNoty.warning(list, false);
  return list;
}
export const warn = (...lines: Markup[]): void => void put(lines);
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
  const armed = inMode(mode, text('alarm_activated'));
  if (!gaps) return MNoty.success(armed);
  const warning = put([armed, gaps]);
  // While it waits for its tap, another phone or a key may disarm.
  const scope = new Scope();
  MAlarmWatch.listen(scope, (status) => {
    if (armedIn(status, mode) !== 'disarmed') return;
    scope.end();
    MNoty.takeOff([warning]);
  });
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
