/** Records with triggers that the cloud watches: its entry has the gateway start them by their number. */
import { sameContent } from '../../core/format';
import { Keeper, type Keeping, type Shelf } from './keeper';
import type { Side } from './merge';

/** The ids of what the cloud keeps for a record: one, or none. */
export type Entries = readonly (string | number)[];
const union = (...lists: Entries[]): Entries => [...new Set(lists.flat())];

export interface Cloud<R> {
  eventsOf(record: R): readonly unknown[];
  entriesOf(record: R): Entries;
  withEntries(record: R, entries: Entries): R;
  /** Has the cloud watch just these events for the record with this id, and gives its entry. */
  watch(id: string, events: readonly unknown[], known: Entries): Promise<Entries>;
}

/** What is stored decides what the cloud watches, also when something goes wrong on the way. */
export class WatchedKeeper<R extends object, P extends object> extends Keeper<R, P> {
  /** What the cloud was told while this is being saved. */
  private watched: { events: readonly unknown[]; before: Entries } | null = null;
  /** Entries that no stored record names yet. */
  private made: Entries = [];
  /** A new record has to be stored before the cloud can know its id. */
  private isAwaited = false;

  constructor(
    private readonly cloud: Cloud<R>,
    ...[shelf, id, opened, keeping]: [Shelf<R>, string | null, R, Keeping<R, P>]
  ) {
    super(shelf, id, opened, keeping);
  }

  override async save(edited: R, side?: Side): Promise<string> {
    Object.assign(this, { watched: null, isAwaited: false });
    try {
      const id = await super.save(edited, side);
      if (this.isAwaited) await super.save(edited, side);
      this.made = [];
      return id;
    } catch (error) {
      await this.takeBack().catch(() => undefined);
      throw error;
    }
  }

  protected override async prepared(record: R, _known: Record<string, R>): Promise<R | null> {
    const { cloud, id, watched, made } = this;
    const [events, entries] = [cloud.eventsOf(record), cloud.entriesOf(record)];
    if (id === null) {
      this.isAwaited = events.length > 0;
      return cloud.withEntries(record, []);
    }
    const isNamed = [watched?.before, made].some((known) => sameContent(known, entries));
    if (watched && isNamed && sameContent(watched.events, events)) return cloud.withEntries(record, made);
    // Another phone may have made an entry of its own meanwhile: one of them goes.
    const known = union(entries, made);
    if (!events.length && !known.length) return record;
    this.made = await cloud.watch(id, events, known);
    this.watched = { events, before: entries };
    return null;
  }

  /** After a failure the cloud goes on with what is stored. A new record that it doesn't watch goes again. */
  private async takeBack(): Promise<void> {
    const { watched, isAwaited, id, cloud, made } = this;
    if (id === null || !(watched || isAwaited)) return;
    if (isAwaited) {
      const there = await this.stored();
      if (there) await this.removeFrom(id, cloud.withEntries(there, made));
      this.id = null;
    } else await this.watchStored(made);
    this.made = [];
  }
  private async watchStored(made: Entries): Promise<void> {
    const { cloud, shelf, id } = this;
    const there = await this.stored();
    if (!there || id === null) return;
    const known = cloud.entriesOf(there);
    const entries = await cloud.watch(id, cloud.eventsOf(there), union(known, made));
    if (!sameContent(entries, known)) await shelf.write(id, cloud.withEntries(there, entries));
  }

  /** First the cloud forgets it: its entry would start the next record that gets this number. */
  protected override async removeFrom(id: string, there: R): Promise<void> {
    const entries = this.cloud.entriesOf(there);
    if (entries.length) await this.cloud.watch(id, [], entries);
    try {
      await super.removeFrom(id, there);
    } catch (error) {
      // While it is there, it also has to run.
      if (entries.length) await this.watchStored(entries).catch(() => undefined);
      throw error;
    }
  }
}
