/** Texts to bytes and back, in the encodings that the page may ask for. */

const ENCODINGS = new Map<string, BufferEncoding>([
  ['binary', 'latin1'],
  ['latin1', 'latin1'],
  ['base64', 'base64'],
  ['hex', 'hex'],
]);

/** What calls itself Latin-1 on the web is this, as browsers know. It has signs from 128 to 159, in this order. */
export const WINDOWS = 'windows-1252';
const PRINTED = '€\x81‚ƒ„…†‡ˆ‰Š‹Œ\x8dŽ\x8f\x90‘’“”•–—˜™š›œ\x9džŸ';
const fromWindows = (data: Uint8Array): string =>
  Buffer.from(data)
    .toString('latin1')
    .replace(/[\x80-\x9f]/g, (sign) => PRINTED[sign.charCodeAt(0) - 0x80]!);

/** Files of some programs begin with a mark that tells their encoding. */
function markedText(data: Uint8Array): string | undefined {
  const mark = Buffer.from(data.subarray(0, 2)).toString('hex');
  if (mark === 'fffe') return new TextDecoder('utf-16le').decode(data);
  return mark === 'feff' ? new TextDecoder('utf-16be').decode(data) : undefined;
}

/** Peers of older make send Latin-1 without saying so: what is no UTF-8 is read as that. */
export function toText(data: Uint8Array, encoding?: unknown): string {
  const named = ENCODINGS.get(String(encoding));
  if (named) return Buffer.from(data).toString(named);
  const marked = markedText(data);
  if (marked !== undefined) return marked;
  if (encoding === WINDOWS) return fromWindows(data);
  try {
    return new TextDecoder('utf-8', { fatal: true }).decode(data);
  } catch {
    return fromWindows(data);
  }
}

/** Takes a text in the given encoding, or a list of byte values. */
export function toBytes(value: unknown, encoding?: unknown): Uint8Array {
  if (Array.isArray(value)) return Uint8Array.from(value as number[]);
  return Buffer.from(String(value ?? ''), ENCODINGS.get(String(encoding)) ?? 'utf8');
}
