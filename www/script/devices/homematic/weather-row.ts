/** The row of weather stations: what fits of their readings, each under its picture. */
import { own } from '../../core/own';
import { type DeviceInfo, isKnown, type StateValue } from '../../core/records';
import { MUI } from '../../ui/mui';
import { plainLook, StateRow, type TileLine } from '../kit/rows';
import { inHours } from './values';
import { windPicture, windText } from './wind';

/**
 * Makes the three parts of a tile: the states it follows, its picture and the function that writes
 * its text. A value that isn't known reads "? °C", with the unit kept, and write is not asked.
 */
const tile = (
  state: string,
  picture: string,
  unit: string,
  write: (value: StateValue) => StateValue = (value) => value,
): TileLine => [[state], picture, (value = '?') => `${isKnown(value) ? write(value) : '?'} ${unit}`];
const temperature = (state: string): TileLine => tile(state, 'icons/temp/ok.png', '°C');
const humidity = (state: string): TileLine => tile(state, 'icons/hum/humidity_small.png', '%');
const rain = (state: string): TileLine => tile(state, 'icons/rain_today.png', 'mm');
const wind = (state: string): TileLine => tile(state, 'dashboard/weather/wind.png', 'km/h');
/**
 * Here the picture is a function too, because the arrow turns with the wind: 90 degrees give
 * sector 2 and "wind90.png". Without a direction it is the picture "wind_stateless".
 */
const direction = (state: string): TileLine => [
  [state],
  (value = '?') => windPicture(value),
  (value = '?') => windText(value),
];
/**
 * Told in minutes: 90 reads "1.5 h".
 */
const sunshineHours = tile('weatherSunD', 'icons/sun/sun.png', 'h', inHours);
const light = tile('weatherIllu', 'icons/devicetypes/brightness.png', 'lx');

/** The first ones matter most. */
const stations: Record<string, readonly TileLine[]> = {
  weather_station: [temperature('temp'), rain('rainC'), direction('winD'), wind('winS'), humidity('hum')],
  weatherstation: [temperature('temp'), rain('rainC'), direction('windDN'), wind('windS'), humidity('hum')],
  ip_weather: [temperature('weatherActualTemp'), sunshineHours, light, wind('weatherWindS'), humidity('weatherHum')],
  ip_weather2: [
    temperature('weatherActualTemp'),
    rain('weatherRainC'),
    light,
    wind('weatherWindS'),
    humidity('weatherHum'),
  ],
  ip_weather4: [
    temperature('weatherActualTemp'),
    rain('weatherRainC'),
    direction('weatherWindDN'),
    wind('weatherWindS'),
    humidity('weatherHum'),
  ],
};
/**
 * A record without data, or with a kind that has no entry, gets the tiles of "weatherstation".
 */
const tilesOf = ({ data = '' }: DeviceInfo): readonly TileLine[] => own(stations, data) ?? stations.weatherstation!;

/**
 * Shows the first tiles of the station's list and leaves the rest to the detail screen, which
 * every station has.
 */
export class MHomematicWeatherListItemView extends StateRow {
  protected readonly look = plainLook('devicetypes', 'weatherstation');
  /**
   * A phone has room for four, so the fifth entry is dropped: a "weather_station" shows no
   * humidity there. Order the lists with this in mind. The number is fixed when the row is made.
   */
  protected override readonly tiles = tilesOf(this._device.info).slice(0, MUI.device === 'phone' ? 4 : 5);

  protected override _renderBottomRow(container: HTMLElement): void {
    super._renderBottomRow(container);
    // Only after the base class has drawn the row, since the tiles are looked up in the container.
    // If there are none, nothing happens.
    container.querySelector('.device-row-tiles')?.classList.add('close-together');
  }
  protected override _getSubtitle(): string {
    return 'Homematic';
  }
  protected override _hasDetailView(): boolean {
    return true;
  }
}
