/** What the user must learn about the records: it waits until a page listens. */

/** "unsaved": changes can't be written. The others name the file that was damaged and set aside. */
export type RecordsNotice = 'unsaved' | 'storage' | 'credentials';

export class Notices {
  private unheard: RecordsNotice[] = [];
  private listener: ((notice: RecordsNotice) => void) | null = null;

  add(notice: RecordsNotice): void {
    this.unheard.push(notice);
    this.tell();
  }

  /** One page listens at a time; null when it has gone. */
  listen(listener: typeof this.listener): void {
    this.listener = listener;
    this.tell();
  }

  private tell(): void {
    if (this.listener) for (const notice of this.unheard.splice(0)) this.listener(notice);
  }
}
