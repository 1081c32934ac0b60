/** What a restore has brought back and what not, in the user's words. */
import { sameContent } from '../../core/format';
import type { Reply } from '../../core/gateway';
import { own } from '../../core/own';
import { lookup } from '../../texts';
import type { TextKey } from '../../texts/keys';
import { type Child, el } from '../../ui/dom';
import { join, type Markup, text } from '../../ui/markup';

type Entry = string | Reply;
type Words = (value: Reply) => Child;

const id: Words = (value) => String(value.id);
const adr: Words = (value) => String(value.adr ?? value.device);
const name: Words = (value) => String(value.data?.name ?? value.data?.address ?? value.id);

/** By the member that an entry has: the sentence, and what stands in it. */
const FAILURES: Record<string, [sentence: TextKey, words: Words]> = {
  addsensors: ['t_error_restore_device', adr],
  hmipdev: ['t_error_restore_device', adr],
  addevent: ['t_error_restore_event', id],
  dev: ['t_error_restore_gwdev', name],
  gtw: ['t_error_restore_gwgtw', name],
  rle: ['t_error_restore_gwrle', name],
  grp: ['t_error_restore_gwgrp', name],
  act: ['t_error_restore_gwact', id],
  namesGone: ['restore_names_gone', name],
};
/** All others are tasks, by the names of their requests. */
const TASK: [TextKey, Words] = ['t_error_restore_task', id];

/** In the order of the report. Headings with a place for a number get that of the lines. */
const SECTIONS: [member: string, heading: TextKey | null, words: Words][] = [
  ['addSensor', 't_restored_devices', adr],
  ['restoreAdr', 't_restored_adr', (key) => text(String(key))],
  ['addevent', 't_restored_event', id],
  ['dev', 't_restored_gw_dev', name],
  ['gtw', 't_restored_gw_gtw', name],
  ['rle', 't_restored_gw_rle', name],
  ['grp', 't_restored_gw_grp', name],
  ['act', 't_restored_gw_act', id],
  ['addgroup', 't_restored_task', id],
  ['setConfig', null, () => text('t_restored_hmip_key')],
];

const hasText = (key: string): boolean => lookup(key) !== key;

/** A whole step may fail, for which there is no sentence of its own. */
function failedStep(step: string): Markup {
  const sentence = `t_error_restore_${step}`;
  return hasText(sentence) ? text(sentence) : join(text(`restore_${step}`), ': ', text('restore_failed'));
}

function failureLine(entry: Entry): Child {
  if (typeof entry === 'string') return failedStep(entry);
  const { requireFw, fw, hmipkey } = entry;
  if (requireFw) return text('t_error_require_fw_update', { '%d': requireFw, '%fw': fw });
  if (hmipkey) return failedStep('hmipdevs');
  const [member, value] = Object.entries(entry)[0] ?? [];
  const [sentence, words] = own(FAILURES, member) ?? TASK;
  return text(sentence, { '%d': String(words(value)) });
}

const list = (lines: Child[]): HTMLElement => el('ul', null, ...lines.map((line) => el('li', null, line)));

/** What fails alike for many devices, as with an old firmware, is said once. */
export function failureReport(failed: unknown[]): HTMLElement {
  const told = failed.filter((entry, place) => failed.findIndex((one) => sameContent(one, entry)) === place);
  return el('div', { class: 'restore-report' }, list((told as Entry[]).map(failureLine)));
}

export function restoreReport(done: unknown[]): HTMLElement {
  const entries = done as Entry[];
  const sections = SECTIONS.map(([member, heading, words]): [Child, Child[]] => {
    const values = entries.filter((entry) => typeof entry !== 'string' && member in entry);
    const lines = values.map((entry) => words((entry as Reply)[member]));
    return [heading && text(heading, { '%d': lines.length }), lines];
  });
  const texts = entries.filter((entry) => typeof entry === 'string');
  const further = texts.map((step) => text(hasText(`t_restored_${step}`) ? `t_restored_${step}` : `restore_${step}`));
  const shown = [...sections, [text('miscellaneous'), further] as const].filter(([, lines]) => lines.length);
  const report = el('div', { class: 'restore-report' });
  for (const [heading, lines] of shown) {
    if (heading) report.append(el('h3', null, heading));
    report.append(list([...lines]));
  }
  if (!shown.length) report.append(el('p', null, text('no_summary')));
  return report;
}
