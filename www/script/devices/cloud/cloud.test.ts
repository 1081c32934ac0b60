/** Devices behind outside clouds on the simulated home: added from their cloud's list, shown, commanded and brought up to date. */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { cloudDevices as devicesOfClouds } from '../../../../simulator/services/cloud-devices';
import { described } from '../../../../simulator/services/connections';
import { field, loseAnswer, notice, settled, tapOn, useHome } from '../../../../simulator/test-road';
import { CommandHandler } from '../../../modules/commandhandler';
import { SystemData } from '../../../modules/systemdata';
import { pause } from '../../core/async';
import type { DeviceInfo, DeviceRecord, StateMap } from '../../core/records';
import { runStorage } from '../../core/storage';
import { destroy, type View } from '../../core/view';
import { MCloudHandler } from '../../services/cloud';
import { MEvents } from '../../ui/events';
import { MUI } from '../../ui/mui';
import { MPageHandler } from '../../ui/pages';
import { openScreen } from '../../ui/routes';
import { MViewPage } from '../../ui/viewpage';
import { MDeviceDetailViewFactory } from '../details/factory';
import { afterCommand } from '../reads';
import { MDeviceListItemViewFactory } from '../rows/factory';
import { MSimpleListItemView } from '../rows/simple';
import { MDeviceSettingsViewFactory } from '../settings/factory';
import { press, storedDevice } from '../testing';
import '../index';
import { doseOf } from './garden';
import { cameraPreview } from './preview';

const road = useHome();
// The connections are added to the simulated account before each test, so a test may delete one
// without harm to the next. connections is declared further down, which works because this
// function runs only after the whole module has loaded.
beforeEach(() => {
  runStorage.setItem('accountAuth', `Basic ${btoa('home@example.com:home')}`);
  for (const cloud of ['homematic', 'tedee', 'enet', 'novoferm', 'gardena']) connections().add(cloud);
});
// Fake clocks are given back here and not in the tests, so that a failed test can't leave its
// clock to the next one.
afterEach(() => void vi.useRealTimers());
/** jsdom loads no pictures. These come at once, as wide and high as their address says, or "never". */
class LoadedImage {
  onload?: () => void;
  onerror?: () => void;
  naturalWidth = 0;
  naturalHeight = 0;
  private address = '';

  get src(): string {
    return this.address;
  }
  set src(address: string) {
    this.address = address;
    // The digits at the end of the address are the size: '640' gives 640 by 640. An address
    // without digits at its end gives 1.
    this.naturalWidth = this.naturalHeight = Number(/\d+$/.exec(address) ?? 1);
    // Answers in a microtask and looks for the handlers only then. Code that sets src first and
    // onload right after it is therefore still told.
    queueMicrotask(() => (address === 'never' ? this.onerror?.() : this.onload?.()));
  }
}
vi.stubGlobal('Image', LoadedImage);

/**
 * A function and not a value, so that each call reads the connections of the home that is there at
 * that moment.
 */
const connections = () => road.home.services.accounts[0]!.connections;

/**
 * Asks for the module as well, because devices of different clouds may bear the same id.
 */
const cloudDevices = (module: string) =>
  SystemData.getDevices(({ info }) => info.sys === 'cloudservice' && info.module === module);

/** Through "Add device" to the cloud's list, and back with what was ticked. */
async function added(module: string, ...choices: string[]): Promise<DeviceRecord[]> {
  openScreen('add-device', 2);
  await tapOn(...choices, 'Save');
  // The screen closes once the chosen devices are stored, so the list that is returned after this
  // is complete. It holds all devices of the module, those of earlier calls too.
  await settled(() => expect(document.querySelector('#add-device')).toBeNull());
  return cloudDevices(module);
}

/**
 * The row stays outside the document, so tests look into the returned element. Whoever needs the
 * end of the view has to destroy it himself.
 */
function shown(device: DeviceRecord): { row: HTMLElement; view: View } {
  const row = document.createElement('div');
  const view = MDeviceListItemViewFactory.getView(device)!;
  view.render(row);
  return { row, view };
}
/**
 * Gives the part of the path after 'icons/', such as 'switch/on.png', or undefined while the row
 * has no picture.
 */
