/** The key and the place of an OpenWeatherMap connection. Places of the same name are told apart by their states. */
import type { Scope } from '../../core/scope';
import { describeTown, sourceOfTowns, type Town } from '../../pages/weather/towns';
import { MWeatherHandler, type Places } from '../../services/weather';
import { MSelectDlg } from '../../ui/dialogs';
import type { MFormBuilder } from '../../ui/forms';
import { text } from '../../ui/markup';
import { MUI } from '../../ui/mui';
import { MNoty } from '../../ui/noty';
import { busy } from '../../ui/overlay';

/** As the cloud wants it. */
export interface WeatherPlace {
  apikey: string;
  /** As it was typed: the cloud calls the place so. */
  name: string;
  lat: string;
  lon: string;
}

/** The overlay has faded out by then. */
const DIALOG_DELAY = 500;

export function addPlaceFields(form: MFormBuilder): void {
  form.addInputText({ name: 'apikey', label: 'API-Key', placeholder: 'API-Key' }).addInputText({
    name: 'cityname',
    label: text('location'),
    placeholder: MUI.text('location_example'),
    legend: sourceOfTowns(),
  });
}

/** Nothing when the user has typed none, none is found, or he picks none. */
export async function choosePlace(form: MFormBuilder, owner: Scope): Promise<WeatherPlace | null> {
  const [apikey, name] = [form.getValue('apikey'), form.getValue('cityname')];
  const parts = name.split(',').map((part) => part.trim());
  const [town = '', country = ''] = parts;
  const problems = [
    !apikey && text('key_required'),
    parts.length < 2 && text('validation_error_city_countryCode'),
  ].filter((problem) => problem !== false);
  if (problems.length) {
    MNoty.within({ scope: owner }).about('openweathermap').warnings(problems);
    return null;
  }
  const places = await busy(null, () => search(town, country.toUpperCase()));
  if (owner.ended) return null;
  if (!places?.totalResultsCount) {
    MNoty.about('openweathermap').warning(text('no_result_found'));
    return null;
  }
  const chosen = await choose(places.geonames, owner);
  return chosen && { apikey, name, lat: chosen.lat, lon: chosen.lng };
}

const search = (town: string, country: string): Promise<Places | null> =>
  new Promise((resolve) => new MWeatherHandler()._callGeoNamesApi(town, country, resolve));

function choose(towns: Town[], owner: Scope): Promise<Town | null> {
  return new Promise((resolve) => {
    owner.onEnd(() => resolve(null));
    owner.after(DIALOG_DELAY, () => {
      const dialog = new MSelectDlg(towns.map((town) => ({ text: describeTown(town), value: town })))
        .setTitle(text('location'))
        .setCallback(resolve)
        .setOverlayCallback(() => resolve(null))
        .show();
      owner.onEnd(() => dialog.hide());
    });
  });
}
