/** How a device is found that was taught in just now: off, closed and quiet, with a fresh battery, where people live. */

import { fitting } from '../../www/modules/gateway/kit/effects';
import type { CommandStatusMap, Descriptor } from '../../www/modules/gateway/kit/kinds';
import { valueIn } from '../../www/modules/gateway/wire';
import type { StateMap, StateValue } from '../../www/script/core/records';

/** By the state's name; those of others begin at 0. */
const NAMED: readonly [name: RegExp, value: StateValue][] = [
  [/battery/i, 100],
  [/voltage/i, 3],
  [/hum/i, 45],
  [/delta/i, 0],
  [/^(rgb|color)$/, 'FFFFFF'],
  [/^error$/, ''],
  [/^filter$/, 100],
  [/^runtime$/, '0,0'],
  [/airquality/, 1],
];
const MEASURED: Record<string, StateValue> = { '°C': 20, ppm: 600, ppb: 120, lx: 250, bar: 1, K: 3000 };

function restOf(state: Descriptor): StateValue {
  const { options, unit = '', value } = state.ref;
  if (options) return valueIn(options.at(-1)!);
  const [, named] = NAMED.find(([name]) => name.test(value)) ?? [];
  return fitting(state, named ?? MEASURED[unit] ?? 0);
}

const BRIGHTNESS = /^(bri|brightness|level)$/;
/** Some lamps go on as bright as they were: a new one fully. Others have no level while they are off. */
const keepsBrightness = ({ command = [] }: CommandStatusMap, state: string): boolean =>
  BRIGHTNESS.test(state) &&
  command.some(({ ref, sets = [] }) => ref.value === 'on' && !sets.some((change) => change.state === state));

/** The last of a state's values is the quiet one. What has one value alone has not happened yet. */
export function restingStates(map: CommandStatusMap): StateMap {
  const happened = (map.status ?? []).filter(({ ref }) => ref.options?.length !== 1);
  const rest = (state: Descriptor): StateValue => (keepsBrightness(map, state.ref.value) ? 100 : restOf(state));
  return Object.fromEntries(happened.map((state) => [state.ref.value, rest(state)]));
}
