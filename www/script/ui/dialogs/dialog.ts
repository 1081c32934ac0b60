/** What all dialogs share: one element over an overlay of its own, which opens and closes as a whole. */
import { hideBehind } from '../behind';
import { cutLastRow } from '../cut';
import { type Child, el } from '../dom';
import { FADE, fadeIn, fadeOut } from '../fade';
import { MUI } from '../mui';
import { MOverlay } from '../overlay';
import { MButtonView } from '../widgets/button';

export abstract class Dialog {
  /** There while the dialog is seen, also while it fades out. */
  protected element: HTMLElement | null = null;
  protected readonly fade: number = FADE;
  private overlay: HTMLElement | null = null;
  /** What had the focus before. */
  private formerFocus: Element | null = null;
  private closing = false;

  /** Draws the content, anew each time the dialog opens. */
  protected abstract build(dialog: HTMLElement): void;
  /** A tap beside the dialog, or the back key. Dialogs without it close by their buttons only. */
  protected dismiss?(): void;
  /** The elements are gone. */
  protected onClosed?(): void;

  get isOpen(): boolean {
    return this.element !== null && !this.closing;
  }

  show(): this {
    if (this.isOpen) return this;
    // The dialog may still be fading out.
    this.takeOff();
    const dialog = el('div', { class: 'dialog', role: 'dialog', 'aria-modal': 'true', tabindex: -1 });
    this.build(dialog);
    nameByTitle(dialog);
    this.element = dialog;
    this.closing = false;
    this.formerFocus = document.activeElement;
    const cb = this.dismiss && (() => this.dismiss?.());
    this.overlay = MOverlay.set({ dialog: true, cb });
    MUI.main.append(dialog);
    // By the next frame the list has been scrolled to its chosen entry.
    requestAnimationFrame(() => cutList(dialog));
    dialog.addEventListener('keydown', (event) => event.key === 'Tab' && keepFocus(dialog, event));
    const focus = (): void =>
      (dialog.querySelector<HTMLElement>('[autofocus]') ?? dialog).focus({ preventScroll: true });
    focus();
    hideBehind();
    // The mouse events that browsers send after a tap may have taken the focus away.
    void fadeIn(dialog, 1, this.fade).then(() => document.activeElement === document.body && focus());
    return this;
  }

  hide(): void {
    const dialog = this.element;
    if (!dialog || this.closing) return;
    this.closing = true;
    dialog.inert = true;
    hideBehind();
    MOverlay.removeOwn(this.overlay);
    void fadeOut(dialog, this.fade).then(() => this.element === dialog && this.takeOff());
  }

  /** Goes at once and leaves the overlay to the dialog or the request that follows. */
  _detach(): void {
    MOverlay.leave(this.overlay);
    this.takeOff();
  }

  private takeOff(): void {
    if (!this.element) return;
    this.element.remove();
    hideBehind();
    this.element = null;
    this.overlay = null;
    // A field would open the keyboard of a phone again.
    const { formerFocus } = this;
    const isFree = document.activeElement === document.body;
    if (isFree && formerFocus instanceof HTMLElement && !formerFocus.matches('input, textarea')) {
      formerFocus.focus({ preventScroll: true });
    }
    this.onClosed?.();
  }

  /** A button works while the dialog is open: nothing is chosen twice while it fades. */
  protected button(caption: Child, run: () => void, type = ''): MButtonView {
    return new MButtonView()
      .setText(caption)
      .setType(type)
      .setCallback(() => this.isOpen && run());
  }
}

/** Title and question name the dialog for who can't see it; the first also a field that stands there without a label. */
function nameByTitle(dialog: HTMLElement): void {
  const parts = dialog.querySelectorAll('.dialog-title, :scope.confirm > .dialog-body');
  const words = [...parts].flatMap(({ textContent }) => textContent || []);
  const [title] = words;
  if (!title) return;
  const fields = dialog.querySelectorAll(
    ':is(input:not([type=hidden]), textarea, [role=slider]):not([aria-label], [placeholder])',
  );
  for (const field of fields) field.ariaLabel = title;
  dialog.ariaLabel = words.join(': ');
}

/** The innermost list that can be scrolled. */
function cutList(dialog: HTMLElement): void {
  const scrolled = [...dialog.querySelectorAll<HTMLElement>('.dialog-body, .scrolls')];
  const list = scrolled.filter((element) => element.scrollHeight > element.clientHeight + 1).at(-1);
  if (list) cutLastRow(list, [...list.querySelectorAll<HTMLElement>('.list-item')]);
}

export function footer(...buttons: (MButtonView | false | undefined)[]): HTMLElement {
  const row = el('footer');
  for (const button of buttons) if (button) button.render(row);
  return row;
}

export const titleRow = (title: Child): HTMLElement | false => !!title && el('h2', { class: 'dialog-title' }, title);

/** The keyboard stays in the dialog: behind it nothing can be used. */
function keepFocus(dialog: HTMLElement, event: KeyboardEvent): void {
  const stops = [...dialog.querySelectorAll<HTMLElement>('button, input, textarea, a[href], [tabindex="0"]')].filter(
    (stop) => stop.offsetParent !== null,
  );
  const [from, to] = event.shiftKey ? [stops[0], stops.at(-1)] : [stops.at(-1), stops[0]];
  const { activeElement } = document;
  if (activeElement !== from && !(event.shiftKey && activeElement === dialog)) return;
  event.preventDefault();
  to?.focus();
}