const pictureOf = (row: HTMLElement) => row.querySelector('.device-row-icon')?.getAttribute('src')?.split('icons/')[1];
/**
 * The id defaults to the first one of the module, as 'hue-1', under which the simulated cloud can
 * answer. Given fields are spread last and may replace it.
 */
const cloudDevice = (module: string, fields: Partial<DeviceInfo> = {}): DeviceRecord =>
  storedDevice({ sys: 'cloudservice', module, id: `${module}-1`, connection: '1', ...fields });
/**
 * Resolves with the first argument of the callback, also when that is an error. A test that cares
 * has to look at the result, since nothing is thrown.
 */
const read = (device: DeviceRecord) => new Promise((done) => CommandHandler.getStatesForDevice(device, done));

describe('adding', { timeout: 30_000 }, () => {
  it('stores what the user has ticked, and offers only the rest after that', async () => {
    // Whatever came in besides the two ticked devices would land in others, which has to stay
    // empty.
    const [lamp, plug, ...others] = await added('hue', 'Light', 'Philips hue', 'Reading lamp', 'Coffee machine');
    expect(others).toEqual([]);
    expect(lamp).toMatchObject({ name: 'Reading lamp', room: 2, info: { id: 'hue-1', connection: '1' } });
    const [cloud] = SystemData.getGateways(({ info }) => info.sys === 'cloudservice');
    // The record of the cloud is made while adding, and the device has to name it by its index.
    expect(lamp!.info.gateway).toBe(cloud!.index);

    const { row } = shown(plug!);
    await read(plug!);
    // Goes all the way to the simulated cloud and back: the picture turns to 'on' only after the
    // command has worked.
    press(row.querySelector('[role=switch]'));
    await settled(() => expect(pictureOf(row)).toBe('switch/on.png'));

    openScreen('add-device', 2);
    await tapOn('Light', 'Philips hue');
    // A failure inside settled just means another try, so this waits until the list is there.
    const list = await settled(() => document.querySelector('.import-list') ?? expect.fail('no list'));
    expect(list.textContent).toContain('Attic lamp');
    expect(list.textContent).not.toContain('Reading lamp');
  });

  it('is followed by renaming and deleting, which its cloud needs not know of', async () => {
    const [lock] = await added('tedee', 'Doorlock', 'Tedee', 'Garden gate');
    new MViewPage({ id: 'device-settings', view: await MDeviceSettingsViewFactory.getView(lock!) });
    await settled(() => expect(field('name')?.value).toBe('Garden gate'));
    field('name')!.value = 'Back door';
    await tapOn('Save');
    await settled(() => expect(SystemData.getDevice(lock!.index)?.name).toBe('Back door'));
    // The old settings have to be gone before they are opened again under the same id, or the taps
    // below could meet the wrong form.
    await settled(() => expect(document.querySelector('#device-settings')).toBeNull());

    new MViewPage({ id: 'device-settings', view: await MDeviceSettingsViewFactory.getView(lock!) });
    await tapOn('Delete', 'Yes');
    await settled(() => expect(SystemData.getDevice(lock!.index)).toBeUndefined());
  });

  it('says what is missing, and looks again when the user wants it', async () => {
    connections().delete('hue');
    openScreen('add-device', 2);
    await tapOn('Light', 'Philips hue');
    await settled(() => expect(notice()).toContain('no stored cloud connection for Philips Hue'));
    connections().add('hue');
    // The list comes up on the same screen after the retry, without another walk through the
    // catalog.
    await tapOn('Retry', 'Attic lamp', 'Save');
    await settled(() => expect(cloudDevices('hue')).toHaveLength(1));
  });

  it('renews a Homematic IP device that has changed in its cloud, and leaves the user’s own choices as they are', async () => {
    const [heater] = await added('homematic', 'Heater', 'Homematic IP Cloud', 'Bathroom heating - Bathroom');
    expect(heater?.info.data).toBe('ip_heater');
    // The changed name makes the stored record differ from the cloud's, which is what gets the
    // device offered a second time. The two fields with an underscore stand for what the user has
    // chosen.
    Object.assign(heater!.info, { _isFav: true, _favOrder: 3, name: 'Old name' });
    // Bears the same id in another cloud. A lookup by id alone could overwrite it.
    const namesake = storedDevice({ sys: 'cloudservice', module: 'hue', id: heater!.info.id });
    SystemData.saveDevice(heater!);

    const again = await added('homematic', 'Heater', 'Homematic IP Cloud', 'Bathroom heating - Bathroom');
    // One device and the old index show that the record was renewed and not added again. The name
    // is the cloud's once more, while the favourite fields have survived.
    expect(again).toHaveLength(1);
    expect(again[0]).toMatchObject({
      index: heater!.index,
      info: { name: 'Bathroom heating', _isFav: true, _favOrder: 3 },
    });
    expect(SystemData.getDevice(namesake.index)?.info.module).toBe('hue');
  });
});

