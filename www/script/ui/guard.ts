/** Asks before changes are lost: those of an editor, and those of any page's forms. */
import { XC } from '../core/host';
import type { Scope } from '../core/scope';
import type { TextKey } from '../texts/keys';
import { MConfirmDlg } from './dialogs/confirm';
import { text } from './markup';
import { MNoty } from './noty';
import { MPageHandler } from './pages';
import { itemOf } from './widgets/rows';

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
    const answered = (isLeaving: boolean) => (): void => {
      this.isAsking = false;
      if (!isLeaving) return;
      this.release();
      MPageHandler.back();
    };
    const words = { body: text(this.question), okText: text('yes'), cancelText: text('no') };
    new MConfirmDlg({ ...words, callback: answered(true), cancelCallback: answered(false) }).show();
  }
}

/** What a form would save. */
interface Content {
  /** The fields that have a name, and the links that hold a value. */
  fields: string;
  /** The entries of lists that the user puts into an order. */
  order: string[];
}

function contentOf(form: Element): Content {
  const fields = [...form.querySelectorAll<HTMLInputElement>('[name]')];
  return {
    fields: JSON.stringify(fields.map((field) => field.value ?? field.getAttribute('data-val') ?? field.textContent)),
    order: [...form.querySelectorAll<HTMLElement>('.sortable-list-view li')].map((row) => String(itemOf(row).value)),
  };
}

/** Entries that have come or gone meanwhile are no change of the order. */
function differs(one: Content, other: Content): boolean {
  const [before, now] = [one.order, other.order];
  const isMoved = `${before.filter((id) => now.includes(id))}` !== `${now.filter((id) => before.includes(id))}`;
  return isMoved || one.fields !== other.fields;
}

/**
 * Guards the forms of a page that has a button to save or send them by. Until the user first touches a form its fields
 * may still be filled. What was there when he pressed a button is safe once the app has told him of a success.
 */
export function guardForms(page: HTMLElement, scope: Scope): Guard {
  const known = new Map<Element, Content>();
  let sent: { at: number; forms: Map<Element, Content> } | undefined;

  const note = (event: Event): void => {
    const target = event.target as Element;
    const form = target.closest('.form');
    if (form && !known.has(form)) known.set(form, contentOf(form));
    const isSending = target.closest('button') || (event as KeyboardEvent).key === 'Enter';
    if (isSending) sent = { at: Date.now(), forms: new Map([...known.keys()].map((one) => [one, contentOf(one)])) };
  };
  for (const name of [XC.START_EVT, 'keydown']) {
    page.addEventListener(name, note, { capture: true, passive: true, signal: scope.signal });
  }

  const guard = new Guard(() => {
    if (sent && MNoty.lastSuccess >= sent.at) for (const [form, content] of sent.forms) known.set(form, content);
    const isChanged = [...known].some(([form, before]) => form.isConnected && differs(before, contentOf(form)));
    return isChanged && page.querySelector('.btn.blue') !== null;
  });
  guard.begin();
  return guard;
}
