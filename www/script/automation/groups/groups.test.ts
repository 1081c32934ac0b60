/** Device groups on the simulated home. */
import { describe, expect, it, vi } from 'vitest';
import { button, field, loseAnswer, notice, settled, tapOn, useHome } from '../../../../simulator/test-road';
import { CommandHandler } from '../../../modules/commandhandler';
import { SystemData } from '../../../modules/systemdata';
import type { DeviceInfo, DeviceRecord, GatewayRecord } from '../../core/records';
import { MDeviceListItemViewFactory } from '../../devices/rows/factory';
import { MDeviceSettingsViewFactory } from '../../devices/settings/factory';
import { press } from '../../devices/testing';
import '../../devices';
import { text } from '../../ui/markup';
import { MNoty } from '../../ui/noty';
import { MPageHandler } from '../../ui/pages';
import { openScreen } from '../../ui/routes';
import { MViewPage } from '../../ui/viewpage';
import '.';

const road = useHome();
/**
 * Reads the simulated gateway's own records on each call, so tests can both inspect what was
 * stored and change it as another phone would.
 */
const groups = (): Map<string, { type?: string; devices?: unknown[] }> => road.home.gateways.home.records.grp as never;
const primary = (): GatewayRecord => SystemData.getGateways()[0]!;
const LAMP = { device: { type: 'switch', sys: 'IT', address: '1A2B008.0' } };
const CEILING = { device: { type: 'dimmer', sys: 'IT', address: '1A2C008.0' } };
/**
 * The tests use this member and the heater below as devices that the gateway's group holds but the
 * phone has no record of.
 */
const FOREIGN = { device: { type: 'switch', sys: 'XX', address: 'FF' } };
const HEATER = { device: { type: 'heater', sys: 'XX', address: 'EE' } };

/**
 * `codes('on', 'off')` gives "on" the code "0" and order 0, and "off" the code "1" and order 1.
 */
const codes = (...keys: string[]) => ({ codes: keys.map((key, order) => ({ key, code: `${order}`, order })) });
/**
 * Adds the remote control to the phone without an `id`. Whether it gets one later shows if it was
 * taken into a group.
 */
const remote = (name: string, ...keys: string[]): DeviceRecord =>
  SystemData.addDevice({
    name,
    room: 1,
    info: { sys: 'uxa', type: 'CODE', address: `IR:${name}`, gateway: 1, ircodes: codes(...keys) } as DeviceInfo,
  }) as DeviceRecord;

/**
 * Stores the group at the gateway and registers it on the phone under the same id, then opens its
 * settings. The record has to be there before the page asks for it.
 */
async function openGroup(...devices: unknown[]): Promise<void> {
  groups().set('5', { type: 'switch', devices });
  const info = { sys: 'uxa', gateway: 1, common_type: 'grp', type: 'switch', id: '5' };
  const group = SystemData.addDevice({ name: 'Lamps', room: 1, info }) as DeviceRecord;
  new MViewPage({ id: 'device-settings', view: await MDeviceSettingsViewFactory.getView(group) });
}
const ticked = (): (string | null)[] =>
  [...document.querySelectorAll('#device-selection .list-item.checked .text')].map((row) => row.textContent);

it('a group is made of lamps and remote controls, and switched as one', async () => {
  // The second remote lacks "off", so it can't do all that a group of switches needs.
  const [good, bad] = [remote('Projector', 'on', 'off'), remote('Radio', 'on')];
  const told = vi.spyOn(MNoty, 'info');
  openScreen('add-group', 1, primary());
  await tapOn('Add devices');
  await settled(() => expect(button('Floor lamp (Living room)')).toBeDefined());
  // A remote control without all commands is of no type.
  press(document.querySelector('#device-selection .switch'));
  await tapOn('Floor lamp (Living room)', 'Projector (Living room)', 'Radio (Living room)', 'Add');
  await settled(() => expect(button('Edit devices')).toBeDefined());
  // Exactly one notice is expected, and it ends with the command that the radio is missing.
  expect(told.mock.calls.map(([content]) => String(content))).toEqual([expect.stringMatching(/: Off$/)]);
  // The accepted remote has been given an id, by which the group refers to it below. The rejected
  // one is left without.
  expect([typeof good.info.id, bad.info.id]).toEqual(['string', undefined]);
  await tapOn('Add group');
  await settled(() => expect(MPageHandler.list()).toEqual(['below']));
  expect([...groups().values()][0]).toMatchObject({ type: 'switch', devices: [LAMP, { id: good.info.id }] });

  const group = SystemData.getDevices(({ info }) => info.common_type === 'grp')[0]!;
  const list = document.createElement('div');
  MDeviceListItemViewFactory.getView(group)!.render(list);
  press([...list.querySelectorAll('.text-btn')].find((face) => face.textContent === 'On'));
  // The group is switched from its row in the list, and the effect is looked up at the simulated
  // lamp itself, found by its address.
  const lamp = road.home.gateways.home.devices.find(({ about }) => about.address === LAMP.device.address);
  await settled(() => expect(lamp?.states.switchState).toBe('on'));
});

