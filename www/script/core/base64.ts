/** Base64 for bytes and for text whose characters are bytes. */
export const BASE64 = {
  toBytes(text: string): Uint8Array {
    return Uint8Array.from(atob(text), (character) => character.charCodeAt(0));
  },
  fromBytes(bytes: Iterable<number>): string {
    let text = '';
    for (const byte of bytes) text += String.fromCharCode(byte);
    return btoa(text);
  },
  encode(text: string, raw = false): string {
    // `btoa` throws on characters above 255, so the text becomes UTF-8 bytes first: "ü" gives
    // "w7w=", but "/A==" when raw.
    return raw ? btoa(text) : BASE64.fromBytes(new TextEncoder().encode(text));
  },
  // Needs the same `raw` as the encoding had.
  decode(text: string, raw = false): string {
    return raw ? atob(text) : new TextDecoder().decode(BASE64.toBytes(text));
  },
};
