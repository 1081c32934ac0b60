/** Lights behind their makers' clouds: a switch and a slider in the list. */
import { isKnown } from '../../core/records';
import { ControlRow, type Look, onOffLook, SwitchRow } from '../kit/rows';

interface Levels {
  min?: number;
  max?: number;
  step?: number;
}

/** Hue and Lightify report a light without mains in several ways. */
const isGone = (online: unknown): boolean => isKnown(online) && Number(online) === 0;

const lightLook = (on: string, off: string): Look => ({
  states: ['state'],
  picture: (_info, state) => (state === 'on' ? on : off),
});

abstract class MLightListItemView extends ControlRow {
  protected abstract readonly product: string;
  /** For a light that doesn't say how it is dimmed; without it, such a light has no slider. */
  protected readonly usual?: Levels;

  protected override isOffline(): boolean {
    return isGone(this._states.get('online'));
  }
  protected override _hasDetailView(): boolean {
    return true;
  }
  protected override _getSubtitle(): string {
    return this.product;
  }
  protected override _renderRightItem(container: HTMLElement): void {
    this.addSwitch(container, 'state');
  }
  protected override _renderBottomRow(container: HTMLElement): void {
    super._renderBottomRow(container);
    const { min = 0, max = 100, step = 1 } = this.levels ?? {};
    if (!this.levels) this.addValues(container, [['brightness', '%']]);
    else this.addLevel(container, { state: 'brightness', range: [min, max], step }, (x) => this.send('brightness', x));
  }
  private get levels(): Levels | undefined {
    const { brightness } = Object(this._device.info.commands) as { brightness?: { value?: Levels } };
    return brightness ? (brightness.value ?? {}) : this.usual;
  }
}

export class MHueListItemView extends MLightListItemView {
  protected readonly look = lightLook('icons/lamps/philips_hue.png', 'icons/lamps/philips_hue_off.png');
  protected readonly product = 'Philips Hue';
  protected override readonly usual = {};
}
export class MOsListItemView extends MLightListItemView {
  protected readonly look = lightLook('icons/light/on.png', 'icons/light/off.png');
  protected readonly product = 'Osram Lightify';
}

/** A plug takes one command for both. */
export class MHueSwitchListItemView extends SwitchRow {
  protected readonly look = onOffLook('state', () => 'switch');
  protected override isOffline(): boolean {
    return isGone(this._states.get('online'));
  }
  protected override turn(): void {
    this.send('toggle');
  }
}
