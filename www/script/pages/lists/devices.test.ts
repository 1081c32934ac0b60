/*
 * Runs the device lists against a small home: which devices are selected, in which order
 * favourites come, when states are read and how unreadable ones look, and what covered lists and
 * the tablet's menu do after a change. A case stores its devices first, then opens a list as a
 * page, and checks the drawn rows or the calls that were spied on. The clock is a fake one, so
 * timed work goes on when a case advances it, mostly through `settled`. Spies and the demo mode
 * are shared between cases and are set back after each.
 */
import { afterEach, beforeAll, beforeEach, describe, expect, it, vi } from 'vitest';
import { CommandHandler } from '../../../modules/commandhandler';
import { SystemData } from '../../../modules/systemdata';
import type { GatewayObject } from '../../core/gateway';
import { MDemoHandler, MRemoteHandler } from '../../core/modes';
import type { DeviceRecord, SceneRecord } from '../../core/records';
import { views } from '../../core/registry';
import { View } from '../../core/view';
import '../../devices';
import { emptyHome, press, storedDevice } from '../../devices/testing';
import { MCloudHandler } from '../../services/cloud';
import { MGateway } from '../../services/gateway';
import { MHeartbeat } from '../../services/heartbeat';
import { loadTexts } from '../../texts';
import { MEvents } from '../../ui/events';
import { MUI } from '../../ui/mui';
import { MNoty } from '../../ui/noty';
import { MPageHandler } from '../../ui/pages';
import { MViewPage } from '../../ui/viewpage';
import { cameraList } from './cameras';
import { MDevicesListView } from './devices';
import { MTabletDeviceListView, openDeviceList } from './groups';
import { type Selection, selectDevices } from './selection';

beforeAll(() => loadTexts());
beforeEach(() => {
  vi.useFakeTimers();
  emptyHome({ _primary: true });
  MUI.init();
  // The promise gives the devices that could not be read, so an empty list means that everything
  // answered.
  vi.spyOn(CommandHandler, 'getStatesForDevices').mockResolvedValue([]);
});
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
  // A plain field, which restoring the mocks doesn't reset.
  MDemoHandler._isDemo = false;
});

/**
 * With `asRoot` false the page lies on top of the one before, and `MPageHandler.back()` returns to
 * that.
 */
const open = (view: View, id = 'list', asRoot = true): MViewPage => new MViewPage({ id, view, asRoot });
const titles = (): (string | null)[] =>
  [...MPageHandler.current()!.view.querySelectorAll('.device-row-title, .scene')].map((row) => row.textContent);
/**
 * Undefined when the row has no message, but also when there is no row of that name.
 */
const message = (name: string): string | undefined =>
  [...document.querySelectorAll('.device-row')]
    .find((row) => row.querySelector('.device-row-title')?.textContent === name)
    ?.querySelector('.device-row-message')
    ?.textContent?.trim();
/**
 * The asynchronous form also lets promises go on between the timers, which chained requests need.
 */
const settled = (): Promise<unknown> => vi.advanceTimersByTimeAsync(300);

// Room and group add up instead of narrowing each other: Socket comes by room 3, Lamp by its group
// although it is in room 5. An empty selection gives nothing, not everything.
it.each<[string, Selection, string[]]>([
  ['a room or a group', { room: 3, group: 'light' }, ['Socket', 'Lamp']],
  ['a group alone', { group: 'light' }, ['Lamp']],
  ['all', { all: true }, ['Socket', 'Lamp', 'Roomless']],
  ['nothing', {}, []],
])('selects %s', (_case, selection, expected) => {
  storedDevice({ data: 'switch' }, 'Socket', 3);
  storedDevice({ data: 'dimmer' }, 'Lamp', 5);
  storedDevice({ data: 'switch' }, 'Roomless');
  expect(selectDevices(selection).map(({ name }) => name)).toEqual(expected);
});

