/** The rooms: tiles that lead to a page each on phones, a menu beside the room's devices on tablets. */
import { type RoomRecord, roomIcon } from '../../core/records';
import { View } from '../../core/view';
import { Columns } from '../../ui/columns';
import { el } from '../../ui/dom';
import { MEvents } from '../../ui/events';
import { text } from '../../ui/markup';
import { openScreen } from '../../ui/routes';
import { MEmptyListView, MMenuListView } from '../../ui/widgets';
import { refusedInRemote } from '../modes';
import { roomsInOrder } from '../rooms';
import { drawTiles } from '../tiles';
import { MRoomDevicesView, openRoom } from './room-devices';
import { MRoomView } from './room-editor';

/**
 * Taken out of MEvents by name, so that ROOM_CHANGES can be spread into one MEvents.on call
 * wherever a list of rooms is on show.
 */
const { ROOM_ADDED, ROOM_EDITED, ROOM_DELETED } = MEvents;
export const ROOM_CHANGES = [ROOM_ADDED, ROOM_EDITED, ROOM_DELETED];

export const createRoom = (): void => openScreen('room-create');

interface RoomEntry {
  text: string;
  icon: string;
  /**
   * The room's index, not its row in the menu. The menu's callbacks pass it on, and choose()
   * searches for it to find the row again.
   */
  value: number;
  room: RoomRecord;
}
const entries = (): RoomEntry[] =>
  roomsInOrder().map((room) => ({ text: room.name, icon: roomIcon(room), value: room.index, room }));

const noRooms = (add: () => void): MEmptyListView =>
  new MEmptyListView().setDescription(text('no_rooms')).setCallback(add);

export class MPhoneRoomListView extends View {
  render(container: HTMLElement): void {
    // One closure serves the first drawing and the later ones. It calls entries() each time, so a
    // renamed or reordered room shows up without any state kept here.
    const draw = (): void => drawTiles(container, entries(), ({ room }) => openRoom(room), noRooms(createRoom));
    draw();
    this.scope.add(MEvents.on(...ROOM_CHANGES, draw));
  }
}

/** Beside the list of rooms the editor has no page of its own that would name it. */
class NewRoomView extends View {
  render(container: HTMLElement): void {
    container.append(el('h2', { class: 'column-title' }, text('room_add')));
    this.show(new MRoomView(), container);
  }
}

export class MTabletRoomListView extends View {
  private readonly columns = new Columns(this.scope);
  /**
   * Replaced by each draw(), so choose() has to go through this field to reach the menu that is on
   * show.
   */
  private menu = new MMenuListView<RoomEntry>();
  /**
   * Index of the room picked last, undefined after each draw() until one is picked. Adding a room
   * leaves it as it was.
   */
  private chosen?: number;

  render(container: HTMLElement): void {
    this.columns.render(container);
    this.draw();
    this.scope.add(MEvents.on(...ROOM_CHANGES, () => this.draw()));
  }
  override onResume(): void {
    this.columns.onResume();
  }

  showAddRoom(): void {
    if (!refusedInRemote()) this.choose(() => new NewRoomView());
  }
  showEditRoom(): void {
    // Compared with undefined because 0 could be an index too. Without a chosen room the check
    // stops here, before refusedInRemote() can show its notice.
    if (this.chosen !== undefined && !refusedInRemote()) this.edit(this.chosen);
  }

  private draw(): void {
    // The chosen room may be the one just deleted, so a redraw forgets it and empties the column
    // beside the list.
    this.chosen = undefined;
    this.columns.show(null);
    this.menu = new MMenuListView<RoomEntry>()
      .setCallback(({ value }) => this.choose(() => new MRoomDevicesView(value), value))
      .setSubCallback(({ value }) => this.edit(value))
      .setActive(0);
    const empty = noRooms(() => this.showAddRoom());
    this.columns.offer(entries(), this.menu, empty);
  }
  private edit(room: number): void {
    this.choose(() => new MRoomView(room), room);
  }

  /**
   * Without a second argument the chosen room stays, which is how showAddRoom() calls it. The view
   * is built after that, inside the function.
   */
  private choose(view: () => View, room = this.chosen): void {
    this.chosen = room;
    this.columns.show(view());
    // None of the rooms is the new one.
    const isNew = this.columns.current instanceof NewRoomView;
    // With rooms of index 4, 7 and 2 in that order, choosing 7 focuses row 1. While a room is
    // being added, chosen still holds the old room, so -1 has to be set by hand.
    this.menu.setActiveFocus(isNew ? -1 : entries().findIndex(({ value }) => value === this.chosen));
  }
}
