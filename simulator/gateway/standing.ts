/** A device stays what and as it is when its gateway forgets it, and when another one takes it over. */
import { type DeviceData, isSameDevice, newDevice, type SimulatedDevice } from './device';
import type { SimulatedGateway } from './gateway';

export type Standing = Pick<SimulatedDevice, 'about' | 'states' | 'seen' | 'changed'>;

/** A device on the LAN has no address in a radio system. */
const LAN_NAMES = ['mod', 'type', 'gid', 'address', 'uuid'];
const isSameThing = (one: DeviceData, other: DeviceData): boolean =>
  one.mod || other.mod
    ? LAN_NAMES.every((name) => String(one[name] ?? '') === String(other[name] ?? ''))
    : isSameDevice(one, other);

export function forgetDevices({ devices, forgotten }: SimulatedGateway): void {
  // A television hears its remote control without any entry.
  const isEntry = ({ about }: SimulatedDevice): boolean => about.type !== 'CODE';
  const entries = devices.filter(isEntry);
  forgotten.push(...entries.map(({ about, states, seen, changed }) => ({ about, states, seen, changed })));
  devices.splice(0, devices.length, ...devices.filter((device) => !isEntry(device)));
}

/** The device that is meant, as it stands there; a new one when nobody in the home has ever known it. */
export function findDevice({ home }: SimulatedGateway, about: DeviceData): SimulatedDevice {
  const gateways = home.others();
  const isMeant = (thing: Standing): boolean => isSameThing(thing.about, about);
  const known =
    gateways.flatMap(({ forgotten }) => forgotten).find(isMeant) ??
    gateways.flatMap(({ devices }) => devices).find(isMeant);
  if (!known) return newDevice(about);
  for (const gateway of gateways) gateway.forgotten = gateway.forgotten.filter((thing) => !isMeant(thing));
  const told = Object.fromEntries(Object.entries(about).filter(([, value]) => (value ?? '') !== ''));
  const device = Object.assign(newDevice({ ...known.about, ...told }), { isNew: false });
  // Taken for something else, it begins as that.
  if (device.about.data !== known.about.data) return device;
  Object.assign(device.states, known.states);
  return Object.assign(device, { seen: { ...known.seen }, changed: known.changed });
}