describe('favourites', () => {
  // Draws a scene with the class that `titles` looks for.
  class SceneRow extends View {
    constructor(private readonly scene: SceneRecord) {
      super();
    }
    render(container: HTMLElement): void {
      container.append(
        Object.assign(document.createElement('p'), { className: 'scene', textContent: this.scene.name }),
      );
    }
  }
  const favorites = (): MDevicesListView => new MDevicesListView().filterByFavorite(true).showScenes(true);

  it('come in one sequence, without the action scenes that the gateway has no more', async () => {
    views.register({ MSimpleSceneListItemView: SceneRow });
    // Stored out of sequence on purpose. The places 0 to 3 run through devices, scenes and actions
    // alike, and a favourite without a place comes last.
    storedDevice({ _isFav: true }, 'New');
    storedDevice({ _isFav: true, _favOrder: 3 }, 'Third');
    storedDevice({ _isFav: true, _favOrder: 0 }, 'Device');
    SystemData.addScene({ name: 'Scene', _isFav: true, _favOrder: 1 });
    const gateway = MGateway.getLocalPrimary()!.index;
    SystemData.updateAction({ id: 7, gateway, name: 'Action', fav: true, _favOrder: 2 });
    SystemData.updateAction({ id: 8, gateway, name: 'Deleted', fav: true, _favOrder: 4 });
    SystemData.updateAction({ id: 9, gateway, name: 'Plain', fav: false });
    // The gateway names 7, 9 and 12. Action 8 is missing, so it is dropped although it is a
    // favourite with a place; 9 is no favourite, and 12 has no record in the app.
    vi.spyOn(MGateway, 'getUXA').mockReturnValue({
      _executeRequest: (_path, _params, _options, done) => done(null, { 7: [], 9: [], 12: { notification: {} } }),
    } as GatewayObject);
    open(favorites());
    await settled();
    expect(titles()).toEqual(['Device', 'Scene', 'Action', 'Third', 'New']);
  });
});

