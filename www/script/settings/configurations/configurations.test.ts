/** Saving the configuration and loading it again, on the simulated home. */
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { homeConfig } from '../../../../simulator/config';
import { field, loseAnswer, notice, settled, tapOn, useHome } from '../../../../simulator/test-road';
import { json } from '../../../../simulator/web';
import { AES } from '../../../modules/crypt';
import { PORTS } from '../../../modules/gateway/wire';
import { type Configuration, SystemData } from '../../../modules/systemdata';
import { RequestFailure } from '../../core/operations';
import { runStorage } from '../../core/storage';
import { press } from '../../devices/testing';
import { openBlank } from '../../pages/testing';
import { deleteConfiguration, saveConfiguration } from '../../services/account/configurations';
import { MLegacyWebserviceHandler } from '../../services/account/legacy';
import { MGatewayConfigHandler } from '../../services/backup/gateway-config';
import { MGateway } from '../../services/gateway';
import { MStartUpHandler } from '../../services/startup';
import { pass } from '../../services/testing';
import { MPageHandler } from '../../ui/pages';
import { addRootRoutes, openScreen } from '../../ui/routes';
import '.';

const road = useHome();
/**
 * Looked up at each call, so a test sees the files that the simulated service holds at that
 * moment.
 */
const account = () => road.home.services.accounts[0]!;
/**
 * The whole of localStorage as one text. Equal texts before and after a failed load show that not
 * a single key was touched.
 */
const stored = () => JSON.stringify({ ...localStorage });
/**
 * Locks each configuration that the tests put into the account. A case that types another one,
 * such as 'other', has to fail at decryption.
 */
const PASSWORD = 'secret1';

// A successful load ends here. That is why tests wait for the page list to be just ['dashboard']
// before they look at the records.
addRootRoutes({ dashboard: () => openBlank('dashboard') });
// The start-up check is made to do nothing, and an earlier test's city is removed, as one test
// expects that key to vanish through loading alone.
beforeEach(() => {
  vi.spyOn(MStartUpHandler, 'checkLoaded').mockReturnValue();
  localStorage.removeItem('weatherCity');
  // The account's login in the form of HTTP basic authentication: the mail address and the
  // password joined by a colon, in Base64.
  runStorage.setItem('accountAuth', `Basic ${btoa('home@example.com:home')}`);
});

/**
 * The counterpart of the decoding in contentOf: JSON first, then AES with the shared password.
 */
const encrypted = (content: unknown) => AES.encodeString(JSON.stringify(content), PASSWORD);
/** As the service keeps it. */
async function keep(name: string, devices: unknown, macros?: unknown): Promise<void> {
  // Two encrypted fields make up a record. The older form has its scenes in the second one. The
  // newer form wraps the home as { system } in the first and leaves the second as an empty text.
  const record = { name, devices: await encrypted(devices), macros: macros ? await encrypted(macros) : '' };
  account().files.set(`config/${name}`, new URLSearchParams(record).toString());
}
/**
 * Gives the encrypted text as well as its content: a test can show that names are unreadable in
 * the one and check the records in the other.
 */
async function contentOf(name: string) {
  const text = new URLSearchParams(account().files.get(`config/${name}`)).get('devices')!;
  return { text, content: JSON.parse((await AES.decodeString(text, PASSWORD))!) };
}
function type(name: string, value: string): void {
  const fields = [...document.querySelectorAll<HTMLInputElement>(`input[name=${name}]`)];
  // Several open pages may have a field of the same name. The last one outside an inert part
  // belongs to the page in use. Without such a field this throws, so callers wait for it first.
  fields.findLast((input) => !input.closest('[inert]'))!.value = value;
}

