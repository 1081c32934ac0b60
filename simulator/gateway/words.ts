/** Links, schedules and groups have words of their own for what each kind of device calls otherwise. */
import type { Descriptor } from '../../www/modules/gateway/kit/kinds';
import type { SimulatedDevice } from './device';
import { mapOfDevice } from './family';
import type { Command } from './reactions';

type Test = (command: Descriptor) => boolean;

const isLevel: Test = ({ ref }) => ref.unit === '%';
const NAMES: Record<string, Test> = {
  brightness: isLevel,
  position: isLevel,
  temperature: ({ ref }) => ref.unit === '°C',
  up: ({ ref }) => ref.value === 'moveUp',
  down: ({ ref }) => ref.value === 'moveDown',
};
/** For dimmers that know only levels. */
const LEVELS: Record<string, (level: number) => number> = {
  on: () => 100,
  off: () => 0,
  toggle: (level) => (level ? 0 : 100),
};

export function inOwnWords({ about, states }: SimulatedDevice, command: Command): Command {
  const known = mapOfDevice(about).command ?? [];
  if (known.some(({ ref }) => ref.value === command.value)) return command;
  const named = known.find((other) => NAMES[command.value]?.(other));
  if (named) return { ...command, value: named.ref.value };
  const level = LEVELS[command.value];
  const dimmed = level && known.find(isLevel);
  return dimmed ? { value: dimmed.ref.value, ext: level(Number(states[dimmed.sets?.[0]?.state ?? ''])) } : command;
}
