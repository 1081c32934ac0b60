/** The devices of one room in the order in which they are listed, with the way to each one's settings. */
import { SystemData } from '../../../modules/systemdata';
import type { DeviceRecord } from '../../core/records';
import { el, fill } from '../../ui/dom';
import { MEvents } from '../../ui/events';
import { MFormBuilder } from '../../ui/forms';
import type { Markup } from '../../ui/markup';
import { openScreen } from '../../ui/routes';
import { refusedInDemo } from '../modes';
import { type OrderItem, OrderView, type PlaceOf } from './order-view';
import { selectDevices } from './selection';

interface Action {
  text: Markup;
  icon: string;
  clbk: () => void;
}

/**
 * Items carry the device index as their value, and `open` and `store` find the device again by it.
 * Nothing is kept between calls: the devices of the room are selected anew each time.
 */
export class MSortDevicesListView extends OrderView {
  protected readonly sign = 'icons/edit.png';
  private readonly actions: Action[] = [];

  constructor(private readonly room: number) {
    super();
  }

  /** Shown below the list. */
  addButton(action: Action): this {
    // Has to come before `render`, which reads the actions once.
    this.actions.push(action);
    return this;
  }

  render(container: HTMLElement): this {
    const list = el('div', { class: 'order-list' });
    // Empties the list and builds it from the present devices, so it can run again after each
    // device event. The buttons stand outside of it and stay as they are.
    const draw = (): void => {
      fill(list);
      this.orderList().render(list);
    };
    const actions = new MFormBuilder().beginInline();
    for (const { icon, text, clbk } of this.actions) actions.addImgAction(icon, text, clbk);
    container.classList.add('caps');
    container.append(list, actions.build());
    draw();
    const { DEVICE_ADDED, DEVICE_EDITED, DEVICE_DELETED } = MEvents;
    this.scope.add(MEvents.on(DEVICE_ADDED, DEVICE_EDITED, DEVICE_DELETED, draw));
    return this;
  }

  protected items(): OrderItem[] {
    return this.devices().map(({ name, index }) => ({ text: name, value: index }));
  }
  protected open(value: string): void {
    if (!refusedInDemo()) openScreen('device-settings', Number(value));
  }
  protected store(placeOf: PlaceOf): void {
    for (const device of this.devices()) {
      const order = placeOf(device.index);
      // A device that kept its place isn't saved: when the last two of three change places, two
      // are written. The order is set on the record itself, before it is saved.
      if (device.order !== order) SystemData.saveDevice(Object.assign(device, { order }));
    }
  }
  private devices(): DeviceRecord[] {
    return selectDevices({ room: this.room });
  }
}
