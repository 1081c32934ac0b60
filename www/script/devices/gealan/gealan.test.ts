/** Ventilation fans of the simulated home: set up, handed to the gateway, driven, renamed and moved. */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { button, field, loseAnswer, notice, settled, tapOn, useHome } from '../../../../simulator/test-road';
import { json } from '../../../../simulator/web';
import { CommandHandler } from '../../../modules/commandhandler';
import { Fan } from '../../../modules/lan/gealan';
import { SystemData } from '../../../modules/systemdata';
import { pause } from '../../core/async';
import type { DeviceRecord } from '../../core/records';
import { Scope } from '../../core/scope';
import { MPageHandler } from '../../ui/pages';
import { openScreen } from '../../ui/routes';
import { MViewPage } from '../../ui/viewpage';
import { MDeviceDetailViewFactory } from '../details/factory';
import { MDeviceListItemViewFactory } from '../rows/factory';
import { MDeviceSettingsViewFactory } from '../settings/factory';
import { press } from '../testing';
import '../index';
import { lampsFor } from './control';
import { MGealanFanFactory } from './fans';
import { MGealanLEDStateView } from './lamps';
import { nameError, withoutDomain } from './name';
import { buildPassword, readSticker, StepConnectFan0 } from './setup/connecting';
import { handOver } from './setup/finishing';
import { MGealanIpDeviceHandler } from './setup/transfer';
import { MGealanFanSetupPage } from './setup/wizard';

const road = useHome();
// The cache outlives a test, and a `Fan` kept in it would be handed to the next test under the
// same MAC address, with its old address and password. Before the first `getFan` there is no cache
// at all.
beforeEach(() => MGealanFanFactory.cache?.clear());
/**
 * Taken before any test puts fake timers in place, so that `until` can still wait in real time.
 */
const { setTimeout: realTimeout } = globalThis;
const SERIAL = '64000018';
const fans = () => SystemData.getDevices(({ info }) => info.mod === 'gealan');
const page = () => document.querySelector('#add-device')?.textContent ?? '';
const state = ({ index }: DeviceRecord, name: string) => CommandHandler.getCurrentState(`${index}:${name}`);

