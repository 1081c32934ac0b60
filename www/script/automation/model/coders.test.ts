/**
 * Everything that a device offers, of all kinds: it is stored in the form that gateways understand, read again as what
 * was chosen, and run by the simulated gateway.
 */
import { beforeAll, beforeEach, describe, expect, it, type MockInstance, vi } from 'vitest';
import { homeConfig } from '../../../../simulator/config';
import { newDevice } from '../../../../simulator/gateway/device';
import { taskActions } from '../../../../simulator/gateway/task-elements';
import { isMet } from '../../../../simulator/gateway/watching';
import { createHome, type Home } from '../../../../simulator/home';
import { cloudDevices } from '../../../../simulator/services/cloud-devices';
import { described } from '../../../../simulator/services/connections';
import { deviceAt, type Known, reportStates, taskOf } from '../../../../simulator/test-devices';
import { Systems } from '../../../modules/gateway';
import { SystemData } from '../../../modules/systemdata';
import type { DeviceInfo, StateMap, StateValue } from '../../core/records';
import { GatewayIds } from '../../services/gateway-ids';
import { loadTexts } from '../../texts';
import { MDeviceCommandHelper } from './device-commands';
import { devicesFor } from './elements';
import { abilitiesOf, isWatering, offersOf } from './offers';
import { readAction, startOf, writeAction } from './rule-commands';
import { getDeviceFromTrigger, readWatch, startWatch, type Watch, watchable, writeWatch } from './rule-triggers';
import type { RuleAction, RuleEntry } from './rules';
import { readState, type StateItem, startState, writeState } from './task-triggers';
import { getCommandExt } from './values';

const ID = '900';
const K2_PLUS = 3;
/**
 * The pairs are worked out while the module loads, since `describe.each` needs its table before
 * any hook runs. A system whose `DM` has no `fieldsOf` adds an empty list, which `flatMap` drops,
 * so `known` may call `fieldsOf` for each pair.
 */
const KINDS = Object.entries(Systems).flatMap(([name, { DM }]) =>
  DM.fieldsOf ? Object.keys(DM.MAP).map((kind) => [name, kind] as const) : [],
);

let home: Home;
let ids: GatewayIds;
let performed: MockInstance;
// One home serves all tests, so whatever a test leaves in its gateways stays there until
// `beforeEach` clears it.
beforeAll(async () => {
  await loadTexts('en');
  home = createHome({ patience: 0 });
});
// Devices, tasks and rules left by the test before would react to the next telling and spoil the
// count in `happens`. The configuration is saved first because `GatewayIds` is given the first
// gateway found in it.
beforeEach(() => {
  SystemData.save({ ...homeConfig(['home', 'workshop']), devices: [] });
  ids = new GatewayIds(SystemData.getGateways()[0]!, []);
  for (const gateway of home.others()) {
    gateway.devices.length = 0;
    gateway.tasks = [];
    gateway.records.rle.clear();
  }
});

function known(system: string, kind: string, gateway = 1): Known {
  const { DM } = Systems[system]!;
  const address = system === 'IT' ? '0012AB0.1' : '0012AB01';
  // Gateways tell the states of the newer Homematic devices by name.
  const version = system === 'HM' && kind.startsWith('ip_') && { _ver: 'k2+' };
  // Where `version` is false, spreading it adds nothing. The fields of the kind come last, so they
  // win over the type and address given here.
  return deviceAt(home, { ...version, gateway, type: DM.TYPE, address, ...DM.fieldsOf(kind) }, ID);
}

// The forms

/** Radio systems whose states gateways test by name. For the telegrams of all others they listen. */
const TELLS_STATES = ['CM', 'IV', 'ENOCEAN', 'HU', 'MIP', 'CL', 'F3', 'BL', 'MHZ', 'IW'];
/** Each gateway has a device 1 of these: rules name the one that they mean. */
const COUNTED = ['ER', 'IN', 'CF3', 'CF4', 'ZWAVE2'];
const hasStates = ({ type = '', mod, _ver }: DeviceInfo): boolean =>
  !!mod || _ver === 'k2+' || [...TELLS_STATES, ...COUNTED].includes(type);

/** Radio systems that tell a device by its id, and all others by its address. */
const KNOWS_IDS = ['CM', 'IV', 'ENOCEAN', 'HU', 'MIP', 'CL', 'BL', 'MHZ', 'ERFAL'];

/**
 * The expected entry is built by hand, not with the code under test, so a mistake shared by
 * `writeWatch` and `readWatch` still shows.
 */
