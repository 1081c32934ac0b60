import { afterAll, beforeEach, expect, test, vi } from 'vitest';
import { createHome } from '../../../simulator/home';
import { installTestHost } from '../../../simulator/test-host';
import { CommandHandler } from '../../modules/commandhandler';
import { PORTS } from '../../modules/gateway/wire';
import { SystemData } from '../../modules/systemdata';
import type { MessageKind, StateMessage } from '../core/gateway';
import { XC } from '../core/host';
import type { DeviceInfo } from '../core/records';
import { MEvents } from '../ui/events';
import { MUpdateHandler } from './updates';

const HOME = '10.0.0.1';
const OTHER = '10.0.0.2';
const seen: unknown[] = [];
const network = createHome();
const host = installTestHost(network);
afterAll(() => host.close());

beforeEach(() => {
  localStorage.clear();
  SystemData.init();
  CommandHandler.dropStates();
  SystemData.addGateway('home', { sys: 'uxa', hwv: 'C3', ip: HOME });
  SystemData.addGateway('other', { sys: 'uxa', hwv: 'C3', ip: OTHER });
  MUpdateHandler.openSocket();
});

const add = (info: Partial<DeviceInfo>): number => {
  const record = { index: 0, name: 'device', info: { sys: 'uxa', gateway: 1, ...info } };
  SystemData.addDevice(record);
  return record.index;
};
const state = (device: number, name = 'state') => CommandHandler.getCurrentState(`${device}:${name}`);
const receive = (message: StateMessage, address = HOME, kind: MessageKind = 'STA'): void =>
  MUpdateHandler._onUpdate(message, { address }, kind);

test('a winder tells its position, but only through a gateway of the user', () => {
  const winder = add({ type: 'WR', subtype: 'eWICKLER', address: 'A1' });
  const message = { type: 'WR', adr: 'A1', state: '0A3C0000' };
  receive(message, '10.0.0.99');
  expect(state(winder)).toBe('?');
  receive(message);
  expect(state(winder)).toBe(60);
});

test('a message goes to the device of the gateway that sent it', () => {
  const here = add({ type: 'HM', sid: '7', address: 'X1', _ver: 'k2+' });
  // Older configurations hold the index as text.
  const there = add({ type: 'HM', sid: '7', address: 'X2', gateway: '2' as unknown as number });
  receive({ type: 'HM', sid: '7', state: { level: 40 } }, OTHER);
  expect([state(here, 'level'), state(there, 'level')]).toEqual(['?', 40]);
});

test.each<[string, MessageKind, Partial<DeviceInfo>, StateMessage, string, unknown]>([
  ['Z-Wave nodes', 'EVT', { type: 'ZWAVE2', address: '4' }, { type: 'ZWAVE2', data: '44.0.1=on' }, '4.0.1', 'on'],
  ['Chromoflex groups', 'EVT', { type: 'CF3', address: '08' }, { type: 'CF3', data: '08bri=40' }, 'bri', 40],
  [
    'radio addresses',
    'EVT',
    { type: 'FS20', address: 'A1B20100' },
    { type: 'FS', data: 'A1B20100state=on' },
    'state',
    'on',
  ],
  [
    'sensors',
    'STA',
    { type: 'ENOCEAN', address: '0189F1A0' },
    { type: 'ENOCEAN', adr: '0189F1A0', state: { water: true } },
    'water',
    true,
  ],
])('of two gateways with the same %s, each speaks for its own', (_name, kind, info, message, name, value) => {
  const here = add(info);
  const there = add({ ...info, gateway: 2 });
  receive(message, OTHER, kind);
  expect([state(here, name), state(there, name)]).toEqual(['?', value]);
});

test('alarm rules raise an event, other rules and messages after the stop do not', () => {
  const handle = MEvents.on(MEvents.ALARM_UPDATE, () => seen.push('alarm'));
  receive({ type: 'RULE', id: 100 }, HOME, 'RULE');
  receive({ type: 'RULE', id: '9997' }, HOME, 'RULE');
  MUpdateHandler.stopSocket();
  receive({ type: 'RULE', id: 9997 }, HOME, 'RULE');
  handle.off();
  expect(seen).toEqual(['alarm']);
});

const bind = () => network.bindDatagram(PORTS.states, 'ipv4', () => {});
const isOpen = () => vi.waitFor(() => expect(bind().then((socket) => socket.close())).rejects.toThrow('in use'));

test('a listener whose port was taken is opened at a later heartbeat, and what was missed is read', async () => {
  MUpdateHandler.stopSocket();
  const other = await vi.waitFor(bind);
  const told: string[] = [];
  const handle = MEvents.on(MEvents.SOCKET_OPEN_FAILED, ({ type }) => told.push(type));
  const reopened = MUpdateHandler.onReopened(() => told.push('reopened'));
  MUpdateHandler.openSocket();
  await vi.waitFor(() => expect(told).toHaveLength(1));
  const call = vi.spyOn(XC, 'callHost');
  MEvents.trigger(MEvents.HEARTBEAT_OK);
  await vi.waitFor(() => expect(call).toHaveBeenCalledWith('udpsocket', 'bind', expect.anything(), expect.anything()));
  await new Promise((done) => setTimeout(done, 50));
  other.close();
  MEvents.trigger(MEvents.HEARTBEAT_FAILED);
  await isOpen();
  await vi.waitFor(() => expect(told).toEqual([MEvents.SOCKET_OPEN_FAILED, 'reopened']));
  handle.off();
  reopened.unsubscribe();
});

test('a listener is opened anew when the host has never answered', async () => {
  MUpdateHandler.stopSocket();
  await vi.waitFor(() => bind().then((socket) => socket.close()));
  const call = vi.spyOn(XC, 'callHost').mockReturnValue(undefined);
  MUpdateHandler.openSocket();
  call.mockRestore();
  MEvents.trigger(MEvents.HEARTBEAT_OK);
  expect(await bind().then((socket) => socket.close())).toBeUndefined();
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 30_000 });
  MEvents.trigger(MEvents.HEARTBEAT_OK);
  vi.useRealTimers();
  await isOpen();
});
