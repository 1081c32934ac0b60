/** What a gateway tells about itself, as lines of a name and a value. */
import { pad } from '../../core/format';
import type { GatewayRecord } from '../../core/records';
import { MGateway } from '../../services/gateway';
import { dateLanguage } from '../../texts';
import type { TextKey } from '../../texts/keys';
import { type Child, el } from '../../ui/dom';
import type { MFormBuilder } from '../../ui/forms';
import { join, text } from '../../ui/markup';
import type { Administration, SystemInfo } from './screen';

/**
 * Gateways count in seconds, `Date` in milliseconds.
 */
const SECOND = 1000;

/**
 * Each fact becomes a pair of `dt` and `dd`, and the pairs are flattened because a `dl` takes them
 * as one row of siblings.
 */
export function addFacts(form: MFormBuilder, { record, info }: Administration): void {
  const rows = factsOf(record, info).map(([name, value]) => [el('dt', null, text(name)), el('dd', null, value)]);
  form.addCustom(
    el('section', { class: 'gateway-facts' }, el('h2', null, text('sysinfo')), el('dl', null, ...rows.flat())),
  );
}

/** Those of the record are always there, the others where the gateway tells them. */
function factsOf({ info: known, ...record }: GatewayRecord, info: SystemInfo): [TextKey, Child][] {
  // The third element keeps a line even when its value is missing. The state needs `in`, since an
  // unlocked gateway has a false `locked` and still gets its line, while one that tells nothing
  // gives false and drops out.
  const told: [TextKey, Child, isAlways?: boolean][] = [
    ['fw_ver', known.firmware, true],
    ['fwCC', info.fwCC],
    ['hw_ver', known.version, true],
    ['mac_adr', known.mac, true],
    ['server', known.server, true],
    ['ssid', info.wifi],
    ['sid', known.sid],
    ['system_time', timeOf(info, MGateway.isK2Plus({ ...record, info: known }))],
    ['started', startOf(info)],
    ['sunrise', info.astro?.sunrise],
    ['sunset', info.astro?.sunset],
    ['state', 'locked' in info && text(info.locked ? 'locked' : 'unlocked')],
    ['type', (info.type === 'primary' || info.type === 'secondary') && text(info.type as TextKey)],
  ];
  return told.filter(([, value, isAlways]) => value || isAlways).map(([name, value]) => [name, value]);
}

/**
 * A newer gateway's seconds are turned into the phone's local time, with the hours unpadded, as in
 * 7:05:09. Others have their own text shown unchanged.
 */
function timeOf({ time, TIME }: SystemInfo, isK2Plus: boolean): string | undefined {
  if (!time) return undefined;
  if (!isK2Plus) return TIME;
  const date = new Date(Number(time) * SECOND);
  return [date.getHours(), pad(date.getMinutes()), pad(date.getSeconds())].join(':');
}

/**
 * A ready text wins over `start`.
 */
function startOf({ ststart, start }: SystemInfo): Child {
  if (ststart || !start) return ststart;
  // `start` may be a number of seconds, also as text, or a written date: '1700000000' is
  // multiplied by 1000, anything not numeric is parsed as it stands.
  const date = new Date(Number.isNaN(Number(start)) ? start : Number(start) * SECOND);
  // What can't be parsed is shown raw instead of as 'Invalid Date'.
  if (Number.isNaN(date.getTime())) return String(start);
  const language = dateLanguage();
  return join(text('onDate'), date.toLocaleDateString(language), text('onTime'), date.toLocaleTimeString(language));
}
