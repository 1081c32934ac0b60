/** What editors store is exactly what gateways understand, and the simulated gateways run the same records. */
import { afterEach, beforeAll, beforeEach, describe, expect, it, vi } from 'vitest';
import { homeConfig } from '../../../../simulator/config';
import type { Action } from '../../../../simulator/gateway/acting';
import { createHome, type Home } from '../../../../simulator/home';
import { deviceAt, reportStates, taskOf } from '../../../../simulator/test-devices';
import { SystemData } from '../../../modules/systemdata';
import { publicInfo } from '../../../modules/taskmanager';
import { GatewayIds } from '../../services/gateway-ids';
import { loadTexts } from '../../texts';
import { type ActionItem, gatewayInfo, MDeviceCommandHelper } from './device-commands';
import { type Offer, offersOf } from './offers';
import { getDeviceFromData, readAction, writeAction } from './rule-commands';
import { getDeviceFromTrigger, readWatch, writeWatch } from './rule-triggers';
import { ACTIONS, COMMANDS, ID, STATES, WATCHES } from './stored.cases';
import { readState, type StateItem, writeState } from './task-triggers';
import { toShown, toStored } from './tasks';
import { isNumber } from './values';

let home: Home;
let ids: GatewayIds;

beforeAll(() => loadTexts('en'));
// Each test gets a new home, so no rule, task or lock of one test can influence the next.
beforeEach(() => {
  home = createHome({ patience: 20, isFurnished: true });
  home.services.accounts[0]!.connections.add('gardena');
  // This comes before `GatewayIds` is made, which takes the first gateway from the saved data. The
  // devices are left out because each case adds its own.
  SystemData.save({ ...homeConfig(), devices: [] });
  // The primary's records are keyed by id. The key is set last, so it wins over an id within the
  // entry.
  const known = [...home.gateways.home.records.gtw].map(([id, entry]) => ({ ...(entry as { mac: string }), id }));
  ids = new GatewayIds(SystemData.getGateways()[0]!, known);
});
afterEach(() => vi.restoreAllMocks());

describe('a rule stores and runs', () => {
  it.each(WATCHES)('$use: $what', async ({ use, info, choice, stored, told }) => {
    const known = deviceAt(home, info, ID);
    const { device } = known;
    expect(writeWatch(device, choice, ids, null, use)).toEqual(stored);
    // The device must be found from the record alone. With the same id at two gateways, only the
    // stored gateway number tells them apart.
    expect(getDeviceFromTrigger(stored, ids)).toEqual(device);
    expect(readWatch(stored, device, ids, use)).toEqual(choice);
    if (told === undefined) return;
    const { automation, records } = home.gateways.home;
    // A condition cannot start a rule, so its rule has no trigger and is run by hand below. For a
    // trigger, `block` stays undefined.
    const [trigger, block] = use === 'trigger' ? [[stored]] : [[], { if: { and: [stored] } }];
    // biome-ignore lint/suspicious/noThenProperty: so the record calls it.
    const actions = block ? [{ ...block, then: [{ command: '/lock' }] }] : [{ command: '/lock' }];
    records.rle.set('1', { type: 'rule', active: 1, trigger, actions });
    // The state is not reported yet, so this run must not reach the lock.
    if (block) automation.runRule('1');
    // A rule that wrongly ran would need a moment to lock; looking at once could miss it.
    await new Promise((resolve) => setTimeout(resolve, 5));
    expect(home.gateways.home.isLocked).toBe(false);
    // A text is the code of a key and goes straight to the automation; states are reported by the
    // device itself.
    if (typeof told === 'string') automation.heard(told);
    else reportStates(known, told);
    if (block) automation.runRule('1');
    await vi.waitFor(() => expect(home.gateways.home.isLocked).toBe(true));
  });

  it.each(ACTIONS)('action: $what', async ({ info, choice, stored, heard }) => {
    const { device, simulated } = deviceAt(home, info, ID);
    expect(writeAction(device, choice, ids)).toEqual(stored);
    expect(getDeviceFromData(stored, ids)).toEqual(device);
    expect(readAction(stored, device)).toEqual(choice);
    // Set only now, so that it sees nothing but what performing the stored action sends.
    const commanded = vi.spyOn(simulated, 'command');
    await home.gateways.home.automation.perform([stored as Action]);
    // The valve is commanded through the cloud, so its effect is read there instead of from the
    // spy.
    if (info.sys === 'cloudservice') expect(await watering()).toMatchObject(heard!);
    else expect(commanded).toHaveBeenCalledWith(expect.objectContaining(heard));
  });
});

