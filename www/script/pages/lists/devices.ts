/** The one list of device rows: of a room, of a device group, the favourites, or devices that were picked. */
import { CommandHandler } from '../../../modules/commandhandler';
import { SystemData } from '../../../modules/systemdata';
import { MDemoHandler } from '../../core/modes';
import type { ActionRecord, DeviceRecord, Filter, GatewayRecord, SceneRecord } from '../../core/records';
import { type ViewClass, views } from '../../core/registry';
import type { Scope } from '../../core/scope';
import { destroy, View } from '../../core/view';
import { MDeviceListItemViewFactory } from '../../devices/rows/factory';
import { MActionHandler } from '../../services/actions';
import { MGateway, primaryGateway } from '../../services/gateway';
import { MIpDevicePollHandler } from '../../services/lan';
import { type Child, el } from '../../ui/dom';
import { MEmptyListView } from '../../ui/widgets';
import { inOrder } from '../order';
import { pullToRefresh } from './pull';
import { refreshElero, refreshStates } from './refresh';
import { favoriteScenes, type Selection, selectDevices } from './selection';
import { isOnTopPage } from './shown';

export interface EmptyInfo {
  title?: Child;
  description?: Child;
  icon?: string;
  actionText?: Child;
  callback?: () => void;
}
type ListRenderer = (container: HTMLElement, rows: View[]) => void;
const SCENE_ROW = 'MSimpleSceneListItemView';
/** Scenes have rows once their own screens exist; until then only devices are listed. */
export const hasSceneRows = (): boolean => views.has(SCENE_ROW);

export class MDevicesListView extends View {
  private readonly view = el('div', { class: 'device-list scrolls' });
  private readonly rows = el('div', { class: 'device-rows' });
  private readonly selection: Selection = {};
  private readonly poller = new MIpDevicePollHandler();
  private withScenes = false;
  private withLocation = false;
  private emptyInfo?: EmptyInfo;
  private refreshHook = (): void => this.refreshStates();
  private listRenderer: ListRenderer = (container, rows) => {
    for (const row of rows) row.render(container);
  };
  /** Ends with the rows that are shown now. */
  private built?: Scope;
  private refreshing?: Scope;
  private isReadingElero = false;
  private canPull = false;
  private primary: GatewayRecord | null = MGateway.getLocalPrimary();
  /** Ids of the action scenes that the gateway has, once it has told. */
  private storedActions?: Set<string>;

  /** `keeps` leaves out devices and scenes for which it answers false. */
  constructor(private readonly keeps?: Filter<DeviceRecord | SceneRecord>) {
    super();
  }

  filterByRoom(index: number): this {
    this.selection.room = index;
    return this;
  }
  filterByGroup(name: string): this {
    this.selection.group = name;
    this.withLocation = true;
    return name === 'all' ? this.showAll(true) : this;
  }
  filterByFavorite(on: boolean): this {
    this.selection.favorites = on;
    this.withLocation = on;
    return this;
  }
  showDevices(devices: DeviceRecord[]): this {
    this.selection.devices = devices;
    return this;
  }
  showScenes(on: boolean): this {
    this.withScenes = on;
    return this;
  }
  showAll(on: boolean): this {
    this.selection.all = on;
    return this;
  }
  setEmptyInfo(info: EmptyInfo): this {
    this.emptyInfo = info;
    return this;
  }
  setRefreshCallback(refresh: () => void): this {
    this.refreshHook = refresh;
    return this;
  }
  setListRenderer(renderer: ListRenderer): this {
    this.listRenderer = renderer;
    return this;
  }

  render(container: HTMLElement): this {
    this.view.append(this.rows);
    container.append(this.view);
    this.scope.onEnd(() => this.poller.destroy());
    this.recreate();
    if (this.withScenes && this.selection.favorites) void this.checkActions();
    return this;
  }

  /** Below another page nothing is built: the rows would take the states from those that are seen. */
  recreate(): this {
    if (this.scope.ended || !isOnTopPage(this.view)) return this;
    const returnToPlace = this.built && placeIn(this.view, this.rows);
    this.build();
    returnToPlace?.();
    this.refreshStates();
    return this;
  }
  override onResume(): void {
    this.recreate();
  }

  getDevices(): DeviceRecord[] {
    return selectDevices(this.selection, this.keeps);
  }

