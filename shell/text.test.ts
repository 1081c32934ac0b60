/** Texts of peers and files, in whichever encoding they were written. */
import { expect, it } from 'vitest';
import { toText } from './text';

/**
 * Writes one text in several encodings and expects toText to bring back the same string, with or
 * without a named encoding, then asks for plain bytes.
 */
const TEXT = 'Küche – „5 €“';
const WINDOWS = 'K\xfcche \x96 \x845 \x80\x93';
const little = Buffer.from(`\ufeff${TEXT}`, 'utf16le');

it.each([
  ['UTF-8', Buffer.from(TEXT), undefined],
  ['UTF-8 with a mark', Buffer.from(`\ufeff${TEXT}`), undefined],
  ['UTF-16', little, undefined],
  ['UTF-16 from the higher byte on', Buffer.from(little).swap16(), undefined],
  ['Windows-1252', Buffer.from(WINDOWS, 'latin1'), undefined],
  ['what a server calls Latin-1', Buffer.from(WINDOWS, 'latin1'), 'windows-1252'],
])('reads %s', (_name, data, encoding) => {
  expect(toText(data, encoding)).toBe(TEXT);
});

// 255 and 254 are also the mark of UTF-16, so 'binary' has to win before marks are looked for.
it('leaves bytes as they are where these are asked for', () => {
  expect(toText(Uint8Array.from([255, 254, 128]), 'binary')).toBe('\xff\xfe\x80');
});
