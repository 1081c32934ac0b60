/** The demo: what it shows must never be taken for the user's own home. */
import { beforeEach, expect, test, vi } from 'vitest';
import { CommandHandler } from '../../modules/commandhandler';
import { SystemData } from '../../modules/systemdata';
import { MDemoHandler } from './modes';

const SMOKE_DETECTOR = 4;
const stateOf = (device: number) => CommandHandler.getCurrentState(`${device}:state`);

beforeEach(() => {
  localStorage.clear();
  SystemData.init();
  MDemoHandler.hooks = {
    setState: (key, value) => CommandHandler.setState(key, value),
    dropStates: () => CommandHandler.dropStates(),
    openDashboard: vi.fn(),
    startUI: vi.fn(),
  };
});

test("no state of the demo's devices is left for the user's own, which have the same numbers", async () => {
  await MDemoHandler.startDemo();
  expect(stateOf(SMOKE_DETECTOR)).toBe('smoke');
  MDemoHandler.exitDemo();
  expect(stateOf(SMOKE_DETECTOR)).toBe('?');
});
