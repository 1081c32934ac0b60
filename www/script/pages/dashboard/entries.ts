/** All entries of the dashboards: the menu's, and the tiles and tabs, which phones and tablets share. */
import { SystemData } from '../../../modules/systemdata';
import { CFG } from '../../core/config';
import { MDemoHandler } from '../../core/modes';
import { MGateway } from '../../services/gateway';
import type { TextKey } from '../../texts/keys';
import { MUI } from '../../ui/mui';
import { addDevice, addGroup, addRoom } from '../adding';
import { type MenuEntry, makeView } from '../entries';
import { cameraList } from '../lists/cameras';
import { openAccount } from './account';
import { UNKNOWN } from './alarm';
import { favoritesList } from './favorites';
import { askToLeaveDemo } from './header';

/** A brix has no heating schedules. */
const hasSchedules = (): boolean =>
  !CFG.menu.hideHeatingSchedules && SystemData.getGateways(({ info }) => info.hwv !== 'E2').length > 0;
/**
 * Checked from left to right: where the configuration has no device groups, the gateway service
 * isn't asked at all.
 */
const hasGroups = (): boolean => CFG.defaults.hasDeviceGroups && MGateway.isKxMode() && MGateway.hasPrimaryCandidates();

/**
 * Built once when the module loads, whereas page.ts passes it through offered again after a
 * gateway is added or deleted. A condition that can change therefore belongs in a when function; a
 * value computed here would stay as it was at the start.
 */
export const menuEntries: MenuEntry[] = [
  { key: 'account', icon: 'settings/account.png', opens: openAccount },
  { key: 'tasks', icon: 'menu/tasks.png', opens: 'task-list', notIn: 'remote' },
  { key: 'scenes', icon: 'menu/scenes.png', opens: 'scene-list', notIn: 'remote' },
  {
    key: 'heating_schedules',
    icon: 'menu/heating_schedules.png',
    opens: 'heating-schedules',
    when: hasSchedules,
    notIn: 'demo remote',
  },
  { key: 'settings', icon: 'menu/settings.png', opens: 'settings', notIn: 'remote' },
  { key: 'add_rooms', icon: 'menu/add_rooms.png', opens: addRoom, notIn: 'remote' },
  { key: 'add_device', icon: 'menu/add_devices.png', opens: () => addDevice(), notIn: 'remote' },
  { key: 'add_group', icon: 'menu/groups.png', opens: addGroup, when: hasGroups, notIn: 'remote' },
  {
    key: 'exit_demo_menu',
    icon: 'settings/logout.png',
    opens: askToLeaveDemo,
    when: () => MDemoHandler.isDemo(),
    notIn: 'remote',
  },
];

/**
 * Checked with satisfies rather than annotated, so that keyof keeps just these names and entries()
 * refuses one that isn't here. Home has neither shows nor opens: the phone's tabs fall back to
 * their own HomeView for it.
 */
const shared = {
  home: { icon: 'dashboard/home.png' },
  rooms: { icon: 'dashboard/rooms.png', opens: 'room-list' },
  devices: { icon: 'dashboard/devices.png', opens: 'devicetype-list' },
  tasks: {
    icon: 'dashboard/tasks.png',
    shows: () => makeView('MSimpleTaskListView'),
    page: { id: 'task-list', icon: 'menu/tasks.png' },
    notIn: 'demo',
  },
  scenes: {
    icon: 'dashboard/scenes.png',
    shows: () => makeView('MSimpleScenesListView'),
    page: { id: 'scenes-list', icon: 'menu/scenes.png' },
    notIn: 'demo',
  },
  calendar: {
    icon: 'dashboard/calendar.png',
    shows: () => makeView('MCalendarView'),
    notIn: 'demo',
  },
  sensors: {
    icon: 'dashboard/sensor.png',
    // The view's module is loaded only when it is first shown, so this one returns a promise where
    // its neighbours return a view.
    shows: async () => new (await import('../lists/sensors')).MSensorOverviewView(),
  },
  /** Opened by the tile itself, which knows the alarm's state. */
  alarm: { icon: UNKNOWN },
  favorites: { icon: 'dashboard/favorites.png', shows: favoritesList },
  cam: {
    icon: 'dashboard/cams.png',
    shows: cameraList,
    page: { id: 'cam-list', icon: 'dashboard/cams.png' },
    when: () => !CFG.dashboard.hideCams,
  },
  settings: {
    icon: 'dashboard/settings.png',
    opens: 'settings',
    // The counterpart of the condition on cam: with hideCams set, phones get settings in place of
    // the cameras, so of the seven names in their list these two conditions let six through. The
    // tablets' list doesn't name settings and just gets shorter.
    when: () => CFG.dashboard.hideCams,
    notIn: 'remote',
  },
} satisfies Partial<Record<TextKey, Omit<MenuEntry, 'key'>>>;
/**
 * The order of the arguments is the order of the result. entries('home') gives one new object with
 * the icon dashboard/home.png and the key home.
 */
const entries = (...keys: (keyof typeof shared)[]): MenuEntry[] => keys.map((key) => ({ ...shared[key], key }));

/**
 * Home has to stay first, because the phone's dashboard starts with the tab at index 0.
 */
export const phoneTabs = entries('home', 'sensors', 'favorites', 'calendar');
/**
 * A function, so that the device is looked up at the call and not at load. Calendar, sensors and
 * favourites are missing from the phone's tiles because they are tabs there.
 */
export const tiles = (): MenuEntry[] =>
  MUI.device === 'phone'
    ? entries('rooms', 'devices', 'tasks', 'scenes', 'alarm', 'cam', 'settings')
    : entries('rooms', 'devices', 'tasks', 'scenes', 'calendar', 'sensors', 'alarm', 'favorites', 'cam');
