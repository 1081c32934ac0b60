/** Sender addresses that the app makes up for receivers which learn one, instead of telling one of their own. */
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
