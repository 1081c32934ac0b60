/** Devices that the phone drives itself, on the simulated home and without a gateway between. */
import { beforeEach, expect, it } from 'vitest';
import { useHome } from '../../../simulator/test-road';
import { CommandHandler } from '../../modules/commandhandler';
import { SystemData } from '../../modules/systemdata';
import type { DeviceCommand, DeviceInfo, DeviceRecord } from '../core/records';
import './index';

const road = useHome();
// Takes the hosts that others() lists off the network before each test.
beforeEach(() => {
  for (const gateway of road.home.others()) road.home.removeHost(gateway.ip);
});

/**
 * An error resolves the promise too. It then fails the comparison with the states and is shown
 * there, instead of leaving the test waiting.
 */
const told = (device: DeviceRecord): Promise<unknown> =>
  new Promise((resolve) => CommandHandler.getStatesForDevice(device, (error, states) => resolve(error ?? states)));
/**
 * Resolves with whatever the callback gets: undefined after a success, an error otherwise.
 */
const sent = (device: DeviceRecord, command: DeviceCommand): Promise<unknown> =>
  new Promise((resolve) => CommandHandler.execute(device.index, command, false, resolve));

it.each<[string, DeviceInfo, DeviceCommand[], object]>([
  [
    'a speaker',
    { sys: 'sonos', type: 'play', ip: '10.23.42.44', port: 1400, uuid: 'RINCON_5CAAFD004401400' },
    [{ value: 'play' }, { value: 'volume', ext: '0' }, { value: 'mute' }],
    { state: 'playing', volume: 0, muted: true },
  ],
  [
    'a heating zone',
    { sys: 'alpha2', ip: '10.23.42.40', address: 'EZR01A2B3C:1' },
    [{ value: '111' }, { value: 'night' }, { value: 'we_p2' }],
    { target_temp: 111, mode: 'night', prog_weekend_2: 'active' },
  ],
])('%s does what it is told, and tells it', async (name, info, commands, states) => {
  const device = SystemData.addDevice({ name, info }) as DeviceRecord;
  // One after another, since the expected states are the sum of all the commands.
  for (const command of commands) expect(await sent(device, command)).toBeUndefined();
  expect(await told(device)).toMatchObject(states);
  // With its host gone, the device must report a failure for a command that worked a moment ago.
  road.home.removeHost(String(info.ip));
  expect(await sent(device, commands[0]!)).toBeTruthy();
});