describe('rows', () => {
  it.each(Object.entries(devicesOfClouds()))('of %s devices send what these know', async (module, devices) => {
    const sent = vi.spyOn(CommandHandler, 'execute').mockReturnValue();
    // Takes out the fields that steer the simulation, so that told holds only what a cloud would
    // tell of the device.
    for (const { react, words, isOffline, ...told } of devices) {
      sent.mockClear();
      const device = cloudDevice(module, { ...told, states: described({ ...told, words }) });
      const { row, view } = shown(device);
      // Homematic's get the field that tells their kind when they are added.
      if (module !== 'homematic') expect(view.constructor, told.name).not.toBe(MSimpleListItemView);
      for (const control of row.querySelectorAll('.img-btn, [role=switch]')) press(control);
      // Looks only at what was sent at once. A row that holds a command back, as the thermostat
      // does, may send it when it is destroyed below, and mockClear drops that before the next
      // device.
      const commands = sent.mock.calls.map(([, { value }]) => value);
      // The direction matters: each command sent must be among those the device knows, but not
      // every known command has to be sent. A row without controls passes too.
      expect(Object.keys(told.commands ?? {}), told.name).toEqual(expect.arrayContaining(commands));
      destroy(view);
    }
  });

  it.each<[string, Partial<DeviceInfo>, StateMap, string]>([
    ['nuki', {}, { state: 'unlatching' }, 'nuki/door_unlatch.png'],
    ['nuki', {}, { state: 'constructor' }, 'nuki/door_stateless.png'],
    ['tedee', {}, { state: 'pulled' }, 'door/open.png'],
    ['novoferm', { data: 'garage' }, { online: true, state: 'partial' }, 'garage/ventilation.png'],
    ['enet', { type: 'blind' }, { position: 30 }, 'blind/off.png'],
    ['enet', { type: 'blind' }, { position: 75 }, 'blind/middle.png'],
    ['enet', { type: 'awning' }, { position: 10 }, 'awning/closed.png'],
    ['gardena', { type: 'valve' }, { state: 'manual_watering' }, 'irrigation/water.png'],
    ['uhoo', {}, { online: 0 }, 'uhoo/offline.png'],
  ])('of %s %j with %j', (module, fields, states, picture) => {
    const device = cloudDevice(module, fields);
    const { row } = shown(device);
    // The states come after the row was drawn, so this checks the update of a row and not its
    // first picture. The state 'constructor' in the table is a name that every object inherits: it
    // must not be found as a picture and has to end at the stateless one.
    CommandHandler.setStates(device, states);
    expect(pictureOf(row)).toBe(picture);
  });

  /** What counts as out of reach differs from cloud to cloud. */
  it.each<[string, Partial<DeviceInfo>, StateMap, boolean]>([
    ['hue', {}, { state: 'on', online: 0 }, true],
    ['enet', { type: 'switch' }, { power: 'on', online: 0 }, false],
    ['enet', { type: 'switch' }, { power: 'on', online: false }, true],
    ['enet', { type: 'scene' }, { online: false }, false],
    ['novoferm', { data: 'garage' }, { state: 'closed' }, true],
    ['novoferm', { data: 'garage' }, { online: false }, true],
    ['novoferm', { data: 'garage' }, { state: 'closed', online: true }, false],
    ['netatmo', { states: { rain: {} } }, { rain: 2 }, true],
    ['netatmo', { states: { rain: {} } }, { rain: 2, rf_status: 60 }, false],
    ['netatmo', { states: { rain: {} }, type: 'NHC' }, { rain: 2 }, false],
  ])('of %s %j with %j are offline: %s', (module, fields, states, isOffline) => {
    const device = cloudDevice(module, fields);
    const { row } = shown(device);
    // For enet only false counts as offline, and 0 does not, while hue takes 0 for offline. A
    // garage door is offline as long as online is missing. Netatmo with rain but no rf_status is
    // offline, unless its type is 'NHC'.
    CommandHandler.setStates(device, states);
    expect(row.textContent?.includes('Device is offline')).toBe(isOffline);
  });

  it.each<[string, Partial<DeviceInfo>, string]>([
    ['nuki', {}, 'no connection'],
    ['novoferm', { data: 'garage' }, 'no connection'],
    ['nest', { type: 'thermostat' }, 'no connection'],
    ['hue', {}, 'Device is offline'],
  ])('of %s take commands also while the cloud doesn’t tell how the device is', (module, fields, told) => {
    const device = cloudDevice(module, fields);
    const { row } = shown(device);
    const isCovered = () => !!row.querySelector('.covered');
    // Stands for a cloud that gives no answer. The row has to say so and yet stay uncovered, so
    // that its buttons can still be pressed.
    CommandHandler.showNoConnectionForSubscriber(device.index);
    expect([row.textContent?.includes(told), isCovered()]).toEqual([true, false]);
    // Now the cloud itself says that the device is offline, which is something else than silence:
    // the row gets covered.
    CommandHandler.setStates(device, { online: false, state: 'opening' });
    // A thermostat says so in place of the temperature.
    expect(isCovered()).toBe(module !== 'nest');
  });

  it('tell when a lock has not taken a command, and show what it is at', async () => {
    const lock = cloudDevice('nuki');
    const { row } = shown(lock);
    // Only the command is faked. Reading still reaches the simulated cloud, and as no states were
    // set before, the picture of the locked door below can come only from a read after the
    // failure.
    vi.spyOn(MCloudHandler.prototype, 'executeCommand').mockImplementation((_command, done) => done?.('refused'));
    press(row.querySelectorAll('.img-btn')[1]);
    await settled(() => expect(notice()).toContain('could not be reached'));
    await settled(() => expect(pictureOf(row)).toBe('nuki/door_lock.png'));
  });

  it('of lights go back without a word when a command has failed', async () => {
    const lamp = cloudDevice('hue', { commands: { brightness: {} } });
    // Read first, so that the value kept in before is a real state and not that of a row that
    // knows nothing yet.
    await read(lamp);
    const { row } = shown(lamp);
    const toggle = row.querySelector('[role=switch]')!;
    const before = toggle.ariaChecked;
    vi.spyOn(MCloudHandler.prototype, 'executeCommand').mockImplementation((_command, done) => done?.('refused'));
    press(toggle);
    // Nothing can be waited for where nothing should happen. The pause gives a wrong notice the
    // time to appear.
    await pause(50);
    expect([notice(), toggle.ariaChecked]).toEqual(['', before]);
  });

  it('of scenes tell that the cloud is out of reach, and a failed start, which no state shows', async () => {
    const scene = cloudDevice('enet', { type: 'scene' });
    // A scene has no state to read, and the callback still comes, with null and no error.
    expect(await read(scene)).toBeNull();
    const { row } = shown(scene);
    CommandHandler.showNoConnectionForSubscriber(scene.index);
    expect(row.textContent).toContain('no connection');
    vi.spyOn(MCloudHandler.prototype, 'executeCommand').mockImplementation((_command, done) => done?.('refused'));
    press(row.querySelector('.img-btn'));
    await settled(() => expect(notice()).toContain('could not be reached'));
  });

  it('don’t call a door locked that has opened, when only the cloud’s answer got lost', async () => {
    const lock = cloudDevice('nuki');
    await read(lock);
    const { row } = shown(lock);
    // The command reaches the lock and only its answer is lost. The row must therefore look at the
    // lock itself before it speaks of a failure.
    loseAnswer(road.home, '/nuki/command');
    press(row.querySelectorAll('.img-btn')[0]);
    await settled(() => expect(pictureOf(row)).toBe('nuki/door_unlock.png'));
    // The picture is right already. A late notice of failure would come within this pause, and
    // then the text below would differ.
    await pause(50);
    expect(notice()).toBe('Lock is opening');
  });

  it('don’t take a falling battery for a lock that has opened', async () => {
    const lock = cloudDevice('tedee');
    await read(lock);
    const { row } = shown(lock);
    // Changed after the first read, so the next one differs from what the row knows, though the
    // lock hasn't moved. Comparing whole states would take that for success.
    road.home.services.cloud.tedee![0]!.states.battery = 12;
    // Kept and bound before the spy replaces it. Calling road.home.http inside the replacement
    // would call the replacement again without end.
    const http = road.home.http.bind(road.home);
    vi.spyOn(road.home, 'http').mockImplementation((request) =>
      request.url.endsWith('/command') ? Promise.reject(new Error('time-out')) : http(request),
    );
    press(row.querySelectorAll('.img-btn')[0]);
    await settled(() => expect(notice()).toContain('could not be reached'));
    // The new battery level proves that the lock was read after the command, and that the notice
    // came in spite of the difference.
    expect(row.textContent).toContain('12 %');
  });

  it('of an awning show where it has arrived', async () => {
    // The clock has to be fake before the row exists, so that every timer it starts can be moved
    // on by the test.
    vi.useFakeTimers();
    vi.spyOn(CommandHandler, 'execute').mockImplementation((_index, _command, _flag, done) => done?.(null));
    const asked = vi.spyOn(CommandHandler, 'getStatesForDevice').mockImplementation((_device, done) => done?.(null));
    const { row, view } = shown(cloudDevice('enet', { type: 'awning', commands: { out: {} } }));
    press(row.querySelector('.img-btn'));
    await vi.advanceTimersByTimeAsync(29_000);
    // Reads within the first 29 seconds may be any number. What counts is exactly one more in the
    // minute after that, when the awning has had time to arrive.
    const early = asked.mock.calls.length;
    await vi.advanceTimersByTimeAsync(60_000);
    expect(asked.mock.calls.length).toBe(early + 1);
    destroy(view);
  });

  it('of a garage door follow it until it is open, though its cloud is slow to see it move', async () => {
    vi.useFakeTimers();
    const door = cloudDevice('novoferm', { data: 'garage' });
    CommandHandler.setStates(door, { online: true, state: 'closed' });
    // One entry is used up by each read. The first two still say 'closed', and a row that stopped
    // at an unchanged state would never get to 'opened'.
    const told = ['closed', 'closed', 'opening', 'opened', 'opened'];
    vi.spyOn(CommandHandler, 'execute').mockImplementation((_index, _command, _flag, done) => done?.(null));
    vi.spyOn(CommandHandler, 'getStatesForDevice').mockImplementation((device, done) => {
      CommandHandler.setStates(device, { state: told.shift()! });
      done?.(null);
    });
    const { row, view } = shown(door);
    press(row.querySelector('.img-btn'));
    await vi.advanceTimersByTimeAsync(60_000);
    // The one entry left shows that four reads were made and that the row stopped asking once the
    // door was open, though the clock ran for a full minute.
    expect([pictureOf(row), told]).toEqual(['garage/open.png', ['opened']]);
    destroy(view);
  });

  it('of a mower say what it does once it does it', async () => {
    const mower = cloudDevice('gardena', { type: 'mower', commands: { park_until_next_timer: {} } });
    const { row } = shown(mower);
    const buttons = row.querySelectorAll('.img-btn');
    // The row offers only what the device can do: with one known command there is one button.
    expect(buttons).toHaveLength(1);
    press(buttons[0]);
    await settled(() => expect(notice()).toContain('returns to station'));
    // The state is read from the store under index and name, which shows that the answer of the
    // cloud has come in and not just the notice.
    await settled(() => expect(CommandHandler.getCurrentState(`${mower.index}:status`)).toBe('parked_timer'));
  });
});

