/*
 * Sends commands through `MStateControl` while a mock stands in for `CommandHandler.execute`. The
 * mock notes each command with the way it went and answers at once with an error, so a second try
 * is already over when `exec` returns. Tests that need a success, another error or a late answer
 * put in their own mock. The clock is fake, because the switch to the cloud and the notices depend
 * on time.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { CommandHandler } from '../../modules/commandhandler';
import { CODES } from '../../modules/gateway';
import { SystemData } from '../../modules/systemdata';
import { gatewayError } from '../core/gateway';
import { MDemoHandler, MRemoteHandler } from '../core/modes';
import type { DeviceInfo, DeviceRecord } from '../core/records';
import { storage } from '../core/storage';
import { MStateControl, warnUnreachable } from './state-control';
import { emptyHome, storedDevice } from './testing';

const failed = vi.fn();
const done = vi.fn();
/** What was sent: the command, and whether it went by the cloud. */
let sent: [unknown, boolean][];

beforeEach(() => {
  vi.useFakeTimers();
  // Second tries by the cloud are off unless a test allows them, so no test may inherit the
  // setting from the one before.
  storage.removeItem('auto_use_cloud_access');
  emptyHome({ _cloudAccessActive: true });
  failed.mockReset();
  done.mockReset();
  sent = [];
  vi.spyOn(CommandHandler, 'execute').mockImplementation((_index, command, _flag, callback) => {
    sent.push([command, MRemoteHandler.isRemote()]);
    callback?.('no answer');
  });
});
afterEach(() => {
  // Pending timers run while the clock is still fake. Otherwise a switch to the cloud could last
  // into the next test.
  vi.runAllTimers();
  vi.restoreAllMocks();
  vi.useRealTimers();
});

it('gives the commands of devices behind LAN hubs their id', () => {
  const command = { value: 'on' };
  for (const id of ['7', undefined]) {
    // For the undefined id, `mod` becomes undefined as well, and `exec` then passes the command on
    // without adding an id.
    new MStateControl(storedDevice({ mod: id && 'fritz', id })).exec(command, done);
  }
  expect(sent.map(([order]) => order)).toEqual([{ value: 'on', id: '7' }, { value: 'on' }]);
});

it('tries a failed command once more by the cloud when the user allows it', () => {
  const control = new MStateControl(storedDevice({}), failed);
  control.exec({ value: 'on' }, done);
  expect([sent.length, failed.mock.calls.length]).toEqual([1, 1]);

  storage.setItem('auto_use_cloud_access', true);
  control.exec({ value: 'off' }, done);
  // The first entry belongs to "on", which had no second try. "off" goes out directly, fails, and
  // goes out again by the cloud.
  expect(sent.slice(1).map(([, isRemote]) => isRemote)).toEqual([false, true]);
  // Both commands failed for good, which makes two calls in total: the first try of "off" isn't
  // reported. `done` stays silent because an error callback was given.
  expect([failed.mock.calls.length, done.mock.calls.length]).toEqual([2, 0]);
  vi.advanceTimersByTime(1000);
  expect(MRemoteHandler.isRemote()).toBe(false);
});

it('says why when the gateway wants another password', () => {
  vi.spyOn(CommandHandler, 'execute').mockImplementation((_index, _command, _flag, callback) =>
    callback?.(gatewayError(CODES.password, 'access denied')),
  );
  // The record needs its gateway's index, by which `failed` finds the gateway whose password is
  // asked for. That warning follows the general one, so the test reads the last notice.
  const device = storedDevice({ gateway: SystemData.getGateways()[0]!.index });
  new MStateControl(device, () => warnUnreachable(device)).exec({ value: 'on' });
  expect([...document.querySelectorAll('.noty')].at(-1)?.textContent).toContain('gatewayPwProtected2');
});

