/** Shades take their time: they report where they are on their way, and every new command begins from there. */
import type { StateMap } from '../../www/script/core/records';
import type { SimulatedDevice } from './device';
import { families } from './family';
import type { SimulatedGateway } from './gateway';
import type { Command } from './reactions';

/** In percent of the whole way, between two reports. */
const STRIDE = 10;
/** Strides in the time that the home's gateways take for a teach-in: six seconds from end to end of the way. */
const STRIDES = 10;

const underWay = new WeakMap<SimulatedDevice, ReturnType<typeof setTimeout>>();

export function carryOut(gateway: SimulatedGateway, device: SimulatedDevice, command: Command): void {
  clearTimeout(underWay.get(device));
  const start = { ...device.states };
  device.command(command);
  const { drives = [] } = families.of(device.about.mod ?? device.about.type) ?? {};
  const names = typeof drives === 'function' ? drives(device.about) : drives;
  const isNumber = (value: unknown): boolean => typeof value === 'number';
  const goals = names.filter(
    (name) => start[name] !== device.states[name] && isNumber(start[name]) && isNumber(device.states[name]),
  );
  const way: StateMap = Object.fromEntries(goals.map((name) => [name, device.states[name]!]));
  if (goals.length) device.set(Object.fromEntries(goals.map((name) => [name, start[name]!])));
  // A shade that has only just begun to move has nothing to tell.
  if (goals.length) drive(gateway, device, way);
  else gateway.report(device);
}

function drive(gateway: SimulatedGateway, device: SimulatedDevice, goals: StateMap): void {
  const timer = setTimeout(() => {
    const next = Object.entries(goals).map(([name, goal]) => {
      const left = Number(goal) - Number(device.states[name]);
      return [name, Number(goal) - Math.sign(left) * Math.max(Math.abs(left) - STRIDE, 0)];
    });
    device.set(Object.fromEntries(next));
    gateway.report(device);
    if (next.some(([name, reached]) => reached !== goals[name as string])) drive(gateway, device, goals);
  }, gateway.home.patience / STRIDES);
  timer.unref?.();
  underWay.set(device, timer);
}