it('members that this phone does not know, or that the filter hides, stay', async () => {
  remote('Projector', 'on', 'off');
  await openGroup(LAMP, FOREIGN);
  await settled(() => expect(button('Edit devices')).toBeDefined());
  await tapOn('Edit devices');
  // The member without a record is still listed and ticked, under a general name, so applying the
  // selection doesn't drop it.
  await settled(() => expect(ticked()).toEqual(['Floor lamp (Living room)', 'Unknown device']));
  await tapOn('Ceiling light (Living room)', 'Apply to');
  await settled(() => expect(MPageHandler.list()).toEqual(['below', 'device-settings']));
  // Meanwhile another phone adds a member.
  groups().set('5', { type: 'switch', devices: [LAMP, FOREIGN, HEATER] });
  // The heater came after the page had read the group. Saving must therefore add the ceiling light
  // to what the gateway holds now, and not write back the list that was read earlier.
  await tapOn('Save');
  await settled(() => expect(MPageHandler.list()).toEqual(['below']));
  expect(groups().get('5')?.devices).toEqual([LAMP, FOREIGN, HEATER, CEILING]);
});

it('a group opens in which another writer has left something odd', async () => {
  // The null entry is passed over, and the lamp beside it can still be edited.
  await openGroup(null, LAMP);
  await tapOn('Edit devices');
  await settled(() => expect(ticked()).toEqual(['Floor lamp (Living room)']));
});

it('a group of which not everything could be read is moved and renamed without its gateway', async () => {
  const { home: gateway } = road.home.gateways;
  // Bound before the spy replaces the method. Calling `gateway.answer` from within the replacement
  // would lead back to the replacement without end.
  const answer = gateway.answer.bind(gateway);
  vi.spyOn(gateway, 'answer').mockImplementation(async (request) => {
    // Only this path fails; other requests still get their real answers, so the group is read in
    // part.
    if (String(request.path).includes('/api/gateways')) throw new Error('gone');
    return answer(request);
  });
  await openGroup(LAMP);
  await settled(() => expect(document.querySelector('.group-preview')?.textContent).toContain('could not be loaded'));
  await tapOn('Living room', 'Kitchen');
  field('name')!.value = 'Lights';
  await tapOn('Save');
  await settled(() => expect(MPageHandler.list()).toEqual(['below']));
  // Name and room are changed on the phone alone, and the members at the gateway are as they were.
  expect(groups().get('5')?.devices).toEqual([LAMP]);
  expect(SystemData.getDevices().at(-1)).toMatchObject({ name: 'Lights', room: 2 });
});

