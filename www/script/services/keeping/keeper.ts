/** One record that a gateway keeps under a number, while it is shown or edited: through all attempts to change it. */
import { isMissing } from '../../../modules/gateway/replies';
import { type GatewayError, gatewayError, NO_ANSWER } from '../../core/gateway';
import { own } from '../../core/own';
import { Merger, type Merging, type Side } from './merge';
import { isSame } from './same';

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
  /** Whether both are the same record, for kinds that don't tell what `isSame` goes by. */
  isMeant?: (told: R, there: R) => boolean;
}

const isUnanswered = (error: unknown): boolean => Object(error).code === NO_ANSWER;

export class Keeper<R extends object, P extends object> {
  protected readonly merger: Merger<R, P>;
  /** What the record was when it was opened, and each time it was sent. */
  private readonly versions: R[];
  /** The ids that were there before the record was first sent as a new one. */
  private taken?: string[];

  /** Without an id `opened` is what a new one began with. */
  constructor(
    protected readonly shelf: Shelf<R>,
    protected id: string | null,
    opened: R,
    private readonly keeping: Keeping<R, P>,
  ) {
    this.merger = new Merger(opened, keeping.partsOf, keeping);
    this.versions = id === null ? [] : [structuredClone(opened)];
  }

  /** As it stands there now, else `Gone`. Called before anything is switched, played, moved or deleted by its number. */
  async current(): Promise<R> {
    const there = this.id === null ? undefined : own(await this.read(), this.id);
    if (!there || !this.versions.some((version) => this.isMeant(version, there))) throw new Gone();
    return there;
  }

  /** Sends a request that switches the record. When the answer is lost, the record tells whether that was done. */
  async command(send: () => Promise<unknown>, isDone: (there: R) => boolean): Promise<void> {
    try {
      await send();
    } catch (error) {
      if (!isUnanswered(error) || !isDone(await this.current())) throw error;
    }
  }

  /**
   * Reads again, merges with what this user changed, writes, and gives the id. What has gone becomes a new record only
   * when the user has said that his changes shall stay.
   */
  async save(edited: R, side?: Side): Promise<string> {
    for (;;) {
      const known = await (this.id === null ? allOn(this.shelf) : this.read());
      const there = await this.find(known);
      if (!there && this.id !== null) {
        if (side !== 'mine') throw new Gone();
        this.id = null;
      }
      const parts = this.merger.merge(edited, there, side);
      const { recordOf = (fields) => ({ ...(there ?? edited), ...fields }) } = this.keeping;
      const record = await this.prepared(recordOf(parts, there, edited), known);
      if (!record) continue;
      this.merger.sending(record);
      return this.write(record, known);
    }
  }

  async remove(): Promise<void> {
    const there = await this.current();
    await this.removeFrom(this.id!, there);
  }

  /** What else has to be done before a record is written. Nothing when that took time: then it is read and merged again. */
  protected async prepared(record: R, _known: Record<string, R>): Promise<R | null> {
    return record;
  }
  /** An answer may get lost: what isn't there any more has been removed. */
  protected async removeFrom(id: string, _there: R): Promise<void> {
    try {
      await this.shelf.remove(id);
    } catch (error) {
      if (!isUnanswered(error) || (await this.isThere(id))) throw error;
    }
  }
  private async isThere(id: string): Promise<boolean> {
    const known = await this.read().catch(() => null);
    return !known || own(known, id) !== undefined;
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
  protected async stored(): Promise<R | undefined> {
    const listed = this.id === null ? undefined : own(await this.read(), this.id);
    return listed && this.shelf.whole ? this.shelf.whole(listed) : listed;
  }

  private async write(record: R, known: Record<string, R>): Promise<string> {
    if (this.id === null) this.taken ??= Object.keys(known);
    this.versions.push(record);
    try {
      this.id = await this.shelf.write(this.id, record);
    } catch (error) {
      if (!isUnanswered(error) || !(await this.hasArrived())) throw error;
    }
    return this.id!;
  }
  private async hasArrived(): Promise<boolean> {
    try {
      const there = await this.find(await this.shelf.read());
      return !!there && this.merger.isStored(there);
    } catch {
      return false;
    }
  }

  /** The record among all that are there now. It may have been renamed since. */
  private async find(known: Record<string, R>): Promise<R | undefined> {
    const { id, taken, shelf, merger } = this;
    const ids = id === null ? Object.keys(known).filter((one) => taken && !taken.includes(one)) : [id];
    const found: [id: string, there: R][] = [];
    for (const one of ids) {
      const listed = own(known, one);
      const there = listed && shelf.whole ? await shelf.whole(listed) : listed;
      if (there && this.versions.some((version) => this.isRenamed(version, there))) found.push([one, there]);
    }
    const [made, there] = found.find(([, record]) => merger.isOwn(record)) ?? found[0] ?? [id];
    if (id === null && there) merger.begunHere();
    this.id = made;
    return there;
  }
  private isMeant(version: R, there: R): boolean {
    return this.keeping.isMeant?.(version, there) ?? isSame(this.told(version), this.told(there));
  }
  private isRenamed(version: R, there: R): boolean {
    if (this.isMeant(version, there)) return true;
    if (this.keeping.isMeant) return false;
    const [{ name, ...others }, now] = [this.told(version), this.told(there)];
    // At a number that is known, a record may also have got other entries only.
    const fields = Object.entries(others).filter(([, value]) => !Array.isArray(value));
    const hasNewEntries = this.id !== null && !!name && name === now.name;
    return isSame(hasNewEntries ? { name, ...Object.fromEntries(fields) } : others, now);
  }
  /** What tells this record from another one that has got its number. */
  protected told(record: R): { name?: unknown } {
    return { ...record, ...this.keeping.partsOf(record) };
  }
}
