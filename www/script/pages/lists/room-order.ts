/** The order in which rooms are listed. */
import { SystemData } from '../../../modules/systemdata';
import type { Filter, RoomRecord } from '../../core/records';
import { MEvents } from '../../ui/events';
import { MUI } from '../../ui/mui';
import { MPageHandler } from '../../ui/pages';
import { openScreen } from '../../ui/routes';
import { roomsInOrder } from '../rooms';
import { type OrderItem, OrderView, type PlaceOf } from './order-view';
import { ROOM_CHANGES } from './rooms';

/** The pages of the room editor. */
const EDITORS = ['room-edit', 'room-create'];

export class MRoomsSettingsView extends OrderView {
  protected readonly sign = 'icons/edit.png';
  private filter: Filter<RoomRecord> = () => true;

  /**
   * Called without a filter, it lists all rooms again. The change shows at the next drawing.
   */
  setFilter(filter: Filter<RoomRecord> = () => true): this {
    this.filter = filter;
    return this;
  }

  render(container: HTMLElement): void {
    const draw = (): void => this.drawScreen(container, 'no_rooms');
    draw();
    const follow = (): void => {
      draw();
      // On phones the editor closes its page itself; on tablets it may also stand in a column.
      if (MUI.device === 'tablet' && EDITORS.includes(MPageHandler.current()?.name ?? '')) MPageHandler.back();
    };
    this.scope.add(MEvents.on(...ROOM_CHANGES, follow));
  }

  protected items(): OrderItem[] {
    return roomsInOrder()
      .filter(this.filter)
      .map(({ name, index }) => ({ text: name, value: index }));
  }
  protected open(value: string): void {
    // The list hands values over as text, while rooms are found by number. The 0 says that no page
    // below belongs to the room, so deleting it leads back to this list.
    openScreen('room-edit', Number(value), 0);
  }
  protected store(placeOf: PlaceOf): void {
    // Goes through all rooms, also those that the filter hides; these get -1.
    for (const room of SystemData.getRooms()) {
      const order = placeOf(room.index);
      // Rooms that keep their place aren't written. If A, B and C have 0, 1 and 2 and C moves up
      // once, C is saved with 1 and B with 2, but A is left alone.
      if (room.order !== order) SystemData.saveRoom(Object.assign(room, { order }));
    }
  }
}
