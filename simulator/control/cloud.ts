/** Devices behind outside clouds that the app has taken over. Whoever asks their cloud hears what was set here. */
import type { Descriptor } from '../../www/modules/gateway/kit/kinds';
import type { StateMap } from '../../www/script/core/records';
import type { Home } from '../home';
import type { CloudDeviceRow } from '../services/cloud-devices';
import type { Thing } from './things';

/**
 * Finds the cloud's row for each of the app's records by module and id, and makes it a thing with
 * a description of its states. These are guessed from names and present values. The thing shares
 * the row's states object, so what is set on it is set in the cloud's row.
 */
const UNITS: Record<string, string> = {
  temperature: '°C',
  brightness: '%',
  position: '%',
  rotation: '%',
  humidity: '%',
  battery: '%',
  battery_level: '%',
};
const RANGES: Record<string, string> = { '%': '0-100', '°C': '-40-65' };
/** In place of words: what the other value of a state is. */
const PAIRS = [
  ['on', 'off'],
  ['opened', 'closed'],
  ['open', 'closed'],
];

/**
 * Words of the row come first, then true and false, then a known pair: "off" offers on and off. A
 * number gets its unit's range, as brightness 0-100, or else 0-100000. Other texts have neither.
 */
function descriptor(name: string, value: unknown, { words = {} }: CloudDeviceRow): Descriptor {
  const unit = UNITS[name];
  const pair = PAIRS.find((values) => values.includes(String(value)));
  const options = words[name] ?? (typeof value === 'boolean' ? ['true', 'false'] : pair);
  const range = unit && RANGES[unit];
  const number = { value: name, unit, extMeta: range ?? '0-100000' };
  return {
    type: options ? 'enum' : 'int',
    name,
    ref: options ? { value: name, options: [...options] } : typeof value === 'number' ? number : { value: name },
  };
}

export const thingsBehindClouds = ({ app, services }: Home): Thing[] =>
  app.devices.flatMap((record) => {
    const { module = '', id } = record.info;
    const row = services.cloud[module as string]?.find((known) => known.id === id);
    // Records without a row, such as those of gateways, drop out.
    if (!row) return [];
    const states = row.states as StateMap;
    return {
      id: `cloud ${module} ${id}`,
      about: `Cloud · ${module}`,
      name: row.name,
      record,
      info: record.info,
      states,
      map: { status: Object.entries(states).map(([name, value]) => descriptor(name, value, row)) },
      set: (state, value) => void Object.assign(states, { [state]: value }),
    };
  });
