/** Where the keyboard or a screen reader was on a page, to go on from there when the user comes back to it. */

import { topDialog } from './behind';

/** To go back to a field would open the phone's keyboard. */
const TYPED = 'input, textarea';

/** Each row of a list has the same buttons, so the row counts as well. */
const nameOf = (element: Element): string =>
  [element.closest('[role=group]'), element].map((each) => each?.ariaLabel ?? each?.textContent).join();

export class FocusPlace {
  private last?: HTMLElement;
  private name = '';
  /** From the page down to the element, each by its number among its siblings. */
  private path: number[] = [];

  constructor(private readonly page: HTMLElement) {
    page.addEventListener('focusin', ({ target }) => {
      this.last = target as HTMLElement;
    });
  }

  /** Another page comes above this one. */
  leave(): void {
    const { last, page } = this;
    this.path = [];
    if (!last || !page.contains(last) || last.matches(TYPED)) return;
    this.name = nameOf(last);
    for (let node: Element = last; node !== page; node = node.parentElement!) {
      this.path.unshift([...node.parentElement!.children].indexOf(node));
    }
  }

  /** A list may have been drawn anew: then it is what stands there under the same name. */
  return(): void {
    if (!this.path.length || this.page.contains(document.activeElement)) return;
    let found: Element | undefined = this.page;
    for (const index of this.path) found = found?.children[index];
    if (found instanceof HTMLElement && nameOf(found) === this.name) found.focus({ preventScroll: true });
  }
}

/** For a new step of an assistant: what had the focus went with the one before. A field that the step has chosen keeps it. */
export function readStep(step: HTMLElement): void {
  const { activeElement } = document;
  const isLost = activeElement === document.body || !!activeElement?.closest('[inert]');
  if (!isLost || topDialog()) return;
  step.tabIndex = -1;
  step.focus({ preventScroll: true });
}
