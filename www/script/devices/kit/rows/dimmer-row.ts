/** A row with a dimmer: its level as text and slider, and buttons for on and off. */
import type { StateValue } from '../../../core/records';
import { MSliderView } from '../../../ui/controls';
import { el } from '../../../ui/dom';
import { MUI } from '../../../ui/mui';
import { type ButtonLine, drawButtons } from '../buttons';
import { StateRow } from './state-row';

const ON_OFF: readonly ButtonLine[] = [
  ['on', 'on'],
  ['off', 'off'],
];

/** Some devices say "on" and "off" beside levels. "On" tells no level, so the one that is shown stays. */
const levelIn = (value: StateValue): number | null =>
  value === 'off' ? 0 : value === '' || Number.isNaN(Number(value)) ? null : Number(value);

export abstract class DimmerRow extends StateRow {
  /** The state that holds the level in percent. */
  protected readonly level: string = 'level';
  protected readonly step: number = 1;
  private readonly slider = new MSliderView();

  protected dimTo(level: number): void {
    this.send('dimTo', level);
  }
  protected turn(on: boolean): void {
    this.showLevel(on ? 100 : 0);
    this.dimTo(on ? 100 : 0);
  }

  protected showLevel(level: number): void {
    this.slider.setValue(level);
    this._refreshDimmingText(level);
  }

  /** Tablets have room for the buttons beside the name. */
  protected override _renderRightItem(container: HTMLElement): void {
    if (MUI.device === 'tablet') this.drawButtons(container);
  }
  protected override _renderBottomRow(container: HTMLElement): void {
    super._renderBottomRow(container);
    this._renderDimmingState(container);
    const place = el('div', { class: 'device-row-slider' });
    container.append(place);
    this.slider
      .setRange(0, 100)
      .setStep(this.step)
      .setCallback(
        (level) => this.dimTo(level),
        (level) => this._refreshDimmingText(level),
      )
      .render(place);
    this._refreshDimmingText('?');
    this.follow(this.level, (value) => {
      const level = levelIn(value);
      if (level !== null) this.showLevel(level);
    });
    if (MUI.device === 'phone') this.drawButtons(container);
  }
  private drawButtons(container: HTMLElement): void {
    drawButtons(container, ON_OFF, (value) => this.turn(value === 'on'));
  }
}
