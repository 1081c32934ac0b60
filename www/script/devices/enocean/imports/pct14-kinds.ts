/** What the types, functions and numbers of a PCT14 device list mean. */
import { own } from '../../../core/own';
import { text } from '../../../ui/markup';

/** Heating actuators, whose channels have a second address for the operation mode. */
export const HEATERS = ['eltako_fhk', 'eltako_fhk_old'];
/** Meters take no orders. */
export const METERS = ['eltako_powermeter', 'eltako_f3z14d_ec'];
/** Dimmers that have groups in place of channels. */
export const GROUPED = [52, 54];

type Product = readonly [kind: string, name: string];
/** By the list's device types: the kind with its name, and what newer software makes of it, from its version on. */
const PRODUCTS: readonly [types: readonly number[], product: Product, since?: number, newer?: Product][] = [
  [
    [1, 9],
    ['eltako_fsr14', 'FSR14-4x / F4SR14-LED'],
  ],
  [
    [2, 23],
    ['eltako_fsr14', 'FSR14-2x / FSR14SSR'],
  ],
  [[3], ['eltako_relay', 'FMS14 V1.1'], 33, ['eltako_fms14_v2', 'FMS14 V2.1']],
  [[25], ['eltako_relay', 'F2L14']],
  [
    [4, 5],
    ['eltako_dimmer', 'FUD14'],
  ],
  [[7], ['eltako_dimmer', 'FSG14/1-10V']],
  [GROUPED, ['eltako_dimmer', 'FDG14']],
  [
    [6, 10],
    ['eltako_blind', 'FSB14'],
  ],
  [[11], ['eltako_fsr14m', 'FSR14M-2x']],
  [[15], ['eltako_fhk_old', 'eltako_fhk14_till'], 65, ['eltako_fhk', 'eltako_fhk14_from']],
  [[16], ['eltako_fhk_old', 'eltako_fae14lpr_till'], 65, ['eltako_fhk', 'eltako_fae14lpr_from']],
  [[22], ['eltako_fhk_old', 'eltako_fae14ssr_till'], 65, ['eltako_fhk', 'eltako_fae14ssr_from']],
  [[24], ['eltako_fhk_old', 'eltako_fhk14_till'], 65, ['eltako_fhk', 'eltako_f4hk14_from']],
  [
    [100, 101],
    ['eltako_powermeter', 'DSZ14'],
  ],
  [
    [102, 103],
    ['eltako_f3z14d_ec', 'F3Z14D'],
  ],
  [[161], ['eltako_frgbw14', 'FRGBW14']],
  [[240], ['eltako_ftaf', 'FTAF']],
];

export function actuatorOf(type: number, version: number): { kind: string; name: string } | undefined {
  const [, product, since = Number.POSITIVE_INFINITY, newer] = PRODUCTS.find(([types]) => types.includes(type)) ?? [];
  const [kind, name] = (version >= since && newer) || product || [];
  // Some names are text keys; all others stand for themselves.
  return kind && name ? { kind, name: text(name as string).toString() } : undefined;
}

/** How an actuator answers a sender that it has learned. */
interface Codes {
  function: number;
  button: number;
}
const CODES: Record<string, number> = {
  eltako_dimmer: 32,
  eltako_frgbw14: 81,
  eltako_fsr14: 51,
  eltako_fms14_v2: 51,
  eltako_fsr14m: 51,
  eltako_blind: 31,
};
export function entryCodesOf(kind: string, type: number, isOperationMode = false): Codes {
  if (HEATERS.includes(kind)) return isOperationMode ? { function: 30, button: 7 } : { function: 65, button: 0 };
  if (kind === 'eltako_relay') {
    return type === 25 ? { function: 56, button: 7 } : { function: 1, button: type === 3 ? 1 : 0 };
  }
  return { function: own(CODES, kind) ?? 0, button: 0 };
}

/** The number of an actuator's first entry that phones and gateways may use; those before belong to other senders. */
const FIRST: Record<string, number> = {
  eltako_dimmer: 5,
  eltako_frgbw14: 5,
  eltako_fsr14: 5,
  eltako_fms14_v2: 1,
  eltako_fsr14m: 3,
  eltako_blind: 2,
  eltako_relay: 1,
};
/** By the number of channels; then up to software version 17 and above, and the same for the operation mode. */
const HEATER_FIRST: Record<number, readonly [normal: readonly number[], mode: readonly number[]]> = {
  4: [
    [9, 9],
    [13, 13],
  ],
  2: [
    [3, 5],
    [5, 7],
  ],
};
const OTHER_HEATERS = [
  [2, 3],
  [3, 4],
] as const;

/** Nothing for actuators without such a place; their entry is the last one. */
export function firstEntry(
  kind: string,
  { type, version, channels }: { type: number; version: number; channels: number },
  isOperationMode = false,
): number | undefined {
  if (HEATERS.includes(kind)) {
    const [normal, mode] = HEATER_FIRST[channels] ?? OTHER_HEATERS;
    return (isOperationMode ? mode : normal)[version > 17 ? 1 : 0];
  }
  return GROUPED.includes(type) ? 1 : own(FIRST, kind);
}
/** The highest number of an entry. */
export const LAST_ENTRY = 120;