describe('of two devices that are nearly alike', () => {
  it('a rule waits for the one that was chosen', async () => {
    // The two addresses differ in their last digit only, and the rule is written for the second.
    const windows = ['1', '2'].map((number) =>
      deviceAt(home, { type: 'HM', data: 'contact', address: `HM-Sec-SC.BidCos-RF.KEQ000000${number}` }, number),
    );
    const { automation, records } = home.gateways.home;
    const trigger = [writeWatch(windows[1]!.device, { event: 'state', operator: '=', value: 'open' }, ids)];
    records.rle.set('1', { type: 'rule', active: 1, trigger, actions: [] });
    const performed = vi.spyOn(automation, 'perform');
    // The wrong window comes first: if the rule took it for the other, `perform` would already
    // have been called.
    reportStates(windows[0]!, { state: 'open' });
    expect(performed).not.toHaveBeenCalled();
    reportStates(windows[1]!, { state: 'open' });
    expect(performed).toHaveBeenCalledOnce();
  });

  it('rules and tasks switch the receiver that hears the command, of those on one remote control', async () => {
    const receivers = ['1', '2'].map((layer) => {
      // Key, address and code are the same for both receivers, and only the layer differs. The
      // value '0A1B2@05' below names address 0A1B, layer 2 and code 05, hence the second.
      const codes = [{ key: 'on', address: '0A1B', layer, code: '05' }];
      return deviceAt(home, { type: 'FX3', address: '0A1B', functions: { codes } }, layer);
    });
    const [first, second] = receivers.map(({ simulated }) => vi.spyOn(simulated, 'command'));
    const { device, gateway, at } = receivers[1]!;
    const value = '0A1B2@05';
    await at.automation.perform([writeAction(device, { value }, ids) as Action]);
    expect(second).toHaveBeenCalledTimes(1);
    const [offer] = offersOf(device, 'action', { for: 'task', gateway });
    at.automation.runTask(taskOf([], [MDeviceCommandHelper.createCommand(gateway, device, offer, {})]));
    // The spy keeps counting from the rule's command, so the task's is the second.
    await vi.waitFor(() => expect(second).toHaveBeenCalledTimes(2));
    expect(first).not.toHaveBeenCalled();
  });
});

/** What the cloud's valve was told last. */
async function watering(): Promise<object> {
  const authorization = `Basic ${btoa('home@example.com:home')}`;
  const url = 'https://cloud.sim/eapi/v1/gardena/states';
  const { body } = await home.http({ method: 'GET', url, headers: { authorization }, allowRedirect: false });
  const { states } = JSON.parse(new TextDecoder().decode(body)).XC_SUC[1]['gardena-2'];
  // Brought into the form of `heard`: a valve watering by hand for 3600 gives 'run' with 3600, and
  // every other state counts as 'stop'.
  return { value: states.state === 'manual_watering' ? 'run' : 'stop', ext: states.duration };
}

describe('a task stores and runs', () => {
  it.each(STATES)('trigger: $what', async ({ info, choice, stored, told }) => {
    const known = deviceAt(home, info, ID);
    const { device, gateway, at } = known;
    // The task stores these records whole, so they are added alike to the item and to the expected
    // element.
    const about = { device: publicInfo(device.info), gateway: gatewayInfo(gateway) };
    const item = { type: 'device.status', cloud: false, ...about, ...choice } as StateItem;
    const element = { ...stored, ...about } as StateItem;
    // Writing goes through `toStored` and then `writeState`; reading undoes it in reverse,
    // `readState` and then `toShown`.
    expect(writeState(toStored(item) as StateItem, device, gateway)).toEqual(element);
    const read = toShown(readState(element, device, gateway));
    // Meters are read as text.
    expect({ ...read, value: isNumber(read.value) ? Number(read.value) : read.value }).toMatchObject(choice);
    const run = vi.spyOn(at.automation, 'runTask');
    at.tasks = [{ ...taskOf([element]) }];
    reportStates(known, told);
    expect(run).toHaveBeenCalledTimes(1);
  });

  it('trigger: the code of a remote control', () => {
    const { automation } = home.gateways.home;
    home.gateways.home.tasks = [{ ...taskOf([{ type: 'ir', ir: { code: '26005C00' } }]) }];
    const run = vi.spyOn(automation, 'runTask');
    // The codes differ in the last digit. One run in all means that the first was ignored.
    for (const code of ['26005C01', '26005C00']) automation.heard(code);
    expect(run).toHaveBeenCalledTimes(1);
  });

  it.each(COMMANDS)('action: $what', async ({ info, choice, stored, heard }) => {
    const { device, gateway, simulated, at } = deviceAt(home, info, ID);
    // The offer is looked up by the command's name; its value is given to `createCommand`
    // separately.
    const offer = offersOf(device, 'action', { for: 'task', gateway }).find(({ ref }) => ref.value === choice.value);
    const element = MDeviceCommandHelper.createCommand(gateway, device, offer as Offer, { value: choice.ext });
    expect(element).toMatchObject(stored);
    // The line before allows further fields, such as the device's record. The command itself must
    // match exactly.
    expect(element.command).toEqual(stored.command);
    // `parseCommand` writes into the item it gets, so it works on a copy and the element that is
    // run stays as it was stored.
    const item: ActionItem = structuredClone(element);
    MDeviceCommandHelper.parseCommand(gateway, item, device);
    expect(item).toMatchObject({ action: choice.value, value: choice.ext });
    const commanded = vi.spyOn(simulated, 'command');
    at.automation.runTask(taskOf([], [element]));
    // `runTask` is not awaited, so both checks are repeated until the command has arrived.
    if (info.sys === 'cloudservice') await vi.waitFor(async () => expect(await watering()).toMatchObject(heard!));
    else await vi.waitFor(() => expect(commanded).toHaveBeenCalledWith(expect.objectContaining(heard)));
  });
});
