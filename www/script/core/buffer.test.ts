/*
 * Checks each way of making a `Buffer` against its plain and its Base64 text. A slice of decoded
 * hex shows characters instead of digits, because it is made anew from a list of bytes.
 */
import { expect, test } from 'vitest';
import { Buffer } from './buffer';

test.each([
  [new Buffer('0aFF', 'hex'), '0AFF', 'Cv8='],
  [new Buffer('Cv8=', 'base64'), '0AFF', 'Cv8='],
  [new Buffer([0x41, 0xff], 'hex'), 'Aÿ', 'Qf8='],
  [new Buffer('Tür'), 'Tür', 'VMO8cg=='],
  [new Buffer('00410A', 'hex').slice(1, 3), 'A\n', 'QQo='],
  [new Buffer('Wohnen').slice(0, 2), 'Wo', 'V28='],
])('buffer %#', (buffer, text, base64) => {
  expect([buffer.toString(), buffer.toString('base64')]).toEqual([text, base64]);
});

test('bytes are read by their place', () => {
  const buffer = new Buffer('0AFF', 'hex');
  expect([buffer.length, buffer[0], buffer[1], buffer[2]]).toEqual([2, 10, 255, undefined]);
});
