/** Hubs of other vendors on the simulated home: added, changed, deleted, and their devices imported. */
import { describe, expect, it, vi } from 'vitest';
import { devicesOnLan } from '../../../../simulator/lan';
import { field, loseAnswer, notice, settled, tapOn, useHome } from '../../../../simulator/test-road';
import { SystemData } from '../../../modules/systemdata';
import type { HubType } from '../../core/config';
import type { GatewayRecord } from '../../core/records';
import { MEvents } from '../../ui/events';
import { MUI } from '../../ui/mui';
import { MOverlay } from '../../ui/overlay';
import { MPageHandler } from '../../ui/pages';
import { openScreen } from '../../ui/routes';
import { MViewPage } from '../../ui/viewpage';
import { MGatewayDetailViewFactory } from './detail';
import { HUBS } from './hub-types';
import '../index';

const road = useHome();

/**
 * What counts as a hub here is a record without `hwv`; `getView` opens the gateway's own screen
 * for a 'uxa' record that has one.
 */
const hubs = (): GatewayRecord[] => SystemData.getGateways(({ info }) => !info.hwv, true);
/**
 * The raw text is read instead of going through `SystemData`, because a login is part of the
 * record in memory but must not reach the storage.
 */
const storedText = (): string => localStorage.getItem('system') ?? '';

/**
 * Adds a hub through its real screen and returns the last hub in the list. It waits for the form
 * to go, which happens only on success, so a test that expects a refusal has to fill in the form
 * itself.
 */
async function added(kind: HubType, fields: Record<string, string>, name = 'Upstairs hub'): Promise<GatewayRecord> {
  openScreen(`add-${kind}`, name);
  await settled(() => expect(field('ip')).not.toBeNull());
  // Within the loop `name` is that of a field and hides the hub's name, which the screen has been
  // given already.
  for (const [name, value] of Object.entries(fields)) field(name)!.value = value;
  await tapOn('Add');
  // The page has faded out by then.
  await settled(() => expect(field('ip')).toBeNull());
  return hubs().at(-1)!;
}
async function opened(hub: GatewayRecord): Promise<void> {
  // That of the time before may still fade out.
  await settled(() => expect(field('ip')).toBeNull());
  // `getView` calls nothing back when the home gateway is silent or locked. This promise then
  // stays open and the test runs into its timeout, so `refuse` must leave '/info' alone.
  const view = await new Promise<ConstructorParameters<typeof MViewPage>[0]['view'] | null>((found) =>
    MGatewayDetailViewFactory.getView(hub.index, found),
  );
  new MViewPage({ id: 'gateway-detail', view: view! });
  await settled(() => expect(field('ip')).not.toBeNull());
}
/** From the given request on that posts a record of this kind, the gateway doesn't answer. */
function refuse(kind: 'gtw' | 'dev', from = 1) {
  const { home: gateway } = road.home.gateways;
  // Bound before the spy takes its place; otherwise the mock would end up calling itself.
  const answer = gateway.answer.bind(gateway);
  let count = 0;
  return vi.spyOn(gateway, 'answer').mockImplementation(async (request) => {
    // Only paths of the given kind raise the count, and all others are answered as usual. With
    // `from` 2 the first match counts 1 and gets its answer, while the second and all later ones
    // throw.
    if (request.path.startsWith(`/data/${kind}/`) && ++count >= from) throw new Error('gone');
    return answer(request);
  });
}

it('each kind of hub stands in the simulated home', () =>
  expect(devicesOnLan(road.home).map(({ vendor }) => vendor)).toEqual(expect.arrayContaining(Object.keys(HUBS))));

