/** The devices by their kind: tiles that lead to a page each on phones, a menu beside the list on tablets. */
import { View } from '../../core/view';
import { type GroupEntry, MDeviceGroupListFactory } from '../../devices/gateways/groups';
import { Columns } from '../../ui/columns';
import { MEvents } from '../../ui/events';
import { text } from '../../ui/markup';
import { openOnce } from '../../ui/viewpage';
import { MEmptyListView, MMenuListView } from '../../ui/widgets';
import { addDevice } from '../adding';
import { drawTiles } from '../tiles';
import { cameraList } from './cameras';
import { MDevicesListView } from './devices';

const noDevices = (): MEmptyListView =>
  new MEmptyListView().setDescription(text('no_devices')).setCallback(() => addDevice());

/**
 * Cameras have a list of their own; each other kind is the common device list with a group filter.
 * Every call makes a new view, as a list is not used again after it has been replaced.
 */
const listOf = (group: string): MDevicesListView =>
  group === 'cam' ? cameraList() : new MDevicesListView().filterByGroup(group);

const { DEVICE_ADDED, DEVICE_EDITED, DEVICE_DELETED } = MEvents;

/** A page of devices; there is one at a time. */
export const openDeviceList = (view: View): void =>
  void openOnce({ id: 'device-list', icon: 'menu/devices.png', title: text('devices'), view });

export class MPhoneDeviceListView extends View {
  render(container: HTMLElement): void {
    // Asks for the groups with each device event, so a tile comes with the first device of its
    // kind and goes with the last.
    const draw = (): void =>
      drawTiles(
        container,
        MDeviceGroupListFactory.getListElements(),
        ({ type }) => openDeviceList(listOf(type)),
        noDevices(),
      );
    draw();
    this.scope.add(MEvents.on(DEVICE_ADDED, DEVICE_EDITED, DEVICE_DELETED, draw));
  }
}

export class MTabletDeviceListView extends View {
  private readonly columns = new Columns(this.scope);
  /**
   * The kinds as they were last drawn, in their order. follow() compares against them to see
   * whether the menu still fits.
   */
  private groups: string[] = [];
  /**
   * Empty until a group has been chosen. It is handed to draw() to find the same group again after
   * a change.
   */
  private shown = '';

  render(container: HTMLElement): void {
    this.columns.render(container);
    this.draw();
    this.scope.add(MEvents.on(DEVICE_ADDED, () => this.draw()));
    // Edited and deleted devices mostly leave the menu as it is, so these events take the gentler
    // way through follow(), while an added device always draws anew from the first group.
    this.scope.add(MEvents.on(DEVICE_EDITED, DEVICE_DELETED, () => this.follow()));
  }
  override onResume(): void {
    this.columns.onResume();
  }

  /** The list keeps its place, unless a group has come or gone. */
  private follow(): void {
    const groups = MDeviceGroupListFactory.getListElements().map(({ type }) => type);
    // Compares kinds and order as joined strings. If two lamps become one, the kinds stay equal
    // and the columns are only resumed; if the last camera goes, 'cam' is missing and the menu is
    // drawn again.
    if (String(groups) === String(this.groups)) this.columns.onResume();
    else this.draw(this.shown);
  }

  private draw(active = ''): void {
    // The menu needs a value in each entry, and the type serves as one because it names the group.
    const entries = MDeviceGroupListFactory.getListElements().map((group) => ({ ...group, value: group.type }));
    this.groups = entries.map(({ type }) => type);
    const menu = new MMenuListView<GroupEntry & { value: string }>()
      .setCallback(({ type }) => {
        // Noted before the list is made, so that a later redraw knows which group was open.
        this.shown = type;
        this.columns.show(listOf(type));
      })
      .setActive(Math.max(0, this.groups.indexOf(active)));
    // Offered last, when callback and active row are set. A group that has vanished gives -1 in
    // indexOf(), which is raised to 0, so the first group is active; the same holds for the empty
    // default.
    this.columns.offer(entries, menu, noDevices());
  }
}
