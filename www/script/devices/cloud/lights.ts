/** Lights behind their makers' clouds: a switch and a slider in the list. */
import { isKnown } from '../../core/records';
import { cloudLevels } from '../kit/level';
import { ControlRow, type Look, onOffLook, SwitchRow } from '../kit/rows';

/** Hue and Lightify report a light without mains in several ways. */
const isGone = (online: unknown): boolean => isKnown(online) && Number(online) === 0;

const lightLook = (on: string, off: string): Look => ({
  states: ['state'],
  picture: (_info, state) => (state === 'on' ? on : off),
});

abstract class MLightListItemView extends ControlRow {
  protected abstract readonly product: string;
  /** Whether a light has a slider though its cloud doesn't say that it can be dimmed. */
  protected readonly isAlwaysDimmed: boolean = false;
  /** The read that follows each command shows what became of it. */
  protected override readonly failure = null;
  protected override readonly untold = 'device_offline';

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
    const levels = cloudLevels(this._device.info, 'brightness') ?? (this.isAlwaysDimmed ? {} : null);
    if (!levels) return this.addValues(container, [['brightness', '%']]);
    const { min = 0, max = 100, step = 1 } = levels;
    this.addLevel(container, { state: 'brightness', range: [min, max], step }, (x) => this.send('brightness', x));
  }
}

export class MHueListItemView extends MLightListItemView {
  protected readonly look = lightLook('icons/lamps/philips_hue.png', 'icons/lamps/philips_hue_off.png');
  protected readonly product = 'Philips Hue';
  protected override readonly isAlwaysDimmed = true;
}
export class MOsListItemView extends MLightListItemView {
  protected readonly look = lightLook('icons/light/on.png', 'icons/light/off.png');
  protected readonly product = 'Osram Lightify';
}

/** A plug takes one command for both. */
export class MHueSwitchListItemView extends SwitchRow {
  protected readonly look = onOffLook('state', () => 'switch');
  protected override readonly failure = null;
  protected override readonly untold = 'device_offline';
  protected override isOffline(): boolean {
    return isGone(this._states.get('online'));
  }
  protected override turn(): void {
    this.send('toggle');
  }
}
