/** The row of SL shades. Each kind obeys words of its own. */
import { own } from '../../core/own';
import type { DeviceInfo } from '../../core/records';
import { STEP_DOWN, STEP_UP } from '../kit/buttons';
import { type ButtonLine, ButtonRow, shadingLook } from '../kit/rows';

const UP_DOWN: readonly ButtonLine[] = [
  ['btn_up', 'up'],
  ['btn_down', 'down'],
];
const buttons: Record<string, readonly ButtonLine[]> = {
  shutter: UP_DOWN,
  awning: UP_DOWN,
  shutter12: [
    ['btn_up', 'moveUp'],
    ['btn_down', 'moveDown'],
  ],
  blind: [STEP_UP, STEP_DOWN],
};

/** The shutters for 12 volts look like all others. */
const folder = ({ data }: DeviceInfo): string | undefined => (data === 'shutter12' ? 'shutter' : data);

export class MSlBlindListItemView extends ButtonRow {
  protected readonly look = shadingLook('pos', folder);
  protected readonly buttons = own(buttons, this._device.info.data) ?? [];
}
