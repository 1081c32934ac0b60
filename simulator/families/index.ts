/** The families of the simulated home, each a file beside this one, and their devices. */
import { readdir } from 'node:fs/promises';
import { type SystemTable, systemsIn } from '../../www/modules/gateway/kit/lookup';
import type { DeviceInfo, StateMap } from '../../www/script/core/records';
import { type Family, families, mainType, mapOfDevice, natureOf, type Sample } from '../gateway/family';
import type { Reaction } from '../gateway/reactions';
import type { GatewayKey, RoomKey } from '../household';

/** The home runs in plain Node too, where no build collects files. */
async function filesIn(folder: URL): Promise<Record<string, unknown>[]> {
  // Leaving out the index keeps this module from importing itself and waiting for its own end.
  // Sorting makes the order of families independent of how the folder is read.
  const names = (await readdir(folder)).filter((name) => /^(?!index|.*\.test).*\.ts$/.test(name)).sort();
  return Promise.all(names.map((name) => import(/* @vite-ignore */ new URL(name, folder).href)));
}

const [own, shared] = await Promise.all(
  ['./', '../../www/modules/gateway/systems/'].map((folder) => filesIn(new URL(folder, import.meta.url))),
);
const all = own!.map((file) => file.default as Family);
const systems: SystemTable = systemsIn(shared!);
families.install(all, systems);

interface HouseholdDevice {
  name: string;
  room: RoomKey;
  gateway: GatewayKey;
  info: DeviceInfo;
  states: StateMap;
  reaction: Reaction;
}

/** These came first and keep their numbers when families are added. */
const FIRST = ['IT', 'HM', 'WR', 'ENOCEAN', 'FS20'];
/**
 * Unlisted families all share the rank 5. As sorting is stable, they stay in the order of their
 * file names behind the first ones.
 */
const rank = (family: Family): number => {
  const place = FIRST.indexOf(mainType(family));
  return place < 0 ? FIRST.length : place;
};

/**
 * A sample's `info` comes last and may override the type, as the balcony handle does with "IW".
 * Its states likewise win over the resting ones. A kind without any mapping stops the start with
 * an error.
 */
function householdDevice(type: string, { name, room, at = 'home', info, states }: Sample): HouseholdDevice {
  const about = { sys: 'uxa', type, address: '', sid: '', ...info };
  if (!Object.keys(mapOfDevice(about)).length) throw new Error(`"${name}" is of no kind that the system ${type} has`);
  const { states: resting, reaction } = natureOf(about);
  return { name, room, gateway: at, info: about, states: { ...resting, ...states }, reaction };
}

/**
 * Sorts a copy, as `all` itself has been handed to `families.install`.
 */
export const DEVICES: HouseholdDevice[] = [...all]
  .sort((one, other) => rank(one) - rank(other))
  .flatMap((family) => (family.devices ?? []).map((sample) => householdDevice(mainType(family), sample)));
// Numbered only after sorting, from "101" on, so a device's `sid` follows from its place in the
// list.
for (const [index, { info }] of DEVICES.entries()) info.sid = String(101 + index);
