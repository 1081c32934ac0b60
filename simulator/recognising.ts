/**
 * What the app knows of the simulated home: names, rooms, and what the devices are whose telegrams don't tell it. A
 * gateway hears that there is a new sensor; that it feels motion, only the app's user can say.
 */
import { codesOf } from '../www/modules/gateway/systems/code';
import { asText, listOf, openRecordOf, optional } from '../www/script/core/readers';
import type { DeviceInfo, DeviceRecord, GatewayRecord, RoomRecord } from '../www/script/core/records';
import type { SimulatedDevice } from './gateway/device';
import { mapOfDevice } from './gateway/family';
import type { SimulatedGateway } from './gateway/gateway';
import type { Home } from './home';

export interface AppRecords {
  gateways: GatewayRecord[];
  rooms: RoomRecord[];
  devices: DeviceRecord[];
  theme?: string;
}
export const NO_RECORDS: AppRecords = { gateways: [], rooms: [], devices: [] };

/** A loaded configuration may hold anything. */
const placed = optional(listOf(openRecordOf({ info: openRecordOf({ address: optional(asText) }) })));
const rooms = optional(listOf(openRecordOf({ name: optional(asText) })));

/** The page's storage, in which the app keeps its records as texts. */
export function recordsIn(stored: Record<string, string>): AppRecords {
  const system = Object(JSON.parse(stored.system ?? '{}'));
  return {
    gateways: (placed(system.gateways) ?? []) as unknown as GatewayRecord[],
    rooms: (rooms(system.rooms) ?? []) as unknown as RoomRecord[],
    devices: (placed(system.devices) ?? []) as unknown as DeviceRecord[],
    theme: stored.theme,
  };
}

const bare = (address?: string): string => (address ?? '').replace('.', '').toUpperCase();

const codeIn = (info: object): string | undefined => codesOf(info as DeviceInfo)[0]?.code;

function isMeant({ info }: DeviceRecord, { about }: SimulatedDevice): boolean {
  // Groups and learned remote controls have numbers of their own, which may be the same.
  if (about.id) return info.common_type !== 'grp' && info.mod === about.mod && String(info.id) === about.id;
  // Several remote controls share an output of the gateway.
  if (about.type === 'CODE') return info.type === 'CODE' && codeIn(info) === codeIn(about);
  if (!info.address || info.mod || info.type !== about.type) return false;
  return bare(info.address) === bare(about.address);
}

/** Whether the app has it at this gateway. */
export const isAt = ({ app }: Pick<Home, 'app'>, { about }: SimulatedGateway, { info }: DeviceRecord): boolean =>
  app.gateways.some((gateway) => gateway.info.mac === about.mac && gateway.index === Number(info.gateway));

export const recordOf = (
  phone: Pick<Home, 'app'>,
  gateway: SimulatedGateway,
  device: SimulatedDevice,
): DeviceRecord | undefined =>
  phone.app.devices.find((record) => isMeant(record, device) && isAt(phone, gateway, record));

/** Takes a device out of the home that no phone has yet, the new one's own gateway first. */
function takeWaiting(home: Home, at: SimulatedGateway, type: string, kind: string): SimulatedDevice | undefined {
  for (const gateway of [at, ...home.others()]) {
    const isWaiting = (device: SimulatedDevice): boolean =>
      !device.isNew &&
      device.about.type === type &&
      device.about.data === kind &&
      !home.phones.some((phone) => recordOf(phone, gateway, device));
    const place = gateway.devices.findIndex(isWaiting);
    if (place >= 0) return gateway.devices.splice(place, 1)[0];
  }
  return undefined;
}

/**
 * Devices become what a phone's user has taught them in as, and report how they are. Where one of that kind waits in the
 * home, it is the one that was taught in.
 */
export function recognise(home: Home): void {
  for (const gateway of home.others()) {
    for (const device of [...gateway.devices]) {
      const known = home.phones.map((phone) => recordOf(phone, gateway, device)?.info);
      const { data, _target } = known.find((info) => info?.data) ?? {};
      if (!data || device.about.mod) continue;
      const kind = { data, ...(_target && { _target }) };
      const { command, status } = mapOfDevice({ ...device.about, ...kind });
      // Some records name a model here, which says nothing of what it does.
      if (!command?.length && !status?.length) continue;
      const waiting = device.isNew ? takeWaiting(home, gateway, device.about.type, data) : undefined;
      device.isNew = false;
      if (device.about.data === data && !waiting) continue;
      // Its gateway counts it anew.
      device.become({ ...waiting?.about, id: undefined, ...device.about, ...kind });
      if (waiting) {
        device.seen = waiting.seen;
        device.set(waiting.states);
      }
      gateway.report(device);
    }
  }
}
