/*
 * Searches for, adds and drives speakers in a simulated home. The first two tests open the search
 * view on a page and look at the gateway's files or the list, while the last sends commands
 * through `CommandHandler` and reads the state of the simulated players. Importing the family
 * registers the driver that those commands need.
 */
import { expect, it } from 'vitest';
import { settled, tapOn, useHome } from '../../../../simulator/test-road';
import { CommandHandler } from '../../../modules/commandhandler';
import { SystemData } from '../../../modules/systemdata';
import type { DeviceRecord } from '../../core/records';
import { MViewPage } from '../../ui/viewpage';
import { MAddSonosIpDeviceView } from './teachin';
import './family';

const simulated = useHome();

it('brings the alarm its sounds with the first speaker', async () => {
  // Without any such record left, `add` takes the tapped speaker for the first one and sends the
  // sounds along.
  SystemData.deleteDevices(({ info }) => info.mod === 'sonos');
  new MViewPage({ id: 'speakers', view: new MAddSonosIpDeviceView(1) });
  await tapOn('Kitchen', 'add');
  const sounds = () => [...simulated.home.gateways.home.files.keys()].filter((name) => name.includes('alert'));
  // `add` doesn't wait for the sounds, so the test has to.
  await settled(() => expect(sounds()).toHaveLength(5));
});

it('lists no speaker when the gateway has them all', async () => {
  for (const number of [44, 45]) {
    const uuid = `RINCON_5CAAFD00${number}01400`;
    // `sys` and `mod` must both match for `isKnown` to count the record. All found speakers are
    // then filtered out, yet `listsNone` still brings up the list.
    SystemData.addDevice({ name: uuid, info: { sys: 'uxa', mod: 'sonos', type: 'speaker', uuid } });
  }
  new MViewPage({ id: 'speakers', view: new MAddSonosIpDeviceView(1) });
  await settled(() => expect(document.querySelector('#speakers .import-list')).not.toBeNull());
  expect(document.querySelectorAll('#speakers .list-item')).toHaveLength(0);
});

it('plays on the speaker that was meant, wherever the router has put it', async () => {
  // The bedroom's speaker has got the address that the kitchen's had.
  const info = { sys: 'sonos', type: 'play', port: 1400, uuid: 'RINCON_5CAAFD004401400', ip: '10.23.42.45' };
  // Address and `uuid` contradict each other here, and the `uuid` has to win.
  const kitchen = SystemData.addDevice({ name: 'Kitchen', info }) as DeviceRecord;
  const peers = simulated.home.peers as Record<string, { state: string }>;
  const error = await new Promise((done) => CommandHandler.execute(kitchen.index, { value: 'play' }, false, done));
  expect(error).toBeUndefined();
  expect([peers['sonos Kitchen']?.state, peers['sonos Bedroom']?.state]).toEqual(['PLAYING', 'STOPPED']);
  // The record held since before the command must show the new address, not just one fetched
  // afresh.
  expect(kitchen.info.ip).toBe('10.23.42.44');

  // The address is right this time but the `uuid` is nobody's. The command has to fail rather than
  // pause whoever answers there, so the kitchen plays on.
  SystemData.saveDevice({ ...kitchen, info: { ...kitchen.info, uuid: 'RINCON_GONE' } });
  const missing = await new Promise((done) => CommandHandler.execute(kitchen.index, { value: 'pause' }, false, done));
  expect([missing instanceof Error, peers['sonos Kitchen']?.state]).toEqual([true, 'PLAYING']);
});
