/** Texts to bytes and back, in the encodings that the page may ask for. */

const ENCODINGS = new Map<string, BufferEncoding>([
  ['binary', 'latin1'],
  ['latin1', 'latin1'],
  ['base64', 'base64'],
  ['hex', 'hex'],
]);

/** Peers of older make send Latin-1 without saying so: what is no UTF-8 is read as that. */
export function toText(data: Uint8Array, encoding?: unknown): string {
  const named = ENCODINGS.get(String(encoding));
  if (named) return Buffer.from(data).toString(named);
  try {
    return new TextDecoder('utf-8', { fatal: true }).decode(data);
  } catch {
    return Buffer.from(data).toString('latin1');
  }
}

/** Takes a text in the given encoding, or a list of byte values. */
export function toBytes(value: unknown, encoding?: unknown): Uint8Array {
  if (Array.isArray(value)) return Uint8Array.from(value as number[]);
  return Buffer.from(String(value ?? ''), ENCODINGS.get(String(encoding)) ?? 'utf8');
}
