/** What web views lack that got their last update in 2021 or 2022. */
export {};

/** Of a record: it holds nothing but plain objects and lists. */
function copyOf<T>(value: T): T {
  if (Array.isArray(value)) return value.map(copyOf) as T;
  if (value === null || typeof value !== 'object') return value;
  return Object.fromEntries(Object.entries(value).map(([name, part]) => [name, copyOf(part)])) as T;
}

/** As the browser's own members, these show in no loop over an object's names. */
function fill<T extends object>(owner: T, members: Partial<Record<keyof T, unknown>> & ThisType<T>): void {
  for (const [name, value] of Object.entries(members)) {
    if (!(name in owner)) Object.defineProperty(owner, name, { value, configurable: true, writable: true });
  }
}

fill(globalThis, { structuredClone: copyOf });
// biome-ignore lint/suspicious/noPrototypeBuiltins: the better way is what is missing.
fill(Object, { hasOwn: (owner: object, name: string) => Object.prototype.hasOwnProperty.call(owner, name) });
type Test = (entry: unknown, index: number, list: unknown[]) => unknown;
fill(Array.prototype, {
  findLast(test: Test) {
    return this[this.findLastIndex(test)];
  },
  findLastIndex(test: Test) {
    let index = this.length - 1;
    while (index >= 0 && !test(this[index], index, this)) index--;
    return index;
  },
});
fill(AbortSignal, {
  timeout(milliseconds: number) {
    const controller = new AbortController();
    setTimeout(() => controller.abort(), milliseconds);
    return controller.signal;
  },
});

/** The styles keep fingers away from such an element. */
if (!('inert' in HTMLElement.prototype)) {
  Object.defineProperty(HTMLElement.prototype, 'inert', {
    get(this: HTMLElement) {
      return this.hasAttribute('inert');
    },
    set(this: HTMLElement, isInert: boolean) {
      this.toggleAttribute('inert', isInert);
    },
  });
}
