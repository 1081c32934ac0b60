/**
 * The weather of the dashboards: the last reading at once, a new one a second later, on every tap, after a pause of the
 * app, and when it has grown old.
 */
import { pathPart } from '../core/format';
import { MDemoHandler } from '../core/modes';
import type { Scope } from '../core/scope';
import type { TextKey } from '../texts/keys';
import { el, fill } from './dom';
import { MEvents } from './events';
import { iconButton } from './header';
import { text } from './markup';
import { MUI } from './mui';
import { MNoty } from './noty';
import { openScreen } from './routes';
import { onTouch } from './touch';

/** Texts ready to show, as the weather service prepares them. */
export interface WeatherReading {
  city: string;
  desc: string;
  temp: string;
  windSpeed: string;
  humidity: string;
  sunrise: string | null;
  sunset: string | null;
  /** The provider's code of the weather's symbol. */
  icon: string;
  /** Degrees in steps of 45. */
  windDirection?: number;
}

export interface WeatherSource {
  /** The last stored reading, or one that stands in its place. */
  getWeather(): WeatherReading | null;
  update(done: (reading: WeatherReading | null) => void): void;
  /** Whether the stored reading tells no more how the weather is. */
  isOld?(): boolean;
}

type Styles = Partial<CSSStyleDeclaration>;

interface WeatherOptions {
  container: HTMLElement;
  source: WeatherSource;
  /** The block updates until this ends. */
  scope: Scope;
  rootCss?: Styles;
  tileCss?: Styles;
  locationCss?: Styles;
}

/** From the construction to the first update, and the least time that an update takes: shorter turns only flicker. */
const SECOND = 1000;
const MINUTE = 60 * SECOND;

const tilesOf = (reading: WeatherReading): [icon: string, value: string | null, label: TextKey][] => [
  [pathPart(reading.icon), reading.temp, 'temperature'],
  [`wind${reading.windDirection ?? '_stateless'}`, reading.windSpeed, 'wind'],
  ['humidity', reading.humidity, 'humidity'],
  ['sunrise', reading.sunrise, 'sunrise'],
  ['sunset', reading.sunset, 'sunset'],
];

export class MWeatherView {
  private readonly view = el('div', { class: 'weather-widget' });
  private readonly location = el('div', { class: 'weather-location' });
  private readonly tiles = el('div', { class: 'tiles no-gutters' });
  private readonly refresh = iconButton('icons/refresh.png', MUI.text('refresh'), () => this.update());
  private updating = false;
  /** Another place was chosen while the weather of the last one was still asked for. */
  private isElsewhere = false;

  constructor(private readonly options: WeatherOptions) {
    const { container, source, scope, rootCss } = options;
    Object.assign(this.view.style, rootCss);
    container.append(this.view);
    const reading = source.getWeather();
    if (reading) {
      this.draw(reading);
      scope.after(SECOND, () => this.update());
    } else source.update(scope.guard((first) => first && this.draw(first)));
  }

  getView(): HTMLElement {
    return this.view;
  }

  /** Only a user who has asked is told of a failure: otherwise the next update makes up for it. */
  update(isAsked = true): void {
    if (this.updating) return;
    const { source, scope } = this.options;
    const started = Date.now();
    this.spin(true);
    source.update(
      scope.guard((reading) => {
        scope.after(Math.max(0, SECOND - (Date.now() - started)), () => this.updated());
        if (reading) this.show(reading);
        else if (isAsked && !MDemoHandler.isDemo()) MNoty.warning(text('request_error'));
      }),
    );
  }

  private updated(): void {
    this.spin(false);
    if (this.isElsewhere) this.moved();
  }
  private moved(): void {
    this.isElsewhere = this.updating;
    this.update();
  }

  private spin(on: boolean): void {
    this.updating = on;
    this.refresh.firstElementChild?.classList.toggle('spin', on);
  }

  private draw(reading: WeatherReading): void {
    const { scope, source, locationCss } = this.options;
    Object.assign(this.location.style, locationCss);
    const forecast = iconButton('dashboard/weather/forecast.png', MUI.text('weather'), () => openScreen('forecast'));
    this.view.append(el('div', { class: 'top-wrapper' }, this.location, this.refresh, forecast), this.tiles);
    this.show(reading);
    onTouch({ el: this.view, onEnd: () => this.update() });
    scope.add(MEvents.on(MEvents.WEATHER_UPDATED, () => this.moved()));
    scope.add(MEvents.on(MEvents.APP_RESUME, () => this.update(false)));
    scope.every(MINUTE, () => source.isOld?.() && this.update(false));
  }

  private show(reading: WeatherReading): void {
    fill(
      this.location,
      el('span', null, el('strong', null, reading.city), reading.desc && ` - ${reading.desc}`),
      el('small', null, 'Powered by Openweathermap'),
    );
    this.tiles.replaceChildren(...tilesOf(reading).map((tile) => this.tile(...tile)));
  }

  private tile(icon: string, value: string | null, label: TextKey): HTMLElement {
    const image = el('img', { src: MUI.icon(`dashboard/weather/${icon}.png`), alt: MUI.text(label) });
    const tile = el('div', { class: 'weather-tile' }, image, el('span', null, value));
    Object.assign(tile.style, this.options.tileCss);
    return tile;
  }
}
