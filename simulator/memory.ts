/** What a gateway or the home remembers for its families and services, by name: plain data, which is kept with the home. */
export type Memory = Record<string, unknown>;

/** The thing itself, to be changed in place; `first` makes it when nobody has one yet. */
export function remembered<T extends object>({ memory }: { memory: Memory }, name: string, first: () => T): T {
  memory[name] ??= first();
  return memory[name] as T;
}