// The tests wait for pages to open, fade and save several times over, which can outlast Vitest's
// default of five seconds.
describe('a hub', { timeout: 30_000 }, () => {
  it('has to answer, and its login stays out of the stored configuration', async () => {
    openScreen('add-fritz', 'FRITZ!Box');
    await settled(() => expect(field('ip')).not.toBeNull());
    // No part of an IPv4 address can exceed 255, so 256 has to be turned down while the form stays
    // open for the next try.
    field('ip')!.value = '10.23.42.256';
    await tapOn('Add');
    expect(notice()).toContain('Invalid IP');
    field('ip')!.value = '10.23.42.41';
    field('user')!.value = 'home';
    field('password')!.value = 'wrong';
    await tapOn('Add');
    await settled(() => expect(notice()).toContain('An error occurred'));
    expect(hubs()).toEqual([]);

    field('password')!.value = 'fritz-pass';
    await tapOn('Add');
    // Both are compared at once, so that the wait ends only when the hub is stored and the notice
    // of the failed try has gone.
    await settled(() => expect([hubs().length, notice()]).toEqual([1, '']));
    expect(hubs()[0]).toMatchObject({
      name: 'FRITZ!Box',
      info: { type: 'fritz', address: '10.23.42.41', user: 'home', pwd: 'fritz-pass', gateway: 1, common_type: 'gtw' },
    });
    expect(storedText()).not.toContain('fritz-pass');
    // Searched with its quotes, as a key: the word may well occur inside some other text.
    expect(storedText()).not.toContain('"user"');
  });

  it('is there once, also when the answer to the first try got lost', async () => {
    // The gateway keeps the record, but the app sees a failure. The second tap must therefore come
    // upon the hub that is already there instead of creating another.
    loseAnswer(road.home, '/data/gtw/');
    openScreen('add-alpha', 'Upstairs hub');
    await settled(() => expect(field('ip')).not.toBeNull());
    field('ip')!.value = '10.23.42.40';
    await tapOn('Add');
    await settled(() => expect(notice()).toContain('An error occurred'));
    await tapOn('Add');
    await settled(() => expect(field('ip')).toBeNull());
    // A third round with the same address and another name: the one record is renamed, and neither
    // the app nor the gateway gets a second.
    await added('alpha', { ip: '10.23.42.40' }, 'Cellar hub');
    expect(hubs()[0]?.name).toBe('Cellar hub');
    expect([hubs().length, road.home.gateways.home.records.gtw.size]).toEqual([1, 1]);
  });

  it('keeps its address when the gateway refuses a new one, whatever is saved next', async () => {
    const hub = await added('alpha', { ip: '10.23.42.40' });
    await opened(hub);
    // Set up only after the hub was added, since adding posts a record of the same kind.
    const refused = refuse('gtw');
    // The name is trimmed before it is checked, so a blank counts as none. `canDestroy` then
    // refuses to leave, and the same fields can be filled in again below.
    field('name')!.value = ' ';
    MPageHandler.back();
    expect(notice()).toContain('Name required');
    field('name')!.value = 'Heating';
    field('ip')!.value = '10.23.42.99';
    // This time the page closes at once, because the input is valid. The request is still under
    // way, and its failure shows up later as a notice.
    MPageHandler.back();
    await settled(() => expect(notice()).toContain('An error occurred'));
    // Saving something unrelated would write the refused address to the storage too, had it been
    // put into the record in memory.
    SystemData.saveDevice(SystemData.getDevices()[0]!);
    expect(hubs()[0]).toMatchObject({ name: 'Upstairs hub', info: { address: '10.23.42.40' } });
    expect(storedText()).not.toContain('10.23.42.99');

    refused.mockRestore();
    await opened(hub);
    field('name')!.value = 'Heating';
    MPageHandler.back();
    await settled(() => expect(hubs()[0]?.name).toBe('Heating'));
  });

  it('sends only what was changed on its page, and nothing to another hub that has got its number', async () => {
    const { gtw } = road.home.gateways.home.records;
    const hub = await added('fritz', { ip: '10.23.42.41', user: 'home', password: 'fritz-pass' });
    const id = String(hub.info.id);
    // Plays another phone: the gateway now has a newer password and a field that the app has never
    // seen, while the app's record still says 'fritz-pass'.
    gtw.set(id, { ...(gtw.get(id) as object), pwd: 'newer', later: 1 });
    const asked = vi.spyOn(road.home.gateways.home, 'answer');
    // Reads such as '/info' are left out; what counts is what would change a record.
    const sent = () => asked.mock.calls.filter(([{ method, path }]) => method === 'POST' && path.startsWith('/data/'));
    await opened(hub);
    const edited = vi.fn();
    const event = MEvents.on(MEvents.GATEWAY_EDITED, edited);
    MPageHandler.back();
    // `save` triggers the event once right away and again when the gateway has answered. The
    // listener is taken off before that, so it hears only the first.
    expect(edited).toHaveBeenCalledOnce();
    event.off();
    await settled(() => expect(sent()).toHaveLength(1));
    // For the password, base and mine are both 'fritz-pass' and theirs is 'newer', so theirs
    // stays. `later` survives because the gateway's record is spread first.
    expect(gtw.get(id)).toMatchObject({ address: '10.23.42.41', pwd: 'newer', later: 1 });
    await opened(hub);
    field('ip')!.value = '10.23.42.99';
    MPageHandler.back();
    await settled(() => expect(gtw.get(id)).toMatchObject({ address: '10.23.42.99', pwd: 'newer', later: 1 }));

    // The number now belongs to a hub with another address and another login, and the app has no
    // devices of the old one that could prove it the same. `currentHub` therefore throws `Gone`.
    const other = { type: 'fritz', address: '10.23.42.7', user: 'other', pwd: 'x' };
    gtw.set(id, other);
    await opened(hubs()[0]!);
    field('ip')!.value = '10.23.42.41';
    MPageHandler.back();
    await settled(() => expect(notice()).toContain('deleted'));
    await opened(hubs()[0]!);
    // Only on a phone does the screen go back by itself after a removal. Leaving saves nothing
    // then, as its record is null.
    MUI.device = 'phone';
    await tapOn('Delete gateway', 'Yes');
    await settled(() => expect(hubs()).toEqual([]));
    // The hub has left the app alone; the one that took over its number is untouched.
    expect(gtw.get(id)).toEqual(other);
  });

  it('is still the same when another phone has told the gateway its new address', async () => {
    const { gtw } = road.home.gateways.home.records;
    const hub = await added('alpha', { ip: '10.23.42.40' });
    const id = String(hub.info.id);
    gtw.set(id, { ...(gtw.get(id) as object), address: '10.23.42.47' });
    await opened(hub);
    // The stored address is still the old one, so the hub is recognized by what is entered here:
    // `currentHub` compares the edited record as well as the stored one.
    field('ip')!.value = '10.23.42.47';
    MPageHandler.back();
    await settled(() => expect(hubs()[0]?.info.address).toBe('10.23.42.47'));
  });

  it('leaves the gateway too when another phone has moved it, and it has a token without a user', async () => {
    const { gtw } = road.home.gateways.home.records;
    const hub = await added('alpha', { ip: '10.23.42.40' });
    const id = String(hub.info.id);
    // Gives the app's record the same token as the gateway's. The addresses differ and neither has
    // a user, which `isSameLogin` takes as equal, so the token decides.
    SystemData.saveGateway({ ...hub, info: { ...hub.info, pwd: 'token' } });
    gtw.set(id, { ...(gtw.get(id) as object), address: '10.23.42.47', pwd: 'token' });
    await opened(hubs()[0]!);
    MUI.device = 'phone';
    await tapOn('Delete gateway', 'Yes');
    await settled(() => expect(hubs()).toEqual([]));
    expect(gtw.size).toBe(0);
  });

  it.each([
    ['its own', 'Hall', 0],
    ['those of another hub', 'Attic', 1],
  ])('without a login is known after a move by its devices: with %s behind its number', async (_case, name, left) => {
    const { dev, gtw } = road.home.gateways.home.records;
    const hub = await added('alpha', { ip: '10.23.42.40' });
    const id = String(hub.info.id);
    const told = { mod: 'alpha', type: 'heater', gid: id, address: 'A:1', name: 'Hall' };
    // The app's own name for the device, 'My hall', matches neither case. The name in `info` is
    // what the gateway was told, and the cases differ only in whether device 88 still bears it
    // there.
    SystemData.addDevice({ name: 'My hall', info: { ...told, sys: 'uxa', gateway: 1, id: '88' } });
    dev.set('88', { ...told, name });
    gtw.set(id, { ...(gtw.get(id) as object), address: '10.23.42.47' });
    await opened(hub);
    MUI.device = 'phone';
    await tapOn('Delete gateway', 'Yes');
    await settled(() => expect(hubs()).toEqual([]));
    // When the hub is recognized, it goes from the gateway together with its device. Otherwise
    // both stay, and only the app forgets the hub.
    expect([gtw.size, dev.has('88')]).toEqual([left, !!left]);
  });

  it('takes its devices with it, but not those of another hub', async () => {
    const hub = await added('alpha', { ip: '10.23.42.40' });
    const info = { sys: 'uxa', mod: 'alpha', type: 'heater', gateway: 1 };
    SystemData.addDevice({ name: 'Hall', info: { ...info, gid: hub.info.id, address: 'A:1', id: '8' } });
    // Same address as the device above, but another `gid`: an address is unique only within its
    // hub.
    SystemData.addDevice({ name: 'Attic', info: { ...info, gid: '4711', address: 'A:1', id: '9' } });
    await opened(hub);
    MUI.device = 'phone';
    await tapOn('Delete gateway', 'Yes');
    await settled(() => expect(MPageHandler.list()).toEqual(['below']));
    expect(hubs()).toEqual([]);
    expect(SystemData.getDevices(({ info }) => info.mod === 'alpha').map(({ name }) => name)).toEqual(['Attic']);
    expect(road.home.gateways.home.records.gtw.size).toBe(0);
  });
});