function formOf({ info }: Known['device'], { event, operator, value }: Watch): RuleEntry {
  if (!hasStates(info)) return { event: { sys: 'vantrel', data: { type: info.type!, data: expect.any(String) } } };
  const devices = [info.mod ? { id: ID } : { device: { id: ID } }];
  // An equal test carries its value in a list. Of a threshold only the shape is checked, in either
  // direction, because the stored number may differ from the chosen one and a position counted
  // from the other end turns the comparison round.
  const test =
    operator === '='
      ? { states: [value] }
      : { comp: { operator: expect.stringMatching(/^[<>]=$/), value: expect.anything() } };
  return { state: { devices, data: [{ value: event, ...test }] } };
}

/**
 * Three forms, tried in this order: `mod` decides before the type does, then come the types known
 * by id, and what remains is a command line with type and address.
 */
function actionOf({ info }: Known['device'], value: string, ext: unknown): RuleAction {
  const given = ext === undefined ? {} : { value: ext };
  if (info.mod) return { id: ID, command: value, ...given };
  if (KNOWS_IDS.includes(info.type!))
    return { command: '/cmd', value: { XC_FNC: 'SendGenericCmd', data: { cmd: value, ...given }, id: ID } };
  // These take the white channel along.
  const more = value === 'rgb' && info.type === 'CF4' ? '00' : '';
  // For a CF4, "rgb" with "ff0000" becomes "rgb:ff000000". A command without a value stands alone,
  // with no colon.
  const data = ext === undefined ? value : `${value}:${ext}${more}`;
  return { command: `/cmd?XC_FNC=SendSC&type=${info.type}&data=${data}&address=${info.address}` };
}

// What happens

/** States that say this value, as the device tells them. A level says that a lamp is on. */
function telling({ device, gateway }: Known, { event, operator, value }: Watch): StateMap {
  const { status = [] } = abilitiesOf(device.info, gateway);
  // A value such as "state=open" names its own state and gives `{ state: 'open' }`. For other
  // values the match is null, the empty list stands in, and `state` stays undefined.
  const [, state, told] = /^(\w+)=(\w+)$/.exec(String(value)) ?? [];
  if (state) return { [state]: told! };
  // Telegrams of whatever state are the values of one event.
  const isTold = ({ ref }: (typeof status)[number]): boolean =>
    ref.value === event && (operator !== '=' || !!ref.options?.includes(String(value)));
  if (status.some(isTold)) {
    // The told value goes one past the threshold: ">=" 20 is told as 21, "<=" 20 as 19. An equal
    // test is told the value itself.
    const passed = operator === '>=' ? Number(value) + 1 : operator === '<=' ? Number(value) - 1 : value;
    return { [event]: passed as StateValue };
  }
  // Here the event is not the name of a state that fits. The state that lists the value among its
  // options is told, or else the first one, with 100 for "on" and 0 for anything else. That needs
  // a device with at least one state.
  const named = status.find(({ ref }) => ref.options?.includes(String(value)));
  return named ? { [named.ref.value]: String(value) } : { [status[0]!.ref.value]: value === 'on' ? 100 : 0 };
}

/** A device that has told nothing yet tells what is waited for. */
function happens(known: Known, watch: Watch): void {
  const { at, simulated } = known;
  const fresh = newDevice(simulated.about);
  // The fresh device takes the place of all others, so no earlier value can hide the change.
  // Callers that still need `known.simulated` at the gateway must put it back.
  at.devices.splice(0, at.devices.length, fresh);
  // Spying again on the same method gives the same spy with its old calls, hence the clearing. The
  // real `perform` still runs.
  performed = vi.spyOn(at.automation, 'perform').mockClear();
  reportStates({ ...known, simulated: fresh }, telling(known, watch));
  // Exactly once: a watch that stays silent fails, and so does one that fires twice.
  expect(performed).toHaveBeenCalledTimes(1);
}

/**
 * Each offer goes round in full: written, compared with `formOf`, traced back to its device, read
 * again, and then set off at the simulated gateway.
 */
function watches(known: Known): void {
  const { device, gateway, at } = known;
  for (const use of ['trigger', 'condition'] as const) {
    // A kind that rules can't use in this way is passed over.
    if (!devicesFor(use, ids).length) continue;
    for (const offer of watchable(device, use, gateway)) {
      const watch = startWatch(offer);
      const entry = writeWatch(device, watch, ids, null, use)!;
      expect(entry).toEqual(formOf(device, watch));
      expect(getDeviceFromTrigger(entry, ids)).toEqual(device);
      const read = readWatch(entry, device, ids, use)!;
      // Thresholds of meters are text.
      expect({ ...read, value: typeof watch.value === 'number' ? Number(read.value) : read.value }).toEqual(watch);
      // A condition's entry is stored as a trigger too, so that the same telling proves both uses.
      // The rule needs no actions, as only the call of `perform` is counted.
      at.records.rle.set('1', { type: 'rule', active: 1, trigger: [entry], actions: [] });
      // A threshold may be stored in another unit, and positions from the other end.
      happens(known, { ...watch, ...Object(entry.state?.data)[0]?.comp });
      at.records.rle.clear();
      // This must follow `happens`: the condition is tested against the state that the fresh
      // device has just told.
      if (use === 'condition') expect(isMet(entry as never, at, new Date())).toBe(true);
    }
  }
}

