/** The cards of the devices, room by room, and what happens when somebody touches one. */
import { valueIn } from '../../www/modules/gateway/wire';
import type { Home } from '../home';
import { ROOMS } from '../household';
import { thingsBehindClouds } from './cloud';
import { acceptable, controlOf, sorted } from './controls';
import type { Control, DeviceCard, RoomCard } from './model';
import { otherThings } from './others';
import { lookOf, roomPicture } from './pictures';
import { type Thing, thingsAtGateways } from './things';

const NO_ROOM = 'Not in the app yet';

/**
 * Gathered afresh on each call, so cards and touches work on the home as it is now. The order
 * counts: cards within a room keep it, and touch takes the first thing with a matching id.
 */
const all = (home: Home): Thing[] => [...thingsAtGateways(home), ...otherThings(home), ...thingsBehindClouds(home)];

/**
 * Takes only a map and states, so that the journal can pass an event's states instead of the
 * thing's current ones.
 */
export const controlsOf = ({ map, states }: Pick<Thing, 'map' | 'states'>): Control[] =>
  (map.status ?? []).map((state) => controlOf(state, states, map));

const cardOf = (thing: Thing): DeviceCard => ({
  id: thing.id,
  name: thing.record?.name ?? thing.name,
  about: thing.record && thing.record.name !== thing.name ? `${thing.name} · ${thing.about}` : thing.about,
  ...lookOf(thing.info, thing.states, thing.map),
  ...sorted(controlsOf(thing)),
});

export function roomsOf(home: Home): RoomCard[] {
  const { rooms: known, devices } = home.app;
  const rooms = new Map<string, RoomCard>();
  // Makes a room at its first mention and later returns the same card, so the first picture stays.
  const roomNamed = (name: string, type: string): RoomCard => {
    const room = rooms.get(name) ?? { name, picture: roomPicture(type), devices: [] };
    rooms.set(name, room);
    return room;
  };
  // Entered before any thing, because the Map keeps insertion order: rooms then stand as the app
  // sorts them. The copy leaves the app's own list unsorted.
  for (const { name, type } of [...known].sort((one, other) => (one.order ?? 0) - (other.order ?? 0)))
    roomNamed(name, type);
  for (const thing of all(home)) {
    const own = known.find(({ index }) => index === thing.record?.room);
    // Before the app has any device, the household's own rooms will do.
    const usual = devices.length ? undefined : ROOMS[thing.info.place as keyof typeof ROOMS];
    const { name, type } = own ?? usual ?? { name: thing.record ? 'Without a room' : NO_ROOM, type: 'other' };
    roomNamed(name, type).devices.push(cardOf(thing));
  }
  const furnished = [...rooms.values()].filter((room) => room.devices.length);
  // Sorting is stable, so only the unassigned room moves, to the end.
  return furnished.sort((one, other) => Number(one.name === NO_ROOM) - Number(other.name === NO_ROOM));
}

/** False when there is no such device or state, or when the device can't have that value. */
export function touch(home: Home, id: unknown, state: unknown, given: unknown): boolean {
  const thing = all(home).find((each) => each.id === id);
  const control = thing && controlsOf(thing).find((each) => each.state === state);
  const value = control && acceptable(control, given);
  // Compared with undefined because 0 and empty text can be proper values.
  if (!thing || !control || value === undefined) return false;
  // Options were matched as text, so valueIn converts the chosen one first.
  thing.set(control.state, control.options ? valueIn(String(value)) : value);
  return true;
}
