import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { CommandHandler } from '../../../modules/commandhandler';
import { SystemData } from '../../../modules/systemdata';
import { XC } from '../../core/host';
import type { DeviceCommand, DeviceInfo } from '../../core/records';
import { emptyHome, storedDevice } from '../../devices/testing';
import { MNoty } from '../../ui/noty';
import type { SceneStep } from './records';
import { MSceneRunner, playScene } from './runner';

let start: number;
let sent: { at: number; index: number; command: DeviceCommand; answer: (error?: unknown) => void }[];

beforeEach(() => {
  vi.useFakeTimers();
  emptyHome();
  start = Date.now();
  sent = [];
  vi.spyOn(CommandHandler, 'execute').mockImplementation((index, command, _flag, answer) => {
    sent.push({ at: Date.now() - start, index, command, answer: answer! });
  });
});
afterEach(() => {
  vi.restoreAllMocks();
  vi.useRealTimers();
});

const command = (index: number, value: string, ext?: unknown): SceneStep => ({
  classid: 'command',
  index: 1,
  action: { device: { index }, value, ...(ext !== undefined && { ext }) },
});
const pass = (time: number) => vi.advanceTimersByTimeAsync(time);

it('begins a step a pause after the last one was answered, whatever the answer', async () => {
  const lamp = storedDevice({ type: 'IT', data: 'switch' }).index;
  const done = vi.fn(() => Date.now() - start);
  const steps = [command(lamp, 'on'), command(lamp, 'off')];
  MSceneRunner.run({ pause: 250, commands: steps }, done);
  await pass(2000);
  sent[0]!.answer('refused');
  await pass(1000);
  expect(sent.map(({ at, command: { value } }) => [at, value])).toEqual([
    [0, 'on'],
    [2250, 'off'],
  ]);
  sent[1]!.answer();
  await pass(249);
  expect(done).not.toHaveBeenCalled();
  await pass(1);
  expect(done).toHaveBeenCalledOnce();
});

it('goes on without devices and groups that are gone, and waits', async () => {
  const warned = vi.spyOn(MNoty, 'warning');
  const inGroup = vi.spyOn(CommandHandler, 'executeGroup').mockImplementation((_group, _command, done) => done?.());
  SystemData.saveSGroups([{ index: 4, name: 'Blinds' }] as never);
  const done = vi.fn();
  const groupStep = (index: number): SceneStep => ({ classid: 'sgroup', action: { device: { index }, value: 'up' } });
  const nameless = { classid: 'command' } as SceneStep;
  const commands = [
    nameless,
    command(99, 'on'),
    groupStep(9),
    groupStep(4),
    { classid: 'sleep', time: 5000 } as SceneStep,
  ];
  MSceneRunner.run({ pause: 250, commands }, done);
  await pass(6249);
  expect([warned.mock.calls.length, inGroup.mock.calls.length, done.mock.calls.length]).toEqual([3, 1, 0]);
  await pass(1);
  expect(done).toHaveBeenCalledOnce();
  MSceneRunner.run({ commands: [] }, done);
  expect(done).toHaveBeenCalledTimes(2);
});

it.each<[string, Partial<DeviceInfo>, string, number, number]>([
  ['minutes of watering as seconds', { sys: 'cloudservice', module: 'gardena' }, 'run', 5, 300],
  ['how far a shutter is closed as how far it is open', { type: 'ENOCEAN', data: 'elero_R10' }, 'moveTo', 30, 70],
  ['how far another one is open, as the scene holds it', { type: 'HM', data: 'ip_blind' }, 'moveTo', 30, 30],
  ['a brightness as it is', { type: 'IT', data: 'dimmer' }, 'dimTo', 40, 40],
])('says %s', (_what, info, value, shown, told) => {
  const { index } = storedDevice(info);
  MSceneRunner.run({ commands: [command(index, value, shown)] }, () => {});
  expect(sent[0]).toMatchObject({ index, command: { value, ext: told } });
});

it.each([
  ['temperature', 20.4, '102'],
  ['mode', 'night', 'night'],
  ['weekday', 0, 'w_p0'],
  ['weekend', 3, 'we_p3'],
])('tells a heating zone without a gateway its %s %s in one word', (value, shown, told) => {
  const { index } = storedDevice({ sys: 'alpha2', type: 'heater' });
  MSceneRunner.run({ commands: [command(index, value, shown)] }, () => {});
  expect(sent[0]!.command).toEqual({ value: told });
});

it.each([
  ['goes on after the phone has slept through a pause', 0.5, ['off'], 0],
  ['ends when that was hours ago, and says so', 8, [], 1],
])('%s', async (_what, hours, expected, warnings) => {
  const warned = vi.spyOn(MNoty, 'warning');
  const lamp = storedDevice({ type: 'IT', data: 'switch' }).index;
  const sleep = { classid: 'sleep', time: 300_000 } as SceneStep;
  MSceneRunner.run({ pause: 250, commands: [sleep, command(lamp, 'off')] }, () => {});
  vi.setSystemTime(Date.now() + hours * 3_600_000);
  await pass(301_000);
  expect(sent.map(({ command: { value } }) => value)).toEqual(expected);
  expect(warned).toHaveBeenCalledTimes(warnings);
});

it('keeps the phone awake until the longest of several scenes is over', async () => {
  const called = vi.spyOn(XC, 'callHost').mockReturnValue(undefined);
  const awake = () => called.mock.calls.map(([, , values]) => (values as { value: string }).value);
  for (const time of [60_000, 5000]) playScene({ commands: [{ classid: 'sleep', time }] });
  await pass(5000);
  expect(awake()).toEqual(['true']);
  await pass(55_000);
  expect(awake()).toEqual(['true', 'false']);
});

it('tells a blind with two rails which value is whose', () => {
  const blind = storedDevice({ type: 'CL', data: 'top_down_bottom_up' }).index;
  MSceneRunner.run({ commands: [command(blind, 'position', [80, 20])] }, () => {});
  const ext = [
    { value: 'top', ext: 80 },
    { value: 'bottom', ext: 20 },
  ];
  expect(sent[0]?.command).toEqual({ value: 'position', ext });
});
