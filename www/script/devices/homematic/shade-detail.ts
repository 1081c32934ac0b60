/** Moves Homematic shades to a position, and turns their slats. */
import { type DeviceCommand, isBehindCloud } from '../../core/records';
import { type ButtonLine, MBlindDetailView, type SliderKind, stepButton } from '../kit/details';
import type { ReadPlan } from '../reads';
import { readsOfScreen, SOON } from './arrival';
import { isIp, stateNamesOf } from './names';
import { hasSlats, isInverted, productOf, railOf, shadeCommands } from './shade';

export class MHmBlindDetailView extends MBlindDetailView {
  /**
   * These five come first because the fields below are computed from them in the order written.
   * The parent's constructor runs earlier still and cannot read any of them.
   */
  private readonly info = this._device.info;
  private readonly names = stateNamesOf(this.info);
  private readonly words = shadeCommands(this.info);
  private readonly hasSlats = hasSlats(this.info);
  /**
   * The first side belongs to the up command and the second to down, so on a rail the left button
   * sends up.
   */
  private readonly sides = railOf(this.info) ? (['left', 'right'] as const) : (['up', 'down'] as const);

  protected override readonly product: string = productOf(this.info);
  protected override readonly slider?: SliderKind = this.hasSlats ? 'slats' : undefined;
  protected override readonly position = this.names.position;
  /**
   * Rails with lamellae can be tilted too, though they do not count as having slats here. Null
   * stands for no tilt at all.
   */
  protected override readonly tilt = this.hasSlats || railOf(this.info) === 'lamella' ? this.names.tilt : null;
  /** What moves sideways is drawn as the device counts. */
  protected override readonly isInverted = isInverted(this.info) && (this.hasSlats || !railOf(this.info));
  /**
   * An inverted shade starts at 100 and moves in steps of 1, any other at 0 in steps of 10.
   */
  protected override readonly start = isInverted(this.info) ? 100 : 0;
  protected override readonly isTiltInverted = isBehindCloud(this.info) && this.info.type === 'blind';
  protected override readonly step = isInverted(this.info) ? 1 : 10;
  protected override readonly moveCommand = this.words.moveTo;
  protected override readonly tiltCommand = this.words.tiltTo;
  protected override readonly commands: readonly ButtonLine[] = [
    [`btn_${this.sides[0]}`, this.words.up],
    ['btn_stop', 'stop'],
    [`btn_${this.sides[1]}`, this.words.down],
  ];
  /**
   * Down comes before up here, the reverse of the buttons above.
   */
  protected override readonly steps: readonly ButtonLine[] =
    this.info.data === 'ip_jalousie' || this.info._target === 'double_roller'
      ? [stepButton(`btn_step${this.sides[1]}`, 'stepDown'), stepButton(`btn_step${this.sides[0]}`, 'stepUp')]
      : [];
  /** The cloud reports nothing, and the row that comes next shows the position. */
  protected override readonly readsWhenLeft = isBehindCloud(this.info);

  /** A drive at a gateway reports when it has arrived, which some forget. */
  protected override readsAfter(command: string): ReadPlan {
    return isBehindCloud(this.info) ? readsOfScreen(command) : SOON;
  }

  protected override send(value: string, ext?: DeviceCommand['ext']): void {
    // An IP drive at a gateway gets '1' with each step, whatever was passed in. Other commands
    // such as stop keep their own ext, and so do steps of classic and cloud devices.
    const isStep = value.startsWith('step') && isIp(this.info) && !isBehindCloud(this.info);
    super.send(value, isStep ? '1' : ext);
  }
}
