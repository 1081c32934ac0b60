/** Links: a gateway passes on what one device reports to those that follow it. */
import type { StateValue } from '../../www/script/core/records';
import type { SimulatedDevice } from './device';
import type { SimulatedGateway } from './gateway';
import { deviceNamed, gatewayNamed, isNews, type Reference, type Report } from './watching';

interface LinkRecord {
  devices?: Reference[];
  link?: LinkValue & { device?: Reference; values?: LinkValue[] };
}
/** What the targets are told when the source reports `value`: the value itself, or only the command. */
interface LinkValue {
  command: string;
  value: string;
  /** Reports that make the command go out; it has no value then. */
  states?: unknown[];
  /** What stands for a measured value. Between two ranges it has to leave the old one by `hyst`. */
  ranges?: Range[];
  hyst?: number;
}
interface Range {
  from: number;
  to: number;
  value: string;
}

type Command = (target: Reference, command: string, value?: unknown) => void;

export function runLink(
  { link, devices = [] }: LinkRecord,
  keeper: SimulatedGateway,
  report: Report,
  command: Command,
): void {
  if (!link?.device || deviceNamed(keeper, link.device) !== report.device) return;
  for (const entry of link.values ?? [link]) {
    const name = nameOf(entry.value, report.device);
    if (!isNews(report, name)) continue;
    const told = report.device.latest[name]!;
    if (entry.states && !entry.states.map(String).includes(String(told))) continue;
    const tell = TOLD[entry.command] ?? (entry.ranges && drive);
    for (const target of devices) {
      if (tell) tellDevice(keeper, target, (device) => tell(entry, told, device));
      else command(target, entry.command, entry.states ? undefined : told);
    }
  }
}

/** Homematic thermostats have another name for the room's temperature. */
const nameOf = (value: string, { about }: SimulatedDevice): string =>
  value === 'temperature' && about.type === 'HM' ? 'temp' : value;

// What changes a device's states without being a command of it

type Tell = (entry: LinkValue, told: StateValue, device: SimulatedDevice) => Record<string, StateValue> | null;

function tellDevice(
  keeper: SimulatedGateway,
  target: Reference,
  statesOf: (device: SimulatedDevice) => ReturnType<Tell>,
): void {
  const gateway = gatewayNamed(keeper, target.device?.gateway ?? target.gateway);
  const device = gateway?.isAway ? undefined : deviceNamed(keeper, target);
  const states = device && statesOf(device);
  if (!states) return;
  device.set(states);
  gateway?.report(device);
}

/** A valve sits at the radiator, and wants to know how warm the room is. */
const TOLD: Record<string, Tell> = { current_temperature: (_entry, told) => ({ temperature: told }) };

const reached = new WeakMap<LinkValue, Range>();

/** In its automatic mode of this name a ventilation unit runs as the air demands. */
const drive: Tell = (entry, told, { states }) => {
  const { value, ranges = [], hyst = 0, command } = entry;
  const measured = Number(told);
  const last = reached.get(entry);
  const stays = last && measured >= last.from - hyst && measured <= last.to + hyst;
  // Ends are whole numbers: what lies between two of them still belongs to the lower range.
  const range = stays ? last : ranges.findLast(({ from }) => measured >= from);
  if (range) reached.set(entry, range);
  return range && states.mode === value ? { [command]: range.value } : null;
};