  refreshStates(): void {
    const devices = this.getDevices();
    this.refreshing?.end();
    this.refreshing = this.scope.child();
    refreshStates(devices, this.refreshing);
    void this.readElero(devices.filter(({ info }) => info.type === 'ER' && info.sys !== 'cloudservice'));
  }

  private async readElero(devices: DeviceRecord[]): Promise<void> {
    if (!devices.length || this.isReadingElero || MDemoHandler.isDemo()) return;
    this.isReadingElero = true;
    try {
      await refreshElero(devices, this.scope);
    } finally {
      this.isReadingElero = false;
    }
  }

  private build(): void {
    const devices = this.getDevices();
    const rows = this.selection.favorites
      ? this.favoriteRows(devices)
      : devices.map((device) => this.deviceRow(device));
    const shown = rows.filter((row) => row !== null);
    this.built?.end();
    this.built = this.scope.child();
    this.built.onEnd(() => shown.forEach(destroy));
    this.rows.replaceChildren();
    CommandHandler.clearSubscribers();
    if (!rows.length && this.emptyInfo) this.drawEmpty(this.emptyInfo);
    else this.listRenderer(this.rows, shown);
    if (rows.length) this.addPull();
    this.poller.destroy();
    for (const device of devices) this.poller.register(device);
  }

  private deviceRow(device: DeviceRecord): View | null {
    return MDeviceListItemViewFactory.getView(device, this.withLocation);
  }

  /** Devices, scenes of the app and scenes of the gateway in one order. */
  private favoriteRows(devices: DeviceRecord[]): (View | null)[] {
    const SceneRow = views.get(SCENE_ROW) as ViewClass | undefined;
    const scenes = SceneRow ? [...favoriteScenes(this.keeps), ...this.favoriteActions()] : [];
    const entries = [
      ...devices.map((device) => ({ place: device.info._favOrder, row: () => this.deviceRow(device) })),
      ...scenes.map((scene) => ({ place: scene._favOrder, row: () => new SceneRow!(scene, this.primary) })),
    ];
    return inOrder(entries, ({ place }) => place).map(({ row }) => row());
  }

  private drawEmpty({ title, description, callback, icon, actionText }: EmptyInfo): void {
    const empty = new MEmptyListView().setTitle(title).setDescription(description).setActionText(actionText);
    if (icon) empty.setActionIcon(icon);
    if (callback) empty.setCallback(callback);
    empty.render(this.rows);
  }

  private addPull(): void {
    if (this.canPull) return;
    this.canPull = true;
    pullToRefresh(this.view, this.scope, () => this.refreshHook());
  }

  // Action scenes of the primary gateway

  private favoriteActions(): ActionRecord[] {
    const { primary, storedActions } = this;
    if (!this.withScenes || !primary || MDemoHandler.isDemo()) return [];
    return SystemData.getActions(
      ({ id, gateway, fav }) => !!fav && Number(gateway) === primary.index && (storedActions?.has(String(id)) ?? true),
    );
  }

  /** The app knows its favourites by itself; the gateway only says which of them it still has. */
  private async checkActions(): Promise<void> {
    if (MDemoHandler.isDemo() || !SystemData.getActions(({ fav }) => !!fav).length) return;
    const before = this.favoriteActions();
    const primary = await primaryGateway();
    if (this.scope.ended) return;
    this.primary = primary;
    const entries = await new Promise<object[]>((resolve) =>
      primary ? new MActionHandler().getActions(primary, (_error, stored) => resolve(stored)) : resolve([]),
    );
    if (this.scope.ended) return;
    this.storedActions = new Set(entries.flatMap(Object.keys));
    if (String(this.favoriteActions().map(({ id }) => id)) !== String(before.map(({ id }) => id))) this.recreate();
  }
}

/** The row at the upper edge, rather than a height: new rows have no exact one until they have been seen. */
function placeIn(list: HTMLElement, rows: HTMLElement): (() => void) | undefined {
  const { scrollTop } = list;
  if (!scrollTop) return undefined;
  const all = [...rows.children] as HTMLElement[];
  const first = all.findIndex((row) => row.offsetTop + row.offsetHeight > scrollTop);
  const hidden = scrollTop - (all[first]?.offsetTop ?? 0);
  return () => {
    const row = rows.children[first] as HTMLElement | undefined;
    const scroll = (): void => {
      if (row) list.scrollTop = row.offsetTop + hidden;
    };
    scroll();
    // Now the rows around it are drawn, and those above have got their heights.
    requestAnimationFrame(() => requestAnimationFrame(scroll));
  };
}
