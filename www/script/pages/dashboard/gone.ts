/** Which gateways the primary's rules and scenes name with good reason, although this phone may not have them. */
import { SystemData } from '../../../modules/systemdata';
import type { GatewayObject, Reply } from '../../core/gateway';
import { ask } from '../../services/gateway';
import { readGatewayIds } from '../../services/gateway-ids';

type IsDevice = (entry: Reply) => boolean;

/**
 * Other phones may know gateways that this one doesn't: gone is only what the primary has no more as well. The primary
 * isn't in its own list, and each phone may have named it by another number: one under which a device of the primary
 * stands is kept, and so is one that names no device. Null when there is nothing to ask for, or the primary doesn't tell.
 */
export async function findKnown(primary: GatewayObject, records: unknown): Promise<ReadonlySet<string> | null> {
  const own = String(primary._gateway?.index);
  const others = SystemData.getGateways(undefined, true)
    .map(({ index }) => String(index))
    .filter((index) => index !== own);
  const open = [...references(records)].filter(({ gateway }) => !others.includes(String(gateway)));
  if (!open.length) return null;
  const [error, ids] = await readGatewayIds(primary);
  const [unread, devices] = await ask(primary, 'getStates', { config: 1 });
  if (error || unread) return null;

  const isKnown = (number: string): boolean => {
    if (ids.has(number) || number === own) return ids.has(number);
    const named = open.filter(({ gateway }) => String(gateway) === number).flatMap(deviceIn);
    return !named.length || named.some((isDevice) => Object.values(devices).some(isDevice));
  };
  return new Set(open.map(({ gateway }) => String(gateway)).filter(isKnown));
}

/** Everything that names a gateway, wherever it stands. */
function* references(value: unknown): Generator<Reply> {
  if (typeof value !== 'object' || !value) return;
  const { gateway } = value as Reply;
  if (gateway !== undefined && gateway !== null && gateway !== '') yield value;
  for (const part of Object.values(value)) yield* references(part);
}

/** The radio device that a reference means, as its gateway lists it; none for what concerns the gateway itself. */
function deviceIn({ id, command, value }: Reply): IsDevice[] {
  const address = new URLSearchParams(String(command ?? '').split('?')[1]).get('address');
  if (address) return [({ adr }) => adr === address];
  const sid = value?.id ?? (command ? undefined : id);
  return sid === undefined ? [] : [(entry) => String(entry.sid) === String(sid)];
}
