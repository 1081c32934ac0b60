/** The detail screens of weather stations and monitors of the air. They only show. */
import { isKnown, type StateValue } from '../../core/records';
import type { TextKey } from '../../texts/keys';
import { el } from '../../ui/dom';
import { text } from '../../ui/markup';
import { MUI } from '../../ui/mui';
import { MPageHandler } from '../../ui/pages';
import type { MViewPage } from '../../ui/viewpage';
import { MTileView } from '../../ui/widgets';
import { ControlScreen } from '../kit/details';
import { addStateList, type StateLine } from '../kit/lan/state-list';
import { AIR, COMPASS, stationMeasure, stationText, UNTOLD } from './measures';

/** Some texts end in a colon, since elsewhere their value follows. */
const captionOf = (state: string): string => MUI.text(state).replace(/:\s*$/, '');

export class MNetatmoDetailView extends ControlScreen {
  protected override readonly tellsSilence = false;

  protected renderControls(root: HTMLElement): void {
    const { info } = this._device;
    // The order of these names ties the tiles to their states: tile 2 belongs to the third name.
    // `Object()` makes a record without states give no tiles.
    const names = Object.keys(Object(info.states));
    const tiles = new MTileView()
      .setTiles(names.map((name) => ({ text: captionOf(name), icon: stationMeasure(name).picture, subtext: UNTOLD })))
      .render(root);
    for (const [index, name] of names.entries()) {
      // The tiles start with `UNTOLD` and are replaced one by one as values come. The index must
      // be that of the list given to `setTiles`.
      this.follow(name, (value) => void tiles.updateTile(index, { subtext: stationText(info, name, value) }));
    }
  }
}

/** In degrees: how far one point of the compass is from the next. */
const SECTOR = 360 / COMPASS.length;
/**
 * The place in `COMPASS` times the sector gives the degrees in the file's name: with eight points
 * a sector would be 45, and the third point would give `wind90.png`. Unknown letters, or no value
 * yet, aren't found and give the neutral picture.
 */
function windPicture(letters: StateValue): string {
  const point = COMPASS.indexOf(String(letters).toUpperCase());
  return point < 0 ? 'icons/wind/wind_stateless.png' : `icons/wind/wind${point * SECTOR}.png`;
}
/**
 * From metres per second to kilometres per hour: a wind of 4.5 makes 16.2 and is shown as 16km/h.
 */
const KMH = 3.6;
const STATION = 'icons/devicetypes/weatherstation.png';

/**
 * Wraps `write` so that it gets known values only. An unknown one leaves the line empty, where the
 * writers below would print "undefined%" or "NaNkm/h".
 */
const line = (state: string, name: TextKey, picture: string, write: (value: StateValue) => string): StateLine => ({
  state,
  name,
  picture,
  write: (value) => (isKnown(value) ? write(value) : ''),
});

const WEATHER: readonly StateLine[] = [
  line('humidity', 'humidity', 'icons/hum/humidity_small.png', (value) => `${value}%`),
  line('temperature', 'temperature', 'icons/temp/temperature.png', (value) => `${value}°C`),
  { ...line('wind_direction', 'wind_direction', 'icons/wind/wind_stateless.png', String), pictureFor: windPicture },
  line('wind_speed', 'wind_speed', 'dashboard/weather/wind.png', (value) => `${Math.round(Number(value) * KMH)}km/h`),
];

export class MOpenWeatherMapDetailView extends ControlScreen {
  protected renderControls(root: HTMLElement): void {
    const { id = '' } = this._device.info;
    // The title is the device's `id`, not its name. Each step is optional, so the screen also
    // renders when there is no current page or it has no header.
    (MPageHandler.current()?.page as MViewPage | undefined)?.header?.update({ title: id, icon: STATION });
    addStateList(root, WEATHER, (state, draw) => this.follow(state, draw));
    const nothing = el('p', { class: 'device-hint', hidden: true }, text('no_weather_data'));
    root.append(nothing);
    // The place is known to the cloud, which says so first, but may have no weather.
    const draw = (): void => {
      // One known value is enough to drop the hint. It also stays hidden while `online` is
      // unknown, since the cloud hasn't answered at all by then.
      const isTold = WEATHER.some(({ state }) => isKnown(this._states.get(state)));
      nothing.hidden = isTold || !isKnown(this._states.get('online'));
    };
    // `draw` reads the stored states instead of the value it was called for. Put off to a later
    // turn, it runs after the handling of the current news, not in the middle of it.
    this.follow('online', () => void this.scope.after(0, draw));
  }
}

export class MuHooDetailView extends ControlScreen {
  protected override readonly tellsSilence = false;

  protected renderControls(root: HTMLElement): void {
    const { info } = this._device;
    // Copies each measure and replaces its `write`, so that the shared `AIR` stays as it is. The
    // new one adds the device's `info`, which a state list doesn't pass, and writes a dash for
    // what is unknown.
    const lines = AIR.map((measure) => ({
      ...measure,
      write: (value: StateValue) => (isKnown(value) ? measure.write(value, info) : '-'),
    }));
    addStateList(root, lines, (state, draw) => this.follow(state, draw));
  }
}
