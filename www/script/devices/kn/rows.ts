/** The row of KN motors. What they do can be seen at the window, so a failed command tells nothing. */
import { own } from '../../core/own';
import type { DeviceInfo } from '../../core/records';
import { sendCode } from '../../services/small';
import { type ButtonLine, ButtonRow, plainLook, upStopDown } from '../kit/rows';

const MOVES = upStopDown('up', 'down');
const FAVOURITE: ButtonLine = ['btn_pos1', 'pos1'];

/** Older records of motors with 434 MHz have the codes that the remote control sends. */
const hasCodes = ({ freq }: DeviceInfo): boolean => freq === '434';

export class MKnShadingListItemView extends ButtonRow {
  protected readonly look = plainLook('shutter');
  protected readonly buttons = hasCodes(this._device.info) ? MOVES : [FAVOURITE, ...MOVES];
  protected override _states = this.silentStates();

  protected override send(value: string): void {
    const { info } = this._device;
    if (!hasCodes(info)) return super.send(value);
    const codes = Object(info.commands) as Record<string, string>;
    void sendCode(this._device, own(codes, value) ?? '');
  }
}
