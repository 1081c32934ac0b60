/** Which device is meant: two gateways with the same addresses, hubs, actuators with channels, and ids given twice. */
import { beforeEach, describe, expect, it } from 'vitest';
import type { DeviceInfo, DeviceRecord } from '../../../script/core/records';
import { SystemData } from '..';
import '../../gateway/systems';
import { devicesMeant, devicesOn, isBehind, isTaken, knownAt, type ListedDevice } from '.';
import { type DeviceReference, isMeant } from './references';

const HOME = { index: 1 };
const OTHER = { index: 2 };

function add(name: string, info: Partial<DeviceInfo>): DeviceRecord {
  return SystemData.addDevice({ name, info: { sys: 'uxa', gateway: 1, ...info } }, true, true) as DeviceRecord;
}

beforeEach(() => {
  localStorage.clear();
  SystemData.init();
  SystemData.addGateway('home', { sys: 'uxa', hwv: 'C3', ip: '10.0.0.1', mac: 'A' });
  SystemData.addGateway('other', { sys: 'uxa', hwv: 'C3', ip: '10.0.0.2', mac: 'B' });
  SystemData.addGateway('hub', { sys: 'uxa', type: 'alpha', gateway: 2, id: '100' });
});

describe('an entry of a gateway means', () => {
  beforeEach(() => {
    add('here', { type: 'ZWAVE2', address: '4' });
    add('there', { type: 'ZWAVE2', address: '4', gateway: '2' as never });
    add('in two rooms', { type: 'ENOCEAN', address: '0189F1A0', sid: '7' });
    add('in two rooms', { type: 'ENOCEAN', address: '0189F1A0' });
    add('dead', { type: 'ENOCEAN', address: '0189F1B0', sid: '8' });
    add('older', { type: 'DY', address: '00D20041B7FF', sid: '9' });
    add('first channel', { type: 'WR', address: 'A1B2C301', sid: '10' });
    const codes = [{ address: 'F3A1C700' }, { address: 'F3A1C7AA' }];
    add('remote', { type: 'FX3', address: 'F3A1C7AA', functions: { codes } });
  });

  it.each<[ListedDevice, typeof HOME | null, string[]]>([
    [{ type: 'ZWAVE2', adr: '4' }, HOME, ['here']],
    [{ type: 'ZWAVE2', adr: '4' }, OTHER, ['there']],
    [{ type: 'ZWAVE2', adr: '4' }, null, ['here', 'there']],
    [{ type: 'ENOCEAN', adr: '0189f1a0', sid: '7' }, HOME, ['in two rooms', 'in two rooms']],
    // The id of a deleted device went to a new one.
    [{ type: 'ENOCEAN', adr: '0512AB34', sid: '8' }, HOME, []],
    [{ type: 'DY', adr: 'D20041B7', sid: 9 }, HOME, ['older']],
    // The second channel was deleted in the app. The gateway may have one id for the whole actuator.
    [{ type: 'WR', adr: 'A1B2C302', sid: '10' }, HOME, []],
    [{ type: 'FX3', adr: 'F3A1C700' }, HOME, ['remote']],
    [{ type: 'IT', adr: '' }, HOME, []],
  ])('%o at %o: %j', (entry, gateway, names) => {
    expect(devicesMeant(entry, gateway && [gateway]).map(({ name }) => name)).toEqual(names);
  });
});

it('a device behind a hub is that of the gateway which drives the hub', () => {
  const heater = add('heater', { mod: 'alpha', gateway: 3, id: '5' });
  expect([HOME, OTHER, { index: 3 }].map((gateway) => isBehind(heater, gateway))).toEqual([false, true, true]);
});

it('an entry is known while the app has any part of the device', () => {
  const third = add('channel 3', { type: 'WR', address: 'A1B2C303' });
  add('relay', { type: 'ENOCEAN', address: '0512AB34:1' });
  add('two motors', { type: 'CL', address: 'C10A0002', _firstMotor: 'C10A0001' });
  add('roller', { type: 'ER', address: '04' });
  const entries: [type: string, adr: string, isKnown: boolean][] = [
    ['WR', 'A1B2C302', true],
    ['WR', 'A1B2C402', false],
    ['ENOCEAN', '0512AB34', true],
    ['CL', 'C10A0001', true],
    ['ER', '04', true],
    ['IN', '04', false],
  ];
  const isKnown = knownAt(HOME);
  expect(entries.map(([type, adr]) => [type, adr, isKnown({ type, adr })])).toEqual(entries);
  expect(knownAt(OTHER)({ type: 'ER', adr: '04' })).toBe(false);
  expect(devicesOn({ type: 'WR', address: 'A1B2C301', gateway: 1 })).toEqual([third]);
});

it.each<[Partial<DeviceInfo>, boolean]>([
  [{ type: 'CF3', address: '08', gateway: 1 }, true],
  [{ type: 'CF3', address: '08', gateway: 2 }, false],
  [{ type: 'ER', address: '08', gateway: 1 }, false],
  // A device that brings its address along is the same at every gateway.
  [{ type: 'IT', address: '1A2B008.0', gateway: 2 }, true],
  [{ type: 'IT', gateway: 1 }, false],
])('%o is taken: %s', (info, expected) => {
  add('strip', { type: 'CF3', address: '08' });
  add('lamp', { type: 'IT', address: '1A2B008.0' });
  expect(isTaken(info)).toBe(expected);
});

/** The primary's numbers for its gateways. */
const numbers = { indexOf: (id?: unknown) => (id === undefined ? 1 : id === '12' ? 2 : undefined) };

it.each<[string, Partial<DeviceInfo>, DeviceReference, boolean]>([
  ['a synchronised Homematic device', { sys: 'hm', type: 'HM', address: 'X.1' }, { device: { address: 'X.1' } }, true],
  ['one at the primary', { type: 'IT', address: 'A' }, { device: { address: 'A', gateway: '12' } }, false],
  ['one elsewhere', { type: 'IT', address: 'A', gateway: 2 }, { device: { address: 'A', gateway: '12' } }, true],
  ['one behind a hub', { mod: 'alpha', id: '5', gateway: 3 }, { id: '5', gateway: '12' }, true],
  ['a code with the same id', { type: 'CODE', id: '5' }, { group: '5' }, false],
])('a reference means %s', (_name, info, reference, expected) => {
  expect(isMeant(reference, add('device', info), numbers)).toBe(expected);
});
