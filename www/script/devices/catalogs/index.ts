/** What each gateway model can be taught: one catalog per gateway type, read when it is first asked for. */
import { own } from '../../core/own';
import { type CatalogType, type DeviceCatalog, gatewayMarks, readTable } from './notation';
import { co2, fans, heat, heaters, temperatures, weatherStations } from './tables/climate';
import { doorLocks, doors, garages, roofLights, windows } from './tables/openings';
import { bells, cameras, codeDevices, entertainment, mowers, others, sirens } from './tables/others';
import { brightness, buttons, keycards, meters, motion, rain, sensors, smoke, water } from './tables/sensors';
import { shading } from './tables/shading';
import { lights, switches } from './tables/switching';

/** In the order in which the search and the device groups list them. */
const tables = {
  mower: mowers,
  door_lock: doorLocks,
  cam: cameras,
  switch: switches,
  light: lights,
  shading,
  window: windows,
  rooflight: roofLights,
  fan: fans,
  keycard: keycards,
  heater: heaters,
  smoke,
  water,
  rain,
  motion,
  brightness,
  temp: temperatures,
  heat,
  door: doors,
  button: buttons,
  co2,
  weatherstation: weatherStations,
  sensor: sensors,
  entertainment,
  bell: bells,
  siren: sirens,
  garage: garages,
  meter: meters,
  other_device_ir_funk: codeDevices,
  other: others,
};

export const catalogTypes = Object.keys(gatewayMarks) as CatalogType[];

/** Named as their gateway's type, but for two. The older gateways have none. */
export const gatewayDevices = {} as Readonly<Record<CatalogType, DeviceCatalog>>;

for (const type of catalogTypes) {
  let catalog: DeviceCatalog | undefined;
  Object.defineProperty(gatewayDevices, type, {
    enumerable: true,
    get: () => {
      catalog ??= readCatalog(type);
      return catalog;
    },
  });
}

const NAMES: Record<string, CatalogType> = { k2pro: 'k2Plus', k2brix: 'k2Brix' };
export const catalogFor = (type: string): DeviceCatalog | undefined => own(gatewayDevices, own(NAMES, type) ?? type);

function readCatalog(type: CatalogType): DeviceCatalog {
  const categories = Object.entries(tables).map(([key, table]) => [key, readTable(table, type)] as const);
  return { types: Object.fromEntries(categories.filter(([, entries]) => entries.length > 0)) };
}
