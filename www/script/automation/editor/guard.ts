/** Asks before changes are lost. An editor's `canDestroy` is the guard's `mayLeave`. */
import { confirmed } from '../../devices/confirm';
import type { TextKey } from '../../texts/keys';
import { text } from '../../ui/markup';
import { MPageHandler } from '../../ui/pages';

export class Guard {
  /** None until there is something to lose. */
  private start?: string;
  private isAsking = false;

  /** `state` is what the editor would save. */
  constructor(
    private readonly state: () => unknown,
    private readonly question: TextKey = 'confirm_schedule_edit_leave',
  ) {}

  /** The editor shows all that it has loaded: changes count from here. */
  begin(): void {
    this.start = JSON.stringify(this.state());
  }
  /** Saved or deleted: nothing can be lost any more. */
  release(): void {
    this.start = undefined;
  }
  get isChanged(): boolean {
    return this.start !== undefined && this.start !== JSON.stringify(this.state());
  }

  mayLeave(): boolean {
    if (!this.isChanged) return true;
    void this.ask();
    return false;
  }
  private async ask(): Promise<void> {
    if (this.isAsking) return;
    this.isAsking = true;
    const isLeaving = await confirmed(text(this.question));
    this.isAsking = false;
    if (!isLeaving) return;
    this.release();
    MPageHandler.back();
  }
}
