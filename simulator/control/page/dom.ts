/** Builds elements. The app's own helper brings its language tables along; here a string is text, and nothing else. */
type Child = Node | string | number | null | undefined | false;

export function el<K extends keyof HTMLElementTagNameMap>(
  tag: K,
  attributes?: object | null,
  ...children: Child[]
): HTMLElementTagNameMap[K] {
  const element = document.createElement(tag);
  for (const [name, value] of Object.entries(attributes ?? {})) {
    if (value !== undefined) element.setAttribute(name, String(value));
  }
  fill(element, ...children);
  return element;
}

/** Replaces all that an element holds. */
export function fill(parent: ParentNode, ...children: Child[]): void {
  const shown = children.filter((child) => child !== null && child !== undefined && child !== false && child !== '');
  parent.replaceChildren(...shown.map((child) => (child instanceof Node ? child : String(child))));
}
