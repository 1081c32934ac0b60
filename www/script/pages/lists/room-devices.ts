/** The devices of one room. */
import { type RoomRecord, roomIcon } from '../../core/records';
import { View } from '../../core/view';
import { MEvents } from '../../ui/events';
import { text } from '../../ui/markup';
import { MUI } from '../../ui/mui';
import { openScreen } from '../../ui/routes';
import { openOnce } from '../../ui/viewpage';
import { refusedInRemote } from '../modes';
import { roomOf } from '../rooms';
import { MDevicesListView } from './devices';

/**
 * Shows an MDevicesListView narrowed to one room. The events are taken without a look at which
 * room or device they concern, so a change in another room builds the list anew too.
 */
export class MRoomDevicesView extends View {
  private readonly list = new MDevicesListView();

  constructor(private readonly room: number) {
    super();
  }

  render(container: HTMLElement): void {
    this.list.filterByRoom(this.room).setEmptyInfo({
      title: text('devices'),
      description: text('no_devices'),
      // When `refusedInRemote()` returns true, `||` stops there and the page for adding isn't
      // opened.
      callback: () => refusedInRemote() || openScreen('add-device', this.room),
    });
    this.show(this.list, container);
    const { ROOM_EDITED, DEVICE_ADDED, DEVICE_DELETED } = MEvents;
    this.scope.add(MEvents.on(ROOM_EDITED, DEVICE_ADDED, DEVICE_DELETED, () => this.list.recreate()));
  }
  override onResume(): void {
    this.list.onResume();
  }
}

export function openRoom(room: RoomRecord): void {
  const view = new MRoomDevicesView(room.index);
  const edit = (): void => {
    if (!refusedInRemote()) openScreen('room-edit', room.index);
  };
  const page = openOnce({
    id: 'room-device-list',
    icon: roomIcon(room),
    title: room.name,
    view,
    iconRight: { icon: 'icons/edit.png', label: MUI.text('edit'), callback: edit },
  });
  const follow = (): void => {
    // Looked up anew, because the editor may have changed name and kind since the page was opened.
    // A deleted room isn't found, and the header stays as it was.
    const now = roomOf(room.index);
    if (now) page?.header?.update({ icon: roomIcon(now), title: now.name });
  };
  // Tied to the view's scope, so the header is followed no longer than the view lives.
  view.scope.add(MEvents.on(MEvents.ROOM_EDITED, follow));
}
