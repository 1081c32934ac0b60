/*
 * Sends a long text with non-ASCII characters through encryption and back, then expects null for a
 * wrong password and for damaged input.
 */
import { expect, it } from 'vitest';
import { AES } from '.';

it('gives the text back to whoever has the password, and to nobody else', async () => {
  const text = `{"name":"Küche 🏠","devices":"${'x'.repeat(100_000)}"}`;
  const encrypted = await AES.encodeString(text, 'pässword');
  expect(encrypted).toMatch(/^[\w-]+$/);
  expect(await AES.encodeString(text, 'pässword')).not.toBe(encrypted);
  expect(await AES.decodeString(encrypted, 'pässword')).toBe(text);

  // Character 200 falls into byte 150, beyond the 29 bytes of version, salt and nonce: the
  // encrypted part itself changes.
  const changed = encrypted.slice(0, 200) + (encrypted[200] === 'A' ? 'B' : 'A') + encrypted.slice(201);
  expect(await AES.decodeString(encrypted, 'password')).toBeNull();
  for (const broken of [changed, encrypted.slice(0, -20), '', 'no text of ours %']) {
    expect(await AES.decodeString(broken, 'pässword')).toBeNull();
  }
});
