/** A row with a dimmer: its level as text and slider, and buttons for on and off. */
import { MUI } from '../../../ui/mui';
import { type ButtonLine, drawButtons, ON_OFF } from '../buttons';
import { ControlRow } from './control-row';

export abstract class DimmerRow extends ControlRow {
  /** The state that holds the level in percent. */
  protected readonly level: string = 'level';
  protected readonly step: number = 1;
  /** The buttons for "on" and "off", which a family may give pictures. */
  protected readonly onOff: readonly ButtonLine[] = ON_OFF;
  /** Shows a level that was set here, until the device tells its own. */
  protected showLevel?: (level: number) => void;

  protected dimTo(level: number): void {
    this.send('dimTo', level);
  }
  protected override turn(on: boolean): void {
    const level = on ? 100 : 0;
    this.showLevel?.(level);
    this.dimTo(level);
  }

  /** Tablets have room for the buttons beside the name. */
  protected override _renderRightItem(container: HTMLElement): void {
    if (MUI.device === 'tablet') this.addOnOff(container);
  }
  protected override _renderBottomRow(container: HTMLElement): void {
    super._renderBottomRow(container);
    const { level: state, step } = this;
    this.showLevel = this.addLevel(container, { state, step }, (level) => this.dimTo(level));
    if (MUI.device === 'phone') this.addOnOff(container);
  }
  private addOnOff(container: HTMLElement): void {
    drawButtons(container, this.onOff, (value) => this.turn(value === 'on'));
  }
}
