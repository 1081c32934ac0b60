/** Devices and scenes by their names, and the pickers for them. */
import type { DeviceRecord, SceneRecord } from '../../core/records';
import { type Child, el } from '../../ui/dom';
import { text } from '../../ui/markup';
import { MListView } from '../../ui/widgets';
import { MRules } from '../model/rule-model';
import { askBy, askOne, Picker, type Question, SEARCHED_FROM } from './ask';

/** "Floor lamp (Living room)", as cards and lists name a device. */
export function deviceText(device: DeviceRecord | null | undefined): string {
  // A missing record gets a text of its own; a device whose room has no name is shown without
  // brackets.
  if (!device) return text('unknown_device').toString();
  const room = MRules.getRoomById(device.room);
  return room ? `${device.name} (${room})` : device.name;
}

/**
 * The index is the row's value, and both pickers find the record again by it. An empty room name
 * becomes undefined, so that the row has no subtext.
 */
const rowOf = (device: DeviceRecord) => ({
  value: device.index,
  text: device.name,
  subtext: MRules.getRoomById(device.room) || undefined,
});

/** Several devices at once. */
export class MDevicePickerView<D extends DeviceRecord> extends Picker<D[]> {
  private readonly list = new MListView<ReturnType<typeof rowOf>>();

  constructor(
    private readonly devices: readonly D[],
    private readonly chosen: readonly number[] = [],
    private readonly label?: Child,
  ) {
    super();
  }

  render(container: HTMLElement): void {
    const place = el('div', { class: 'device-picker' });
    this.list
      .setList(this.devices.map(rowOf))
      .setLabel(this.label)
      .setSearch(this.devices.length >= SEARCHED_FROM)
      .setMultipleSelection(true)
      .setCheckedItems([...this.chosen])
      .render(place);
    container.append(place);
  }
  /** An empty choice means something only where devices were chosen before. */
  override get cantClose(): boolean {
    // `askBy` reads this before it takes the answer. With nothing chosen before and nothing
    // ticked, the button does nothing. With `chosen` as [3] and that tick removed, the answer is
    // an empty array, which callers must tell apart from the undefined of a cancelled dialog.
    return !this.chosen.length && !this.list.getValues().length;
  }
  getData(): D[] {
    const ticked = new Set(this.list.getValues().map(({ value }) => value));
    // Filtering the given devices keeps their order, whatever the order of the ticks, and answers
    // with the records themselves.
    return this.devices.filter(({ index }) => ticked.has(index));
  }
}

interface Selection {
  chosen?: number[];
  /** Stands above the list. */
  label?: Child;
}

export async function askDevices<D extends DeviceRecord>(
  devices: readonly D[],
  { title = text('select_devices'), chosen, label, ...question }: Partial<Question> & Selection = {},
): Promise<D[] | undefined> {
  return askBy(new MDevicePickerView(devices, chosen, label), { title, ...question });
}

/** One device: a tap chooses it. */
export async function askDevice<D extends DeviceRecord>(
  devices: readonly D[],
  { title, current }: Question & { current?: DeviceRecord | null },
): Promise<D | undefined> {
  // `current` is compared by its index, so it may be another object for the same device. When the
  // dialog is left, the index is undefined and no device is found.
  const index = await askOne(devices.map(rowOf), { title, current: current?.index });
  return devices.find((device) => device.index === index);
}

/**
 * The scene itself is the value, so the answer needs no look-up afterwards.
 */
export const MScenePickerView = (scenes: readonly SceneRecord[]): Promise<SceneRecord | undefined> =>
  askOne(
    scenes.map((scene) => ({ value: scene, text: scene.name })),
    { title: text('macros') },
  );
