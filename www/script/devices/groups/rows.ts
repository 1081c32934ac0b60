/** The rows of device groups. A group tells no state: its sliders begin in the middle each time they are drawn. */

import { followGroups } from '../../services/small';
import { MSliderView } from '../../ui/controls';
import { el, fill } from '../../ui/dom';
import { MUI } from '../../ui/mui';
import { MDeviceGroupFactory } from '../classification/groups';
import { ButtonRow, ControlRow, type Look, ON_OFF, upStopDown } from '../kit/rows';

/** Groups are pictured by their type, as the menus do. */
const look: Look = {
  states: [],
  picture: (info) => `icons/devicetypes/${MDeviceGroupFactory.get({ index: 0, name: '', info })}.png`,
};

interface Scale {
  range: readonly [least: number, most: number];
  step: number;
  unit: string;
  start: number;
}

abstract class GroupRow extends ControlRow {
  protected readonly look = look;
  protected override _isKnown(): boolean {
    return true;
  }
  protected override _onRendered(): void {
    void followGroups(this._device);
  }

  /** Its text is empty until somebody moves it. The result shows another level. */
  protected addScale(
    container: HTMLElement,
    { range: [least, most], step, unit, start }: Scale,
    set: (level: number) => void,
  ): (level: number) => void {
    const written = el('span', { class: 'device-row-value' });
    const place = el('div', { class: 'device-row-slider' });
    const write = (level: number): void => fill(written, `${level} ${unit}`);
    container.append(written, place);
    const slider = new MSliderView()
      .setRange(least, most)
      .setStep(step)
      .setValue(start)
      .setCallback((level) => {
        write(level);
        set(level);
      }, write)
      .render(place);
    return (level) => {
      write(level);
      slider.setValue(level);
    };
  }
}

/** On phones the buttons stand below the name, on tablets beside it. */
const isBeside = (): boolean => MUI.device === 'tablet';

export class MGroupSwitchListItemView extends GroupRow {
  protected override _renderRightItem(container: HTMLElement): void {
    if (isBeside()) this.addButtons(container, ON_OFF);
  }
  protected override _renderBottomRow(container: HTMLElement): void {
    if (!isBeside()) this.addButtons(container, ON_OFF);
  }
}

export class MGroupDimmerListItemView extends GroupRow {
  private showLevel?: (level: number) => void;

  protected override _renderRightItem(container: HTMLElement): void {
    if (isBeside()) this.addButtons(container, ON_OFF);
  }
  protected override _renderBottomRow(container: HTMLElement): void {
    this.showLevel = this.addScale(container, { range: [0, 100], step: 1, unit: '%', start: 50 }, (level) => {
      if (level) this.send('brightness', level);
      else this.send('off');
    });
    if (!isBeside()) this.addButtons(container, ON_OFF);
  }
  protected override send(value: string, ext?: number): void {
    super.send(value, ext);
    if (ext === undefined) this.showLevel?.(value === 'on' ? 100 : 0);
  }
}

export class MGroupHeaterListItemView extends GroupRow {
  protected override _renderBottomRow(container: HTMLElement): void {
    this.addScale(container, { range: [5, 30], step: 0.5, unit: '°C', start: 17.5 }, (degrees) =>
      this.send('temperature', degrees),
    );
  }
}

export class MGroupShutterListItemView extends ButtonRow {
  protected readonly look = look;
  protected readonly buttons = upStopDown('up', 'down');
  protected override _isKnown(): boolean {
    return true;
  }
  protected override _onRendered(): void {
    void followGroups(this._device);
  }
  /** Only the user knows whether all members can be moved to a position. */
  protected override _hasDetailView(): boolean {
    return this._device.info._supportPosition === true;
  }
}
