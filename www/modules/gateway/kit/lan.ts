/** A vendor whose hubs and devices on the LAN are driven by the home gateway. */
import type { GatewaySystem } from '../../../script/core/gateway';
import { own } from '../../../script/core/own';
import type { DeviceInfo } from '../../../script/core/records';
import { recordPath } from '../wire';
import { type Kinds, kindIn, mapOf } from './kinds';

/** A record names its kind in `subtype`, where the table has that, else in `type`. */
export function lanSystem(mod: string, kinds: Kinds = {}): GatewaySystem {
  const kindOf = (info: DeviceInfo): string => kindIn(kinds, ['subtype'], info) ?? info.type ?? '';
  return {
    DM: {
      TYPE: mod,
      MAP: Object.fromEntries(Object.entries(kinds).map(([name, kind]) => [name, mapOf(kind)])),
      getCommandStatusMap: (info: DeviceInfo) => mapOf(own(kinds, kindOf(info))),
      fieldsOf: (kind: string) => ({ mod, type: kind, subtype: kind }),
    },
    addGateway(gateway, hub, done) {
      gateway._executeRequest(recordPath('gtw'), { ...hub }, { method: 'POST' }, (error, reply) =>
        done(error, reply, reply?.id),
      );
    },
    updateGateway(gateway, hub, done) {
      gateway._executeRequest(recordPath('gtw', hub.id), { ...hub }, { method: 'POST' }, done);
    },
    deleteGateway(gateway, hub, done) {
      gateway._executeRequest(recordPath('gtw', hub.id), null, { method: 'POST' }, done);
    },
    addDevice: (gateway, device, done) => gateway.addDevice({ mod, ...device }, done),
    updateDevice: (gateway, device, done) =>
      gateway.setDevice(String(device.id), { mod, ...device }, (error, reply) => done(error, reply, device.id)),
    delSensor: (gateway, id, done) => gateway._executeRequest(recordPath('dev', id), null, { method: 'POST' }, done),
    setPassword(gateway, id, password, done) {
      gateway._executeRequest('setPassword', { id, password }, null, done);
    },
    executeCommandCravlon(gateway, device, command, done) {
      gateway._executeRequest('command', { ...command, id: command.id ?? device.id }, { method: 'POST' }, done);
    },
    getStatesCravlon(gateway, device, done) {
      gateway._executeRequest('readStates', { id: device.id }, null, done);
    },
  };
}
