/** Weather stations and monitors of the air: their rows. What they measure is in `measures.ts`. */
import { isKnown, type StateValue } from '../../core/records';
import { el } from '../../ui/dom';
import { MUI } from '../../ui/mui';
import { type Look, plainLook, StateRow, type TileLine, type ValueLine } from '../kit/rows';
import { AIR, stationMeasure, stationText, UNTOLD } from './measures';

const STATION = plainLook(() => 'devicetypes', 'weatherstation');

/** States that only the device's own screen shows: its row has no place for them. */
const ON_SCREEN = ['measured', 'rf_status', 'wifi_status', 'gust_speed', 'gust_direction'];

export class MNetatmoListItemView extends StateRow {
  protected readonly look = STATION;
  private readonly measured = Object.keys(Object(this._device.info.states));
  protected override readonly tiles: readonly TileLine[] = this.measured
    .filter((name) => !ON_SCREEN.includes(name))
    .slice(0, MUI.device === 'phone' ? 4 : 5)
    .map((name) => [[name], stationMeasure(name).picture, (value) => stationText(this._device.info, name, value!)]);

  /** A module in reach tells how strong its signal is; one that doesn't is offline. */
  protected override isOffline(): boolean {
    if (this._device.info.type === 'NHC' || !this._isAnyKnown([...this.measured, 'online'])) return false;
    return !this._isAnyKnown(['wifi_status', 'rf_status']);
  }
  protected override _renderBottomRow(container: HTMLElement): void {
    super._renderBottomRow(container);
    container.querySelector('.device-row-tiles')?.classList.toggle('close-together', this.tiles.length > 3);
  }
  protected override _getSubtitle(): string {
    return 'Netatmo';
  }
  protected override _hasDetailView(): boolean {
    return true;
  }
  /** Only indoor modules measure noise. */
  protected override _renderRightItem(container: HTMLElement): void {
    const place = this.measured.includes('noise') ? 'icons/place/indoor.png' : 'icons/place/outdoor.png';
    container.append(el('img', { class: 'device-row-mark', src: MUI.icon(place), alt: '' }));
  }
}

const oneDecimal = (value: StateValue): StateValue =>
  Number.isNaN(Number(value)) ? value : Math.round(Number(value) * 10) / 10;

export class MOpenWeatherMapListItemView extends StateRow {
  protected readonly look = STATION;
  protected override readonly values: readonly ValueLine[] = [
    ['temperature', '°C', oneDecimal],
    ['humidity', '%'],
  ];
  protected override _hasDetailView(): boolean {
    return true;
  }
}

const isOnline = (online: StateValue): boolean => online === true;

export class MuHooListItemView extends StateRow {
  protected readonly look: Look = {
    states: ['online'],
    picture: (_info, online) => `icons/uhoo/${isOnline(online!) ? 'online' : 'offline'}.png`,
  };
  protected override readonly untold = 'no_connection';
  protected override readonly tiles: readonly TileLine[] = AIR.filter(({ state }) =>
    ['temperature', 'humidity', 'co2'].includes(state),
  ).map(({ state, picture, write }) => [
    [state],
    picture,
    (value) => (isKnown(value) ? write(value, this._device.info) : UNTOLD),
  ]);
  /** The picture tells a monitor that is offline, and the last values stay readable. */
  protected override isOffline(): boolean {
    return false;
  }
  protected override _hasDetailView(): boolean {
    return true;
  }
}
