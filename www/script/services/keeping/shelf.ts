/** The shelves of a gateway: each kind of record has a list, and a path for each of its numbers. */
import { released } from '../../../modules/gateway/held';
import { CODES, recordPath } from '../../../modules/gateway/wire';
import { type GatewayObject, gatewayError, type Params, type Reply } from '../../core/gateway';
import { freeNumber, isNumbered } from '../free-number';
import { ask } from '../gateway';
import { lacks, readSingle } from '../single-record';
import type { Shelf } from './keeper';

type Kind = 'act' | 'dev' | 'grp' | 'gtw';

async function post(gateway: GatewayObject, kind: Kind, id: string | null, record: object | null): Promise<Reply> {
  const [error, reply] = await ask(gateway, recordPath(kind, id), released(record) as Params | null, {
    method: 'POST',
  });
  if (error) throw error;
  return reply;
}

const changing = <R extends object>(gateway: GatewayObject, kind: Kind): Omit<Shelf<R>, 'read'> => ({
  async write(id, record) {
    const number = id ?? (isNumbered(kind) ? await freeNumber(gateway, kind) : null);
    const given = (await post(gateway, kind, number, record)).id ?? number;
    // Nothing could refer to a new record without an id.
    if (!given) throw gatewayError(CODES.invalid, 'no id');
    return String(given);
  },
  remove: (id) => post(gateway, kind, id, null),
  lacks: (id) => lacks(gateway, kind, id),
});

const LISTS = { act: '/api/actions', dev: '/api/devices', grp: '/api/groups' };

export const listShelf = <R extends object>(gateway: GatewayObject, kind: keyof typeof LISTS): Shelf<R> => ({
  ...changing<R>(gateway, kind),
  async read() {
    const [error, records] = await ask(gateway, LISTS[kind]);
    if (error) throw error;
    return records as Record<string, R>;
  },
});

/** For a record whose number is known: it is read by itself. */
export const singleShelf = <R extends object>(gateway: GatewayObject, kind: Kind, id: string): Shelf<R> => ({
  ...changing<R>(gateway, kind),
  async read() {
    const [error, record] = await readSingle(gateway, recordPath(kind, id));
    if (error) throw error;
    return record ? { [id]: record as R } : {};
  },
});
