/** Which rooms and devices a partial configuration takes along. */
import type { DeviceRecord, RoomRecord } from '../../core/records';
import { roomIcon } from '../../core/records';
import { View } from '../../core/view';
import { MFormBuilder } from '../../ui/forms';
import { text } from '../../ui/markup';
import { MPageHandler } from '../../ui/pages';
import { MListView, MStepsView } from '../../ui/widgets';
import type { Selectable } from './saving';

type Room = Selectable<RoomRecord>;
type Device = Selectable<DeviceRecord>;

/**
 * Two steps on one page: the list of rooms, then the devices of the room chosen. Marks change only
 * through a button of the second step, so going back without one leaves them as they were.
 */
export class MConfigDevicesView extends View {
  private readonly steps = new MStepsView(this.scope);
  private isApplied = false;

  /** The marks are set in the records given, which are the saving screen's own. */
  constructor(
    private readonly rooms: Room[],
    private readonly devices: Device[],
  ) {
    super();
  }

  render(container: HTMLElement): void {
    this.steps.render(container).add({ render: (step) => this.drawRooms(step) });
  }
  /** From a room the way back leads to the rooms. */
  override canDestroy(): boolean {
    // Steps back where it can and lets the page close only when there is no earlier step, or when
    // the choice was applied.
    return this.isApplied || !this.steps.prev();
  }

  private drawRooms(step: HTMLElement): void {
    new MListView<{ text: string; icon: string; room: Room }>()
      .setList(this.rooms.map((room) => ({ text: room.name, icon: roomIcon(room), room })))
      .setAutoScroll(false)
      .setCallback(({ room }) => {
        // A device may hold its room as text: '3' has to match the index 3.
        const devices = this.devices.filter((device) => Number(device.room) === room.index);
        this.steps.add(new SelectionView(room, devices, (isLast) => this.goOn(isLast))).next();
      })
      .render(step);
  }

  private goOn(isLast: boolean): void {
    if (!isLast) return void this.steps.prev();
    // Set before going back, or canDestroy would just return to the rooms and keep the page open.
    this.isApplied = true;
    MPageHandler.back();
  }
}

class SelectionView extends View {
  private readonly list = new MListView<{ text: string; value: number; device: Device }>();

  constructor(
    private readonly room: Room,
    private readonly devices: Device[],
    private readonly stored: (isLast: boolean) => void,
  ) {
    super();
  }

  render(step: HTMLElement): void {
    const items = this.devices.map((device) => ({ text: device.name, value: device.index, device }));
    this.list
      .setList(items)
      .setLabel(this.room.name)
      .setAutoScroll(false)
      .setMultipleSelection(true)
      .setCheckedItems(this.devices.filter(({ selected }) => selected).map(({ index }) => index));
    new MFormBuilder()
      .addView(this.list)
      .beginInline()
      .addButton('change-room', text('change_room'), '', () => this.store(false))
      .addButton('apply', text('apply'), 'blue', () => this.store(true))
      .appendTo(step);
  }

  /**
   * Writes the marks of this room alone. With two of three devices checked, the third gets false
   * and the room true; with none checked, the room is left out as well.
   */
  private store(isLast: boolean): void {
    const chosen = new Set(this.list.getValues().map(({ device }) => device));
    for (const device of this.devices) device.selected = chosen.has(device);
    this.room.selected = chosen.size > 0;
    this.stored(isLast);
  }
}
