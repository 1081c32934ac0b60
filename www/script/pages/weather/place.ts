/** The place whose weather the dashboards show: a town that is searched by its name, or a pair of coordinates. */
import { MValidator } from '../../core/validator';
import { View } from '../../core/view';
import { coordinatesOf, MWeatherHandler, type Places, type WeatherRecord } from '../../services/weather';
import { MSelectDlg } from '../../ui/dialogs';
import { el } from '../../ui/dom';
import { MFormBuilder } from '../../ui/forms';
import { text } from '../../ui/markup';
import { MNoty } from '../../ui/noty';
import { busy } from '../../ui/overlay';
import { MPageHandler } from '../../ui/pages';
import { ownLocation } from '../location';
import { type FormRule, refused } from '../rules';
import { describeTown, sourceOfTowns, type Town } from './towns';

type Way = 'city' | 'geo';

const EXAMPLE = 'Berlin,DE';
/**
 * Comma, blank and letters with accents pass, so "Berlin,DE" is accepted and "Frankfurt (Oder),DE"
 * is not.
 */
const SPECIAL_CHARACTERS = /[!@#$%^&*()_+\-=[\]{};':"\\|.<>/?]/;

/**
 * A select switches between two forms that share one container. Both ways end in save with a
 * location written as "latitude,longitude"; a town adds its name. Before that, the weather service
 * must have had a reading for what was entered.
 */
export class MSettingsWeatherView extends View {
  private readonly weather = new MWeatherHandler();
  private readonly place = el('div', { class: 'weather-place' });
  private form = new MFormBuilder();

  render(container: HTMLElement): void {
    const ways = [
      { value: 'city', text: text('location') },
      { value: 'geo', text: text('byGeographicCoordinates') },
    ];
    // The form shown first follows what is stored: coordinates open the second way, anything else
    // the search by name.
    const value: Way = coordinatesOf(this.weather.getLocation()) ? 'geo' : 'city';
    new MFormBuilder()
      .addSelect({
        name: 'locationHelper',
        label: text('locationHelp'),
        list: ways,
        value,
        callback: (way: Way) => this.draw(way),
      })
      .appendTo(container);
    container.append(this.place);
    // The first form is drawn here; later ones come from the callback of the select.
    this.draw(value);
  }

  /**
   * Clears the old form before it makes the next and reads the stored location again, so what was
   * typed but not saved is lost on a switch.
   */
  private draw(way: Way): void {
    this.form.clear();
    this.form = new MFormBuilder();
    const stored = this.weather.getLocation();
    const coordinates = coordinatesOf(stored);
    // Stored coordinates would make no sense as a town, so the field stays empty then.
    if (way === 'city') this.addTown(coordinates ? '' : stored);
    else this.addCoordinates(...(coordinates ?? []));
    this.form.appendTo(this.place);
  }

  // By name

  private addTown(value: string): void {
    const field = { name: 'location', label: text('location'), value, placeholder: EXAMPLE };
    this.form
      .addInputText({ ...field, legend: sourceOfTowns() })
      .addButton('btn-save', text('save'), 'blue', () => void this.saveTown());
  }

  private async saveTown(): Promise<void> {
    const location = this.form.getValue('location');
    if (refused(this, checkTown(location))) return;
    if (SPECIAL_CHARACTERS.test(location)) return MNoty.within(this).warning(text('validation_error_special_chars'));
    // "Berlin, de" gives "Berlin" and "de", which is searched as "DE". Parts after a second comma
    // are ignored.
    const [name = '', country = ''] = location.split(',').map((part) => part.trim());
    // The two requests run one after the other: the first gets the text as it was typed, the
    // second its trimmed parts.
    const [reading, places] = await busy(null, async () => [
      await this.test(location),
      await this.search(name, country.toUpperCase()),
    ]);
    if (this.scope.ended) return;
    // No answer and an answer with no towns end in the same warning.
    if (places?.totalResultsCount) this.choose(places.geonames, !!reading);
    else MNoty.warning(text('validation_error_no_result_match_city_CountryCode'));
  }

  /**
   * The reading belongs to the name that was typed, and it is judged only once a town is picked:
   * without it the choice ends in a warning and nothing is saved.
   */
  private choose(towns: Town[], hasWeather: boolean): void {
    const entries = towns.map((town) => ({ text: describeTown(town), value: town }));
    new MSelectDlg(entries)
      .setTitle(text('location'))
      .setCallback(({ name, countryCode, lat, lng }) => {
        // The coordinates are the location to be used, and the name with its country is handed
        // over beside them, as in "Berlin,DE".
        if (hasWeather) this.save(`${lat},${lng}`, `${name},${countryCode.toUpperCase()}`);
        else MNoty.warning(text('t_error_weather'));
      })
      .show();
  }

  // By coordinates

  private addCoordinates(latitude = '', longitude = ''): void {
    this.form
      .addInputText({ name: 'lat', label: text('label_lat'), value: latitude })
      .addInputText({ name: 'long', label: text('label_long'), value: longitude })
      .addButton('get-gps', text('gpsLocation'), null, () => void this.locate())
      .addButton('btn-save', text('save_coordinates'), 'blue', () => void this.saveCoordinates());
  }

  private async locate(): Promise<void> {
    // Taken before the wait, so the values go to the form whose button was pressed, even if
    // another has been drawn since.
    const { form } = this;
    const { latitude, longitude } = await busy(text('gpsLocation'), ownLocation);
    if (this.scope.ended) return;
    // Compared with undefined because 0 is a valid coordinate, on the equator or the prime
    // meridian.
    if (latitude === undefined || longitude === undefined) MNoty.warning(text('t_err_gps_coordinates'));
    else form.setValue('lat', latitude).setValue('long', longitude);
  }

  private async saveCoordinates(): Promise<void> {
    // Turns " 52,5 " into "52.5". A decimal comma has to go, since a comma joins the two numbers
    // below.
    const entered = (name: string): string => this.form.getValue(name).trim().replace(',', '.');
    const [latitude, longitude] = [entered('lat'), entered('long')];
    if (refused(this, checkCoordinates(latitude, longitude))) return;
    const location = `${latitude},${longitude}`;
    const reading = await busy(null, () => this.test(location));
    if (this.scope.ended) return;
    if (reading) this.save(location);
    else MNoty.warning(text('t_error_weather'));
  }

  /**
   * This and the next method turn a callback into a promise, so that the callers can await them
   * under busy.
   */
  private test(location: string): Promise<WeatherRecord | null> {
    return new Promise((resolve) => this.weather.testLocation(location, resolve));
  }
  private search(name: string, country: string): Promise<Places | null> {
    return new Promise((resolve) => this.weather._callGeoNamesApi(name, country, resolve));
  }
  /**
   * Saves first and then leaves the page, so the page below comes back with the new place already
   * handed over.
   */
  private save(location: string, city?: string): void {
    this.weather.saveLocation(location, city);
    MPageHandler.back();
  }
}

/**
 * In each rule the condition is true when the input is to be refused. An empty text meets both
 * rules.
 */
const checkTown = (location: string): FormRule[] => [
  [!location, text('validation_error_name_required')],
  [!location.includes(','), text('validation_error_city_countryCode')],
];

/**
 * The range rules pass over an empty field, which the first rule covers. An empty latitude with a
 * longitude of 200 meets the first and the third.
 */
const checkCoordinates = (latitude: string, longitude: string): FormRule[] => [
  [!latitude || !longitude, text('t_error_fill_lat_long')],
  [!!latitude && !MValidator.validateRange(latitude, -90, 90), text('lat_out_of_bound')],
  [!!longitude && !MValidator.validateRange(longitude, -180, 180), text('long_out_of_bound')],
];
