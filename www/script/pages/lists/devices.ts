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
import { type Child, el } from '../../ui/dom';
import { LongList, MEmptyListView } from '../../ui/widgets';
import { inOrder } from '../order';
import { LiveStates } from './live';
import { pullToRefresh } from './pull';
import { favoriteScenes, type Selection, selectDevices } from './selection';
import { isOnTopPage } from './shown';

interface EmptyInfo {
  title?: Child;
  description?: Child;
  icon?: string;
  actionText?: Child;
  callback?: () => void;
}
/**
 * The rows arrive already made but not yet rendered, and without the null ones, so the renderer
 * has to render each of them itself.
 */
type ListRenderer = (container: HTMLElement, rows: View[]) => void;
/**
 * A row is held as a function, so that its view is made only once it is drawn, when the views of
 * the earlier build are already gone.
 */
interface Entry {
  /** Null for a device that is never listed. */
  row(): View | null;
  /**
   * Set for device rows only. A scene has none, and drawing then leaves out the mark of the live
   * states.
   */
  device?: DeviceRecord;
}

export class MDevicesListView extends View {
  private readonly view = el('div', { class: 'device-list scrolls' });
  private readonly rows = el('div', { class: 'device-rows' });
  /**
   * The filter methods write into this one object and nothing is redrawn by them. It is read again
   * with every build, so a filter that is changed after rendering shows with the next recreate().
   */
  private readonly selection: Selection = {};
  private withScenes = false;
  private withLocation = false;
  private emptyInfo?: EmptyInfo;
  /**
   * Looked up at the moment of the pull, so a callback that is set after the first build still
   * takes effect.
   */
  private refreshHook = (): void => this.refreshStates();
  private listRenderer?: ListRenderer;
  private readonly list = new LongList(this.rows, this.scope);
  /** Ends with the rows that are shown now. */
  private built?: Scope;
  private live?: LiveStates;
  private canPull = false;
  /**
   * Starts with what is known locally and is replaced in checkActions() by what primaryGateway()
   * answers. While it is null, no action scenes are listed.
   */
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
  /**
   * Turns on the location in the rows as well. The name 'all' also sets the flag of showAll(); any
   * other name leaves that flag as it was.
   */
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
    // Has to exist before recreate(): reading and polling go through `live?.` and would silently
    // do nothing without it. It gets a function instead of a list, so it can ask for the devices
    // as they are selected at that time.
    this.live = new LiveStates(this.scope, this.view, () => this.getDevices());
    this.recreate();
    // Not awaited: the rows stand at once with what the app knows, and the answer of the gateway
    // redraws them only if it changes the listed action scenes.
    if (this.withScenes && this.selection.favorites) void this.checkActions();
    return this;
  }

  /** Below another page nothing is built: the rows would take the states from those that are seen. */
  recreate(): this {
    if (this.scope.ended || !isOnTopPage(this.view)) return this;
    this.build();
    this.refreshStates();
    return this;
  }
  /**
   * Makes up for a build that was left out while another page lay on top, and rebuilds the rows
   * even if they were already there.
   */
  override onResume(): void {
    this.recreate();
  }

  getDevices(): DeviceRecord[] {
    return selectDevices(this.selection, this.keeps);
  }

  refreshStates(): void {
    this.live?.read();
  }

  /**
   * The order matters: the entries are collected first, then the old rows end, then the
   * subscribers are cleared, and only then are new rows drawn. Polling starts last, when the rows
   * are in place.
   */
  private build(): void {
    const devices = this.getDevices();
    const rows = devices.map((device) => ({ device, row: () => this.deviceRow(device) }));
    const entries = this.selection.favorites ? this.withFavoriteScenes(rows) : rows;
    this.built?.end();
    // A child scope for each build lets the rows end at the next one, while the view itself and
    // its pull gesture live on.
    this.built = this.scope.child();
    // Stands before drawRows(): afterwards it would also drop what the new rows have subscribed
    // to.
    CommandHandler.clearSubscribers();
    this.drawRows(entries, this.built);
    if (!entries.length && this.emptyInfo) this.drawEmpty(this.emptyInfo);
    if (entries.length) this.addPull();
    this.live?.poll();
  }

  private drawRows(entries: Entry[], built: Scope): void {
    // Ties the view to the scope of this build, so that ending the scope destroys it, whichever of
    // the two ways below has made it.
    const make = ({ row }: Entry): View | null => {
      const made = row();
      built.onEnd(() => destroy(made));
      return made;
    };
    // Takes the entry first and gives back a function that waits for its place, which is the form
    // in which the long list gets its items. The mark follows the rendering, since it belongs to a
    // row that is there.
    const draw = (entry: Entry) => (place: HTMLElement) => {
      make(entry)?.render(place);
      if (entry.device) this.live?.showMark(entry.device);
    };
    const { listRenderer } = this;
    // With a renderer the long list is given no items, so the two never draw the same row twice.
    this.list.show(listRenderer ? [] : entries.map(draw));
    // A renderer may put the rows anywhere, so it gets all of them together.
    listRenderer?.(
      this.rows,
      entries.map(make).filter((row) => row !== null),
    );
  }

  private deviceRow(device: DeviceRecord): View | null {
    return MDeviceListItemViewFactory.getView(device, this.withLocation);
  }

  /** Devices, scenes of the app and scenes of the gateway in one order. */
  private withFavoriteScenes(devices: Required<Entry>[]): Entry[] {
    const SceneRow = views.get('MSimpleSceneListItemView') as ViewClass;
    const scenes = [...favoriteScenes(this.keeps), ...this.favoriteActions()];
    const entries = [
      ...devices.map((entry) => ({ place: entry.device.info._favOrder, entry })),
      ...scenes.map((scene) => ({ place: scene._favOrder, entry: { row: () => new SceneRow(scene, this.primary) } })),
    ];
    // Devices and scenes share one row of numbers: devices at 0 and 2 with a scene at 1 give
    // device, scene, device. The place is needed for sorting only and is taken off again.
    return inOrder(entries, ({ place }) => place).map(({ entry }) => entry);
  }

  private drawEmpty({ title, description, callback, icon, actionText }: EmptyInfo): void {
    const empty = new MEmptyListView().setTitle(title).setDescription(description).setActionText(actionText);
    if (icon) empty.setActionIcon(icon);
    if (callback) empty.setCallback(callback);
    empty.render(this.rows);
  }

  private addPull(): void {
    // build() runs with every recreate(), so without this flag each one would add another pull
    // gesture. A list that starts empty gets its gesture with the first build that has entries.
    if (this.canPull) return;
    this.canPull = true;
    // Bound to the scope of the whole view and not to that of the build, as it is added only once.
    pullToRefresh(this.view, this.scope, () => this.refreshHook());
  }

  // Action scenes of the primary gateway

  private favoriteActions(): ActionRecord[] {
    // Until the gateway has told, storedActions is unset and every marked scene of the primary
    // gateway counts. Afterwards its id must be in the set: with a stored '7' alone, a favourite
    // with id 4 is left out. Ids are compared as strings because the set holds object keys.
    const { primary, storedActions } = this;
    if (!this.withScenes || !primary || MDemoHandler.isDemo()) return [];
    return SystemData.getActions(
      ({ id, gateway, fav }) => !!fav && Number(gateway) === primary.index && (storedActions?.has(String(id)) ?? true),
    );
  }

  /** The app knows its favourites by itself; the gateway only says which of them it still has. */
  private async checkActions(): Promise<void> {
    // Without a marked action scene the answer could change nothing, so the gateway is not asked.
    if (MDemoHandler.isDemo() || !SystemData.getActions(({ fav }) => !!fav).length) return;
    // Taken before primary and storedActions change, as the comparison at the end needs the scenes
    // that were listed until now.
    const before = this.favoriteActions();
    const primary = await primaryGateway();
    if (this.scope.ended) return;
    this.primary = primary;
    // Null stands for a failed request and an empty array for no primary gateway. Only null ends
    // the check below, so a gateway that fails to answer leaves the list as it is.
    const entries = await new Promise<object[] | null>((resolve) =>
      primary
        ? new MActionHandler().getActions(primary, (error, stored) => resolve(error ? null : stored))
        : resolve([]),
    );
    // The view may have ended during the second wait too, so the scope is checked after each of
    // them.
    if (this.scope.ended || !entries) return;
    // The ids are the keys of the entries: [{ 4: [] }, { 7: [] }] becomes the set of '4' and '7'.
    this.storedActions = new Set(entries.flatMap(Object.keys));
    // Compares ids in their order, for example '4,7' with '4'. Equal lists keep their rows, which
    // saves building everything anew for the same result.
    if (String(this.favoriteActions().map(({ id }) => id)) !== String(before.map(({ id }) => id))) this.recreate();
  }
}
