/** A vendor whose hubs and devices on the LAN are driven by the home gateway. */
import { type Done, type GatewayError, type GatewaySystem, NO_ANSWER } from '../../../script/core/gateway';
import { own } from '../../../script/core/own';
import type { DeviceInfo } from '../../../script/core/records';
import { GONE, isSameHub, lanId, lanIdsBehind } from '../../systemdata/identity/lan';
import { orEmpty } from '../records';
import { recordPath } from '../wire';
import { wholeAddress } from './addresses';
import { commandMapOf, type Kinds, kindIn } from './kinds';

/** A record names its kind in `subtype`, where the table has that, else in `type`. */
export function lanSystem(mod: string, kinds: Kinds = {}): GatewaySystem {
  const kindOf = (info: DeviceInfo): string => kindIn(kinds, ['subtype'], info) ?? info.type ?? '';
  return {
    speech: { storedAddress: wholeAddress },
    DM: {
      TYPE: mod,
      MAP: Object.fromEntries(Object.entries(kinds).map(([name, kind]) => [name, commandMapOf(kind)])),
      getCommandStatusMap: (info: DeviceInfo) => commandMapOf(own(kinds, kindOf(info))),
      fieldsOf: (kind: string) => ({ mod, type: kind, subtype: kind }),
    },
    /** The answer to a first try may have got lost, or another phone was first: then the gateway has the hub. */
    addGateway(gateway, hub, done) {
      const add: Done = (unread, kept) => {
        if (unread) return done(unread);
        const id = Object.keys(Object(kept)).find((one) => isSameHub(hub, kept![one]));
        gateway._executeRequest(recordPath('gtw', id), { ...hub }, { method: 'POST' }, (error, reply) =>
          done(error, reply, reply?.id ?? id),
        );
      };
      gateway._executeRequest('/api/gateways', null, null, orEmpty(add));
    },
    updateGateway(gateway, hub, done) {
      gateway._executeRequest(recordPath('gtw', hub.id), { ...hub }, { method: 'POST' }, done);
    },
    /** Its devices go first: the gateway would go on driving them, and no screen lists them. */
    deleteGateway(gateway, hub, done) {
      lanIdsBehind(gateway, mod, hub, (unread, ids) => {
        const removeNext = (): void => {
          const id = ids.pop();
          const path = id === undefined ? recordPath('gtw', hub.id) : recordPath('dev', id);
          const next: Done = (error) => (error ? done(error) : removeNext());
          gateway._executeRequest(path, null, { method: 'POST' }, id === undefined ? done : next);
        };
        if (unread) done(unread);
        else removeNext();
      });
    },
    /** The answer to a first try may have got lost, or another phone was first: then the gateway has the device. */
    addDevice(gateway, device, done) {
      const record = { mod, ...device };
      const find = (found: (error: GatewayError | null, id: string) => void): void =>
        lanId(gateway, { ...record, id: undefined }, found);
      const added: Done = (error, reply, id) => {
        if (error?.code !== NO_ANSWER) return done(error, reply, id);
        find((isMissing, there) => (isMissing ? done(error, reply) : done(null, record, there)));
      };
      find((error, id) => {
        if (!error) gateway.setDevice(id, { ...record, id }, (refusal, reply) => done(refusal, reply, id));
        else if (error.code === GONE) gateway.addDevice(record, added);
        else done(error);
      });
    },
    updateDevice: (gateway, device, done) =>
      lanId(gateway, { mod, ...device }, (refusal, id) => {
        if (refusal) done(refusal);
        else gateway.setDevice(id, { mod, ...device, id }, (error, reply) => done(error, reply, id));
      }),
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
