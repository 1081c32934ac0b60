/** Devices of an eNet installation. Its shades are among the others. */
import type { StateValue } from '../../core/records';
import { el, fill } from '../../ui/dom';
import { type ButtonLine, ControlRow, type Look, onOffLook, plainLook, StateRow, type ValueLine } from '../kit/rows';
import { NO_READS } from '../reads';
import { saysYes } from '../state-control';

/** Only `false` says that a device is out of reach: scenes and older servers tell other things in this state. */
const isAway = (online: StateValue): boolean => online === false;

/** After each command the device is read, and its row shows what became of it. */
abstract class EnetRow extends ControlRow {
  protected override readonly failure = null;
  protected override isOffline(): boolean {
    return isAway(this._states.get('online'));
  }
  protected override turn(): void {
    this.send('toggle');
  }
}

export class MEnetSwitchItemView extends EnetRow {
  protected readonly look = onOffLook('power', ({ type }) => type || 'switch');
  protected override _renderRightItem(container: HTMLElement): void {
    this.addSwitch(container, 'power');
  }
}

export class MEnetDimmerListItemView extends EnetRow {
  protected readonly look = onOffLook('brightness', () => 'dimmer');
  protected override _renderRightItem(container: HTMLElement): void {
    this.addSwitch(container, 'power');
  }
  protected override _renderBottomRow(container: HTMLElement): void {
    // The installation reads levels as text.
    this.addLevel(container, { state: 'brightness' }, (level) => this.send('brightness', String(level)));
  }
}

export class MEnetMotionListItemView extends StateRow {
  protected readonly look: Look = {
    states: ['motion'],
    picture: (_info, motion) => `icons/motion/${saysYes(motion) ? 'on' : 'off'}.png`,
  };
  protected override readonly untold = 'no_connection';
  protected override isOffline(): boolean {
    return isAway(this._states.get('online'));
  }
  /** In the dark it keeps the last brightness that it has measured. */
  protected override _renderBottomRow(container: HTMLElement): void {
    const place = el('span', { class: 'device-row-value' });
    container.append(place);
    this.follow('brightness', (lux) => {
      if (Number(lux)) fill(place, `${Number(lux).toFixed(2)} lx`);
    });
  }
}

export class MEnetEnergyListItemView extends StateRow {
  protected readonly look = plainLook(() => 'energymeter', 'on');
  protected override readonly values: readonly ValueLine[] = [['consumption', 'W']];
  protected override readonly untold = 'no_connection';
  protected override isOffline(): boolean {
    return isAway(this._states.get('online'));
  }
}

/** Buttons and scenes have no states: nothing is awaited of them. */
export class MEnetButtonListItemView extends ControlRow {
  protected readonly look: Look = plainLook(() => 'devicetypes', 'button');
  protected override _showSpinner(): void {}
  protected override _noConnection(): void {}
}

const PLAY: readonly ButtonLine[] = [['scenes/play.png', 'activate']];

export class MEnetSceneListItemView extends ControlRow {
  protected readonly look: Look = { states: [], picture: () => 'scenes/scene.png' };
  protected override readonly reads = NO_READS;
  protected override _renderRightItem(container: HTMLElement): void {
    this.addButtons(container, PLAY);
  }
  protected override _showSpinner(): void {}
  protected override isOffline(): boolean {
    return false;
  }
}
