/** The round button that floats over a page's lower right corner, and steps aside from what lies under it there. */
import type { Scope } from '../core/scope';
import { el } from './dom';
import { MUI } from './mui';
import { tap } from './touch';

/** What can be tapped or typed into. */
const CONTROLS = 'a, button, input, select, textarea, [role=button], [role=switch], [role=slider]';
/** How far the button goes up for a free place, in pixels. Where there is none it hides. */
const FARTHEST = 160;
/** Controls wider than so many buttons may be covered in part. */
const WIDE = 3;
/** Pixels between the button and what it makes room for. */
const GAP = 2;
/** Milliseconds without a change or a scroll after which the page has come to rest. */
const REST = 120;

export function addFloatingButton(page: HTMLElement, content: HTMLElement, scope: Scope, run: () => void): void {
  const button = tap(el('div', { class: 'fab', 'aria-label': MUI.text('add') }, '+'), run);
  page.append(button);

  const stepAside = (): void => {
    const controls = controlsIn(content, button.offsetWidth);
    // Where no place is free of texts, the button may cover one: the user can scroll it away.
    const way = freeWay(button, [...controls, ...textsIn(content)]) ?? freeWay(button, controls);
    button.classList.toggle('gone', way === null);
    button.style.setProperty('--aside', `${-(way ?? 0)}px`);
  };
  let resting: (() => void) | undefined;
  const plan = (): void => {
    resting?.();
    resting = scope.after(REST, stepAside);
  };
  scope.listen(content, 'scroll', plan);
  scope.listen(window, 'resize', plan);
  const changes = new MutationObserver(plan);
  changes.observe(content, { childList: true, subtree: true });
  scope.onEnd(() => changes.disconnect());
  plan();
}

function controlsIn(content: HTMLElement, size: number): DOMRect[] {
  return (
    [...content.querySelectorAll(CONTROLS)]
      .map((control) => ({ control, place: control.getBoundingClientRect() }))
      // Of a card or a row enough is left to tap. A button has to be seen whole.
      .filter(({ control, place }) => control.matches('button') || place.width < WIDE * size)
      .map(({ place }) => place)
  );
}

/** Each line of the texts that are seen. */
function textsIn(content: HTMLElement): DOMRect[] {
  const { top, bottom } = content.getBoundingClientRect();
  const isSeen = (place: DOMRect): boolean => place.bottom > top && place.top < bottom;
  const texts = document.createTreeWalker(content, NodeFilter.SHOW_TEXT);
  const lines: DOMRect[] = [];
  const range = document.createRange();
  while (texts.nextNode()) {
    range.selectNodeContents(texts.currentNode);
    lines.push(...[...(range.getClientRects?.() ?? [])].filter(isSeen));
  }
  return lines;
}

/** How far up from its own place the button covers none of these; null when there is no such place near. */
function freeWay(button: HTMLElement, places: readonly DOMRect[]): number | null {
  const { offsetTop, offsetLeft, offsetWidth, offsetHeight } = button;
  const page = button.offsetParent?.getBoundingClientRect() ?? { left: 0, top: 0 };
  const left = page.left + offsetLeft;
  const top = page.top + offsetTop;
  const near = places
    .filter((place) => place.width > 0 && place.left < left + offsetWidth && place.right > left)
    .sort((one, other) => other.bottom - one.bottom);
  let way = 0;
  for (const place of near) {
    const isCovered = place.top < top - way + offsetHeight + GAP && place.bottom > top - way - GAP;
    if (isCovered) way = top + offsetHeight + GAP - place.top;
  }
  return way <= FARTHEST ? way : null;
}
