/** How a device looks that tells nothing: whoever stands before it still sees the lamp, or how far the shade is down. */
import type { CommandStatusMap } from '../../www/modules/gateway/kit/kinds';
import type { StateMap } from '../../www/script/core/records';
import type { Command } from './reactions';

const STEP = 10;
/** By the names of commands: "moveUp3s", "fullUp" and "up" are one. Longer moves begin with more words. */
const WORDS: readonly [name: RegExp, change: (states: StateMap, command: Command) => StateMap][] = [
  [/^(on|onFor)$/i, () => ({ state: 'on' })],
  [/^off$/i, () => ({ state: 'off' })],
  [/^toggle$/i, ({ state }) => ({ state: state === 'on' ? 'off' : 'on' })],
  [/^dimTo$/i, (_states, { ext }) => ({ state: Number(ext) > 0 ? 'on' : 'off' })],
  [/^(moveUp|fullUp|up)/i, () => ({ position: 0 })],
  [/^(moveDown|fullDown|down)/i, () => ({ position: 100 })],
];

/** What such a device is seen to do at all; the first of these words are its rest. */
export function visibleStates({ command = [], status = [] }: CommandStatusMap): StateMap {
  const has = (name: RegExp): boolean => command.some((each) => name.test(each.name));
  if (status.length) return {};
  if (has(/^(on|off)$/i)) return { state: 'off' };
  // The keys of a remote control also go up and down.
  return has(/up/i) && has(/down/i) && has(/^stop$/i) ? { position: 0 } : {};
}

export function seenAfter({ command: known = [] }: CommandStatusMap, command: Command, states: StateMap): StateMap {
  const { name = command.value, isRelative = false } = known.find(({ ref }) => ref.value === command.value) ?? {};
  if (isRelative && 'position' in states) {
    const next = Number(states.position) + (/up/i.test(name) ? -STEP : STEP);
    return { position: Math.min(100, Math.max(0, next)) };
  }
  const [, change] = WORDS.find(([pattern]) => pattern.test(name)) ?? [];
  return change?.(states, command) ?? {};
}