describe('the setup', { timeout: 60_000 }, () => {
  // Only these four are faked. Promises and the clock run on as usual, which is why `until` has to
  // move the timers by hand.
  beforeEach(() => void vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'setInterval', 'clearInterval'] }));
  afterEach(() => void vi.useRealTimers());

  /** Minutes of waiting for the fan pass at once. */
  async function until<T>(check: () => T): Promise<T> {
    // Checks again and again until nothing is thrown. 2000 rounds of 200 ms make 400 seconds of
    // faked time, and when they are used up the last error of the check is thrown, so a failure
    // tells what was missing.
    for (let left = 2000; ; left--) {
      try {
        return check();
      } catch (error) {
        if (!left) throw error;
        await vi.advanceTimersByTimeAsync(200);
        // Work that does not hang on the faked timers needs a moment of real time between two
        // checks.
        await new Promise((resolve) => realTimeout(resolve, 2));
      }
    }
  }
  const tap = async (...names: string[]): Promise<void> => {
    // Each button is waited for before it is pressed, as it may appear only through the press
    // before it.
    for (const name of names) press(await until(() => button(name) ?? expect.fail(`no "${name}"`)));
  };
  // The overlay lies over the page while it is inactive, so the tests wait for it to go before
  // they press a button again.
  const uncovered = () => until(() => expect(document.querySelector('main .inactive-overlay')).toBeNull());
  const enter = (name: string, value: string) =>
    until(() => {
      const fields = [...document.querySelectorAll<HTMLInputElement>(`input[name=${name}]`)];
      // Of several fields with one name the last is taken. A missing one throws, which makes
      // `until` try once more.
      (fields.at(-1) ?? expect.fail(`no ${name}`)).value = value;
    });

  // Walks through the setup up to the password of the home network. The caller chooses that
  // password, and with it whether the fan will get into the network.
  async function joined(password: string): Promise<void> {
    const { home } = road;
    openScreen('add-device', 2);
    await tap('Fan', 'Gealan', 'Setup new fan', 'Next');
    await enter('wlan-ssid', 'GEALAN_AP_0F0002');
    await enter('fan-sn', SERIAL);
    await tap('Connect Manually');
    // The phone has to be in the fan's own network before the next tap says that it is. The
    // password of that network is built from the serial number.
    await home.joinWifi('GEALAN_AP_0F0002', buildPassword(SERIAL));
    await tap('I am connected');
    await until(() => expect(field('fan-name')?.value).toBe('fan-new'));
    await enter('fan-name', 'fan-bath');
    await tap('Save Name');
    await until(() => expect(notice()).toContain('Fan name has been changed'));
    // Typed but not saved: the record at the end must carry `fan-bath`, the name that the fan has
    // really taken.
    await enter('fan-name', 'typed-only');
    await tap('Continue', 'Connect to WiFi', 'Home');
    await enter('password', password);
    await tap('Connect');
  }

  it('brings a new fan into the home and hands it to the gateway, which may refuse it at first', async () => {
    const { home } = road;
    // The fan's answer to this request gets lost, and the setup has to find out by itself that the
    // fan got into the network.
    loseAnswer(home, 'selectSTA');
    await joined('home-sweet-home');
    await until(() => expect(page()).toContain('The fan is connected to the WiFi'));
    // The phone goes back to the home network, where the fan now is.
    await home.joinWifi('Home', 'home-sweet-home');
    await tap('I am connected');
    await until(() => expect(page()).toContain('10.23.42.39'));
    await vi.advanceTimersByTimeAsync(6000);
    await uncovered();
    await tap('Next');
    // Counted before the first try: the refused transfer must add no record, and the second one
    // exactly one.
    const known = fans().length;
    const answer = vi.spyOn(home.gateways.home, 'answer').mockRejectedValue(new Error('gone'));
    await tap('Transfer fan');
    await until(() => expect(notice()).toContain('An error occurred during the query'));
    expect(fans()).toHaveLength(known);
    // From here on the gateway answers again, and the same button must still work without a new
    // start.
    answer.mockRestore();
    await uncovered();
    await tap('Transfer fan');
    await until(() => expect(MPageHandler.list()).toEqual(['below']));
    const device = fans().at(-1)!;
    expect(fans()).toHaveLength(known + 1);
    // The room is the 2 with which the screen was opened, and the MAC address is kept in capitals
    // without colons.
    expect(device).toMatchObject({
      name: 'fan-bath',
      room: 2,
      info: { sys: 'uxa', type: 'fan', address: '10.23.42.39', mac: '5A104C0F0002', gateway: 1 },
    });
    expect(device.info.id).toBeTruthy();
    // The record of a fan at the gateway holds no password on the phone.
    expect(device.info.password).toBeUndefined();
  });

  it('gives up after 13 looks for a fan that has got a wrong password', async () => {
    // The spy is in place before the setup begins, so the 13 looks are counted over all of it.
    const asked = vi.spyOn(road.home.accessPoints.at(-1)!, 'answer');
    await joined('wrong');
    await until(() => expect(page()).toContain('The fan could not connect to the network'));
    expect(asked.mock.calls.filter(([{ path }]) => path === '/readIpMac')).toHaveLength(13);
    // The page itself tells of the failure; an error notice on top of it would be one too many.
    expect(document.querySelector('.noty.error')).toBeNull();
    await tap('Start over', 'Setup new fan', 'Next');
    // The arrow leads back one step at a time, and out of the setup at its first one.
    for (const name of ['Next', 'Setup new fan', 'HAUTAU']) {
      press(document.querySelector('.back-btn-main'));
      await until(() => expect(button(name)).toBeDefined());
    }
  });
});

