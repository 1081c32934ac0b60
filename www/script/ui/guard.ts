/** Asks before changes are lost: those of an editor, and those of any page's forms. */
import { XC } from '../core/host';
import type { Scope } from '../core/scope';
import type { TextKey } from '../texts/keys';
import { MConfirmDlg } from './dialogs/confirm';
import { STORED } from './forms/row';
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

  /** `leave` is what the user is about to do. It is done later when he is asked and doesn't mind. */
  mayLeave(leave = (): void => MPageHandler.back()): boolean {
    if (!this.isChanged) return true;
    if (!this.isAsking) this.ask(leave);
    return false;
  }
  private ask(leave: () => void): void {
    this.isAsking = true;
    const isThere = MPageHandler.staying();
    const answered = (isLeaving: boolean) => (): void => {
      this.isAsking = false;
      forget?.();
      if (!isLeaving || !isThere()) return;
      this.release();
      leave();
    };
    const words = { body: text(this.question), okText: text('yes'), cancelText: text('no') };
    const dialog = new MConfirmDlg({ ...words, callback: answered(true), cancelCallback: answered(false) }).show();
    // A page that was still saving goes by itself, and its question with it.
    const forget = MPageHandler.current()?.page.scope?.onEnd(() => dialog.hide());
  }
}

/** What a form would save. */
interface Content {
  /** By their names: the fields, and the links that hold a value. */
  fields: Record<string, string>;
  /** The entries of lists that the user puts into an order. */
  order: string[];
}

function contentOf(form: Element): Content {
  const fields: Content['fields'] = {};
  for (const field of form.querySelectorAll<HTMLInputElement>('[name]')) {
    const name = String(field.getAttribute('name'));
    const value = field.value ?? field.getAttribute('data-val') ?? field.textContent;
    // Two sliders may call their fields the same.
    fields[name] = `${fields[name] ?? ''}${JSON.stringify(value)}`;
  }
  return {
    fields,
    order: [...form.querySelectorAll<HTMLElement>('.sortable-list-view li')].map((row) => String(itemOf(row).value)),
  };
}

/** The main button of a screen, which saves or sends its forms. */
const SAVING = '.btn.blue';

/** Entries that have come or gone meanwhile are no change of the order. */
function differs(one: Content, other: Content): boolean {
  const [before, now] = [one.order, other.order];
  const isMoved = `${before.filter((id) => now.includes(id))}` !== `${now.filter((id) => before.includes(id))}`;
  return (
    isMoved || Object.keys({ ...one.fields, ...other.fields }).some((name) => one.fields[name] !== other.fields[name])
  );
}

/**
 * Guards the forms of a page that has a button to save or send them by. Until the user first touches a form its fields
 * may still be filled. What was there when he saved is safe once the app has told him of a success, unless he has gone
 * on to something else: the success may be of that.
 */
export function guardForms(page: HTMLElement, scope: Scope): Guard {
  const known = new Map<Element, Content>();
  let sent: { successes: number; forms: Map<Element, Content> } | undefined;

  const noteSuccess = (): void => {
    if (!sent || MNoty.successes === sent.successes) return;
    for (const [form, content] of sent.forms) known.set(form, content);
    sent = undefined;
  };
  const note = (event: Event): void => {
    const target = event.target as Element;
    // A tap on what covers the page during a wait is no step to something else.
    if (target.closest('.inactive-overlay, .overlay-info')) return;
    noteSuccess();
    sent = undefined;
    const form = target.closest('.form');
    if (form && !known.has(form)) known.set(form, contentOf(form));
    const isEntered = (event as KeyboardEvent).key === 'Enter' && target.matches('input, textarea');
    if (!isEntered && !target.closest(SAVING)) return;
    // Another form that has a button of its own isn't saved by this one.
    const saved = [...known.keys()].filter((one) => one === form || !one.querySelector(SAVING));
    sent = { successes: MNoty.successes, forms: new Map(saved.map((one) => [one, contentOf(one)])) };
  };
  for (const name of [XC.START_EVT, 'keydown']) {
    page.addEventListener(name, note, { capture: true, passive: true, signal: scope.signal });
  }

  const noteStored = ({ target }: Event): void => {
    const field = target as Element;
    const name = String(field.getAttribute('name'));
    for (const [form, before] of [...known, ...(sent?.forms ?? [])]) {
      if (form.contains(field)) before.fields[name] = contentOf(form).fields[name]!;
    }
  };
  page.addEventListener(STORED, noteStored, { signal: scope.signal });

  const guard = new Guard(() => {
    noteSuccess();
    const isChanged = [...known].some(([form, before]) => form.isConnected && differs(before, contentOf(form)));
    return isChanged && page.querySelector(SAVING) !== null;
  });
  guard.begin();
  return guard;
}
