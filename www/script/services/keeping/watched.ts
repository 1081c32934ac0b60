/** Records with triggers that the cloud watches: its entry has the gateway start them by their number. */
import { Keeper, type Keeping, type Shelf } from './keeper';
import { sameFields } from './lists';
import type { Side } from './merge';

/** The ids of what the cloud keeps for a record: one, or none. */
type CloudEntries = readonly (string | number)[];

export interface CloudWatch<R> {
  eventsOf(record: R): readonly unknown[];
  entriesOf(record: R): CloudEntries;
  withEntries(record: R, entries: CloudEntries): R;
  /** Has the cloud watch just these events for the record with this id, and gives its entry. */
  watch(id: string, events: readonly unknown[], known: CloudEntries): Promise<CloudEntries>;
}

/** What is stored decides what the cloud watches, also when something goes wrong on the way. */
export class WatchedKeeper<R extends object, P extends object> extends Keeper<R, P> {
  /** Entries that no stored record names yet. */
  private made: CloudEntries = [];

  constructor(
    private readonly cloud: CloudWatch<R>,
    ...[shelf, id, opened, keeping]: [Shelf<R>, string | null, R, Keeping<R, P>]
  ) {
    super(shelf, id, opened, keeping);
  }

  override async save(edited: R, side?: Side): Promise<string> {
    const { cloud } = this;
    let isNew = false;
    /** What the cloud was told. That takes time, in which another phone may change the record: so it is merged again. */
    let told: unknown = null;
    try {
      for (;;) {
        const record = await this.merged(edited, side);
        const wanted = [cloud.eventsOf(record), cloud.entriesOf(record)];
        if (this.id === null) {
          // It has to be stored before the cloud can know its id.
          isNew = wanted[0]!.length > 0;
          told = null;
          const id = await this.write(cloud.withEntries(record, []));
          if (!isNew) return id;
        } else if (sameFields(told, wanted) || !this.concernsCloud(record)) {
          const id = await this.write(told ? cloud.withEntries(record, this.made) : record);
          this.made = [];
          return id;
        } else {
          told = wanted;
          this.made = await this.watch(record);
        }
      }
    } catch (error) {
      if (this.id !== null && (told || isNew)) await this.takeBack(isNew).catch(() => undefined);
      throw error;
    }
  }

  /** Another phone may have made an entry of its own meanwhile: one of them goes. */
  private entriesFor = (record: R): CloudEntries => [...new Set([...this.cloud.entriesOf(record), ...this.made])];
  private concernsCloud = (record: R): boolean =>
    this.cloud.eventsOf(record).length > 0 || this.entriesFor(record).length > 0;
  private watch = (record: R): Promise<CloudEntries> =>
    this.cloud.watch(this.id!, this.cloud.eventsOf(record), this.entriesFor(record));

  /** After a failure the cloud goes on with what is stored. A new record that it doesn't watch goes again. */
  private async takeBack(isNew: boolean): Promise<void> {
    const { id, cloud, made } = this;
    const there = await this.stored();
    if (isNew) {
      if (there) await this.removeFrom(id!, cloud.withEntries(there, made));
      this.id = null;
    } else if (there) await this.watchStored(there);
    this.made = [];
  }
  private async watchStored(there: R): Promise<void> {
    const { cloud, shelf, id } = this;
    const entries = await this.watch(there);
    if (!sameFields(entries, cloud.entriesOf(there))) await shelf.write(id!, cloud.withEntries(there, entries));
  }

  /** First the cloud forgets it: its entry would start the next record that gets this number. */
  protected override async removeFrom(id: string, there: R): Promise<void> {
    const entries = this.cloud.entriesOf(there);
    if (entries.length) await this.cloud.watch(id, [], entries);
    try {
      await super.removeFrom(id, there);
    } catch (error) {
      // While it is there, it also has to run.
      const left = entries.length ? await this.stored().catch(() => undefined) : undefined;
      if (left) await this.watchStored(left).catch(() => undefined);
      throw error;
    }
  }
}
