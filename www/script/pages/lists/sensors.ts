/** What the home's sensors say at a glance: one tile per kind, and one for each trouble that devices have. */
import { CommandHandler } from '../../../modules/commandhandler';
import { devicemanager } from '../../../modules/gateway';
import { SystemData } from '../../../modules/systemdata';
import { groupBy } from '../../core/format';
import type { DeviceRecord, Filter, SceneRecord, StateValue } from '../../core/records';
import type { Scope } from '../../core/scope';
import { View } from '../../core/view';
import { MDeviceGroupFactory } from '../../devices/classification/groups';
import { MStateFactory } from '../../devices/classification/states';
import { isAlarm, Reports } from '../../devices/reports';
import type { TextKey } from '../../texts/keys';
import { MEvents } from '../../ui/events';
import { text } from '../../ui/markup';
import { MUI } from '../../ui/mui';
import { MEmptyListView } from '../../ui/widgets';
import { addDevice } from '../adding';
import { drawTiles } from '../tiles';
import { MDevicesListView } from './devices';
import { openDeviceList } from './groups';
import { LiveStates } from './live';
import { isOnTopPage } from './shown';

interface Kind {
  /**
   * Has to equal a group of MDeviceGroupFactory, and names the folder of the pictures as well.
   */
  kind: string;
  text: TextKey;
  picture: string;
  /** The picture while one of the sensors isn't at rest. */
  alarm?: string;
  /** A state of sensors that are at rest all the same. */
  rest?: string;
}
/**
 * The tiles appear in this order. Kinds without an alarm keep their one picture whatever their
 * sensors tell, and are not shown as unknown either.
 */
const KINDS: Kind[] = [
  { kind: 'window', text: 'windows', picture: 'closed', alarm: 'open' },
  { kind: 'door', text: 'doors', picture: 'closed', alarm: 'open', rest: 'tilted' },
  { kind: 'motion', text: 'motion_alarm', picture: 'ok', alarm: 'motion' },
  { kind: 'smoke', text: 'smoke_alarm', picture: 'ok', alarm: 'smoke' },
  { kind: 'water', text: 'water_sensor', picture: 'ok', alarm: 'error' },
  { kind: 'co2', text: 'co2_sensor', picture: 'middle' },
  { kind: 'temp', text: 'temperature', picture: 'ok' },
  { kind: 'brightness', text: 'brightness', picture: 'on' },
  { kind: 'weatherstation', text: 'weatherstation', picture: 'ok' },
];
/**
 * Groups whose devices are subscribed to with the states they report, in recreate(). Kinds such as
 * temp, whose picture doesn't change, are left out.
 */
const WATCHED = ['window', 'door', 'motion', 'smoke', 'water', 'weatherstation'];

/** Some devices tell a trouble as a state of its own, others as their error. */
const TROUBLES = [
  { state: 'lowbat', error: 'low_bat', icon: 'icons/battery.png' },
  { state: 'timeout', error: 'timeout', icon: 'icons/timeout.png' },
  { state: 'sabotage', error: 'sabotage', icon: 'icons/warning.png' },
];
type Trouble = (typeof TROUBLES)[number];
/**
 * Gives lowbat, timeout, sabotage and error: each trouble's own state, and the one state in which
 * the others are told.
 */
const TROUBLE_STATES = [...TROUBLES.map(({ state }) => state), 'error'];

/** For kinds of which not all can be told to be at rest. */
const UNKNOWN = 'icons/undefined.png';

interface SensorTile {
  isDanger?: boolean;
  text: string;
  icon: string;
  devicetype: string;
  /**
   * A function, so the list is made when the tile is opened. It also drops out of the JSON that
   * draw() compares.
   */
  list: () => MDevicesListView;
}

const stateOf = (device: DeviceRecord, name: string): StateValue =>
  CommandHandler.getCurrentState(`${device.index}:${name}`);

const isSensor = ({ info }: DeviceRecord | SceneRecord): boolean => {
  // Object() turns a missing info into an empty object, so the lookups below don't fail on a
  // record without one.
  const about = Object(info) as DeviceRecord['info'];
  // A device whose protocol doesn't judge this counts as a sensor. Its group then decides whether
  // it gets a tile.
  return devicemanager.speechOf(about).isSensor?.(about) ?? true;
};

/**
 * Takes the trouble first and returns a filter, so the same test decides whether there is a tile
 * and which devices its list holds.
 */
const hasTrouble = ({ state, error }: Trouble) => {
  return (device: DeviceRecord): boolean => {
    // Told as a boolean or as the text "true". A low battery also counts when the device's error
    // is "low_bat".
    const told = stateOf(device, state);
    return (
      (told === true || told === 'true' || stateOf(device, 'error') === error) &&
      MDeviceGroupFactory.hasListView(device)
    );
  };
};