describe('a Nest thermostat', () => {
  const PAIR = { target_temperature_low_c: 19, target_temperature_high_c: 24 };
  // Both set points are in force in this mode: 19 below and 24 above. Tests spread it and change
  // single fields.
  const COUPLE = { online: true, mode: 'heat-cool', hvac_mode: 'heat-cool', temperature_scale: 'C', ...PAIR };
  // Turns on the fake clock and lets each command succeed at once without sending it. commands()
  // gives pairs of command and value, as ['tempHighTo', 24.5], and is a function because commands
  // may go out later.
  function thermostat(states: StateMap) {
    vi.useFakeTimers();
    const device = cloudDevice('nest', { type: 'thermostat', commands: { tempLowTo: {}, tempHighTo: {} } });
    CommandHandler.setStates(device, states);
    const sent = vi.spyOn(CommandHandler, 'execute').mockImplementation((_index, _command, _flag, done) => done?.());
    const { row, view } = shown(device);
    const [down, up] = row.querySelectorAll('.img-btn');
    const commands = () => sent.mock.calls.map(([, { value, ext }]) => [value, ext]);
    return { device, row, view, commands, up: () => press(up), down: () => press(down) };
  }

  it('gets what the user has set, whatever its cloud tells meanwhile', async () => {
    const { device, row, up, commands } = thermostat(COUPLE);
    // Picks the upper set point, which the buttons then change: one tap takes 24 to 24.5.
    press(row.querySelectorAll('.nest-target')[1]);
    up();
    await vi.advanceTimersByTimeAsync(1000);
    // The cloud still tells the old 24 while the new value waits to be sent. The row must not jump
    // back to it, or the wrong value would go out.
    CommandHandler.setStates(device, PAIR);
    expect(row.querySelectorAll('.nest-target')[1]?.textContent).toContain('24.5');
    await vi.advanceTimersByTimeAsync(600);
    expect(commands()).toEqual([['tempHighTo', 24.5]]);
  });

  it('is read after the commands of others, as a scene’s, and not after its row’s own', async () => {
    const { device, up } = thermostat(COUPLE);
    const asked = vi.spyOn(CommandHandler, 'getStatesForDevice').mockReturnValue();
    // Counts only reads of this device, so that requests for others don't matter.
    const reads = (): number => asked.mock.calls.filter(([{ index }]) => index === device.index).length;
    up();
    await vi.advanceTimersByTimeAsync(30_000);
    expect(reads()).toBe(0);
    // afterCommand returns a function, which is called right here as if a scene had sent the
    // command. Half a minute later there is one read, where the row's own tap had led to none.
    afterCommand(device, { value: 'tempLowTo', ext: 21 })();
    await vi.advanceTimersByTimeAsync(30_000);
    expect(reads()).toBe(1);
  });

  it('gets one command for several taps, also when the list is left at once', async () => {
    const states = { ...COUPLE, mode: 'heat', hvac_mode: 'heat', target_temperature_c: 20 };
    const { row, view, commands } = thermostat(states);
    const up = row.querySelectorAll('.img-btn')[1];
    for (let tap = 0; tap < 5; tap++) {
      // Five taps of half a degree take 20 to 22.5. They are 200 ms apart, and the command keeps
      // waiting as long as another tap follows.
      for (const touch of ['touchstart', 'touchend']) up?.dispatchEvent(new Event(touch));
      await vi.advanceTimersByTimeAsync(200);
    }
    expect(commands()).toEqual([]);
    // Leaving the list must not lose the value: it is sent at once and without waiting for the
    // timer.
    destroy(view);
    expect(commands()).toEqual([['tempLowTo', 22.5]]);
    // Lets the time of the held command pass, to show that it isn't sent a second time after the
    // view has gone.
    await vi.advanceTimersByTimeAsync(5000);
    expect(commands()).toHaveLength(1);
  });

  it('keeps its two set points apart, and both within its lock', async () => {
    const { row, up, down } = thermostat({ ...COUPLE, target_temperature_low_c: 23.5 });
    // One step up would bring the lower set point to 24, onto the upper one, so it has to stay at
    // 23.5.
    up();
    expect(row.querySelector('.nest-target')?.textContent).toContain('23.5');
    // Both values lie outside the lock, 19 below 20 and 24 above 22, and are pulled to its two
    // ends.
    const locked = thermostat({ ...COUPLE, is_locked: true, locked_temp_min_c: 20, locked_temp_max_c: 22 });
    locked.up();
    expect([...locked.row.querySelectorAll('.nest-target span')].map((value) => value.textContent)).toEqual([
      '20',
      '22',
    ]);
    down();
  });
});

