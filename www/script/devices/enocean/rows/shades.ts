/** EnOcean shutters and blinds. Tablets have room for short moves as well. */
import { MUI } from '../../../ui/mui';
import { isBlind } from '../../kit/looks';
import { type ButtonLine, ButtonRow, shadingLook } from '../../kit/rows';
import { driveOf } from '../shades';

/**
 * Shows a drive's moves as buttons and keeps the detail view on. `drive` must stay above `look`,
 * whose initialiser reads it.
 */
export class ShadeRow extends ButtonRow {
  private readonly drive = driveOf(this._device.info);
  protected readonly look = shadingLook(this.drive.position, this.drive.folder);

  protected get buttons(): readonly ButtonLine[] {
    const { moves, steps, slats = [] } = this.drive;
    if (MUI.device !== 'tablet') return moves;
    // Steps win over slats: a drive with both shows its moves, then its steps, and leaves the
    // slats out.
    if (steps) return [...moves, ...steps];
    return isBlind(this._device.info) ? [...slats, ...moves] : moves;
  }
  protected override _hasDetailView(): boolean {
    return true;
  }
}
