/** The row of MIP sensors: the window, and below it the handle. */
import type { DeviceInfo, StateValue } from '../../core/records';
import { el } from '../../ui/dom';
import { StateRow, stateLook, type WarningLine, withUnknown } from '../kit/rows';

const folder = ({ data }: DeviceInfo): string | undefined => data;
const opening = stateLook('window', folder);
const handle = stateLook('handle', folder, (position: StateValue) => `handle_${position}`);

export class MMipWindowListItemView extends StateRow {
  /** Only the handle tells an open window from a tilted one. */
  protected readonly look = withUnknown({
    states: ['window', 'handle'],
    picture: (info, window = '?', position) =>
      opening.picture(info, window === 'open' && position === 'tilted' ? position : window),
  });
  protected override readonly warnings: readonly WarningLine[] = [
    ['timeout', 'icons/sensors/timeout.png', 'timeout'],
    ['lowbat', 'icons/sensors/battery.png', 'low_bat'],
    ['alarm', 'icons/warning.png', 'alarm'],
  ];

  protected override _renderBottomRow(container: HTMLElement): void {
    super._renderBottomRow(container);
    const place = el('div', { class: 'device-row-tiles' });
    this.addPicture(place, handle);
    container.append(place);
  }
}