// Limits are divided by 60 for the user: 300 to 7200 becomes 5 to 120. A step of 10 would be a
// sixth of a minute and is raised to 1. The choice starts at the lower end.
it.each([
  [
    { min: 60, max: 3600, step: 60 },
    { range: [1, 60], step: 1, start: 1 },
  ],
  [
    { min: 300, max: 7200, step: 10 },
    { range: [5, 120], step: 1, start: 5 },
  ],
])('a valve that takes %j is offered %j', (value, minutes) =>
  expect(doseOf({ sys: 'cloudservice', commands: { run: { value } } }, 'run')).toEqual(minutes),
);

it('every screen of a cloud device shows the states that its cloud tells', async () => {
  for (const [module, id, fields, expected] of [
    ['nest', 'nest-1', { type: 'thermostat' }, '20.5 °C'],
    ['gardena', 'gardena-1', { type: 'mower' }, 'Parked timer'],
    ['gardena', 'gardena-2', { type: 'valve' }, 'No error messages'],
    ['netatmo', 'netatmo-2', { states: { wind_direction: {} } }, 'Southwest'],
  ] as const) {
    // Each id belongs to a device of the simulated cloud, so the expected text has to come from a
    // real read and not from states set by the test. Destroying the view ends it before the next
    // one is drawn.
    const view = await MDeviceDetailViewFactory.getView(cloudDevice(module, { id, ...fields }));
    const screen = document.createElement('div');
    view?.render(screen);
    await settled(() => expect(screen.textContent).toContain(expected));
    destroy(view);
  }
});

