/** Sender addresses that the app makes up for receivers which learn one, and how tasks and rules name a device. */
import type { GatewayError, GatewayObject } from '../../../script/core/gateway';

const DIGITS = 8;

const drawn = (): string =>
  Array.from({ length: DIGITS }, () => Math.floor(Math.random() * 16).toString(16))
    .join('')
    .toUpperCase();

/** Drawn, not counted: another phone in the home, whose devices this one doesn't know, would count the same way. */
export function freshAddress(taken: readonly unknown[], draw: () => string = drawn): string {
  const known = new Set(taken.map((address) => String(address).toUpperCase()));
  let address = draw();
  while (known.has(address.toUpperCase())) address = draw();
  return address;
}

export interface Listed {
  type?: unknown;
  adr?: unknown;
}

/** What a gateway has taught in, whoever did it. */
export function listedDevices(
  gateway: GatewayObject,
  done: (error: GatewayError | null, entries: Listed[]) => void,
): void {
  gateway._executeRequest('getStates', null, null, (error, entries) => {
    const list = Array.isArray(entries) ? entries : [];
    done(
      error,
      list.filter((entry) => !!Object(entry).adr),
    );
  });
}

// For the `speech` of a family

/** What names the device where its family says nothing else. */
export const firstEight = (address: string): string => address.slice(0, 8);
export const wholeAddress = (address: string): string => address;
/** In an address of more digits than these, only the eight from the third on name the device. */
export const withoutEnds =
  (longest: number) =>
  (address: string): string =>
    address.length > longest ? address.slice(2, 10) : address;
