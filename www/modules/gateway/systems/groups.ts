/** Groups of devices, which a gateway switches as one device. */
import type { GatewayError, GatewayObject, GatewaySystem } from '../../../script/core/gateway';
import { own } from '../../../script/core/own';
import type { DeviceInfo } from '../../../script/core/records';
import { commandMapOf, type Kind, type Kinds } from '../kit/kinds';
import { radioSystem } from '../kit/radio';
import { saveRecord } from '../records';

/** The gateway says it to each member in the member's own words. */
const KINDS: Kinds = {
  switch: { command: 'on, off' },
  dimmer: { command: 'on, off, brightness:0-100%' },
  heater: { command: 'temperature:5-30/0.5°C' },
  shutter: { command: 'up, stop, down' },
};
const POSITION = 'position:0-100%';

/** Only the user knows whether all shutters of a group can be moved to a position. */
const kindOf = ({ type = '', _supportPosition }: DeviceInfo): Kind | undefined =>
  type === 'shutter' && _supportPosition ? { command: `${KINDS.shutter!.command}, ${POSITION}` } : own(KINDS, type);

/** What only the services can tell; they fill it in. */
export const groupLookup = {
  /** Another phone may have deleted the group, and its number be another's by now. */
  refusal: async (_gateway: GatewayObject, _group: DeviceInfo): Promise<GatewayError | null> => null,
};

export const DeviceGroup: GatewaySystem = {
  DM: { TYPE: 'grp', MAP: KINDS, getCommandStatusMap: (info: DeviceInfo) => commandMapOf(kindOf(info)) },
  executeCommandCravlon(gateway, device, { id: _id, ...command }, done) {
    void groupLookup.refusal(gateway, device).then((refusal) => {
      if (refusal) done(refusal);
      else gateway._executeRequest('command', { ...command, group: device.id }, null, done);
    });
  },
  delSensor: (gateway, id, done) => saveRecord('grp', id, gateway, null, done),
};

/** Sensor groups of the older generation. */
export const SGROUP = radioSystem('SGROUP');
