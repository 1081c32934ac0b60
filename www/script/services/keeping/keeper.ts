/** One record that a gateway keeps under a number, while it is shown or edited: through all attempts to change it. */
import { isMissing } from '../../../modules/gateway/replies';
import { type GatewayError, gatewayError, NO_ANSWER, unlessDone } from '../../core/gateway';
import { own } from '../../core/own';
import { comparable } from './lists';
import { Merger, type Merging, type Side } from './merge';

/** Where one kind of record is kept, at one gateway. */
export interface Shelf<R> {
  /** All of this kind by their ids, as they are now. Rejects when they can't be read. */
  read(): Promise<Record<string, R>>;
  /** The record with all its parts, for kinds whose lists leave some out. */
  whole?(record: R): Promise<R>;
  /** Without an id it is a new one, and the gateway gives the id. */
  write(id: string | null, record: R): Promise<string>;
  remove(id: string): Promise<unknown>;
  /** A gateway that restarts may list less than it has: whether it says itself that there is no such record. */
  lacks?(id: string): Promise<boolean>;
}

/** All records, to be shown or added to. Before the first one there is no list, which counts as an empty one. */
export const allOn = <R>(shelf: Pick<Shelf<R>, 'read'>): Promise<Record<string, R>> =>
  shelf.read().catch((error: GatewayError) => {
    if (isMissing(error)) return {};
    throw error;
  });

/** What was shown or opened isn't there any more: deleted, or its number is another's now. */
export class Gone extends Error {
  constructor() {
    super('the record has gone');
  }
}

export interface Keeping<R, P extends object> extends Omit<Merging<P>, 'side'> {
  /** Divides a record into the parts that are merged each by itself. */
  partsOf: (record: R) => P;
  /** The record with these parts; `there` is missing for a new one. Without it, parts are fields of the record. */
  recordOf?(parts: P, there: R | undefined, edited: R): R;
  /** Adds what depends on the others that are there. */
  complete?(record: R, known: Record<string, R>): R;
  /** What such a record is known by besides its name: by default, what stands in its lists. */
  marksOf?(parts: P): readonly unknown[];
}

const listed = (parts: object): unknown[] => Object.values(parts).filter(Array.isArray).flat();

export class Keeper<R extends object, P extends object> {
  private readonly merger: Merger<R, P>;
  /** The ids that have been others' since before the record was first sent as a new one. */
  private taken?: string[];

  /** Without an id `opened` is what a new one began with. */
  constructor(
    protected readonly shelf: Shelf<R>,
    protected id: string | null,
    opened: R,
    private readonly keeping: Keeping<R, P>,
  ) {
    this.merger = new Merger(opened, keeping.partsOf, keeping);
  }

  /** As it stands there now, else `Gone`. Called before anything is switched, played or moved by its number. */
  async current(isToGo = false): Promise<R> {
    const there = this.id === null ? undefined : own(await this.read(), this.id);
    if (!there || this.isAnother(there, isToGo)) throw new Gone();
    return there;
  }

  /** Sends a request that switches the record. When the answer is lost, the record tells whether that was done. */
  async command(send: () => Promise<unknown>, isDone: (there: R) => boolean): Promise<void> {
    try {
      await send();
    } catch (error) {
      if (await unlessDone(error, async () => isDone(await this.current()))) throw error;
    }
  }

  /**
   * Reads again, merges with what this user changed, writes, and gives the id. What has gone becomes a new record only
   * when the user has said that his changes shall stay.
   */
  async save(edited: R, side?: Side): Promise<string> {
    return this.write(await this.merged(edited, side));
  }

  async remove(): Promise<void> {
    const there = await this.current(true);
    await this.removeFrom(this.id!, there);
  }

  /** What is to be written. */
  protected async merged(edited: R, side?: Side): Promise<R> {
    const known = await (this.id === null ? allOn(this.shelf) : this.read());
    const there = await this.find(known);
    if (!there && this.id !== null) {
      if (side !== 'mine') throw new Gone();
      this.id = null;
    }
    if (this.id === null) this.taken = Object.keys(known).filter((one) => this.taken?.includes(one) ?? true);
    const parts = this.merger.merge(edited, there, side);
    const { recordOf = (fields) => ({ ...(there ?? edited), ...fields }), complete } = this.keeping;
    const record = recordOf(parts, there, edited);
    return complete?.(record, known) ?? record;
  }

  protected async write(record: R): Promise<string> {
    this.merger.sending(record);
    try {
      this.id = await this.shelf.write(this.id, record);
    } catch (error) {
      if (await unlessDone(error, () => this.hasArrived())) throw error;
    }
    return this.id!;
  }
  private async hasArrived(): Promise<boolean> {
    const there = await this.stored();
    return !!there && this.merger.isStored(there);
  }

  protected async removeFrom(id: string, _there: R): Promise<void> {
    try {
      await this.shelf.remove(id);
    } catch (error) {
      if (await unlessDone(error, async () => !own(await this.read(), id))) throw error;
    }
  }

  /** All that is there now. Fails while nobody can tell whether this record is. */
  private async read(): Promise<Record<string, R>> {
    const { id, shelf } = this;
    const known = await shelf.read();
    const isHidden = id !== null && !own(known, id) && !!shelf.lacks && !(await shelf.lacks(id));
    if (isHidden) throw gatewayError(NO_ANSWER, 'the list is not whole');
    return known;
  }

  /** As it stands there now, with all of its parts. */
  protected stored = async (): Promise<R | undefined> => this.find(await this.read());

  /** Without a number, only what stands there as it was sent is this phone's own: two are better than a lost one. */
  private async find(known: Record<string, R>): Promise<R | undefined> {
    const { id, taken, shelf, merger } = this;
    const ids = id === null ? Object.keys(known).filter((one) => taken && !taken.includes(one)) : [id];
    for (const one of ids) {
      const listed = own(known, one);
      const there = listed && shelf.whole ? await shelf.whole(listed) : listed;
      if (!there || (id === null ? !merger.isOwn(there) : this.isAnother(there))) continue;
      this.id = one;
      return there;
    }
    return undefined;
  }

  /**
   * Gateways give the number of something deleted to the next new record. That has another name and nothing in common;
   * one of the two may come of another phone's changes, and is reason enough only not to delete it.
   */
  private isAnother(there: R, isToGo = false): boolean {
    const { partsOf, marksOf = listed } = this.keeping;
    const told = (parts: P & { name?: unknown }) => ({
      name: parts.name,
      marks: marksOf(parts).filter(Boolean).map(comparable),
    });
    const now = told(partsOf(there));
    return this.merger.versions.map(told).every(({ name, marks }) => {
      const isRenamed = name !== now.name;
      const isChanged = marks.length > 0 && now.marks.length > 0 && !marks.some((mark) => now.marks.includes(mark));
      // Lists give a name to what another app has stored without one.
      return isToGo ? (isRenamed && !!now.name) || isChanged : isRenamed && isChanged;
    });
  }
}
