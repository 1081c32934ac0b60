/** How a gateway gets to know an EnOcean device, besides waiting for its telegram (`learn`). */
import type { Done, GatewayObject, Params } from '../../../../script/core/gateway';

const TIMEOUT = 30_000;

const asking =
  (name: string) =>
  (gateway: GatewayObject, parameters: Params, done: Done): void =>
    gateway._executeRequest(name, { type: 'ENOCEAN', ...parameters }, { timeout: TIMEOUT }, done);

export const operations = {
  /** Teaches the gateway into an actuator that is in learn mode. */
  teachin: asking('teachinENOCEAN'),
  /** Takes a device over by the security code on it, or changes that code. */
  commission: asking('remoteCommissioningENOCEAN'),
  /** Makes an entry without a telegram. */
  add: asking('addENOCEAN'),
};
