/** What of a device can be set by hand: everything that it can tell, and for those that tell nothing what they do. */
import type { CommandStatusMap, Descriptor } from '../../www/modules/gateway/kit/kinds';
import type { StateMap, StateValue } from '../../www/script/core/records';
import type { Control, DeviceCard } from './model';
import { nameOf, valueName } from './words';

const ON = /^(on|true|yes|1)$/;
const OFF = /^(off|false|no|0)$/;
/** Numbers without a range of their own. */
const MOST: Record<string, number> = { W: 3600, ppm: 5000 };

function kindOf({ ref: { value, options, extMeta, unit } }: Descriptor): Pick<Control, 'kind'> & Partial<Control> {
  if (options) {
    const named = options.map((option) => ({ value: option, label: valueName(option) }));
    if (options.length === 1) return { kind: 'moment', options: named };
    if (options.join() === 'pressed,released') return { kind: 'key', options: named };
    const isSwitch =
      options.length === 2 && options.some((each) => ON.test(each)) && options.some((each) => OFF.test(each));
    if (!isSwitch) return { kind: 'choice', options: named };
    return {
      kind: 'switch',
      options: [...named].sort((one, other) => Number(OFF.test(one.value)) - Number(OFF.test(other.value))),
    };
  }
  if (/^(rgb|color)$/.test(value)) return { kind: 'colour' };
  const [, from, to] = /^(-?[\d.]+)-(-?[\d.]+)$/.exec(String(extMeta ?? '')) ?? [];
  if (from !== undefined && Number(to) <= 1000) return { kind: 'range', from: Number(from), to: Number(to) };
  if (from !== undefined || unit)
    return { kind: 'number', from: Number(from ?? 0), to: Number(to ?? MOST[unit ?? ''] ?? 1e9) };
  return { kind: 'text' };
}

/** Without commands, a temperature is measured. */
export function controlOf(state: Descriptor, states: StateMap, { command, words }: CommandStatusMap): Control {
  const { value: name, unit, step = unit === '°C' ? 0.5 : 1 } = state.ref;
  const label = nameOf(name, state.name, words) || (unit === '°C' ? (command?.length ? 'Set to' : 'Temperature') : '');
  const drawn = kindOf(state);
  const told = states[name] ?? '';
  // Dimmers that were only switched on tell no level.
  const value = drawn.kind === 'range' && told === 'on' ? drawn.to! : told;
  return { state: name, label, value, unit, step, ...drawn };
}

/** Of devices that tell nothing. */
const SEEN: Record<string, Descriptor> = {
  state: { type: 'enum', name: 'state', ref: { value: 'state', options: ['on', 'off'] } },
  position: { type: 'int', name: 'position', ref: { value: 'position', extMeta: '0-100', unit: '%' } },
};
export const seenDescriptors = (seen: StateMap): Descriptor[] => Object.keys(seen).flatMap((name) => SEEN[name] ?? []);

/** Troubles, and what belongs to settings. */
const FINE = new RegExp(
  '^(lowbat|timeout|sabotage|error|errorNr|voltage|rssiPercentage|active|auth|boost|message_code|filter|filterReplace|' +
    'change|runtime|cooling|vacation|weekend|weekday|energyNT)$|^(min|max|avg)[A-Z]|^function|^ongoing|^battery|_enabled$|' +
    '_yesterday$|[cC]ounter$|remaining',
);
/** More than a card shows at once. */
const MOST_SHOWN = 8;

export function sorted(controls: Control[]): Pick<DeviceCard, 'controls' | 'more'> {
  const main = controls.filter(({ state }) => !FINE.test(state));
  const shown = (main.length ? main : controls).slice(0, MOST_SHOWN);
  return { controls: shown, more: controls.filter((control) => !shown.includes(control)) };
}

/** The device's own command for this, so that by hand a lamp also gets its level, and a shade takes its time. */
export function commandFor({ command = [] }: CommandStatusMap, state: string, value: StateValue) {
  const found = command.find(({ ref, sets = [], isRelative }) => {
    if (isRelative) return false;
    const change = sets.find((each) => each.state === state);
    if (!change) return false;
    if (change.to) return change.to.length === 1 && change.to[0] === String(value);
    return ref.options
      ? ref.options.includes(String(value))
      : ref.extMeta
        ? typeof value === 'number'
        : ref.value === value;
  });
  if (!found) return undefined;
  const takesValue = !!(found.ref.extMeta ?? found.ref.options);
  return { value: found.ref.value, ...(takesValue && { ext: value }) };
}

/** Some can only be told to change, which by hand does as well. */
export function toggleFor({ command = [] }: CommandStatusMap, states: StateMap, state: string, value: StateValue) {
  const found = command.find(({ sets = [], isRelative }) =>
    sets.some(({ state: changed, to }) => isRelative && changed === state && to?.join() === 'on,off'),
  );
  return found && states[state] !== value ? { value: found.ref.value } : undefined;
}

/** A value that the control can really have; nothing for any other. */
export function acceptable({ kind, options, from = 0, to = 0 }: Control, given: unknown): StateValue | undefined {
  const text = String(given);
  if (options) return options.some(({ value }) => value === text) ? text : undefined;
  if (kind === 'colour') return /^[\dA-F]{6}$/i.test(text) ? text.toUpperCase() : undefined;
  if (kind === 'text') return text.slice(0, 80);
  const number = Number(text);
  return text && number >= from && number <= to ? number : undefined;
}
