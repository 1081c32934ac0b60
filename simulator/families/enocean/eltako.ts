/** What is special about the teach-in of Eltako's simulated devices. */
import type { Family } from '../../gateway/family';

const nextAddress = (address: string): string =>
  ((Number.parseInt(address, 16) + 1) >>> 0).toString(16).toUpperCase().padStart(8, '0');

/** An FSDG14 counts what comes in and what goes out: two devices. */
export const withMeters =
  (learn: Family['learn']): Family['learn'] =>
  (values, gateway) => {
    const device = learn?.(values, gateway) ?? {};
    if (values.data !== 'eltako_fsdg14' || Array.isArray(device)) return device;
    return [device, { ...device, address: nextAddress(String(device.address)) }];
  };
