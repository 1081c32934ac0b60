/** Addresses and keys that nobody has yet. */
export const randomHex = (count: number): string =>
  Array.from({ length: count }, () => Math.floor(Math.random() * 16).toString(16))
    .join('')
    .toUpperCase();
