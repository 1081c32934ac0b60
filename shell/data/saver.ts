/** Writes the records soon after a change, and again until it succeeds: a full disk must not cost what the user changed. */

/** Changes that belong together come at once, and are written together after the last of them. */
const QUIET = 200;
const LONGEST_WAIT = 1000;
const RETRY = 5000;

export class Saver {
  private timer: NodeJS.Timeout | undefined;
  private firstChange = 0;
  private isFailing = false;
  private saved = Promise.resolve(true);

  constructor(
    private readonly write: () => Promise<void>,
    /** Told once for each time that it stops working. */
    private readonly failed: (error: Error) => void,
  ) {}

  changed(): void {
    if (!this.timer) this.firstChange = Date.now();
    if (!this.timer || Date.now() - this.firstChange < LONGEST_WAIT) this.plan(QUIET);
  }

  /** Writes at once what is waiting, and tells whether all is on the disk. */
  flush(): Promise<boolean> {
    if (this.timer) {
      this.stop();
      this.saved = this.saved.then(() => this.save());
    }
    return this.saved;
  }

  /** The last try. */
  async close(): Promise<boolean> {
    const isSaved = await this.flush();
    this.stop();
    return isSaved;
  }

  private async save(): Promise<boolean> {
    try {
      await this.write();
      this.isFailing = false;
    } catch (error) {
      if (!this.isFailing) this.failed(error as Error);
      this.isFailing = true;
      if (!this.timer) this.plan(RETRY);
    }
    return !this.isFailing;
  }

  private plan(delay: number): void {
    this.stop();
    this.timer = setTimeout(() => void this.flush(), delay);
  }

  private stop(): void {
    clearTimeout(this.timer);
    this.timer = undefined;
  }
}
