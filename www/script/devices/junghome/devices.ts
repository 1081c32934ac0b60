/** What the JUNG HOME hub tells of its devices, as the home gateway wants it. */
import type { JungDevice } from '../../../modules/lan/junghome';
import { own } from '../../core/own';

/** By category of the app: the hub's types in the order in which they are offered, and the type that is stored. */
const CATEGORIES: Record<string, readonly (readonly [told: string, stored: string])[]> = {
  switch: [
    ['switch', 'switch'],
    ['socket', 'switch'],
  ],
  light: [
    ['dimmer', 'dimmer'],
    ['dimmerrgbw', 'dimmer'],
  ],
  shading: [
    ['blind', 'blind'],
    ['shutter', 'shutter'],
  ],
  heater: [['heater', 'heater']],
};
/** The datapoints by which a device is driven. */
const POINTS: Record<string, readonly string[]> = {
  switch: ['switch'],
  dimmer: ['switch', 'brightness'],
  shutter: ['level'],
  blind: ['level', 'angle'],
  heater: ['switch', 'temperature_ctrl'],
};

export const ofCategory = (category: string, devices: readonly JungDevice[]): JungDevice[] =>
  (own(CATEGORIES, category) ?? []).flatMap(([told, stored]) =>
    devices.filter(({ type }) => type === told).map((device) => ({ ...device, type: stored })),
  );

/** The device's own address, if it has one, and then the ids of its datapoints up to the first that it lacks. */
export function addressOf({ address, type, jungInfo }: JungDevice): string {
  const ids: unknown[] = [];
  for (const point of own(POINTS, type) ?? []) {
    const found = jungInfo?.datapoints?.find((candidate) => candidate.type === point);
    if (!found) break;
    ids.push(found.id);
  }
  return address ? [address, ...ids].join(';') : '';
}