it('a group is saved though "/info" is silent, and leaves the app though its gateway keeps it', async () => {
  await openGroup(LAMP);
  await tapOn('Edit devices', 'Ceiling light (Living room)', 'Apply to');
  await settled(() => expect(MPageHandler.list()).toEqual(['below', 'device-settings']));
  // From here on the answer to "/info" gets lost, and saving has to succeed regardless.
  loseAnswer(road.home, '/info');
  await tapOn('Save');
  await settled(() => expect(MPageHandler.list()).toEqual(['below']));
  expect(groups().get('5')?.devices).toEqual([LAMP, CEILING]);

  const { home: gateway } = road.home.gateways;
  const answer = gateway.answer.bind(gateway);
  vi.spyOn(gateway, 'answer').mockImplementation(async (request) => {
    // Lets only the writing of group records fail. Reading still works, so the page can open
    // before the deletion is tried.
    if (request.method === 'POST' && String(request.path).includes('/data/grp')) throw new Error('gone');
    return answer(request);
  });
  const known = () => SystemData.getDevices(({ info }) => info.common_type === 'grp');
  // While that still fades, jsdom finds its button for the same id on the next page.
  await settled(() => expect(document.querySelector('#device-settings')).toBeNull());
  new MViewPage({ id: 'device-settings', view: await MDeviceSettingsViewFactory.getView(known()[0]!) });
  await settled(() => expect(button('Edit devices')).toBeDefined());
  await tapOn('Delete', 'Yes');
  await settled(() => expect(known()).toEqual([]));
  // The user is told of the failed request even though the group has already left the app.
  await settled(() => expect(notice()).toBe(String(text('request_error'))));
});

it('a group of whose deletion only the answer got lost goes without a word', async () => {
  await openGroup(LAMP);
  await settled(() => expect(button('Edit devices')).toBeDefined());
  const told = vi.spyOn(MNoty, 'warning');
  // The deletion reaches the gateway, but its answer doesn't come back, so the app can't tell
  // success from failure by the request alone.
  loseAnswer(road.home, '/data/grp/5');
  // A spy without an implementation passes calls through and merely records them.
  const asked = vi.spyOn(road.home.gateways.home, 'answer');
  await tapOn('Delete', 'Yes');
  const looks = () => asked.mock.calls.filter(([{ method, path }]) => method === 'GET' && path === '/data/grp/5');
  // One look at the record is enough to settle it: the group is gone there, so no warning is due.
  await settled(() => expect(looks()).toHaveLength(1));
  await settled(() => expect(MPageHandler.list()).toEqual(['below']));
  expect(groups().has('5')).toBe(false);
  expect(told).not.toHaveBeenCalled();
});

it('a group goes also while the phone’s storage has no room for anything more', async () => {
  await openGroup(LAMP);
  await settled(() => expect(button('Edit devices')).toBeDefined());
  const { setItem } = Storage.prototype;
  // Needs a `function` and not an arrow, because `this` must be the storage that was called.
  vi.spyOn(Storage.prototype, 'setItem').mockImplementation(function (this: Storage, key, value) {
    // Refuses any value longer than the one already stored under the key, and a new key counts as
    // length 0. Rewriting a shorter list still works, and that is what a deletion needs.
    if (value.length > (this.getItem(key) ?? '').length) throw new DOMException('full', 'QuotaExceededError');
    setItem.call(this, key, value);
  });
  await tapOn('Delete', 'Yes');
  await settled(() => expect(MPageHandler.list()).toEqual(['below']));
  expect(groups().has('5')).toBe(false);
});

// Each row brings the gateway into a state in which it can't vouch for its groups. A missing or
// refused record must then not be read as a deletion.
it.each<[string, () => unknown]>([
  ['is in recovery and refuses whatever it is asked', () => (road.home.gateways.home.isInRecovery = true)],
  ['is new or was reset, and waits for its backup', () => groups().clear()],
])('a group stays while its gateway %s', async (_why, prepare) => {
  groups().set('5', { type: 'switch', devices: [LAMP] });
  // Comes after the group was stored, because one of the rows clears the records again.
  prepare();
  const info = { sys: 'uxa', gateway: 1, common_type: 'grp', type: 'switch', id: '5' };
  const group = SystemData.addDevice({ name: 'Lamps', room: 1, info }) as DeviceRecord;
  const done = vi.fn();
  // Switching and opening the settings both ask about the group, so both are tried before the last
  // line checks that it is still known.
  CommandHandler.execute(group.index, { value: 'on' }, false, done);
  await settled(() => expect(done).toHaveBeenCalled());
  new MViewPage({ id: 'device-settings', view: await MDeviceSettingsViewFactory.getView(group) });
  await settled(() => expect(document.querySelector('.group-preview')?.textContent).toContain('could not be loaded'));
  expect(SystemData.getDevice(group.index)).toBeDefined();
});

