/** Creates a room, or changes it: name, picture, the order of its devices, and its removal. */
import { SystemData } from '../../../modules/systemdata';
import { CFG } from '../../core/config';
import { type RoomRecord, roomIcon } from '../../core/records';
import { View } from '../../core/view';
import { MGateway } from '../../services/gateway';
import type { TextKey } from '../../texts/keys';
import { MConfirmDlg } from '../../ui/dialogs';
import { MEvents } from '../../ui/events';
import { MFormBuilder } from '../../ui/forms';
import { text } from '../../ui/markup';
import { MUI } from '../../ui/mui';
import { MNoty } from '../../ui/noty';
import { MPageHandler } from '../../ui/pages';
import { openScreen } from '../../ui/routes';
import { addGroupTo } from '../adding';
import { roomOf } from '../rooms';
import { type FormRule, refused } from '../rules';
import { MSortDevicesListView } from './device-order';

/** The kinds of rooms, and the names of those that are called otherwise. */
const KINDS = (
  'babyroom bathroom bedroom childroom diningroom floor garage hobby kitchen livingroom office wash guestroom garden ' +
  'pool other'
).split(' ');
/**
 * A kind that isn't listed here is its own text key: `kitchen` is looked up as `kitchen`, but
 * `wash` as `washroom`.
 */
const NAMES: Record<string, TextKey> = { wash: 'washroom', other: 'otherroom' };

const LONGEST_NAME = 40;
/**
 * In milliseconds, as `performance.now()` counts.
 */
const DOUBLE_SAVE = 500;

export class MRoomView extends View {
  private readonly form = new MFormBuilder();
  /**
   * `room` and `devices` are either both set, for a room that exists, or both missing, for a new
   * one. The form, the buttons and `save()` go by this.
   */
  private readonly room?: RoomRecord;
  private readonly devices?: MSortDevicesListView;
  private skipped = 1;
  /**
   * Lets the first save pass at any time. With 0, a tap in the first 500 ms of the clock would be
   * taken for a second one.
   */
  private lastSave = Number.NEGATIVE_INFINITY;

  /** Without an index the room is new. */
  constructor(private readonly index?: number) {
    super();
    this.room = roomOf(index);
    if (this.room) this.devices = new MSortDevicesListView(this.room.index);
  }

  /** How many pages below its own belong to the room, and go with it on phones. */
  setSkipAmountOnDelete(count: number): this {
    this.skipped = count;
    return this;
  }

  render(container: HTMLElement): void {
    const { form, room, devices } = this;
    const kinds = KINDS.map((type) => ({ value: type, text: text(NAMES[type] ?? type), icon: roomIcon({ type }) }));
    form.addInputText({ name: 'name', label: text('room_name'), value: room?.name });
    form.addSelect({ name: 'type', label: text('icon'), list: kinds, value: room?.type });
    if (room && devices) {
      this.addActions(devices, room.index);
      // The device list is a view of its own, so it is drawn through `show()` when the form hands
      // over the place for it.
      form.addView({ render: (place: HTMLElement) => this.show(devices, place) });
      form.beginInline();
    }
    form.addButton('btn-save', text('save'), 'blue', () => this.save());
    if (room) form.addButton('btn-dele', text('delete_room'), 'red', () => this.confirmDeletion());
    form.appendTo(container);
  }

  private addActions(devices: MSortDevicesListView, room: number): void {
    const icon = 'icons/add.png';
    devices.addButton({ text: text('add_device'), icon, clbk: () => openScreen('add-device', room) });
    if (CFG.defaults.hasDeviceGroups && MGateway.hasPrimaryCandidates()) {
      devices.addButton({ text: text('add_group'), icon, clbk: () => void addGroupTo(room) });
    }
  }

  private save(): void {
    const now = performance.now();
    // Keeps a double tap from adding a room twice. After a save at 1000, one at 1300 is dropped
    // and one at 1500 passes. The time is noted before the rules are checked, so a refused save
    // holds off the next one as well.
    if (now - this.lastSave < DOUBLE_SAVE) return;
    this.lastSave = now;
    const typed = this.form.getValue('name');
    const type = this.form.getValue('type');
    if (refused(this, this.rules(typed, type))) return;
    const name = typed.trim();
    const { room } = this;
    if (room) {
      // Changes the record in place, so fields that the form doesn't show, such as `order`, are
      // kept.
      SystemData.saveRoom(Object.assign(room, { name, type }));
      // Stored before the event is triggered, so that whoever redraws on ROOM_EDITED finds the new
      // order of the devices.
      this.devices?.saveOrder();
      MEvents.trigger(MEvents.ROOM_EDITED, room.index);
    } else MEvents.trigger(MEvents.ROOM_ADDED, SystemData.addRoom({ name, type }).index);
    if (MUI.device === 'phone') MPageHandler.back();
  }

  private rules(name: string, type: string): FormRule[] {
    // The room's own index is left out, or a room could not be saved again under the name it has.
    const isTaken = SystemData.getRooms((room) => room.name === name && room.index !== this.index).length > 0;
    // Each pair holds whether the rule is broken and what is then told. An empty name without a
    // kind breaks two rules at once.
    return [
      [!name.trim(), text('validation_error_name_required')],
      [name.length > LONGEST_NAME, text('t_validate_room_length')],
      [name.includes('.'), text('t_validate_dot', text('room'))],
      [!type, text('validation_error_icon_required')],
      [isTaken, text('validation_error_name_duplicate')],
    ];
  }

  private confirmDeletion(): void {
    // Checked before the question is asked: devices refer to their room by its index, and would be
    // left pointing to a room that is gone.
    const hasDevices = SystemData.getDevices(({ room }) => room === this.index).length > 0;
    if (hasDevices) return MNoty.warning(text('t_error_remove_all_dev'));
    new MConfirmDlg({
      title: this.room?.name,
      body: text('room_delete_confirmation'),
      deletes: true,
      callback: () => this.delete(),
    }).show();
  }
  private delete(): void {
    SystemData.deleteRooms(({ index }) => index === this.index);
    MEvents.trigger(MEvents.ROOM_DELETED, this.index);
    // With `skipped` at 1 the page below the editor closes too, with 0 just the editor. On tablets
    // nothing is closed here; that is left to those who hear the event.
    if (MUI.device === 'phone') MPageHandler.back(this.skipped);
  }
}