async function commands({ device, gateway, at, simulated }: Known): Promise<void> {
  const heard = vi.spyOn(simulated, 'command');
  for (const offer of offersOf(device, 'action', { for: 'rule', gateway })) {
    const chosen = startOf(offer);
    const entry = writeAction(device, chosen, ids)!;
    // `actionOf` knows commands with one value or none. Those of several parts are still read back
    // and performed.
    if (!Array.isArray(chosen.ext)) expect(entry).toEqual(actionOf(device, chosen.value, chosen.ext));
    expect(readAction(entry, device)).toEqual(chosen);
    await at.automation.perform([entry as never]);
    expect(heard).toHaveBeenLastCalledWith(expect.objectContaining({ value: chosen.value }));
  }
}

async function tasks(known: Known): Promise<void> {
  const { device, gateway, at, simulated } = known;
  const home = { for: 'task', gateway } as const;
  const heard = vi.spyOn(simulated, 'command');
  // Actions come before triggers because `happens` swaps out the simulated device that `heard`
  // listens to.
  for (const offer of offersOf(device, 'action', home)) {
    const value = getCommandExt(offer);
    const item = MDeviceCommandHelper.createCommand(gateway, device, offer, { value });
    expect(MDeviceCommandHelper.getDeviceFilter(item)(device)).toBe(true);
    await at.automation.perform(taskActions(taskOf([], [item]), at));
    expect(heard).toHaveBeenLastCalledWith(expect.objectContaining({ value: offer.ref.value }));
    // `createCommand` returns neither `action` nor `value`, so what is compared next was truly
    // read from the stored command.
    MDeviceCommandHelper.parseCommand(gateway, item, device);
    expect(item).toMatchObject({ action: offer.ref.value, ...(value !== undefined && { value }) });
  }
  for (const offer of offersOf(device, 'trigger', home)) {
    const state = startState(offer, true);
    expect(state.value).toBeDefined();
    const element = writeState({ type: 'device.status', device: device.info, ...state } as StateItem, device, gateway);
    expect(readState(element, device, gateway)).toMatchObject(state);
    at.tasks = [{ ...taskOf([element]) }];
    happens(known, { event: state.status, operator: state.op, value: state.value });
    at.tasks = [];
  }
}

const ofClouds = Object.entries(cloudDevices()).flatMap(([module, devices]) =>
  devices.map((device) => ({ ...device, react: undefined, sys: 'cloudservice', module, states: described(device) })),
);
it.each(ofClouds)('$module $name is watched and commanded', async ({ module, id, ...about }) => {
  const info = { ...about, module, id, connection: '1' } as unknown as DeviceInfo;
  const { device, gateway, at } = deviceAt(home, info, ID);
  for (const offer of watchable(device, 'trigger', gateway)) {
    const watch = startWatch(offer);
    const { event: state, operator, value } = watch;
    const entry = writeWatch(device, watch, ids)!;
    // `toEqual` overlooks undefined fields, so a missing value would slip through the next
    // comparison.
    expect(value).toBeDefined();
    expect(entry).toEqual({
      state: { sys: module, data: { connection: '1', id, state }, comp: { operator, value } },
    });
    expect(readWatch(entry, device, ids)).toEqual(watch);
  }
  // The replaced method answers at once, and its arguments show what the cloud would have been
  // told.
  const told = vi.spyOn(home, 'commandCloud').mockResolvedValue();
  for (const offer of offersOf(device, 'action', { for: 'rule', gateway })) {
    const chosen = startOf(offer);
    const entry = writeAction(device, chosen, ids)!;
    expect(readAction(entry, device)).toEqual(chosen);
    await at.automation.perform([entry as never]);
    // Watering is chosen in minutes and sent in seconds: 10 becomes 600.
    const value = isWatering(info, chosen.value) ? Number(chosen.ext) * 60 : chosen.ext;
    expect(told).toHaveBeenLastCalledWith(at, module, { device: id, command: chosen.value, value });
  }
});

describe.each(KINDS)('%s %s', (system, kind) => {
  it('is watched and commanded by rules', async () => {
    const device = known(system, kind);
    watches(device);
    // `watches` leaves a fresh device at the gateway, while `commands` listens to the first one,
    // which therefore returns to its place.
    device.at.devices.splice(0, 1, device.simulated);
    await commands(device);
  });
  it.each([1, K2_PLUS])('is watched and commanded by tasks of gateway %i', (gateway) =>
    tasks(known(system, kind, gateway)),
  );
});