it('a group stays whose gateway is busy and refuses to tell of it', async () => {
  const { home: gateway } = road.home.gateways;
  const answer = gateway.answer.bind(gateway);
  // An error in the body of an otherwise normal answer: it has neither members nor a type, yet it
  // doesn't mean that the group is gone.
  const busy = new TextEncoder().encode('{"XC_ERR":{"code":"010005","msg":"learning process running"}}');
  vi.spyOn(gateway, 'answer').mockImplementation(async (request) => {
    const told = await answer(request);
    // Replaces only the body for this one record; the rest of the answer and all other requests
    // stay as they are.
    return request.method === 'GET' && request.path === '/data/grp/5' ? { ...told, body: busy } : told;
  });
  await openGroup(LAMP);
  await settled(() => expect(button('Edit devices')).toBeDefined());
  // The page is still open and no notice has appeared, so the refusal wasn't taken for a deletion.
  expect([MPageHandler.list(), notice()]).toEqual([['below', 'device-settings'], '']);
});

describe('a group that another phone', () => {
  const known = (): number => SystemData.getDevices(({ info }) => info.common_type === 'grp').length;
  const other = { type: 'switch', devices: [CEILING] };

  // The columns are the name, the group's id, the record at the gateway, whether a command is
  // sent, and how many groups the phone knows afterwards. Null means that the gateway has no such
  // record.
  it.each([
    ['has given other members is switched as before', '11', other, true, 1],
    ['has stored without its type is switched as before', '12', { devices: [CEILING] }, true, 1],
    ['has replaced by one of shutters stays, and leaves them alone', '13', { type: 'shutter' }, false, 1],
    ['has deleted leaves the app', '14', null, false, 0],
  ])('%s', async (_what, id, there, isSwitched, left) => {
    road.home.gateways.home.begun.add('grp');
    if (there) groups().set(id, there);
    // `_members` is what the phone remembers, here the floor lamp, while the gateway's record
    // names the ceiling light or nothing.
    const info = { sys: 'uxa', gateway: 1, common_type: 'grp', type: 'switch', id, _members: [LAMP] };
    const { index } = SystemData.addDevice({ name: 'Lamps', room: 1, info }) as DeviceRecord;
    const asked = vi.spyOn(road.home.gateways.home, 'answer');
    const done = vi.fn();
    CommandHandler.execute(index, { value: 'on' }, false, done);
    await settled(() => expect(done).toHaveBeenCalled());
    // A request to "/cmd" is the sign that something was switched. For the replaced and the
    // deleted group there must be none.
    expect(asked.mock.calls.some(([{ path }]) => path === '/cmd')).toBe(isSwitched);
    expect(known()).toBe(left);
    if (!isSwitched) await settled(() => expect(notice()).toContain('deleted'));
  });

  it('has deleted doesn’t leave its number to a new one, which would be taken for it', async () => {
    const info = { sys: 'uxa', gateway: 1, common_type: 'grp', type: 'switch', id: '1' };
    // The phone still knows a group with id "1" that the gateway no longer has, so that number
    // looks free to the gateway alone.
    SystemData.addDevice({ name: 'Lamps', room: 1, info });
    openScreen('add-group', 1, primary());
    await tapOn('Add group');
    await settled(() => expect(MPageHandler.list()).toEqual(['below']));
    const ids = SystemData.getDevices((group) => group.info.common_type === 'grp').map((group) => group.info.id);
    // The new group gets "2" in both places. With "1", two entries on the phone would point to the
    // same record.
    expect([ids, [...groups().keys()]]).toEqual([['1', '2'], ['2']]);
  });

  it('has deleted goes alone when it is deleted here as well', async () => {
    await openGroup(LAMP);
    await settled(() => expect(button('Edit devices')).toBeDefined());
    // Puts another group under the same id while the page is open, so the id alone no longer tells
    // whose record it is.
    groups().set('5', other);
    await tapOn('Delete', 'Yes');
    await settled(() => expect(known()).toBe(0));
    // The entry has left the phone, but the record that the other phone stored is untouched.
    expect(groups().get('5')).toEqual(other);
  });
});
