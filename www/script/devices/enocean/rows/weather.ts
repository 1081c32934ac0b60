/** What a weather station shows: wind, rain, temperature, and the light of the day or the sun from three sides. */
import { isKnown, type StateValue } from '../../../core/records';
import { MUI } from '../../../ui/mui';
import { type MarkLine, plainLook, type TileLine } from '../../kit/rows';
import { isTrue, numberIn } from '../../state-control';

const RAINING = 2;
/** In lux. What is brighter, the sensors for the sun measure. */
const DAYLIGHT = 999;

const measured =
  (unit: string) =>
  (value: StateValue = '?'): string | null =>
    isKnown(value) ? `${value} ${unit}` : null;

const isDaylight = (light: StateValue): boolean => isKnown(light) && Number(light) < DAYLIGHT;
const isSun = (value: StateValue): boolean => (numberIn(value) ?? 0) > 0;
/** The last value stays until there is another, or until the sensor for daylight sees that it is dim. */
const sun = (state: string, picture: string): TileLine => [
  [state],
  picture,
  (value = '?') => (isSun(value) ? `${value} klx` : undefined),
  ['illumination', isDaylight],
];

const tiles: readonly TileLine[] = [
  [['wind'], 'icons/wind/wind.png', measured('m/s')],
  [
    ['rain_state'],
    'icons/rain/raining.png',
    // 0 stands for a sensor that doesn't tell.
    (rain = '?') =>
      isKnown(rain) && rain !== 0 ? MUI.text(isTrue(rain) || rain === RAINING ? 'yes' : 'no') : undefined,
  ],
  [['temperature'], 'icons/heater/thermo.png', measured('°C')],
  sun('s1', 'icons/sun/sun-o.png'),
  sun('s2', 'icons/sun/sun-s.png'),
  sun('s3', 'icons/sun/sun-w.png'),
  [
    ['illumination'],
    'icons/sun/sun-o.png',
    (light = '?') => (isDaylight(light) ? `${light} lx` : undefined),
    ['s1', isSun],
  ],
];
const marks: readonly MarkLine[] = [
  [['timeout'], (isSilent) => (isTrue(isSilent) ? 'icons/sensors/timeout.png' : null)],
];

export const WEATHER = { look: plainLook('devicetypes', 'weatherstation'), tiles, marks };
