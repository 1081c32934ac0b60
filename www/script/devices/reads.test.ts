import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { CommandHandler } from '../../modules/commandhandler';
import { type Done, gatewayError, NO_ANSWER } from '../core/gateway';
import { MRemoteHandler } from '../core/modes';
import type { DeviceCommand, DeviceRecord } from '../core/records';
import { Scope } from '../core/scope';
import { afterCommand, planReads, readSeen, readUntilTold } from './reads';
import { emptyHome, storedDevice } from './testing';

let owner: Scope;
/** Seconds at which each device was read. */
let reads: [name: string, at: number][];
let began: number;

beforeEach(() => {
  vi.useFakeTimers();
  emptyHome();
  owner = new Scope();
  reads = [];
  began = Date.now();
  vi.spyOn(CommandHandler, 'getStatesForDevice').mockImplementation(({ name }, done) => {
    reads.push([name, (Date.now() - began) / 1000]);
    done?.(null, {});
  });
});
afterEach(() => {
  // Plans are kept in a map of the module, so one that wasn't given back would still be there in
  // the next test.
  owner.end();
  vi.restoreAllMocks();
  vi.useRealTimers();
});

/**
 * Subscribes to the device as a view would. Devices that nobody subscribed to are skipped when
 * their turn to be read comes.
 */
const seen = (device: DeviceRecord): DeviceRecord => {
  owner.add(CommandHandler.subscribeForDevice(device, () => {}));
  return device;
};
const times = (): number[] => reads.map(([, at]) => at);
/**
 * Calls the returned function straight away, as if the command had been answered in the same
 * moment.
 */
const command = (device: DeviceRecord, value: string): void => afterCommand(device, { value } as DeviceCommand)();

describe('after a command, whoever sent it', () => {
  // The times are the sums of the waits. For the shutter through the cloud, 500, 2000 and 30,000
  // ms give 0.5, 2.5 and 32.5 s. The lamp has no plan, so without the cloud nothing is read.
  // Devices with a `mod` or behind a cloud start with a wait of 0.
  it.each([
    ['a lamp tells its state itself', { type: 'IT', data: 'switch' }, false, []],
    ['a lamp is read while the cloud is used', { type: 'IT', data: 'switch' }, true, [0.5, 2.5]],
    ['a shutter too, and once more when it has arrived', { type: 'HM', data: 'blind' }, true, [0.5, 2.5, 32.5]],
    ['a lock behind a cloud is read', { sys: 'cloudservice', module: 'nuki' }, false, [0]],
    ['a door on the LAN is read, also when it has arrived', { mod: 'siegenia', subtype: 'axxentDK' }, false, [0, 30]],
  ])('%s', async (_what, info, isRemote, expected) => {
    vi.spyOn(MRemoteHandler, 'isRemote').mockReturnValue(isRemote);
    command(seen(storedDevice(info)), 'on');
    await vi.advanceTimersByTimeAsync(60_000);
    expect(times()).toEqual(expected);
  });

  // "unlock" at 0 s plans reads at 1 and 8 s, and "mode" at 2 s adds one at 2.5 s. The plans name
  // no `until`, so the first command's reads aren't kept in `following` and the second doesn't end
  // them.
  it('reads go on by the plan of its view, also during the next command', async () => {
    const lock = seen(storedDevice({ mod: 'winkhaus', subtype: 'eav' }));
    owner.add(planReads(lock, (value) => ({ waits: value === 'mode' ? [500] : [1000, 7000] })));
    command(lock, 'unlock');
    await vi.advanceTimersByTimeAsync(2000);
    command(lock, 'mode');
    await vi.advanceTimersByTimeAsync(60_000);
    expect(times()).toEqual([1, 2.5, 8]);
  });

  it('what a scene has set is read also where the view shows at once what it sets itself', async () => {
    const heater = seen(storedDevice({ mod: 'junghome', type: 'heater' }));
    owner.add(planReads(heater, (value) => ({ waits: value ? [] : [1000] })));
    // The first round is the view's own command, whose plan is empty, so nothing is read. In the
    // second the empty plan is replaced by the one for an empty command, which waits 1000 ms: one
    // read, at 1 s.
    for (const isByScene of [false, true]) afterCommand(heater, { value: 'temperature' }, isByScene)();
    await vi.advanceTimersByTimeAsync(60_000);
    expect(times()).toEqual([1]);
  });

  // The lock has a `mod` and is read at once. The lamp is seen but reports by itself while the
  // cloud isn't used, and nobody has subscribed to the third device.
  it('of several devices at once all that are seen are read', async () => {
    seen(storedDevice({ mod: 'winkhaus', subtype: 'eav' }, 'Lock'));
    seen(storedDevice({ type: 'IT', data: 'switch' }, 'Lamp'));
    storedDevice({ mod: 'fritz', type: 'switch' }, 'Elsewhere');
    readSeen();
    await vi.advanceTimersByTimeAsync(60_000);
    expect(reads).toEqual([['Lock', 0]]);
  });

  // Both lamps have the same waits and no `mod`, so they form one group. Its two turns, after 500
  // and another 2000 ms, each ask for both lamps together, and the single read is never used.
  it('they are read with one request for each gateway, where it knows them all', async () => {
    vi.spyOn(MRemoteHandler, 'isRemote').mockReturnValue(true);
    const together = vi.spyOn(CommandHandler, 'getStatesForDevices').mockResolvedValue([]);
    const lamps = ['Hall', 'Kitchen'].map((name) => seen(storedDevice({ type: 'IT', data: 'switch' }, name)));
    readSeen();
    await vi.advanceTimersByTimeAsync(60_000);
    expect([reads, together.mock.calls]).toEqual([[], [[lamps], [lamps]]]);
  });
});

it('devices are read until each has told its states, and no longer than somebody wants to know', async () => {
  let isThere = false;
  const getStates = vi.fn((_sink: unknown, _device: unknown, done: Done) =>
    done(isThere ? null : gatewayError(NO_ANSWER, 'timeout')),
  );
  vi.spyOn(CommandHandler, 'gatewayOf').mockReturnValue({ getStates } as never);
  const lamp = storedDevice({ gateway: 1, type: 'IT', data: 'switch' });
  const missed = vi.fn();
  void readUntilTold([lamp], owner, missed);
  await vi.advanceTimersByTimeAsync(5000);
  isThere = true;
  await vi.advanceTimersByTimeAsync(60_000);
  // The tries come at 0, 2 and 6 s. The gateway answers from 5 s on, so two rounds miss the lamp
  // and the third reports an empty list, which ends the loop.
  expect(missed.mock.calls).toEqual([[[lamp]], [[lamp]], [[]]]);

  isThere = false;
  void readUntilTold([lamp], owner, missed);
  await vi.advanceTimersByTimeAsync(1000);
  owner.end();
  await vi.advanceTimersByTimeAsync(60_000);
  // Three calls come from the first run and one from the second, whose owner ends at 1 s, before
  // the next try would be due at 2 s.
  expect(getStates).toHaveBeenCalledTimes(4);
});
