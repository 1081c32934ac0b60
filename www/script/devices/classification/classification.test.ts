/*
 * Checks how devices are sorted into groups, which of them count as heating actuators, and which
 * state tells whether a window is open. The records are built in memory and go straight into the
 * two factories, so no order of calls and no shared state matters. The table pairs a few info
 * fields with the group they must lead to, and undefined stands for a device that gets no group.
 */
import { expect, it } from 'vitest';
import type { DeviceInfo, DeviceRecord } from '../../core/records';
import { MDeviceGroupFactory } from './groups';
import { MStateFactory } from './states';

/**
 * The fields of a row are spread last, so a row may also replace the preset sys.
 */
const device = (info: Partial<DeviceInfo>): DeviceRecord => ({ index: 1, name: '', info: { sys: 'uxa', ...info } });

it.each<[Partial<DeviceInfo>, string | undefined]>([
  [{ data: 'SmartGuard2' }, 'window'],
  [{ data: 'eltako_motion2_noBat' }, 'motion'],
  [{ data: 'a5-09-04' }, 'co2'],
  [{ type: 'ZIGBEE' }, 'light'],
  [{ type: 'CODE' }, 'other'],
  [{ type: 'CODE', _target: 'shutter' }, 'shading'],
  [{ type: 'CM', data: 'sensor' }, 'weatherstation'],
  [{ data: 'eltako_contact' }, 'window'],
  [{ data: 'eltako_contact', _target: 'door' }, 'door'],
  [{ data: 'contact', _target: 'blind' }, 'shading'],
  [{ data: 'ip_switch', _target: 'light' }, 'light'],
  [{ data: 'bk', vendor: 'roto', _target: 'rooflight' }, 'rooflight'],
  [{ module: 'enet', type: 'brightness', states: { motion: {} } }, 'motion'],
  [{ module: 'enet', type: 'brightness' }, 'other'],
  [{ module: 'enet', type: 'energy' }, 'sensor'],
  [{ mod: 'junghome', type: 'socket' }, 'switch'],
  [{ mod: 'junghome', type: 'lock' }, undefined],
  [{ data: 'Notification Sensor', dpts: { 5: { name: 'Smoke' } } }, 'smoke'],
  [{ data: 'Notification Sensor', dpts: { 5: { name: 'Heat' } } }, undefined],
])('the group of %j is %s', (info, group) => {
  expect(MDeviceGroupFactory.get(device(info))).toBe(group);
});

it('tells heating actuators from what only measures or heats floors', () => {
  // natherm1 and ip_floor_heater are both in the group 'heater' and must still drop out here, as
  // the actuators have a list of their own.
  const actuators = ['ip_heater', 'ip_floor_heater', 'natherm1', 'eltako_FHK'].filter((data) =>
    MDeviceGroupFactory.getHeatingActuators(device({ data })),
  );
  expect(actuators).toEqual(['ip_heater', 'eltako_FHK']);
});

it('names the state that tells whether a window is open', () => {
  const state = (info: Partial<DeviceInfo>) => MStateFactory.get(device(info));
  // The same data 'window' leads to 'windowState' with type IT and to 'state' with HM. d5-00-01 is
  // found by its data alone.
  expect([
    state({ type: 'IT', data: 'window' }),
    state({ type: 'HM', data: 'window' }),
    state({ data: 'd5-00-01' }),
  ]).toEqual(['windowState', 'state', 'contact']);
});
