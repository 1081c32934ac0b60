/** A shutter or blind on its screen, as the drive's profile describes it. */
import { type ButtonLine, MBlindDetailView, type ReadPlan } from '../../kit/details';
import { isBlind } from '../../kit/looks';
import { driveOf } from '../shades';

export class ShadeScreen extends MBlindDetailView {
  private readonly drive = driveOf(this._device.info);
  private readonly isBlind = isBlind(this._device.info);
  protected override readonly product = this.isBlind ? 'blind' : 'shutter';
  protected override readonly position = this.drive.position;
  protected override readonly tilt = (this.isBlind && this.drive.tilt) || null;
  protected override readonly isTiltInverted = true;
  protected override readonly commands = this.drive.moves;
  protected override readonly steps: readonly ButtonLine[] = [
    ...(this.drive.steps ?? []),
    ...(this.isBlind ? (this.drive.slats ?? []) : []),
  ];
  protected override readonly ends: Readonly<Record<string, number>> = this.drive.isSlow ? { up: 0, down: 100 } : {};

  /** The slider stands where the user put it, so only the buttons need another look. */
  protected override readsAfter(command: string): ReadPlan | undefined {
    return this.drive.isSlow && command !== this.moveCommand ? { waits: [1500] } : undefined;
  }
}