it('lets the app alone rename and remove an old hub, which no gateway knows', async () => {
  // An old record has its address in `ip`. The save has to write it back there, without adding an
  // `address` beside it.
  const hub = SystemData.addGateway('Old hub', { sys: 'alpha2', ip: '10.23.42.40' });
  const { home: gateway } = road.home.gateways;
  const asked = vi.spyOn(gateway, 'answer');
  await opened(hub);
  field('name')!.value = 'Heating';
  MPageHandler.back();
  // Checked without waiting, because such a hub is saved within the call to `back`.
  expect(SystemData.getGateways(({ info }) => info.sys === 'alpha2', true)).toEqual([
    { index: hub.index, name: 'Heating', info: { sys: 'alpha2', ip: '10.23.42.40' } },
  ]);
  await opened(hub);
  await tapOn('Delete gateway', 'Yes');
  await settled(() => expect(SystemData.getGateways(({ info }) => info.sys === 'alpha2', true)).toEqual([]));
  expect(asked.mock.calls.filter(([{ path }]) => path.startsWith('/data/'))).toEqual([]);
});

describe('an import', { timeout: 30_000 }, () => {
  it('ends at the first device that the gateway refuses, and goes on from there', async () => {
    await added('hautau', { ip: '10.23.42.42' });
    openScreen('add-device', 2);
    await tapOn('Window', 'HAUTAU', 'Search');
    const drives = ['HAUTAU RAZ K - 0', 'HAUTAU HS comfort drive - 20', 'HAUTAU HS CD (Internorm) - 21'];
    await tapOn(...drives);
    // The first drive is taken and the second refused. The third is never asked for, which makes
    // two requests for three ticked drives.
    const refused = refuse('dev', 2);
    const told = vi.fn();
    const event = MEvents.on(MEvents.DEVICE_ADDED, told);
    await tapOn('Add');
    await settled(() => expect(notice()).toContain('An error occurred'));
    const asked = refused.mock.calls.filter(([request]) => request.path.startsWith('/data/dev/'));
    expect(asked).toHaveLength(2);
    expect(MOverlay.isSetted()).toBe(false);
    expect(told).not.toHaveBeenCalled();
    const imported = () => SystemData.getDevices(({ info }) => info.mod === 'hautau');
    // What was taken before the failure stays stored, although DEVICE_ADDED is only told once an
    // import has come to its end.
    expect(imported().map(({ name }) => name)).toEqual([drives[0]]);

    refused.mockRestore();
    // Both that are left are still ticked.
    await tapOn(drives[1]!, 'Add');
    await settled(() => expect(told).toHaveBeenCalledOnce());
    event.off();
    // The tap took the tick off the middle drive, so the second import brought only the last one.
    // The number at the end of its name, 21, is its address.
    expect(imported()[0]).toMatchObject({ room: 2, info: { type: 'drive', subtype: 'general', _target: 'window' } });
    expect(imported()[1]?.info).toMatchObject({ type: 'hscdi', subtype: 'hscdi', model: 103, address: 21 });
    expect(imported()[1]?.info).not.toHaveProperty('_target');
  });

  it('offers no device twice, and tells a silent hub from an empty one', async () => {
    const hub = await added('alpha', { ip: '10.23.42.40' });
    const info = { sys: 'uxa', mod: 'alpha', type: 'heater', gateway: 1, gid: hub.info.id };
    // Both zones are stored with this hub's `gid`, so `isStored` drops everything the hub tells
    // of. It did tell of devices, hence the notice that they are all added.
    for (const zone of [1, 2]) {
      const address = `EZR01A2B3C:${zone}`;
      SystemData.addDevice({ name: address, info: { ...info, address, id: `90${zone}` } });
    }
    openScreen('add-device', 2);
    await tapOn('Heater', 'Möhlenhoff Alpha 2', 'Search');
    await settled(() => expect(notice()).toContain('All devices have already been added'));
    // From here on the hub is silent, so the read fails instead of giving an empty list. The form
    // is still there for a second search, as nothing was offered.
    road.home.removeHost('10.23.42.40');
    await tapOn('Search');
    await settled(() => expect(notice()).toContain('Could not find gateway'));
    expect(document.body.textContent).toContain('No teach-in devices');
  });
});