function sensorTiles(devices: DeviceRecord[], reports: Reports, isLost: Filter<DeviceRecord>): SensorTile[] {
  const isUntold = (device: DeviceRecord): boolean => isLost(device) || !reports.hasTold(device);
  // Devices without a group are gathered under the empty name, which none of the KINDS has.
  const groups = groupBy(devices.filter(isSensor), (device) => MDeviceGroupFactory.get(device) ?? '');
  return KINDS.flatMap(({ kind, text: key, picture, alarm, rest }) => {
    const sensors = groups[kind];
    if (!sensors) return [];
    // A door that tells "tilted" is dropped here and the tile stays "closed". A window has no rest
    // state, so "tilted" remains and its tile turns "open".
    const told = alarm ? sensors.flatMap((device) => reports.of(device)).filter(({ value }) => value !== rest) : [];
    const list = (): MDevicesListView => new MDevicesListView(isSensor).filterByGroup(kind);
    // The order matters: a sensor that isn't at rest decides the picture, then one that is lost or
    // has told nothing, and the picture of rest comes last.
    const isUnknown = alarm && !told.length && sensors.some(isUntold);
    const icon = isUnknown ? UNKNOWN : `icons/${kind}/${told.length ? alarm : picture}.png`;
    return [{ text: MUI.text(key), icon, devicetype: kind, isDanger: told.some(isAlarm), list }];
  });
}

function troubleTiles(devices: DeviceRecord[]): SensorTile[] {
  return TROUBLES.filter((trouble) => devices.some(hasTrouble(trouble))).map((trouble) => ({
    text: MUI.text(`status_${trouble.state}`),
    icon: trouble.icon,
    devicetype: trouble.state,
    // The devices are looked up again at the press, so the list may differ from what the tile was
    // drawn for.
    list: () => new MDevicesListView().showDevices(SystemData.getDevices(hasTrouble(trouble))),
  }));
}

export class MSensorOverviewView extends View {
  private container!: HTMLElement;
  private live!: LiveStates;
  /**
   * Holds the state subscriptions of the latest recreate(), apart from the view's own scope, so
   * they can be ended while the view lives on.
   */
  private watching?: Scope;
  private reports = new Reports();
  /**
   * The tiles drawn last, as JSON.
   */
  private drawn?: string;
  private isWaiting = false;

  render(container: HTMLElement): void {
    this.container = container;
    // Drives that are asked by radio take long, and tell nothing that is seen here.
    const devices = (): DeviceRecord[] =>
      SystemData.getDevices(({ info }) => !devicemanager.speechOf(info).isAskedByRadio);
    this.live = new LiveStates(this.scope, container, devices, () => this.drawSoon());
    const { DEVICE_ADDED, DEVICE_EDITED, DEVICE_DELETED } = MEvents;
    // A synchronisation may edit many at once.
    let forget = (): void => {};
    // Each event cancels the recreate() that the one before had planned. Ten edits in a row thus
    // lead to one, after the last of them.
    const follow = (): void => {
      forget();
      forget = this.scope.after(0, () => this.recreate());
    };
    this.scope.add(MEvents.on(DEVICE_ADDED, DEVICE_EDITED, DEVICE_DELETED, follow));
    this.recreate();
  }
  override onResume(): void {
    this.recreate();
  }

  recreate(): void {
    // A view below the top page skips this and makes up for it in onResume().
    if (this.scope.ended || !isOnTopPage(this.container)) return;
    // The old subscriptions end before new ones are made, or the handlers of earlier rounds would
    // go on being called.
    this.watching?.end();
    this.watching = this.scope.child();
    CommandHandler.clearSubscribers();
    const devices = SystemData.getDevices();
    const watched = devices.filter(
      (device) => isSensor(device) && WATCHED.includes(MDeviceGroupFactory.get(device) ?? ''),
    );
    // Has to be replaced before the names are gathered, since the subscriptions and the drawing
    // both rely on this object. Its statesOf is handed over without the object and must work
    // without "this".
    this.reports = new Reports();
    const names = new Set([...MStateFactory.getAllStateNames(), ...watched.flatMap(this.reports.statesOf)]);
    const changed = (): void => this.drawSoon();
    // The reported states matter for watched sensors alone, while troubles can come from any
    // device: hence two subscriptions.
    this.watching.add(CommandHandler.subscribeForStateOnDevices([...names], watched, changed));
    this.watching.add(CommandHandler.subscribeForStateOnDevices(TROUBLE_STATES, devices, changed));
    this.live.poll();
    this.live.read();
    this.draw();
  }

  /** A gateway tells many states at once: they are drawn together. */
  private drawSoon(): void {
    if (this.isWaiting) return;
    this.isWaiting = true;
    requestAnimationFrame(() => {
      // Taken back before drawing, so a change that arrives from then on plans a new frame. The
      // view may have ended in the meantime, which the next line checks.
      this.isWaiting = false;
      if (!this.scope.ended) this.draw();
    });
  }

  private draw(): void {
    const devices = SystemData.getDevices();
    const tiles = [...sensorTiles(devices, this.reports, this.live.isLost), ...troubleTiles(devices)];
    // Covers text, picture, type and danger. If none of them changed, the tiles stay in the page
    // untouched.
    const look = JSON.stringify(tiles);
    if (look === this.drawn) return;
    this.drawn = look;
    const empty = new MEmptyListView().setDescription(text('no_devices')).setCallback(() => addDevice());
    drawTiles(this.container, tiles, ({ list }) => openDeviceList(list()), empty);
    const elements = this.container.querySelectorAll('.tile');
    // Relies on the tiles standing in the page in the order of the array. The "!!" is needed:
    // trouble tiles have no isDanger, and toggle() with undefined would switch the class over
    // instead of taking it off.
    for (const [index, { isDanger }] of tiles.entries()) elements[index]?.classList.toggle('danger', !!isDanger);
  }
}
