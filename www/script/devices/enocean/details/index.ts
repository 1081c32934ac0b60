/** The detail screens of EnOcean devices, under the names by which they are asked for. */
export { MEltakoAlarmDetailView } from './alarm';
export { MEltakoFhkDetailView, MEltakoFTR86BDetailView, MEltakoThermoFksDetailView } from './heating';
export { MEltakoRGBDetailView } from './lights';
export { MEltakoPowerMeterDetailView } from './meters';
export {
  ShadeScreen as MBkEnOceanShadingDetailView,
  ShadeScreen as MEltakoBlindDetailView,
  ShadeScreen as MOpusBlindDetailView,
} from './shades';
