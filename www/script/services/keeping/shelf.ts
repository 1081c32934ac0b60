/** The shelves of a gateway: each kind of record has a list, and a path for each of its numbers. */
import { saveRecord } from '../../../modules/gateway/records';
import { recordPath } from '../../../modules/gateway/wire';
import { promised } from '../../core/async';
import type { GatewayObject } from '../../core/gateway';
import { freeNumber, isNumbered } from '../free-number';
import { ask } from '../gateway';
import { lacks, readSingle } from '../single-record';
import type { Shelf } from './keeper';

type Kind = Parameters<typeof recordPath>[0];

const changing = <R extends object>(gateway: GatewayObject, kind: Kind): Omit<Shelf<R>, 'read'> => ({
  async write(id, record) {
    // A null id means a new record. Numbered kinds then need a free number before the request; for
    // the others null itself is passed on.
    const number = id ?? (isNumbered(kind) ? await freeNumber(gateway, kind) : null);
    return promised((done) => saveRecord(kind, number, gateway, record, (error, _reply, given) => done(error, given)));
  },
  // Removing goes the same way as saving, with null in place of the record.
  remove: (id) => promised((done) => saveRecord(kind, id, gateway, null, done)),
  lacks: (id) => lacks(gateway, kind, id),
});

/**
 * The keys also limit which kinds `listShelf` accepts.
 */
const LISTS = { act: '/api/actions', dev: '/api/devices', grp: '/api/groups', rle: '/api/rules' };

export const listShelf = <R extends object>(gateway: GatewayObject, kind: keyof typeof LISTS): Shelf<R> => ({
  ...changing<R>(gateway, kind),
  async read() {
    const [error, records] = await ask(gateway, LISTS[kind]);
    // Thrown before the records are used, so that a failed read can't pass for an empty shelf.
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
    // A record that isn't there gives an empty object and no error. One that is there is keyed by
    // its id, so both shelves are read in the same shape.
    return record ? { [id]: record as R } : {};
  },
});
