/** Which gateways, named by the primary's rules and scenes, the user has taken out of the home for good. */
import type { GatewayObject } from '../../core/gateway';
import { formerIds, namedIn, readGatewayIds, removedIds } from '../../services/gateway-ids';
import { lacks } from '../../services/single-record';

/**
 * Other phones know gateways that this one never had, and may have counted them in another order: gone is only what this
 * phone had itself, and what the primary doesn't have any more either. The phone's own number for the primary is among
 * them when no gateway has it there. Null when there is nothing to ask for, or the primary doesn't tell.
 */
export async function findGone(primary: GatewayObject, records: unknown): Promise<ReadonlySet<string> | null> {
  if (!primary._gateway) return null;
  const own = String(primary._gateway.index);
  const sought = new Set(removedIds(primary._gateway));
  // A number that another gateway has had as well may mean either of them.
  if (own in formerIds(primary._gateway)) sought.delete(own);
  else sought.add(own);
  const open = [...namedIn(records)].filter((id) => sought.has(id));
  if (!open.length) return null;
  const [error, ids] = await readGatewayIds(primary);
  if (error) return null;
  const gone = new Set<string>();
  for (const id of open) if (!ids.has(id) && (await lacks(primary, 'gtw', id))) gone.add(id);
  return gone;
}