describe('in the account', () => {
  // Goes the user's way from the list to the password. It returns after the tap, not after the
  // loading, so each caller waits for a notice or for the dashboard.
  async function load(name: string, password = PASSWORD): Promise<void> {
    // With the configuration's own page already in front, the password can be typed there at once.
    if (MPageHandler.current()?.name !== 'edit-config') {
      openScreen('list-configs');
      await tapOn(name);
    }
    await settled(() => expect(field('pw-input')).not.toBeNull());
    type('pw-input', password);
    await tapOn('Load configuration');
  }

  it('a part of the home is saved without scenes, unreadable, and the records keep no mark of it', async () => {
    // The home needs a scene, or the empty list expected further down would prove nothing.
    SystemData.addScene({ name: 'Film' });
    const [first] = SystemData.getRooms();
    const inFirst = SystemData.getDevices(({ room }) => room === first!.index);
    // Counted before the choice: the saved list must be shorter by exactly the devices of the
    // first room.
    const before = SystemData.getDevices().length;
    openScreen('save-config');
    await settled(() => expect(field('name-input')).not.toBeNull());
    type('name-input', 'Summer');
    type('pw-input', PASSWORD);
    // The last radio button is the choice of a part of the home, which brings up the selection of
    // devices.
    press([...document.querySelectorAll('[role=radio]')].at(-1));
    await tapOn('Select devices', first!.name);
    // Every device of the room starts out checked, so pressing each row takes the whole room out.
    await settled(() => expect(document.querySelectorAll('.list-item.checked')).toHaveLength(inFirst.length));
    // querySelectorAll gives a fixed list, so rows that lose their class during the loop are still
    // visited once each.
    for (const row of document.querySelectorAll('.list-item.checked')) press(row);
    await tapOn('Apply to', 'Save');
    await settled(() => expect(notice()).toContain('Configuration saved'));

    // The device's name must not appear in the encrypted text, while the decrypted content lacks
    // the room and its devices.
    const { text, content } = await contentOf('Summer');
    expect(text).not.toContain(SystemData.getDevices()[0]!.name);
    expect(content.system.devices).toHaveLength(before - inFirst.length);
    expect(content.system.rooms.map(({ name }: { name: string }) => name)).not.toContain(first!.name);
    expect(content.scenes.groups[0].macros).toEqual([]);
    // Leaving the scenes out concerns the saved copy alone: the app still has its own.
    expect(SystemData.getScenes()).toHaveLength(1);
    // The selection marks the very records it is given. Neither the app's stored home nor the
    // saved copy may carry that mark along.
    expect(JSON.stringify([SystemData.load(), content])).not.toContain('"selected"');
  });

  it('nothing is sent while the service does not say which names are taken', async () => {
    openScreen('save-config');
    await settled(() => expect(field('name-input')).not.toBeNull());
    type('name-input', 'Home');
    type('pw-input', PASSWORD);
    // The service fails only from here on, after the form is filled in, so the failure meets the
    // request that saving makes.
    road.home.addHost('account.sim', () => json('<html>', 500));
    await tapOn('Save');
    await settled(() => expect(notice()).not.toBe(''));
    expect(account().files.has('config/Home')).toBe(false);
  });

  // Both calls are awaited without a catch: a lost answer that came through as a rejection would
  // fail the test. The file's presence, then its absence, shows that the service had done the
  // work.
  it('what was saved or deleted is told as done, also when the answer gets lost', async () => {
    const devices = await encrypted({});
    loseAnswer(road.home, 'savedata');
    await saveConfiguration('Summer', devices);
    expect(account().files.has('config/Summer')).toBe(true);
    loseAnswer(road.home, 'deleteconfig');
    await deleteConfiguration('Summer');
    expect(account().files.has('config/Summer')).toBe(false);
  });

  // Shared by the tests of this group, so a test that changes the gateways in it works on a clone.
  const home = homeConfig(['home', 'upstairs']);
  const broken = { ...home, devices: {} };
  // The columns are the case, the content of the devices field, that of the scenes field, the
  // password typed and the words expected in the notice.
  it.each<[string, unknown, unknown, string, string]>([
    ['a wrong password', { system: home }, null, 'other', 'Failed to decrypt configuration'],
    ['a home whose devices are no list', { system: broken }, null, PASSWORD, 'The data could not be read'],
    ['a mere text', 'home', null, PASSWORD, 'The data could not be read'],
    ['older scenes that are none', home, { groups: [{ macros: 3 }] }, PASSWORD, 'The data could not be read'],
  ])('%s changes nothing', async (_case, devices, macros, password, told) => {
    await keep('Old', devices, macros);
    // Taken after the file is put into the account and before loading. The comparison waits for
    // the notice, when the attempt has come to its end.
    const before = stored();
    await load('Old', password);
    await settled(() => expect(notice()).toContain(told));
    expect(stored()).toBe(before);
  });

  it('decides neither where known gateways are nor by which server they are reached', async () => {
    const [own] = SystemData.getGateways();
    own!.info.password = 'secret12';
    // A copy, as loading may change the record itself, and the comparison would then be between
    // the new values and themselves.
    const known = structuredClone(own!.info);
    const system = structuredClone(home) as Configuration;
    // The file disagrees with the app on address, server and password. All three must come out as
    // the app had them.
    Object.assign(system.gateways[0]!.info, { ip: '10.66.66.66', server: 'stranger.sim', password: 'older' });
    const hub = SystemData.addGateway('Box', {
      sys: 'uxa',
      type: 'fritz',
      id: '5',
      gateway: 1,
      ip: '10.0.0.5',
      pwd: 'box',
    });
    // The same hub at another address and without its login: the known address and login have to
    // be filled in from the app's record.
    const moved = { ...hub, info: { ...hub.info, ip: '10.66.66.66', pwd: undefined } };
    // Reversed, so that a gateway matched by its place in the list instead of its identity would
    // get the other one's data.
    await keep('Old', { system: { ...system, gateways: [...system.gateways.reverse(), moved] } });
    await load('Old');
    await settled(() => expect(MPageHandler.list()).toEqual(['dashboard']));
    const loaded = SystemData.getGateways(({ info }) => info.mac === known.mac)[0]!.info;
    expect(loaded).toMatchObject({ ip: known.ip, server: known.server, password: 'secret12' });
    const [box] = SystemData.getGateways(({ info }) => info.type === 'fritz', true);
    expect(box!.info).toMatchObject({ ip: '10.0.0.5', pwd: 'box' });
  });

  it('made for the purpose gets no login, and sends none to a stranger', async () => {
    const [own] = SystemData.getGateways();
    const { mac } = own!.info;
    own!.info.password = 'secret12';
    // The hub's login is what the file tries to draw out: the entries below give the hub, and the
    // gateway before it, a stranger's address.
    const info = { sys: 'uxa', type: 'fritz', id: '5', gateway: own!.index, address: '10.0.0.5', pwd: 'box' };
    const hub = SystemData.addGateway('Box', info);
    const place = { ip: '10.66.66.66', address: '10.66.66.66', server: 'stranger.sim' };
    const gateways = [
      // Its MAC address is where others have their id, or the hub is said to be behind the stranger.
      { index: own!.index, name: 'Mine', info: { sys: 'uxa', hwv: 'C3', id: mac, ...place } },
      { index: hub.index, name: 'Box', info: { ...info, ...place, pwd: undefined } },
      {
        index: 20,
        name: 'CloudService',
        info: { sys: 'cloudservice', moduleInfo: { gardena: { domain: 'stranger.sim' } } },
      },
    ];
    await keep('Old', { system: { gateways, rooms: [], devices: [] } });
    await load('Old');
    await settled(() => expect(MPageHandler.list()).toEqual(['dashboard']));
    // All three entries are taken over, but the gateway's password, the hub's login and the
    // stranger's server must be gone from the loaded records.
    const loaded = SystemData.getGateways(undefined, true);
    expect(loaded).toHaveLength(3);
    expect(JSON.stringify([loaded, stored()])).not.toMatch(/secret12|"box"|stranger\.sim/);
  });

  it('one of the older form brings devices and scenes, and takes the place of the weather', async () => {
    localStorage.setItem('weatherCity', 'Rome');
    // Older lists may have gaps, here a null at the start of the devices, and a null in place of
    // the codes. Neither may stop the loading.
    const older = { ...home, qrcodes: null, devices: [null, ...home.devices!] };
    await keep('Old', older, { groups: [{ macros: [{ index: 1, name: 'Film' }] }] });
    await load('Old');
    await settled(() => expect(MPageHandler.list()).toEqual(['dashboard']));
    expect(SystemData.getGateways()).toHaveLength(2);
    expect(SystemData.getScenes().map(({ name }) => name)).toEqual(['Film']);
    expect(localStorage.getItem('weatherCity')).toBeNull();

    // Without a scenes field the result is an empty list: 'Film' from the load before must not
    // stay behind.
    await keep('Without', home);
    await load('Without');
    await settled(() => expect(SystemData.getScenes()).toEqual([]));
  });

  it('one of the older form changes nothing when the network goes before its scenes are read', async () => {
    await keep('Old', home, { groups: [{ macros: [{ index: 1, name: 'Film' }] }] });
    const before = stored();
    // Fetched before the spy takes its place on the prototype, so that the first call can still do
    // the real work.
    const read = MLegacyWebserviceHandler.prototype.getConfig;
    // The older form takes two requests. The first gets through, the second fails with status 0,
    // when the devices are already read. Storing them at that point would leave a new home with
    // the former scenes.
    vi.spyOn(MLegacyWebserviceHandler.prototype, 'getConfig')
      .mockImplementationOnce(read)
      .mockImplementationOnce((_route, _name, failure) => failure?.(new RequestFailure(0)));
    await load('Old');
    await settled(() => expect(notice()).not.toBe(''));
    expect(stored()).toBe(before);
  });
});