describe('a fan that is set up', () => {
  // The MAC address is written straight into the object, so no fan has to be asked for it.
  const fan = (ip: string, mac?: string) =>
    Object.assign(new Fan(ip, undefined, 'secret-user', 'secret'), { _mac: mac });
  // The page gets a root that is not in the document, and room 3, which the new records must then
  // show.
  function wizard(): MGealanFanSetupPage {
    const setup = new MGealanFanSetupPage({ $root: document.createElement('main'), room: 3, scope: new Scope() });
    setup.onStart(new StepConnectFan0(setup));
    return setup;
  }

  it('stays with the phone where there is no gateway, with one record however often it is set up', () => {
    // Empties the home, gateway included, so that the phone has to keep the fan itself.
    SystemData.reset();
    const setup = wizard();
    handOver(setup, fan('192.168.4.1', '5a:10:4c:0f:00:02'));
    // The same MAC address under another IP address: the record is brought up to date, and no
    // second one is made.
    handOver(setup, fan('10.0.0.7', '5a:10:4c:0f:00:02'), { ssid: 'Home', password: 'x' });
    const devices = SystemData.getDevices();
    expect(devices).toHaveLength(1);
    // These fans were given no name, so the address serves as one. The password is that of the
    // fan, not the `x` of the network.
    expect(devices[0]).toMatchObject({
      name: '10.0.0.7',
      room: 3,
      info: { sys: 'gealan', ip: '10.0.0.7', mac: '5A104C0F0002', ssid: 'Home', password: 'secret' },
    });
    expect(setup.getDevice(fan('10.0.0.8')).info.mac).toBe('');
    // The user name contains `secret` as well, so this line covers both: neither may be stored in
    // plain text.
    expect(localStorage.getItem('system')).not.toContain('secret');
  });

  it.each([
    ['keeps its entry on the gateway when it comes back with another address', false],
    ['gets a new one when another phone has deleted it', true],
  ])('%s', async (_what, isDeleted) => {
    const [before] = fans();
    // Copied out first, because the transfer may change the record itself.
    const { id } = before!.info;
    const { dev } = road.home.gateways.home.records;
    // To the phone this looks as if someone else had removed the fan: its own record still carries
    // the id.
    if (isDeleted) dev.delete(String(id));
    const again = wizard().getDevice(fan('10.0.0.9', '5a:10:4c:0f:00:01'));
    // The handler reports through a callback. The promise resolves with whatever it is told, so an
    // error shows up in the next line instead of being thrown.
    const error = await new Promise((told) => new MGealanIpDeviceHandler().addOntoGateway(again, told));
    expect(error).toBeUndefined();
    expect(fans()).toHaveLength(1);
    const [{ index, info }] = fans() as [DeviceRecord];
    // The place in the list stays in both cases. The id stays only if the gateway still knew it,
    // and the address is the new one.
    expect([index, info.id === id, info.address]).toEqual([before!.index, !isDeleted, '10.0.0.9']);
    expect(dev.get(String(info.id))).toMatchObject({ address: '10.0.0.9' });
  });
});

// The network's name ends in the last three bytes of the MAC address: `0f:00:02` gives `0F0002`. A
// MAC address that is cut short yields no network, but the serial number is still read.
it.each([
  ['64000018', { serial: '64000018' }],
  [' 5a:10:4c:0f:00:02 - 64000018 ', { serial: '64000018', ssid: 'GEALAN_AP_0F0002' }],
  ['5a:10 - 64000018', { serial: '64000018' }],
])('the code %j on a sticker is read', (code, expected) => expect(readSticker(code)).toEqual(expected));

it('fans have names that a network can use', () => {
  // Every one of these must draw an error, so the filter, which keeps the names without one, has
  // to come out empty. The next line turns it around. Together they set the length at 2 to 46
  // characters.
  const wrong = ['', 'a', '1a', 'a-', 'Küche', 'a'.repeat(47)];
  expect(wrong.filter((name) => !nameError(name))).toEqual([]);
  expect(['ab', 'Fan-2', 'a'.repeat(46)].filter(nameError)).toEqual([]);
  // Only the ending `.lan` goes, and only if something is left in front of it.
  expect(['fan.lan', 'a.b.lan', 'fan', '.lan'].map(withoutDomain)).toEqual(['fan', 'a.b', 'fan', '.lan']);
});

// The level counts only where the mode has no pattern of its own: `MANUAL` at 3 lights three
// lamps, while `auto` at 2 shows the pattern of the automatic mode. Capitals make no difference.
it.each([
  ['MANUAL', 3, 'green green green off off off'],
  ['standby', 0, 'yellow off off off off off'],
  ['auto', 2, 'off off off off off green'],
  ['FLAP_CLOSED', 0, 'off red red red red off'],
  ['night_in', 1, 'cyan cyan cyan cyan cyan cyan'],
  ['?', '?', 'off off off off off off'],
])('in mode %s at level %s the lamps are %s', (mode, level, expected) => {
  const place = document.createElement('div');
  new MGealanLEDStateView().render(place).setState(...lampsFor(mode, level));
  const lamps = [...place.querySelectorAll('img:not(.fan-lamps-ground)')];
  // Takes the colour from the name of each picture: `mid/green.png` gives `green`. The ground
  // picture is left out above, as it is no lamp.
  expect(lamps.map((lamp) => /(\w+)\.png/.exec(lamp.getAttribute('src')!)?.[1]).join(' ')).toBe(expected);
});

