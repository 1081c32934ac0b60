/** All that stands in the simulated home and can be touched: the devices of its gateways. */
import type { CommandStatusMap, Descriptor } from '../../www/modules/gateway/kit/kinds';
import { type CodeEntry, codesOf } from '../../www/modules/gateway/systems/code';
import type { DeviceInfo, DeviceRecord, StateMap, StateValue } from '../../www/script/core/records';
import type { SimulatedDevice } from '../gateway/device';
import { carryOut } from '../gateway/drives';
import { mapOfDevice } from '../gateway/family';
import type { SimulatedGateway } from '../gateway/gateway';
import type { Home } from '../home';
import { recordOf } from '../recognising';
import { commandFor, seenDescriptors, toggleFor } from './controls';
import { press, statusOfKeys } from './others';

export interface Thing {
  id: string;
  /** How it is reached: "Home · IT". */
  about: string;
  /** As the home calls it; the app may have another name for it. */
  name: string;
  record?: DeviceRecord;
  info: DeviceInfo;
  states: StateMap;
  /** `status` has what can be set by hand. */
  map: CommandStatusMap;
  set(state: string, value: StateValue): void;
}

/** Descriptors are made anew by each question, and the page asks often. */
const maps = new WeakMap<SimulatedDevice, { of: string; map: CommandStatusMap; told: Descriptor[] }>();
function natureOf(device: SimulatedDevice) {
  const { data, subtype, _target } = device.about;
  const of = [data, subtype, _target].join();
  const known = maps.get(device);
  if (known?.of === of) return known;
  const map = mapOfDevice(device.about);
  const fresh = {
    of,
    map,
    told: [...(map.status ?? []), ...seenDescriptors(device.seen), ...statusOfKeys(codesIn(device))],
  };
  maps.set(device, fresh);
  return fresh;
}

const codesIn = ({ about }: SimulatedDevice): CodeEntry[] => codesOf(about as unknown as DeviceInfo);

export const thingsAtGateways = (home: Home): Thing[] =>
  home.others().flatMap((gateway) => gateway.devices.map((device) => thingOf(home, gateway, device)));

export function thingOf(home: Home, gateway: SimulatedGateway, device: SimulatedDevice): Thing {
  const { about, states, seen } = device;
  const { map, told } = natureOf(device);
  const record = recordOf(home, gateway, device);
  const system = about.mod ?? about.type;
  return {
    // Addresses may come again after a device was deleted; with the type they are one device's at a time.
    id: [gateway.about.mac, system, about.id ?? about.address].join(' '),
    about: `${gateway.about.name} · ${system}`,
    name: about.name ?? record?.name ?? `${system} ${about.address}`,
    record,
    info: { sys: 'uxa', ...about, ...record?.info },
    states: { ...seen, ...states },
    map: { ...map, status: told },
    set(state, value) {
      if (press(gateway, codesIn(device), state)) return;
      const command = commandFor(map, state, value) ?? toggleFor(map, states, state, value);
      if (command) return carryOut(gateway, device, command);
      if (state in seen && !(state in states)) return void Object.assign(seen, { [state]: value });
      device.set({ [state]: value });
      gateway.report(device);
    },
  };
}
