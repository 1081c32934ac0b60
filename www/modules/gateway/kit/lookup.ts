/** Finds the system of a device among the files of the families. App and simulated home read the same files. */
import type { GatewaySystem } from '../../../script/core/gateway';
import { own } from '../../../script/core/own';
import type { DeviceInfo } from '../../../script/core/records';

export type SystemTable = Record<string, GatewaySystem>;

/** Names under which messages and records know a system besides its own. */
const ALIASES: Record<string, string> = { fs: 'fs20', rs2w: 'r2', alpha2: 'alpha' };

/** Devices that the phone drives itself name their vendor in `sys`. */
const PHONE_DRIVEN = ['alpha2', 'gealan', 'sonos'];

/** Every export of a family's file that describes devices is a system, under the name by which it is exported. */
export function systemsIn(files: Iterable<Record<string, unknown>>): SystemTable {
  const exported = [...files].flatMap((file) => Object.entries(file));
  return Object.fromEntries(exported.filter(([, value]) => !!(value as GatewaySystem | null)?.DM)) as SystemTable;
}

/** Given a device's info or the type of a message; the function gives nothing when no system knows it. */
export function finderIn(systems: SystemTable): (device: Partial<DeviceInfo> | string) => GatewaySystem | undefined {
  const byName = new Map(Object.entries(systems).map(([name, system]) => [name.toLowerCase(), system]));
  const named = (name: string): GatewaySystem | undefined =>
    byName.get(own(ALIASES, name.toLowerCase()) ?? name.toLowerCase());
  return (device) => {
    if (typeof device === 'string') return named(device);
    if (device.common_type === 'grp') return systems.DeviceGroup;
    const own = PHONE_DRIVEN.includes(device.sys ?? '') ? device.sys : undefined;
    return named(device.mod ?? own ?? device.type ?? '');
  };
}
