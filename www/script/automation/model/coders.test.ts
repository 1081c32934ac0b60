/** Everything that a device offers, of all families: written into a record and read again, it is what was chosen. */
import { beforeAll, beforeEach, describe, expect, it } from 'vitest';
import { homeConfig } from '../../../../simulator/config';
import { Systems } from '../../../modules/gateway';
import { SystemData } from '../../../modules/systemdata';
import type { DeviceInfo, DeviceRecord, GatewayRecord } from '../../core/records';
import { GatewayIds } from '../../services/gateway-ids';
import { loadTexts } from '../../texts';
import { type ActionItem, MDeviceCommandHelper } from './device-commands';
import { type Offer, offersOf } from './offers';
import { readAction, startOf, writeAction } from './rule-commands';
import { readWatch, startWatch, watchable, writeWatch } from './rule-triggers';
import { readState, type StateItem, startState, writeState } from './task-triggers';
import { startValue } from './values';

const CODES = {
  codes: [
    { key: 'on', code: 'AA01' },
    { key: 'off', code: 'AA02' },
  ],
};
const KINDS = Object.entries(Systems).flatMap(([name, { DM }]) =>
  DM.fieldsOf ? Object.keys(DM.MAP).map((kind) => [name, kind] as const) : [],
);

let gateway: GatewayRecord;
let ids: GatewayIds;
beforeAll(() => loadTexts('en'));
beforeEach(() => {
  SystemData.save({ ...homeConfig(['home']), devices: [] });
  gateway = SystemData.getGateways()[0]!;
  ids = new GatewayIds(gateway, []);
});

function device(system: string, kind: string): DeviceRecord {
  const { DM } = Systems[system]!;
  const address = system === 'IT' ? '0012AB0.1' : '0012AB01';
  // Gateways tell the states of the newer Homematic devices by name.
  const version = system === 'HM' && kind.startsWith('ip_') && { _ver: 'k2+' };
  const info = {
    ...version,
    sys: 'uxa',
    gateway: gateway.index,
    type: DM.TYPE,
    address,
    ...DM.fieldsOf(kind),
  } as DeviceInfo;
  return SystemData.addDevice({
    name: kind,
    room: 1,
    info: { ...info, ...(info.mod ? { id: '7' } : { sid: '900' }) },
  }) as DeviceRecord;
}

function rule(known: DeviceRecord): void {
  for (const offer of offersOf(known, 'action', { for: 'rule', gateway })) {
    const chosen = startOf(offer);
    expect(readAction(writeAction(known, chosen, ids)!, known)).toEqual(chosen);
  }
  for (const use of ['trigger', 'condition'] as const) {
    for (const offer of watchable(known, use, gateway)) {
      const watch = startWatch(offer);
      const read = readWatch(writeWatch(known, watch, ids, null, use)!, known, ids, use)!;
      // Thresholds of meters are text.
      const value = typeof watch.value === 'number' ? Number(read.value) : read.value;
      expect({ ...read, value }).toEqual({ value: undefined, ...watch });
    }
  }
}

function task(known: DeviceRecord): void {
  const home = { for: 'task', gateway } as const;
  const stored = (offer: Offer, value: unknown): ActionItem =>
    MDeviceCommandHelper.createCommand(gateway, known, offer, { value });
  for (const offer of offersOf(known, 'action', home)) {
    const value = startValue(offer);
    const item = stored(offer, value);
    expect(MDeviceCommandHelper.getDeviceFilter(item)(known)).toBe(true);
    MDeviceCommandHelper.parseCommand(gateway, item, known);
    expect(item).toMatchObject({ action: offer.ref.value, ...(value !== undefined && { value }) });
  }
  for (const offer of offersOf(known, 'trigger', home)) {
    const state = startState(offer, true);
    const item = { type: 'device.status', device: known.info, ...state } as StateItem;
    expect(readState(writeState(item, known, gateway), known, gateway)).toMatchObject(state);
  }
}

describe.each(KINDS)('%s %s', (system, kind) => {
  it('keeps what was chosen', () => {
    const known = device(system, kind);
    rule(known);
    task(known);
  });
});

it('keeps the keys of a remote control', () => {
  const info = { sys: 'uxa', type: 'CODE', gateway: gateway.index, id: '8', address: 'IR:00', ircodes: CODES };
  const known = SystemData.addDevice({ name: 'Television', room: 1, info }) as DeviceRecord;
  rule(known);
  task(known);
});
