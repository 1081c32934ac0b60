/** How a room, a device or a device group is begun, from wherever the user thinks of it. */
import { SystemData } from '../../modules/systemdata';
import { type RoomRecord, roomIcon } from '../core/records';
import { primaryGateway } from '../services/gateway';
import { MSelectDlg } from '../ui/dialogs';
import { text } from '../ui/markup';
import { MNoty } from '../ui/noty';
import { busy } from '../ui/overlay';
import { openScreen } from '../ui/routes';
import { refusedInDemo, refusedInRemote } from './modes';
import { roomsInOrder } from './rooms';

/** The list of rooms with the editor for a new one: whoever leaves the editor finds the room in the list. */
export function addRoom(): void {
  if (!refusedInRemote()) openScreen('room-list', { adds: true });
}

/** The category "cam" begins at the cameras. */
export function addDevice(category?: string): void {
  chooseRoom(roomsInOrder(), (room) => openScreen('add-device', room, category));
}

export function addGroup(): void {
  chooseRoom(SystemData.getRooms(), (room) => void addGroupTo(room));
}

/** Device groups live on the primary gateway. */
export async function addGroupTo(room: number): Promise<void> {
  if (refusedInDemo()) return;
  const primary = await busy(text('pleasewait'), primaryGateway);
  if (primary) openScreen('add-group', room, primary);
}

function chooseRoom(rooms: RoomRecord[], chosen: (room: number) => void): void {
  if (refusedInRemote()) return;
  if (!rooms.length) {
    addRoom();
    MNoty.info(text('add_device_no_rooms'));
    return;
  }
  const entries = rooms.map((room) => ({ text: room.name, icon: roomIcon(room), value: room.index }));
  new MSelectDlg(entries).setTitle(text('select_room')).setCallback(chosen).show();
}