it('says no longer that a device can’t be reached once it has taken the same command', async () => {
  const [lamp, fan] = [storedDevice({}, 'Lamp'), storedDevice({}, 'Fan')];
  const send = async (device: DeviceRecord, value = 'on'): Promise<number> => {
    new MStateControl(device, () => warnUnreachable(device)).exec({ value });
    await vi.advanceTimersByTimeAsync(500);
    return document.querySelectorAll('.noty').length;
  };
  expect(await send(lamp)).toBe(1);
  vi.spyOn(CommandHandler, 'execute').mockImplementation((_index, _command, _flag, callback) => callback?.());
  // The fan's success leaves the lamp's notice alone, since the remembered failure includes the
  // device's index. The lamp's "off" is a different command and leaves it too. Only the lamp's
  // "on" matches, and the count drops from 1 to 0.
  expect([await send(fan), await send(lamp, 'off'), await send(lamp)]).toEqual([1, 1, 0]);
});

it('never repeats a "toggle" that may have arrived, and takes what waited for a failed command along', () => {
  storage.setItem('auto_use_cloud_access', true);
  const device = storedDevice({});
  new MStateControl(device, failed).exec({ value: 'toggle' });
  // The setting allows the cloud, but `mayRepeat` refuses a "toggle" after this error: a second
  // one would undo the first.
  expect([sent.length, failed.mock.calls.length]).toEqual([1, 1]);

  const answers: (() => void)[] = [];
  vi.spyOn(CommandHandler, 'execute').mockImplementation((_index, command, _flag, callback) => {
    sent.push([command.value, MRemoteHandler.isRemote()]);
    // Answers are held back so that both commands are under way before the first one fails.
    answers.push(() => callback?.('no answer'));
  });
  for (const value of ['on', 'off']) new MStateControl(device, failed).exec({ value });
  // The loop runs over a copy, because each failure sends a second try that adds another answer to
  // the array.
  for (const answer of [...answers]) answer();
  // When "off" fails, the failure of "on" has already switched to the cloud. It still gets its
  // second try, because `send` settles whether the cloud may be used when the command goes out,
  // not when the answer comes.
  expect(sent.slice(1)).toEqual([
    ['on', false],
    ['off', false],
    ['on', true],
    ['off', true],
  ]);
});

it.each<[string, Partial<DeviceInfo>, number]>([
  ['a lamp', { type: 'IT' }, 2],
  ['a Genius lock', { mod: 'siegenia', subtype: 'geniusB' }, 2],
  ['a sliding door', { mod: 'siegenia', subtype: 'axxentHSA' }, 1],
  ['a door lock', { mod: 'winkhaus', subtype: 'eav' }, 1],
  ['a speaker that the phone drives', { sys: 'sonos' }, 1],
])('by the cloud %s has a second try or none', (_name, info, tries) => {
  storage.setItem('auto_use_cloud_access', true);
  // Just having a driver for the `sys` rules out the cloud. The driver's own `execute` isn't
  // reached, as the mock replaces the handler's.
  CommandHandler.drivers.set('sonos', { execute: () => {} });
  new MStateControl(storedDevice(info), failed).exec({ value: 'off' });
  // The failure is told once in every case, whether after one try or two.
  expect([sent.length, failed.mock.calls.length]).toEqual([tries, 1]);
});

it('sends nothing in demo mode, where the device seems to obey', () => {
  vi.spyOn(MDemoHandler, 'isDemo').mockReturnValue(true);
  const control = new MStateControl(storedDevice({ type: 'HM', data: 'dimmer', _ver: 'k2+' }), failed);
  control.exec({ value: 'onTo', ext: 40 }, done);
  // The dimmer's new level comes from `outcomeOf` and is set locally. `done` isn't called in demo
  // mode either.
  expect(control.get('state')).toBe(40);
  expect([sent.length, failed.mock.calls.length, done.mock.calls.length]).toEqual([0, 0, 0]);
});

it('tells the device’s subscribers what it sets', () => {
  const device = storedDevice({});
  const told = vi.fn();
  CommandHandler.subscribeForDevice(device, told);
  const control = new MStateControl(device);
  // An empty name falls back to "state", as a missing one does, so subscribers hear "state".
  control.set('', 'on');
  control.set('level', 40);
  expect(told.mock.calls).toEqual([
    ['state', 'on'],
    ['level', 40],
  ]);
  expect([control.get(), control.get('level'), control.get('mode')]).toEqual(['on', 40, '?']);
});
