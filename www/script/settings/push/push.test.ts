/** The phones that get push messages, on the simulated account service. */
import { beforeEach, expect, it, vi } from 'vitest';
import { field, loseAnswer, notice, settled, tapOn, useHome } from '../../../../simulator/test-road';
import { Push } from '../../../modules/push';
import { runStorage, storage } from '../../core/storage';
import { PUSH_DEVICE_KEY } from '../../services/account/push';
import { MPageHandler } from '../../ui/pages';
import { openScreen } from '../../ui/routes';
import '.';
import { freeName, isOwn } from './endpoints';

const road = useHome();
const endpoints = () => road.home.services.accounts[0]!.endpoints;

beforeEach(() => {
  storage.removeItem(PUSH_DEVICE_KEY);
  runStorage.setItem('accountAuth', `Basic ${btoa('home@example.com:home')}`);
});

it('an endpoint without an id is not this phone, and a new one gets a free name', () => {
  expect(isOwn({ name: 'Old' })).toBe(false);
  expect(freeName([{ name: 'NEW device' }, { name: 'new device 2' }])).toBe('New device 3');
});

it('registers this phone, and sends nothing when it keeps its name', async () => {
  openScreen('push-devices');
  await tapOn('Save this device');
  await settled(() => expect(MPageHandler.current()?.name).toBe('edit-config'));
  await tapOn('Rename');
  expect(notice()).toContain('Name already exists');
  field('deviceName')!.value = 'Mine';
  await tapOn('Rename', 'Mine (Your device)');
  expect(endpoints().map(({ name }) => name)).toEqual(['Mine']);
});

it('registers this phone once, also when the answer gets lost or the account has it already', async () => {
  openScreen('push-devices');
  loseAnswer(road.home, 'sns/setEndpoint');
  await tapOn('Save this device');
  await settled(() => expect(MPageHandler.current()?.name).toBe('edit-config'));
  expect(storage.getItem(PUSH_DEVICE_KEY)).toBe(endpoints()[0]!.uuid);
  MPageHandler.back();
  await tapOn('Save this device');
  await settled(() => expect(MPageHandler.current()?.name).toBe('edit-config'));
  expect(endpoints()).toHaveLength(1);
});

it('tells phones of one name apart when the answer to a change gets lost', async () => {
  for (const id of ['1', '2']) endpoints().push({ id, uuid: `u${id}`, name: 'Phone', pushid: `p${id}`, type: '' });
  const open = async (): Promise<void> => {
    await tapOn('Phone');
    await settled(() => expect(MPageHandler.current()?.name).toBe('edit-config'));
  };
  openScreen('push-devices');
  await open();
  field('deviceName')!.value = 'Mine';
  loseAnswer(road.home, 'sns/setEndpoint');
  await tapOn('Rename');
  await settled(() => expect(MPageHandler.current()?.name).toBe('push-devices'));
  endpoints()[1]!.name = 'Mine';
  await tapOn('Mine');
  loseAnswer(road.home, 'sns/deleteEndpoint');
  await tapOn('Delete', 'Yes');
  await settled(() => expect(MPageHandler.current()?.name).toBe('push-devices'));
  expect(endpoints().map(({ name }) => name)).toEqual(['Mine']);
});

it('a token that comes late registers no phone for who has signed in meanwhile', async () => {
  let give = (_error: unknown, _token?: string): void => {};
  vi.spyOn(Push, 'getDeviceToken').mockImplementation((done) => {
    give = done;
  });
  road.home.services.register('guest@example.com', 'guest', 'Guest');
  openScreen('push-devices');
  await tapOn('Save this device');
  runStorage.setItem('accountAuth', `Basic ${btoa('guest@example.com:guest')}`);
  give(null, 'late');
  await new Promise((resolve) => setTimeout(resolve, 100));
  expect(road.home.services.accounts.map((one) => one.endpoints)).toEqual([[], []]);
});

it('a token that comes late registers the phone, and moves no page', async () => {
  let give = (_error: unknown, _token?: string): void => {};
  vi.spyOn(Push, 'getDeviceToken').mockImplementation((done) => {
    give = done;
  });
  openScreen('push-devices');
  await settled(() => expect(document.querySelector('#save')).not.toBeNull());
  vi.useFakeTimers({ toFake: ['setTimeout'] });
  await tapOn('Save this device');
  await vi.advanceTimersByTimeAsync(20_100);
  vi.useRealTimers();
  await settled(() => expect(notice()).toMatch(/: Timeout/));
  MPageHandler.back();
  give(null, 'late');
  await settled(() => expect(endpoints().map(({ pushid }) => pushid)).toEqual(['late']));
  expect(MPageHandler.current()?.name).toBe('below');
});

it.each([
  ['error is SERVICE_NOT_AVAILABLE', 'SERVICE_NOT_AVAILABLE'],
  ['no token found and no error', null],
])('tells why there is no token: %s', async (words, error) => {
  vi.spyOn(Push, 'getDeviceToken').mockImplementation((done) => done(error));
  openScreen('push-devices');
  await tapOn('Save this device');
  await settled(() => expect(notice()).toContain(words));
  expect(endpoints()).toEqual([]);
});
