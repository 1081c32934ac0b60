/** The rows of EnOcean devices, under the names by which the lists ask for them. Many names share a row. */

export { MEltakoAlarmListItemView } from './alarm';
export {
  PushButtonRow as MEltakoButtonListItemView,
  PushButtonRow as MEnOceanButtonListItemView,
} from './buttons';
export {
  EnOceanDimmerRow as MEltakoDimmerSwitchListItemView,
  EnOceanDimmerRow as MOpusDimmerSwitchListItemView,
} from './dimmers';
export { MEltakoFgtzListItemView } from './garage';
export {
  EnOceanThermostatRow as MEltakoFTR86BListItemView,
  EnOceanThermostatRow as MEltakoThermoFksListItemView,
  MEltakoFhkListItemView,
} from './heating';
export { MEltakoPowerMeterListItemView } from './meters';
export {
  SensorRow as MAfrisoSensorListItemView,
  SensorRow as MEltakoBrightnessListItemView,
  SensorRow as MEltakoMotionListItemView,
  SensorRow as MEltakoSensorListItemView,
  SensorRow as MEltakoThermoListItemView,
  SensorRow as MEltakoWeatherStationListViewItem,
  SensorRow as MEnOceanGeneralSensorListItemView,
  SensorRow as MOpusMotionListItemView,
  SensorRow as MThermokonSensorListItemView,
} from './sensors';
export {
  ShadeRow as MBkEnOceanShadingListItemView,
  ShadeRow as MEltakoBlindListItemView,
  ShadeRow as MOpusBlindListItemView,
} from './shades';
export {
  EnergySwitchRow as MEltakoEnergySwitchListItemView,
  EnOceanSwitchRow as MEltakoSwitchListItemView,
  EnOceanSwitchRow as MOpusSwitchListItemView,
} from './switches';
