/** A Z-Wave shutter, pulled to its position. */
import { channelOf } from '../../../modules/gateway/systems/zwave';
import { own } from '../../core/own';
import type { DeviceCommand } from '../../core/records';
import { type ButtonLine, MBlindDetailView, stepButton } from '../kit/details';
import { numberIn } from '../state-control';
import { pollNode } from './poll';

/** By then the motor has begun to move, and the node tells where it is. */
const MOVING = 1500;
/** In percent. */
const STEPS: Record<string, number> = { stepUp: 10, stepDown: -10 };

export class MZwaveShutterDetailView extends MBlindDetailView {
  protected override readonly position = channelOf(this._device.info, 'level');
  protected override readonly slider = 'segments';
  /** The shutter tells how far it is open. */
  protected override readonly isInverted = true;
  protected override readonly moveCommand = `valueTo@${this.position}`;
  protected override readonly commands: readonly ButtonLine[] = [
    stepButton('btn_stepdown', `stepDown@${this.position}`),
    ['btn_stop', `off@${this.position}`],
    stepButton('btn_stepup', `stepUp@${this.position}`),
  ];

  override render(root: HTMLElement): void {
    super.render(root);
    pollNode(this._device, this.scope);
  }
  /** A step is shown at once: the node tells where the shutter is only when it is asked. */
  protected override send(value: string, ext?: DeviceCommand['ext']): void {
    const by = own(STEPS, value.split('@')[0]!);
    const position = numberIn(this._states.get(this.position));
    if (by && position !== null) this.set(this.position, Math.min(Math.max(position + by, 0), 100), value);
    else super.send(value, ext);
    this.scope.after(MOVING, () => pollNode(this._device, this.scope));
  }
}
