/** Device groups, which the primary gateway switches as one device. */
import type { GatewaySystem } from '../../../script/core/gateway';
import type { DeviceInfo } from '../../../script/core/records';
import { recordPath } from '../wire';
import { type Kind, mapOf } from './describe';

const KINDS: Record<string, Kind> = {
  switch: { command: 'on off' },
  dimmer: { command: 'on off dimTo:0-100' },
  heater: { command: 'tempTo:5-30' },
  shutter: { command: 'moveUp moveDown stop' },
};

export const DeviceGroupSystem: GatewaySystem = {
  DM: { TYPE: 'grp', MAP: KINDS, getCommandStatusMap: (info: DeviceInfo) => mapOf(KINDS[info.type ?? '']) },
  executeCommandCravlon(gateway, device, { id: _id, ...command }, done) {
    gateway._executeRequest('command', { ...command, group: device.id }, null, done);
  },
  delSensor: (gateway, id, done) => gateway._executeRequest(recordPath('grp', id), null, { method: 'POST' }, done),
};
