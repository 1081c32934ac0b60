/**
 * What a table holds for a word from outside, such as a device's type or state: only its own rows count. A plain look-up
 * would also find what every object inherits, for a type that is called "constructor".
 */
export function own<T extends object>(table: T, word: unknown): T[keyof T] | undefined {
  const name = String(word ?? '');
  return Object.hasOwn(table, name) ? table[name as keyof T] : undefined;
}
