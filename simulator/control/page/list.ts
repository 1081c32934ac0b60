/** Lists that follow their data: what stays keeps its elements, and with them the focus and a finger that is on them. */

export interface Live<T> {
  element: HTMLElement;
  show(item: T): void;
}

export function liveList<T>(
  container: HTMLElement,
  keyOf: (item: T) => string,
  create: (item: T) => Live<T>,
): (items: readonly T[]) => void {
  const known = new Map<string, Live<T> & { text: string }>();
  return (items) => {
    const keys = items.map(keyOf);
    for (const [key, { element }] of known) {
      if (keys.includes(key)) continue;
      element.remove();
      known.delete(key);
    }
    for (const [index, item] of items.entries()) {
      const key = keys[index]!;
      const text = JSON.stringify(item);
      const live = known.get(key) ?? { ...create(item), text: '' };
      known.set(key, live);
      if (live.text !== text) live.show(item);
      live.text = text;
      if (container.children[index] !== live.element)
        container.insertBefore(live.element, container.children[index] ?? null);
    }
  };
}
