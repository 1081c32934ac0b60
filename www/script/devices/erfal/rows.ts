/** The rows of Erfal's blinds and rails. Models that only listen always look the same. */
import { ButtonRow, type Look, plainLook, shadingLook, UP_STOP_DOWN, type WarningLine } from '../kit/rows';
import { AFTER_A_WHILE, isOneWay, LEFT_STOP_RIGHT, railFolder, railLook } from './rails';

/**
 * Used for both looks below, so a blind takes its pictures from the same folder whether or not it
 * reports a position.
 */
const folder = ({ _target }: { _target?: string }): string => _target ?? 'blind';

export class MEfErfalBlindListItemView extends ButtonRow {
  /**
   * Settled once, when the row is constructed. The curtain's row asks again at each access.
   */
  protected readonly look = isOneWay(this._device.info)
    ? plainLook(folder)
    : shadingLook('position', folder, ['on', 'middle', 'off']);
  protected readonly buttons = UP_STOP_DOWN;
  /**
   * A model that only listens has no position to report, so no reads are planned for it.
   */
  protected override readonly reads = isOneWay(this._device.info) ? undefined : AFTER_A_WHILE;

  protected override _hasDetailView(): boolean {
    return true;
  }
}

export class MEfErfalCurtainListItemView extends ButtonRow {
  /**
   * A getter, so that direction and model are taken from the record whenever the look is asked
   * for, and a changed `_direction` counts from then on.
   */
  protected get look(): Look {
    const { info } = this._device;
    return isOneWay(info) ? plainLook(railFolder) : railLook('position', info);
  }
  protected readonly buttons = LEFT_STOP_RIGHT;

  protected override _hasDetailView(): boolean {
    return true;
  }
}

export class MEfHMCurtainListItemView extends ButtonRow {
  protected get look(): Look {
    // "closed" replaces both "closed_ltr" and "closed_rtl"; the open and middle pictures still
    // follow the direction.
    return railLook('blindLevel', this._device.info, 'closed');
  }
  protected readonly buttons = LEFT_STOP_RIGHT;
  protected override readonly warnings: readonly WarningLine[] = [['timeout', 'icons/sensors/timeout.png', 'timeout']];

  protected override _hasDetailView(): boolean {
    return true;
  }
}
