/** The row of Chromoflex controllers: a switch, and the brightness of the whole strip. */
import { ControlRow, plainLook } from '../kit/rows';

export class MCfListItemView extends ControlRow {
  protected readonly look = plainLook('rgb', 'on');

  protected override _hasDetailView(): boolean {
    return true;
  }
  protected override _renderRightItem(container: HTMLElement): void {
    this.addSwitch(container, 'state');
  }
  protected override _renderBottomRow(container: HTMLElement): void {
    super._renderBottomRow(container);
    this.addLevel(container, { state: 'bri' }, (level) => this.send('bri', level));
  }
}