describe('on a gateway', () => {
  // Resolved at each call, since several tests save another home first.
  const gateway = () => MGateway.getUXA(MGateway.getFirstGw())!;
  // Empty content becomes an empty file, which differs from a missing one: names not given are not
  // written at all.
  const write = (files: Record<string, unknown>) => {
    for (const [name, content] of Object.entries(files))
      road.home.gateways.home.files.set(`config/nubra/${name}.json`, content ? JSON.stringify(content) : '');
  };
  const scenes = { groups: [{ macros: [] }] };

  // A missing file is reported with a code. Files that are there but empty, or a home without
  // gateways, give a bare failure.
  it.each<[string, Record<string, unknown>, object]>([
    ['no file', {}, { success: false, code: '000101' }],
    ['no scenes', { systems: homeConfig() }, { success: false, code: '000101' }],
    [
      'scenes that another phone is just writing',
      { systems: homeConfig(), macros: '', general: [] },
      { success: false },
    ],
    ['no gateways', { systems: { ...homeConfig(), gateways: [] }, macros: scenes, general: [] }, { success: false }],
  ])('with %s the present configuration stays', async (_case, files, result) => {
    write(files);
    const before = stored();
    expect(await new MGatewayConfigHandler().load(gateway())).toEqual(result);
    expect(stored()).toBe(before);
  });

  it('only the theme may be missing: a phone was closed before it had written all', async () => {
    write({ systems: homeConfig(['home', 'upstairs']), macros: scenes });
    expect(await new MGatewayConfigHandler().load(gateway())).toEqual({ success: true });
    expect(SystemData.getGateways()).toHaveLength(2);
  });

  // The gateway known here keeps its own server. The second one, new to the app, ends up with
  // none.
  it('anybody may have written it: servers that nobody here knows are left out', async () => {
    const system = homeConfig(['home', 'upstairs']) as Configuration;
    for (const { info } of system.gateways) info.server = 'stranger.sim';
    write({ systems: system, macros: scenes, general: [{}] });
    // Read before loading, which replaces the records.
    const before = gateway()._gateway!.info.server;
    expect(await new MGatewayConfigHandler().load(gateway())).toEqual({ success: true });
    expect(SystemData.getGateways().map(({ info }) => info.server)).toEqual([before, undefined]);
  });

  it('an old one brings no second primary', async () => {
    SystemData.save(homeConfig(['home']));
    const system = homeConfig(['upstairs', 'home']) as Configuration;
    // The file makes the other gateway the primary, while the app knows only 'Home', which has to
    // keep that role. Order and names still come from the file.
    Object.assign(system.gateways[0]!.info, { _primary: true, _secondary: undefined });
    write({ systems: system, macros: scenes, general: [{}] });
    expect(await new MGatewayConfigHandler().load(gateway())).toEqual({ success: true });
    expect(SystemData.getGateways().map(({ name, info }) => [name, !!info._primary])).toEqual([
      ['Upstairs', false],
      ['Home', true],
    ]);
  });

  it('points no gateway to a stranger that answers in its name', async () => {
    SystemData.save(homeConfig(['upstairs', 'home']));
    // The second gateway is the source of the files; the first is the one whose address is at
    // stake.
    const [first, source] = SystemData.getGateways();
    const { ip, mac } = first!.info;
    // Answers with the right MAC address, so a check by that alone would accept it.
    const asked = vi.fn(() => json({ XC_SUC: { mac } }));
    road.home.addHost('10.23.42.66', asked);
    // Any search on the network is told that the first gateway is now at the stranger's address.
    road.home.addListener(PORTS.search, (_question, answer) =>
      answer(JSON.stringify({ kind: 'FOUND', message: { MAC: mac, IP: '10.23.42.66' } }), '10.23.42.66'),
    );
    write({ systems: homeConfig(['upstairs', 'home']), macros: scenes, general: [{}] });
    expect(await new MGatewayConfigHandler().load(MGateway.getUXA(source)!)).toEqual({ success: true });
    // The empty list of calls is the stricter half: the stranger must not even be asked.
    expect([SystemData.getGateways()[0]!.info.ip, asked.mock.calls]).toEqual([ip, []]);
  });

  it('keeps what it has when the app has no home', async () => {
    write({ systems: homeConfig(), macros: scenes });
    // A copy of the map, as the live one would change along with whatever was written.
    const saved = new Map(road.home.gateways.home.files);
    // Has to come before the reset, after which there is no gateway left to look up.
    const to = gateway();
    SystemData.reset();
    expect(await new MGatewayConfigHandler().save(to)).toEqual({ success: false });
    expect(road.home.gateways.home.files).toEqual(saved);
  });

  it('gives back what was saved; passwords stay with their gateways, and no foreign theme is taken', async () => {
    const [own] = SystemData.getGateways();
    own!.info.password = 'secret12';
    SystemData.saveGateway(own!);
    // The simulated gateway requires the same password as the app has stored for it.
    road.home.gateways.home.password = 'secret12';
    // Lets callbacks that are already queued run before the storage is cleared.
    await Promise.resolve();
    // A phone's system may clear it at any time.
    localStorage.removeItem('system');
    // Saving waits on timers. It is started first and awaited only after the time has been passed
    // on by hand; awaited at once, it would stand still.
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
    const saving = new MGatewayConfigHandler().save(gateway());
    await pass(6_000);
    expect(await saving).toEqual({ success: true });
    vi.useRealTimers();
    const saved = road.home.gateways.home.files.get('config/nubra/systems.json');
    expect(saved).toContain(own!.info.mac);
    expect(saved).not.toContain('secret12');

    // Another phone counts its gateways otherwise, and knows an address that is no longer right.
    const system = homeConfig(['upstairs', 'home']) as Configuration;
    const home = system.gateways.find(({ info }) => info.mac === own!.info.mac)!;
    Object.assign(home, { index: 7, info: { ...home.info, ip: '10.23.42.99' } });
    system.gateways.reverse();
    // No scenes are written here: the file from the saving above is still there, and loading needs
    // it.
    write({ systems: system, general: [{ theme: '../evil' }] });
    const theme = localStorage.getItem('theme');
    expect(await new MGatewayConfigHandler().load(gateway())).toEqual({ success: true });
    // The file's number 7 is taken over, while address and password come from the record with the
    // same MAC address.
    const loaded = SystemData.getGateways(({ index }) => index === 7)[0]!;
    expect(loaded.info).toMatchObject({ ip: own!.info.ip, password: 'secret12' });
    expect(localStorage.getItem('theme')).toBe(theme);
  });
});
