/** Building elements. A string is always text; markup comes in as `Markup` only, and this file alone writes it. */
import { Markup } from './markup';

/**
 * Null, undefined and false stand for no child, so callers can write `condition && el(...)`. The
 * number 0 is shown as text.
 */
export type Child = Node | Markup | string | number | null | undefined | false;
type Attributes = Record<string, string | number | boolean | null | undefined | ((event: Event) => void)>;

export function el<K extends keyof HTMLElementTagNameMap>(
  tag: K,
  attributes?: Attributes | null,
  ...children: Child[]
): HTMLElementTagNameMap[K] {
  const element = document.createElement(tag);
  for (const [name, value] of Object.entries(attributes ?? {})) setAttribute(element, name, value);
  append(element, ...children);
  return element;
}

/**
 * True gives an empty attribute, false gives none, and 100 becomes "100". An ARIA state that must
 * read "false" therefore has to be passed as a string.
 */
function setAttribute(element: HTMLElement, name: string, value: Attributes[string]): void {
  if (value === null || value === undefined || value === false) return;
  // A leading "on" is dropped, so `onclick` listens for `click`.
  if (typeof value === 'function') element.addEventListener(name.replace(/^on/, ''), value);
  else element.setAttribute(name, value === true ? '' : String(value));
}

export function append(parent: ParentNode, ...children: Child[]): void {
  for (const child of children) {
    if (child === null || child === undefined || child === false) continue;
    // The test for `Markup` must come before the string conversion below, which would show it as
    // text instead of rendering it.
    if (child instanceof Markup) parent.append(child.render());
    else parent.append(child instanceof Node ? child : String(child));
  }
}

/** Replaces all that an element holds. */
export function fill(parent: ParentNode, ...children: Child[]): void {
  // Empties the parent even when no children are given.
  parent.replaceChildren();
  append(parent, ...children);
}