it('reads its mode out in words', () => {
  const place = document.createElement('div');
  new MGealanLEDStateView().render(place).setState('mode', 'FROST_PROTECTION');
  expect(place.querySelector('[role=img]')?.ariaLabel).toBe('Frost protection');
});

describe('a fan', () => {
  // A record without `mod`, which is what makes `isAtGateway` say no.
  const addDirect = (): DeviceRecord =>
    SystemData.addDevice({
      name: 'Direct',
      room: 1,
      info: { sys: 'gealan', type: 'fan', ip: '10.23.42.48', mac: 'AA104C0F0001' },
    }) as DeviceRecord;
  const shown = (device: DeviceRecord): HTMLElement => {
    const list = document.createElement('div');
    MDeviceListItemViewFactory.getView(device)!.render(list);
    return list;
  };
  const buttonsOf = (row: HTMLElement) => [...row.querySelectorAll('.fan-buttons .img-btn')];

  it.each([
    ['behind the gateway', () => fans()[0]!, 'state', 'auto'],
    ['without one', addDirect, 'level', 'AUTOMATIC'],
  ])('%s steps up and down, around the end, and runs by itself', async (_name, make, level, automatic) => {
    const device = make();
    const row = shown(device);
    // Waits for the first reading. Until then the level is unknown, and a step would count from 0.
    await settled(() => expect(state(device, level)).toBe(2));
    const [standby, auto, down, up] = buttonsOf(row);
    let last: Element | undefined;
    // The way around the end in both directions: down from 0 is (0 - 1 + 6) % 6 = 5, and up from 5
    // is (5 + 1 + 6) % 6 = 0.
    for (const [target, expected] of [
      [standby, 0],
      [down, 5],
      [up, 0],
      [up, 1],
    ] as const) {
      // The same button again at once would be a double tap.
      if (target === last) await new Promise((resolve) => setTimeout(resolve, 400));
      last = target;
      press(target);
      await settled(() => expect(state(device, level)).toBe(expected));
    }
    press(auto);
    // The two kinds of fan have their own words for the mode, so the table brings the one to
    // expect.
    await settled(() => expect(state(device, 'mode')).toBe(automatic));
  });

  it('only names its own network where the app cannot join it', async () => {
    const device = addDirect();
    // The address that a fan has in its own network. With it the row offers to connect.
    device.info.ip = '192.168.4.1';
    document.querySelector('#below')!.append(shown(device));
    await tapOn('Connect');
    const dialog = document.querySelector('.dialog')!;
    // The name is made from the last six digits of the MAC address in the record.
    expect(dialog.textContent).toContain('GEALAN_AP_0F0001');
    expect(dialog.querySelector('[role=button], button')).toBeNull();
  });

  it('keeps its level on the screen when the gateway does not answer', async () => {
    const [device] = fans();
    // Gives the record a known state to start from, which the failed command must leave as it is.
    CommandHandler.setStates(device!, { state: 2, mode: 'manu' });
    vi.spyOn(road.home.gateways.home, 'answer').mockRejectedValue(new Error('gone'));
    const view = await MDeviceDetailViewFactory.getView(device!);
    new MViewPage({ id: 'detail', view: view! });
    await tapOn('5');
    await settled(() => expect(notice()).toContain('could not be reached'));
    // Level 5 was tapped but never taken, so neither the level nor the mode may have moved.
    expect([state(device!, 'state'), state(device!, 'mode')]).toEqual([2, 'manu']);
  });

  it('has taken a command when it runs so, though its answer got lost', async () => {
    const device = addDirect();
    const row = shown(device);
    await settled(() => expect(state(device, 'level')).toBe(2));
    // The fan carries out the command, but the phone never hears so.
    loseAnswer(road.home, '/setNextLevel');
    press(buttonsOf(row)[3]);
    await settled(() => expect(state(device, 'level')).toBe(3));
    // Leaves time for a notice that comes late; without the pause the next line could pass too
    // early.
    await pause(50);
    expect(notice()).toBe('');
  });

  it('takes a name and lamps that make sense, and is found by the gateway in another network', async () => {
    const [device] = fans();
    const gateway = road.home.gateways.home;
    // The gateway's entry starts with an address at which the fan is not. `getFan` prefers `ip`,
    // so the phone still reaches it. Both are set before the settings open, because the first
    // object made for a MAC address is kept.
    device!.info.address = '10.23.42.1';
    device!.info.ip = '10.23.42.48';
    const view = await MDeviceSettingsViewFactory.getView(device!);
    new MViewPage({ id: 'settings', view });
    await tapOn('Device Settings');
    await settled(() => expect(field('name')?.value).toBe('fan-bedroom'));
    field('name')!.value = 'fan-2';
    await tapOn('Save');
    await settled(() => expect(SystemData.getDevice(device!.index)?.name).toBe('fan-2'));

    await tapOn('Advanced Settings', 'LED');
    await settled(() => expect(field('led_timeout')?.value).toBe('30'));
    // Below the range: the notice must name the limits.
    field('led_timeout')!.value = '-1';
    await tapOn('Save');
    await settled(() => expect(notice()).toContain('between 0 and 32767'));
    // Nothing is 0: they stay on.
    field('led_timeout')!.value = '';
    field('led_identify_rgb')!.value = 'FF0000';
    await tapOn('Save');
    // Typed in capitals, kept in small letters.
    await settled(() => expect(SystemData.getDevice(device!.index)?.info.identify_rgb).toBe('ff0000'));

    await tapOn('Wifi Settings', 'Connect with a network', 'Connect Manually');
    await settled(() => field('ssid') ?? expect.fail('no dialog'));
    field('ssid')!.value = 'Home';
    field('password')!.value = 'home-sweet-home';
    await tapOn('Connect');
    // Joining the network again must mend the wrong address from the start, here in the phone's
    // record and below on the gateway.
    await settled(() => expect(SystemData.getDevice(device!.index)?.info.address).toBe('10.23.42.48'));
    expect(gateway.devices.find(({ about }) => about.id === device!.info.id)?.about.address).toBe('10.23.42.48');
  }, 30_000);

  it('tells what can be read of its filters and its log, however much it says it has', async () => {
    // The raw answers by path. The number of log entries is 2 to the power of 32, less 1, so a
    // list built in full would never be done.
    const told: Record<string, unknown> = {
      '/readName': 'fan.lan',
      '/readSoftware': { SerialNr: 64 },
      '/readFilter2': { Filter: [null, { Name: 'IN', ReplaceFilter: 'should' }] },
      '/readStatus': { State: 'MANUAL', LOGEntries: 4_294_967_295 },
    };
    road.home.addHost('10.23.42.48', ({ path }) => json(told[path]));
    const open = async (...names: string[]) => {
      new MViewPage({ id: 'settings', view: await MDeviceSettingsViewFactory.getView(addDirect()), asRoot: true });
      await tapOn('Device Information', ...names);
    };
    await open('Filter Informationen');
    // The place in the fan's list gives the number: the empty entry at 0 is passed over, and the
    // one at 1 is `Filter 1`. `textContent` joins title and value without a space.
    await settled(() => expect(document.body.textContent).toContain('Filter 1: Filter Changeshould be replaced'));
    await open('View Logs', 'Log Entry #4294967295');
    // 4294967295 - 4294967096 = 199, so this is the 200th entry from the newest, and it is there
    // only after more have been loaded.
    await tapOn('OK', 'Load more', 'Log Entry #4294967096');
  });

  it('goes from this phone alone', async () => {
    const [device] = fans();
    const asked = vi.spyOn(road.home.gateways.home, 'carryOut');
    new MViewPage({ id: 'settings', view: await MDeviceSettingsViewFactory.getView(device!) });
    await tapOn('Delete device');
    expect(document.querySelector('.dialog')?.textContent).toContain('Do you really want to delete the device?');
    // The first tap only asks; this one presses the button of the same name in the dialog.
    await tapOn('Delete device');
    await settled(() => expect(fans()).toEqual([]));
    // Rows may still read.
    const isRead = ([, method, values]: unknown[]): boolean =>
      method === 'GET' || Object(values).XC_FNC === 'readStates';
    // Apart from reading, nothing may have been asked of the gateway: its own entry for the fan
    // stays.
    expect(asked.mock.calls.filter((call) => !isRead(call))).toEqual([]);
  });

  it('has settings that are left by their own button after the setup', async () => {
    // The second argument says that the settings are opened straight after the setup, which gives
    // them the button `Done`.
    new MViewPage({ id: 'settings', view: await MDeviceSettingsViewFactory.getView(addDirect(), true) });
    await tapOn('Done');
    expect(MPageHandler.list()).toEqual(['below']);
  });
});
