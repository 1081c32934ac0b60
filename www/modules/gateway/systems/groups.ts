/** Groups of devices, which a gateway switches as one device. */
import type { GatewaySystem } from '../../../script/core/gateway';
import type { DeviceInfo } from '../../../script/core/records';
import { type Kinds, mapOf } from '../kit/kinds';
import { radioSystem } from '../kit/radio';
import { recordPath } from '../wire';

const KINDS: Kinds = {
  switch: { command: 'on, off' },
  dimmer: { command: 'on, off, dimTo:0-100%' },
  heater: { command: 'tempTo:5-30/0.5°C' },
  shutter: { command: 'moveUp, moveDown, stop' },
};

export const DeviceGroup: GatewaySystem = {
  DM: { TYPE: 'grp', MAP: KINDS, getCommandStatusMap: (info: DeviceInfo) => mapOf(KINDS[info.type ?? '']) },
  executeCommandCravlon(gateway, device, { id: _id, ...command }, done) {
    gateway._executeRequest('command', { ...command, group: device.id }, null, done);
  },
  delSensor: (gateway, id, done) => gateway._executeRequest(recordPath('grp', id), null, { method: 'POST' }, done),
};

/** Sensor groups of the older generation. */
export const SGROUP = radioSystem('SGROUP');
