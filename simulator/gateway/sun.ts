/** When the sun rises and sets. Gateways and weather tell the same one. */
import { degreeScaleOf, readDegrees } from '../../www/script/settings/gateways/values';
import type { SimulatedGateway } from './gateway';

const DAY = 86_400_000;
/** Noon of the first day of 2000, from which the formulas count. */
const EPOCH = Date.UTC(2000, 0, 1, 12);
/** Degrees below the horizon: the sun's upper edge just shows; it is light enough to read outside. */
const EDGE = 0.833;
const TWILIGHT = 6;
const TILT = 23.44;

const radians = (degrees: number): number => (degrees * Math.PI) / 180;
const sin = (degrees: number): number => Math.sin(radians(degrees));
const cos = (degrees: number): number => Math.cos(radians(degrees));

export type SunTimes = Record<'dawn' | 'sunrise' | 'sunset' | 'dusk', Date>;

/** On this day at a place, in degrees north and east. Right to a minute or two. */
export function sunAt(day: Date, latitude: number, longitude: number): SunTimes {
  const noon = new Date(day).setHours(12, 0, 0, 0);
  const solarNoon = Math.round((noon - EPOCH) / DAY) - longitude / 360;
  const anomaly = 357.5291 + 0.98560028 * solarNoon;
  const centre = 1.9148 * sin(anomaly) + 0.02 * sin(2 * anomaly) + 0.0003 * sin(3 * anomaly);
  const ecliptic = anomaly + centre + 180 + 102.9372;
  const highest = EPOCH + (solarNoon + 0.0053 * sin(anomaly) - 0.0069 * sin(2 * ecliptic)) * DAY;
  const declination = Math.asin(sin(ecliptic) * sin(TILT));
  const pathUntil = (below: number): number => {
    const height = sin(-below) - sin(latitude) * Math.sin(declination);
    // Near the poles there are days without an evening.
    const part = Math.min(1, Math.max(-1, height / (cos(latitude) * Math.cos(declination))));
    return (Math.acos(part) / (2 * Math.PI)) * DAY;
  };
  const [edge, twilight] = [pathUntil(EDGE), pathUntil(TWILIGHT)];
  return {
    dawn: new Date(highest - twilight),
    sunrise: new Date(highest - edge),
    sunset: new Date(highest + edge),
    dusk: new Date(highest + twilight),
  };
}

/** The K2+ has its place in one text once it was set, after two letters of its own. */
export function sunOver({ about, settings }: SimulatedGateway, day: Date): SunTimes {
  const { LAT, LONG, loc } = settings;
  const words = loc ? [String(loc).slice(2, 6), String(loc).slice(6)] : [LAT, LONG];
  const [latitude, longitude] = words.map((word) => readDegrees(word, degreeScaleOf(about.hwv === 'EA')) ?? 0);
  return sunAt(day, latitude!, longitude!);
}
