/** Asks before the changes of an editor are lost. */
import type { TextKey } from '../texts/keys';
import { MConfirmDlg } from './dialogs/confirm';
import { text } from './markup';
import { MPageHandler } from './pages';

/** An editor's `canDestroy` is the guard's `mayLeave`. */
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
    if (!this.isAsking) this.ask();
    return false;
  }
  private ask(): void {
    this.isAsking = true;
    const isThere = MPageHandler.staying();
    const answered = (isLeaving: boolean) => (): void => {
      this.isAsking = false;
      forget?.();
      if (!isLeaving || !isThere()) return;
      this.release();
      MPageHandler.back();
    };
    const words = { body: text(this.question), okText: text('yes'), cancelText: text('no') };
    const dialog = new MConfirmDlg({ ...words, callback: answered(true), cancelCallback: answered(false) }).show();
    // A page that was still saving goes by itself, and its question with it.
    const forget = MPageHandler.current()?.page.scope?.onEnd(() => dialog.hide());
  }
}
