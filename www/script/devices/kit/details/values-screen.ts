/** A detail screen that lists what a device measures. */
import { isKnown, type StateValue } from '../../../core/records';
import type { TextKey } from '../../../texts/keys';
import { text } from '../../../ui/markup';
import { MStateListView } from '../../../ui/widgets';
import { DeviceScreen } from '../../details/device-screen';

/** The state, the key of its name, and how its value is shown: a unit, or what writes it. */
export type MeasureLine = readonly [state: string, name: TextKey, unit?: string | ((value: StateValue) => string)];

export abstract class ValuesScreen extends DeviceScreen {
  protected abstract readonly measures: readonly MeasureLine[];

  render(root: HTMLElement): void {
    const list = new MStateListView()
      .stateNoUpperCase()
      .setList(this.measures.map(([type, name]) => ({ type, text: text(name) })))
      .render(root);
    for (const [type, , unit = ''] of this.measures) {
      this.follow(type, (value) => list.updateStates([{ type, value: written(value, unit) }]));
    }
    this._registerForStateUpdates();
  }
}

function written(value: StateValue, unit: string | ((value: StateValue) => string)): string {
  if (!isKnown(value)) return '?';
  return typeof unit === 'function' ? unit(value) : `${value} ${unit}`.trim();
}
