/** The rows of devices behind a JUNG HOME hub. They are read again until the hub knows of the change. */
import { ThermostatRow } from '../kit/lan/thermostat-row';
import {
  type ButtonLine,
  ButtonRow,
  ControlRow,
  ON_OFF_PICTURES,
  onOffLook,
  shadingLook,
  untilChanged,
} from '../kit/rows';

/**
 * Shared by switches and dimmers: both take their picture from "state", whatever else they show.
 */
const SWITCH = onOffLook('state', 'switch');

export class MJungHomeSwitchListItemView extends ButtonRow {
  protected readonly look = SWITCH;
  protected override readonly reads = untilChanged('state');
  protected readonly buttons = ON_OFF_PICTURES;
}

export class MJungHomeDimmerListItemView extends ControlRow {
  protected readonly look = SWITCH;
  /**
   * Waits for the brightness and not for "state", since the slider changes the former.
   */
  protected override readonly reads = untilChanged('brightness');

  protected override _renderBottomRow(container: HTMLElement): void {
    super._renderBottomRow(container);
    this.addLevel(container, { state: 'brightness' }, (level) => this.send('brightness', String(level)));
  }
}

export class MJungHomeBlindListItemView extends ButtonRow {
  /**
   * The picture follows the type stored at import, "blind" or "shutter".
   */
  protected readonly look = shadingLook('state', ({ type }) => type);
  protected override readonly reads = untilChanged('state');
  protected override readonly values = [['state', '%']] as const;
  /**
   * Positions count downwards: 0 is fully up and 100 fully down. Stop takes no position.
   */
  protected readonly buttons: readonly ButtonLine[] = [
    ['btn_up', 'position', '0'],
    ['btn_stop', 'stop'],
    ['btn_down', 'position', '100'],
  ];

  /**
   * Leads to MJungHomeBlindDetailView, which is loaded on demand.
   */
  protected override _hasDetailView(): boolean {
    return true;
  }
}

export class MJungHomeHeaterListItemView extends ThermostatRow {
  /** The hub tells one temperature. */
  protected override readonly measured = null;
  /**
   * The set temperature is read from "state" but sent as "temperature", in whole degrees from 5 to
   * 30.
   */
  protected override readonly target = { state: 'state', range: [5, 30], step: 1 } as const;

  protected override _hasDetailView(): boolean {
    return true;
  }
  protected override heatTo(degrees: number): void {
    // The number is for the display and its text for the command: 21 is shown and "21" is sent.
    this.set(degrees, 'temperature', String(degrees));
  }
}