describe('states', () => {
  // The connection and the id are the keys under which a device's states stand in the answer.
  const cloudDevice = (module: string, id: string): DeviceRecord =>
    storedDevice({ sys: 'cloudservice', module, id, connection: 'c' }, id);

  it('come from one cloud after another', async () => {
    const asked: string[] = [];
    const answers: (() => void)[] = [];
    vi.spyOn(MCloudHandler.prototype, 'getModuleStates').mockImplementation((module, done) => {
      asked.push(module);
      // The answer is held back until the case gives it, which shows that the second cloud isn't
      // asked before the first has answered. Two devices of one cloud take a single request.
      answers.push(() => done(null, { c: { there: { states: { state: 'on' } }, bulb: { states: { state: 'off' } } } }));
    });
    const [there, gone, bulb] = [
      cloudDevice('netatmo', 'there'),
      cloudDevice('netatmo', 'gone'),
      cloudDevice('hue', 'bulb'),
    ];
    // A state from before. The answer doesn't mention this device, so the old value must give way
    // to '?' and the row must say that it is offline.
    CommandHandler.setState(`${gone!.index}:state`, 'old');
    open(new MDevicesListView().showAll(true));
    expect(asked).toEqual(['netatmo']);
    answers[0]!();
    await settled();
    expect(asked).toEqual(['netatmo', 'hue']);
    answers[1]!();
    await settled();
    const states = [there, gone, bulb].map((device) => CommandHandler.getCurrentState(`${device!.index}:state`));
    expect(states).toEqual(['on', '?', 'off']);
    expect(['there', 'gone'].map(message)).toEqual([undefined, MUI.text('device_offline')]);
  });

  it('of drives that tell nothing are asked for one by one, and not in the demo', async () => {
    const sent: string[] = [];
    // Without a gateway record there is no gateway object either, as for the drive that names
    // gateway 99.
    vi.spyOn(MGateway, 'getUXA').mockImplementation(
      (record) =>
        (record ?? null) &&
        ({
          _executeRequest: (name, params, _options, done) => {
            sent.push(`${name} ${params?.type} ${params?.adr}`);
            // The delay leaves room for requests to overlap if they weren't sent one by one. Two
            // drives take 20 ms, well within `settled`.
            setTimeout(() => done(null, {}), 10);
          },
          getStates: (_handler, _options, done) => {
            sent.push('states');
            done(null, {});
          },
        } as GatewayObject),
    );
    const { index } = MGateway.getFirstGw()!;
    storedDevice({ type: 'ER', address: '1', gateway: index });
    storedDevice({ type: 'ER', address: '2', gateway: 99 });
    storedDevice({ type: 'ER', address: '3', gateway: index });
    const list = new MDevicesListView().showAll(true);
    open(list);
    // Comes while the reading that began with the opening is still under way. Each drive is
    // nevertheless asked once, and the other states follow last.
    list.refreshStates();
    await settled();
    expect(sent).toEqual(['refreshSC ER 1', 'refreshSC ER 3', 'states']);
    MDemoHandler._isDemo = true;
    list.refreshStates();
    await settled();
    // Still the three from before: the demo sends nothing.
    expect(sent).toHaveLength(3);
  });

  it('are read again whenever news were missed, for the list that is seen', () => {
    const read = vi.mocked(CommandHandler.getStatesForDevices);
    storedDevice({ type: 'IT', data: 'switch' });
    open(new MDevicesListView().showAll(true));
    // Two lists are open from here on, yet the counts below rise by one at a time, because the
    // covered list doesn't read.
    open(new MDevicesListView().showAll(true), 'above', false);
    const returned = vi.spyOn(MHeartbeat, 'getReturnedGateways').mockReturnValue([]);
    // Forgets the readings caused by opening the lists, but keeps the mocked result.
    read.mockClear();
    MEvents.trigger(MEvents.HEARTBEAT_OK);
    expect(read).not.toHaveBeenCalled();
    // Nobody hears a gateway that has fallen silent.
    const lost = vi.spyOn(MHeartbeat, 'getLostGateways').mockReturnValue([MGateway.getFirstGw()!]);
    MEvents.trigger(MEvents.HEARTBEAT_FAILED);
    expect(read).toHaveBeenCalledOnce();
    lost.mockReturnValue([]);
    read.mockClear();
    // The same event with no gateway lost but one returned: what it sent in between was missed, so
    // this counts as well.
    returned.mockReturnValue([MGateway.getFirstGw()!]);
    MEvents.trigger(MEvents.HEARTBEAT_FAILED);
    expect(read).toHaveBeenCalledOnce();
    MEvents.trigger(MEvents.APP_RESUME);
    expect(read).toHaveBeenCalledTimes(2);
    window.dispatchEvent(new Event('online'));
    // In the local network, being online again causes no reading; the same event does so below, in
    // remote mode.
    expect(read).toHaveBeenCalledTimes(2);
    SystemData.saveGateway({ ...MGateway.getFirstGw()!, info: { sys: 'uxa', _cloudAccessActive: true } });
    MRemoteHandler.toggleRemote();
    expect(read).toHaveBeenCalledTimes(3);
    window.dispatchEvent(new Event('online'));
    expect(read).toHaveBeenCalledTimes(4);
    // No message comes through the cloud.
    vi.advanceTimersByTime(30_000);
    expect(read).toHaveBeenCalledTimes(5);
    // The mode outlasts the case, and `afterEach` doesn't reset it.
    MRemoteHandler.toggleRemote();
  });

  it('that can’t be read are no present ones, until the gateway has answered', async () => {
    const warned = vi.spyOn(MNoty, 'warning');
    const door = storedDevice({ type: 'HM', data: 'contact', gateway: MGateway.getFirstGw()!.index }, 'Door');
    CommandHandler.setState(`${door.index}:state`, 'closed');
    open(new MDevicesListView().showAll(true));
    await settled();
    const row = document.querySelector('.device-row')!;
    expect([row.matches('.unknown'), message('Door')]).toEqual([false, undefined]);
    // The network joins later than the app wakes up.
    vi.mocked(CommandHandler.getStatesForDevices).mockImplementation(async (devices) => devices);
    MEvents.trigger(MEvents.APP_RESUME);
    await settled();
    // The stored 'closed' is no longer shown as present, although it was never overwritten here.
    // The row changes at once, while the notice waits: there is none after 300 ms, and one within
    // the next 20 seconds.
    expect([row.matches('.unknown'), message('Door')]).toEqual([true, MUI.text('device_offline')]);
    expect(warned).not.toHaveBeenCalled();
    await vi.advanceTimersByTimeAsync(20_000);
    expect(warned).toHaveBeenCalledOnce();
    vi.mocked(CommandHandler.getStatesForDevices).mockResolvedValue([]);
    // No event is triggered here. The list tries again by itself, and the first successful reading
    // clears the mark.
    await vi.advanceTimersByTimeAsync(30_000);
    expect([row.matches('.unknown'), message('Door')]).toEqual([false, undefined]);
  });

  it('reach the rows that are seen, whatever happens in the lists below them', async () => {
    const device = storedDevice({ type: 'IT', data: 'switch' }, 'Lamp', 1);
    // The file name alone, without the path, so that the icons of both lists can be compared.
    const icon = (): string | undefined =>
      MPageHandler.current()!
        .view.querySelector<HTMLImageElement>('.device-row-icon')
        ?.src.replace(/^.*icons\//, '');
    const turn = (state: string): void => CommandHandler.setState(`${device.index}:switchState`, state);
    const below = new MDevicesListView().filterByRoom(1);
    open(below);
    open(new MDevicesListView().showAll(true), 'above', false);
    // Redrawing the covered list must not take the state subscriptions from the rows on top, which
    // show the same device.
    below.recreate();
    turn('on');
    const on = icon();
    turn('off');
    expect(icon()).not.toBe(on);
    MPageHandler.back();
    // The lower list is seen again, and its rows have to follow the state although it was redrawn
    // while covered.
    turn('on');
    expect(icon()).toBe(on);
    await settled();
    turn('off');
    expect(icon()).not.toBe(on);
  });

  it('still reach the rows that are seen when a second tap has opened nothing more', () => {
    const bell = storedDevice({ type: 'IT', data: 'switch', module: 'doorbird' }, 'Bell');
    // The second call makes a list of its own, with its own subscription to new devices, but no
    // page opens for it.
    for (const _ of [1, 2]) openDeviceList(cameraList());
    const drawn = vi.spyOn(CommandHandler, 'clearSubscribers');
    MEvents.trigger(MEvents.DEVICE_ADDED, bell.index);
    // One redraw clears the subscribers once. A second call would mean that the list without a
    // page still listens, and takes the states from the rows that are seen.
    expect(drawn).toHaveBeenCalledOnce();
  });
});

// Garden is found by its group and Bell by its module; Lamp fits neither.
it('lists as cameras all that the tile of this name stands for, and door stations', () => {
  storedDevice({ sys: 'cloudservice', module: 'nest', type: 'camera' }, 'Garden');
  storedDevice({ module: 'doorbird', type: 'doorstation' }, 'Bell');
  storedDevice({ type: 'IT', data: 'switch' }, 'Lamp');
  open(cameraList());
  expect(titles()).toEqual(['Garden', 'Bell']);
});

it('notes what changes while another page covers it, and shows it when it is seen again', async () => {
  const list = new MDevicesListView().showAll(true).setEmptyInfo({ title: 'Nothing' });
  // Subscribes as the camera list does, so that the redraw is asked for while the list is covered.
  list.scope.add(MEvents.on(MEvents.DEVICE_ADDED, () => list.recreate()));
  open(list);
  expect(document.querySelector('.empty-list-view')?.textContent).toBe('Nothing');
  open(new MDevicesListView(), 'above', false);
  // Stored after the lower list was drawn empty, so its row can appear only through a later
  // redraw.
  const device = storedDevice({}, 'Lamp');
  MEvents.trigger(MEvents.DEVICE_ADDED, device.index);
  MPageHandler.back();
  await settled();
  expect(titles()).toEqual(['Lamp']);
});

it('follows on tablets when a device changes its kind, and stays at the group that is shown', async () => {
  // The target puts this switch among the lights, so the two devices start in different groups.
  const lamp = storedDevice({ type: 'IT', data: 'switch', _target: 'light' }, 'Lamp');
  storedDevice({ type: 'IT', data: 'switch' }, 'Socket');
  open(new MTabletDeviceListView());
  const menu = (): HTMLElement[] => [...document.querySelectorAll<HTMLElement>('.menu-item')];
  // One entry more than there are groups: two groups give three, and after the change one group
  // gives two.
  expect(menu()).toHaveLength(3);
  press(menu()[1]);
  expect(titles()).toEqual(['Socket']);
  // Without its target Lamp falls into the group of Socket, which is the one on display. The menu
  // loses an entry, and the choice must stay with that group, now with both devices.
  SystemData.saveDevice({ ...lamp, info: { ...lamp.info, _target: undefined } });
  MEvents.trigger(MEvents.DEVICE_EDITED, lamp.index);
  expect([menu().length, titles()]).toEqual([2, ['Lamp', 'Socket']]);
});
