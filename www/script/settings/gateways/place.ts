/** Where a gateway stands, from which it knows when the sun rises and sets. */
import { MValidator } from '../../core/validator';
import { ownLocation } from '../../pages/location';
import { type FormRule, refused } from '../../pages/rules';
import { MGateway } from '../../services/gateway';
import type { MFormBuilder } from '../../ui/forms';
import { text } from '../../ui/markup';
import { MNoty } from '../../ui/noty';
import { type Administration, refusedAsLocked, type SystemInfo, saveSetting } from './screen';
import { degreeScaleOf, readDegrees, toTenth, writeDegrees } from './values';

/**
 * Adds fields for latitude and longitude to a gateway's form, fills them from the phone's location
 * on request, and saves what was typed. The fields hold degrees; `readDegrees` and `writeDegrees`
 * convert from and to the gateway's notation, with a scale that depends on the model. Saving
 * checks the input, then the lock, and leaves the sending and the notice to `saveSetting`.
 */
const ALLOWED = /^[\d.,-]*$/;
const SWITCHED_OFF = 'location provider is disabled';

export function addPlace(form: MFormBuilder, gateway: Administration): void {
  const { record, info } = gateway;
  // Counts for a K2+ as well, although its values are then read from `loc` when it has one.
  if (!info.LAT || !info.LONG) return;
  const isK2Plus = MGateway.isK2Plus(record);
  const [latitude, longitude] = wordsIn(info, isK2Plus).map((word) => readDegrees(word, degreeScaleOf(isK2Plus)));
  form
    .beginInline()
    .addInputText({ name: 'lat', label: text('label_lat'), value: latitude })
    .addInputText({ name: 'long', label: text('label_long'), value: longitude })
    .endInline()
    .beginInline()
    .addButton('get-gps', text('gpsLocation'), '', () => void locate(form, gateway))
    .addButton('save-coord', text('save_coordinates'), '', () => void save(form, gateway))
    .endInline();
}

/** The K2+ has both in one text, after two letters of its own. */
const wordsIn = ({ loc, LAT, LONG }: SystemInfo, isK2Plus: boolean): unknown[] =>
  isK2Plus && loc ? [String(loc).slice(2, 6), String(loc).slice(6)] : [LAT, LONG];

/** Only fills the fields: the user saves. */
async function locate(form: MFormBuilder, { scope, wait }: Administration): Promise<void> {
  const { latitude, longitude, error } = await wait(ownLocation, text('gpsLocation'));
  if (scope.ended) return;
  // Compared with undefined because 0 is a real coordinate, on the equator or the prime meridian.
  if (latitude !== undefined && longitude !== undefined) form.setValue('lat', latitude).setValue('long', longitude);
  else MNoty.warning(text(error === SWITCHED_OFF ? 'provider_disabled' : 't_err_gps_coordinates'));
}

async function save(form: MFormBuilder, screen: Administration): Promise<void> {
  const { record, info } = screen;
  const typed = typedIn(form);
  const [latitude, longitude] = typed.map(degreesOf);
  // The lock comes second, so it is mentioned only when the input itself is in order.
  if (refused(screen, problemsOf(typed, latitude!, longitude!)) || refusedAsLocked(info)) return;
  const isK2Plus = MGateway.isK2Plus(record);
  const [lat, long] = [latitude!, longitude!].map((degrees) => writeDegrees(degrees, degreeScaleOf(isK2Plus)));
  // Compares in the gateway's notation, not in degrees. For a K2+ `wordsIn` skips two characters
  // of `loc`, takes the next four as the latitude and the rest as the longitude.
  const isIn = (now: SystemInfo): boolean => wordsIn(now, isK2Plus).join() === `${lat},${long}`;
  if (isK2Plus) await saveSetting(record, '/config', { loc: `${lat}${long}` }, isIn);
  else await saveSetting(record, 'setLocation', { lat, long }, isIn);
}

const typedIn = (form: MFormBuilder): string[] => ['lat', 'long'].map((name) => form.getValue(name).trim());
/**
 * "48,1" is read as 48.1. An empty field must give NaN, since `Number('')` would be 0 and pass for
 * a coordinate.
 */
const degreesOf = (typed: string): number => (typed ? toTenth(Number(typed.replace(',', '.'))) : Number.NaN);

/**
 * The first member of a rule is true when it is broken. The characters are judged only when both
 * fields are filled, and a range only for a filled field: an empty latitude beside a longitude of
 * 200 breaks the first and the last rule.
 */
function problemsOf(typed: string[], latitude: number, longitude: number): FormRule[] {
  const isComplete = typed.every(Boolean);
  return [
    [!isComplete, text('t_err_coord_empty')],
    [isComplete && !typed.every((value) => ALLOWED.test(value)), text('t_err_coord_numbers_only')],
    [!!typed[0] && !MValidator.validateRange(latitude, -90, 90), text('lat_out_of_bound')],
    [!!typed[1] && !MValidator.validateRange(longitude, -180, 180), text('long_out_of_bound')],
  ];
}
