/** Opens the lists as pages, each with its header. */
import { roomIcon } from '../../core/records';
import { text } from '../../ui/markup';
import { MUI } from '../../ui/mui';
import { openOnce } from '../../ui/viewpage';
import { addDevice } from '../adding';
import { roomOf, roomsInOrder } from '../rooms';
import { MFavoriteSettingsView } from './favorites';
import { MGatewayListView, MTabletGatewayListView } from './gateways';
import { MPhoneDeviceListView, MTabletDeviceListView } from './groups';
import { MRoomView } from './room-editor';
import { MRoomsSettingsView } from './room-order';
import { createRoom, MPhoneRoomListView, MTabletRoomListView } from './rooms';

export { openDeviceSettings } from './device-settings';

/**
 * Read at each call, so a page follows the value that `MUI.device` has when it is opened.
 */
const isPhone = (): boolean => MUI.device === 'phone';
const add = (callback: () => void) => ({ icon: 'icons/add.png', label: MUI.text('add'), callback });

/** With `adds` the editor for a new room is open as well. */
export function openRoomList({ adds = false } = {}): void {
  const page = { id: 'room-list', icon: 'menu/rooms.png', title: text('rooms') };
  if (isPhone()) {
    openOnce({ ...page, view: new MPhoneRoomListView(), iconRight: add(createRoom) });
    // Comes after `openOnce`, so the list is already open when the creation starts.
    if (adds) createRoom();
    return;
  }
  const view = new MTabletRoomListView();
  const edit = { icon: 'icons/edit.png', label: MUI.text('edit'), callback: () => view.showEditRoom() };
  // Without rooms there is nothing to edit and the header has the add button alone. Otherwise edit
  // stands first and add last; the tablet test finds the buttons by these places.
  const iconsRight = [...(roomsInOrder().length ? [edit] : []), add(() => view.showAddRoom())];
  openOnce({ ...page, view, iconsRight });
  if (adds) view.showAddRoom();
}

/** `skipped` says how many of the pages below belong to the room, and go with it when it is deleted. */
export function openRoomEditor(index?: number, skipped = 1): void {
  // An index without a room leads to the page for a new one, as a missing index does. The view
  // gets the index of the record that was found, not the one passed in, so view and header agree
  // on whether a room is edited or created.
  const room = roomOf(index);
  const view = new MRoomView(room?.index).setSkipAmountOnDelete(skipped);
  if (room) openOnce({ id: 'room-edit', icon: roomIcon(room), title: room.name, view });
  else openOnce({ id: 'room-create', icon: 'menu/add_rooms.png', title: text('room_add'), view });
}

export function openRoomOrder(): void {
  const view = new MRoomsSettingsView();
  openOnce({
    id: 'room-settings',
    icon: 'menu/rooms.png',
    title: text('room_settings'),
    view,
    iconRight: add(createRoom),
  });
}

export function openDeviceTypes(): void {
  const icon = 'menu/devices.png';
  // The wrapper calls `addDevice` without arguments, whatever the header may hand to its callback.
  const iconRight = add(() => addDevice());
  if (isPhone()) {
    // Phones and tablets get different ids along with different views. The id is also the page's
    // name in `MPageHandler`, so whoever looks for this page by name has to know both.
    openOnce({ id: 'devicetype-list', icon, title: text('devicetypes'), view: new MPhoneDeviceListView(), iconRight });
  } else openOnce({ id: 'device-list', icon, title: text('devices'), view: new MTabletDeviceListView(), iconRight });
}

export function openFavorites(): void {
  const view = new MFavoriteSettingsView();
  openOnce({ id: 'favorites', icon: 'dashboard/favorites.png', title: text('favorites'), view });
}

/** `addGateway` is what the header and the empty list offer. */
export function openGateways(addGateway?: () => void): void {
  const view = isPhone() ? new MGatewayListView(addGateway) : new MTabletGatewayListView(addGateway);
  // Without `addGateway` this is undefined and the header gets no add button; the view above is
  // given the same undefined value.
  const iconRight = addGateway && add(addGateway);
  openOnce({ id: 'gateways-list', icon: 'settings/gateway.png', title: text('gateways'), view, iconRight });
}