it.each([
  ['netatmo', {}, false],
  ['uhoo', {}, false],
  ['gardena', { type: 'valve' }, false],
  ['gardena', { type: 'mower' }, true],
])('the screen of %s %j is covered after a failed read: %s', async (module, fields, isCovered) => {
  const asked = vi.spyOn(CommandHandler, 'getStatesForDevice');
  // The cast lets a plain error object through where the callback's type would refuse it.
  asked.mockImplementation((_device, done) => done?.({ code: '1', msg: 'no' } as never));
  const view = await MDeviceDetailViewFactory.getView(cloudDevice(module, fields));
  const screen = document.createElement('div');
  view?.render(screen);
  // Without this, the rows that expect no cover would also pass if the screen had never asked for
  // states.
  expect(asked).toHaveBeenCalled();
  expect([screen.classList.contains('covered'), !!screen.querySelector('.device-message')]).toEqual([
    isCovered,
    isCovered,
  ]);
  destroy(view);
});

it('the dial of a light stays where the user has left it, until he switches the light', async () => {
  const lamp = cloudDevice('hue', { commands: { on: {}, brightness: {} } });
  CommandHandler.setStates(lamp, { online: true, state: 'on', brightness: 20 });
  // Keeps the simulated cloud from answering, so that only the calls of setStates below can move
  // the dial.
  vi.spyOn(CommandHandler, 'getStatesForDevice').mockReturnValue();
  vi.spyOn(CommandHandler, 'execute').mockReturnValue();
  const view = await MDeviceDetailViewFactory.getView(lamp);
  const screen = document.createElement('div');
  view?.render(screen);
  const dial = screen.querySelector('[role=slider]')!;
  dial.dispatchEvent(new KeyboardEvent('keydown', { key: 'End' }));
  dial.dispatchEvent(new KeyboardEvent('keyup', { key: 'End' }));
  const level = dial.ariaValueNow;
  // Comes after the user's choice of 100 and must not move the dial, as the cloud may still be
  // telling an older level.
  CommandHandler.setStates(lamp, { brightness: 30 });
  expect([level, dial.ariaValueNow]).toEqual(['100', '100']);
  // Switching ends the hold of the user's choice: the 40 that follows is shown, where the 30
  // before was not.
  press(screen.querySelector('[role=switch]'));
  CommandHandler.setStates(lamp, { brightness: 40 });
  expect(dial.ariaValueNow).toBe('40');
  destroy(view);
});

