/** Stores one rule of a gateway: of the user's, the alarm's, or a link. */
import { Rules } from '../../modules/gateway';
import type { GatewayObject } from '../core/gateway';
import { freeNumber } from './free-number';

/** Gives the rule's id. Without one it is a new rule; without a rule, the one with that id goes. */
export async function saveRule(
  gateway: GatewayObject,
  id: string | number | null | undefined,
  rule: object | null,
): Promise<string> {
  const number = id ?? (await freeNumber(gateway, 'rle'));
  return new Promise((resolve, reject) =>
    new Rules().save(number, gateway, rule, (error, _reply, given) => (error ? reject(error) : resolve(given!))),
  );
}
