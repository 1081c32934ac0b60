/** What a device family adds to the simulated home: one file in `simulator/families`, which is found by itself. */
import type { CommandStatusMap } from '../../www/modules/gateway/kit/kinds';
import type { SystemTable } from '../../www/modules/gateway/kit/lookup';
import { finderIn } from '../../www/modules/gateway/kit/lookup';
import type { Speech } from '../../www/script/core/gateway';
import type { DeviceInfo, StateMap } from '../../www/script/core/records';
import type { Home } from '../home';
import type { GatewayKey, RoomKey } from '../household';
import type { DeviceData } from './device';
import type { SimulatedGateway, Values } from './gateway';
import { anyDevice, following, type Reaction } from './reactions';
import { restingStates } from './resting';

export type Run = (gateway: SimulatedGateway, values: Values) => unknown;

/** A device of the household. Its kind says what it reports and how it answers commands. */
export interface Sample {
  name: string;
  room: RoomKey;
  /** The gateway at which it is taught in; by default "home". */
  at?: GatewayKey;
  info: Partial<DeviceInfo>;
  /** Where it doesn't begin as a new device of its kind does. */
  states?: StateMap;
}

/** All but the type is optional: most families have sample devices, and what their teach-in tells. */
export interface Family {
  /** Code of the radio system or name of the vendor, as in the records' `type` or `mod`; several by a list. */
  type: string | readonly string[];
  devices?: readonly Sample[];
  /** Fields of what was taught in, besides type, address, sid, data and vendor. A list for several channels. */
  learn?(values: Values, gateway: SimulatedGateway): Partial<DeviceData> | Partial<DeviceData>[];
  /** Functions that only this family asks for, by name in lower case, and paths such as "/api/heating". */
  functions?: Record<string, Run>;
  /** What a new device tells besides the states of its table, or otherwise. */
  rest?(device: DeviceData): StateMap | undefined;
  /** For devices that do more than their table of kinds says; nothing for the others. */
  reaction?(device: DeviceData): Reaction | undefined;
  /** Positions in percent that devices reach only after a while, such as "position": they report on their way. */
  drives?: readonly string[] | ((device: DeviceData) => readonly string[]);
  /** Entries that go with a deleted one, as the channels of an actuator do. */
  goesWith?(entry: DeviceData, deleted: DeviceData): boolean;
  /** The form in which gateways list an address that was added in another one. */
  listedAddress?(address: string): string;
  /** States as the gateway tells them, where it adds to them or codes them as text. */
  encode?(states: StateMap, device: DeviceData): StateMap | string;
  /** Adds hubs, devices on the Wi-Fi and whatever else is reached without a gateway. */
  furnish?(home: Home): void;
}

const byType = new Map<string, Family>();
let findSystem: ReturnType<typeof finderIn> = () => undefined;

const typesOf = ({ type }: Family): readonly string[] => [type].flat();

export const families = {
  /** Called once, before the first home is made. */
  install(all: Iterable<Family>, systems: SystemTable): void {
    for (const family of all) for (const type of typesOf(family)) byType.set(type.toLowerCase(), family);
    findSystem = finderIn(systems);
  },
  all: (): Family[] => [...new Set(byType.values())],
  of: (type: unknown): Family | undefined => byType.get(String(type).toLowerCase()),
  function: (name: string): Run | undefined => {
    for (const { functions } of byType.values())
      if (functions && Object.hasOwn(functions, name)) return functions[name];
    return undefined;
  },
};

export const mapOfDevice = (device: DeviceData): CommandStatusMap =>
  findSystem(device)?.DM.getCommandStatusMap({ sys: 'uxa', ...device }, device) ?? {};

export const speechOf = ({ type }: DeviceData): Speech => findSystem(type)?.speech ?? {};

/** What a new device of this kind reports, and how it answers commands. */
export function natureOf(device: DeviceData): { states: StateMap; reaction: Reaction } {
  const map = mapOfDevice(device);
  const family = families.of(device.mod ?? device.type);
  const reaction = family?.reaction?.(device) ?? (map.command ? following(map) : anyDevice);
  return { states: { ...restingStates(map), ...family?.rest?.(device) }, reaction };
}

export const mainType = (family: Family): string => typesOf(family)[0] ?? '';