it.each([
  ['ivideon', 'when the phone wakes up', () => MEvents.trigger(MEvents.APP_RESUME)],
  ['doorbird', 'when the phone wakes up', () => MEvents.trigger(MEvents.APP_RESUME)],
  ['ivideon', 'by itself after a lost one', () => vi.advanceTimersByTime(10_000)],
])('%s shows the present picture again %s', async (module, _when, pass) => {
  // Only intervals are faked. Timeouts stay real, so that settled and the simulated network go on
  // while the ten seconds of the third row are jumped over.
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval'] });
  connections().add(module);
  const network = vi.spyOn(road.home, 'http').mockRejectedValue(new Error('cut'));
  const { row, view } = shown(cloudDevice(module, { id: '100-abc' }));
  MPageHandler.current()!.view.append(row);
  await settled(() => expect(row.textContent).toContain(MUI.text('no_connection')));
  // The network is back before pass runs, so the very next request can bring a picture. Until then
  // the row has to keep saying that there is no connection.
  network.mockRestore();
  pass();
  await settled(() => expect(row.querySelector('.camera-preview img:not([hidden])')).not.toBeNull());
  expect(row.textContent).not.toContain(MUI.text('no_connection'));
  destroy(view);
});

it.each(['never', '22000'])('a camera’s last picture stays where the next one can’t be shown: %s', async (next) => {
  const { element, show } = cameraPreview('row', 'Front door');
  for (const url of ['640', next]) {
    show(null, { url });
    // Gives the microtask of the stubbed image its turn, so that the first picture is in place
    // before the second is tried.
    await pause(0);
  }
  // 'never' fails to load, while '22000' does load and is turned down for its size. In both cases
  // the picture before it stays, together with the message.
  expect([element.querySelector('img')?.getAttribute('src'), element.textContent]).toEqual(['640', 'no connection']);
});

it('a blind that its cloud can’t reach any more is shown where it was', async () => {
  const blind = cloudDevice('enet', { id: 'enet-2', type: 'blind', commands: { up: {} }, states: { rotation: {} } });
  const view = await MDeviceDetailViewFactory.getView(blind);
  const screen = document.createElement('div');
  view?.render(screen);
  await settled(() => expect(screen.textContent).toContain('40 %'));
  // Takes the whole cloud off the network after the position is known. The read that follows
  // fails, but read still resolves and the test goes on.
  road.home.removeHost('cloud.sim');
  await read(blind);
  press(screen.querySelector('.device-buttons .img-btn'));
  await settled(() => expect(notice()).toContain('could not be reached'));
  // A position of 120 lies beyond the end of the scale. The screen ignores it and keeps the 40 it
  // last knew.
  CommandHandler.setStates(blind, { position: 120 });
  expect(screen.textContent).toContain('40 %');
  destroy(view);
});
