/*
 * Checks the readers of QR codes and the reading of teach-in errors, both without a gateway or a
 * screen. One table runs a label through the reader of its maker and compares the fields found, or
 * expects undefined for a code that has to be refused. The other hands a message and a code to
 * learnFailureOf and expects the key of the text for the user and the address of a device that is
 * already known.
 */
import { describe, expect, it } from 'vitest';
import { KnownDevice, learnFailureOf } from './errors';
import { readBeckerCode, readEltakoCode, readHoppeCode, readOpusCode, readRehauCode } from './labels';

const KEY = '0123456789ABCDEF0123456789ABCDEF';
/**
 * Four parts, the most that an Opus code may have, so "+S1" makes it invalid. From the second part
 * the reader takes "004" as the maker and "000000006" as the product; the four zeros before the
 * address are skipped.
 */
const SWITCH2K = `30S000005123456+1P004000000006+10Z1+14Z${KEY}`;

describe('the QR code', () => {
  // The readers run while the table is built, so one that throws stops the whole file and not just
  // its row. An address has 8 digits or 12 with the prefix: "00005123456" has 11 and is refused.
  it.each([
    ['an Opus actuator', readOpusCode(SWITCH2K), { address: '05123456', key: KEY, subtype: 'opus_bridge_switch2k' }],
    ['a short Opus id', readOpusCode('30S05123456+1P004010000016'), { address: '05123456', target: 'door' }],
    ['another model than the chosen one', readOpusCode(SWITCH2K, 'opus_bridge_dimmer'), undefined],
    ['another maker', readOpusCode('30S05123456+1P005010000016'), undefined],
    ['five parts', readOpusCode(`${SWITCH2K}+S1`), undefined],
    ['no parts', readOpusCode('05123456'), undefined],
    ['an Eltako blind', readEltakoCode('0003EC#05123456'), { address: '05123456', subtype: 'eltako_tf_blind' }],
    ['series 62', readEltakoCode('30S000005123456+1P00000000042C'), { address: '05123456', br: '62' }],
    [
      'Opus in lower case',
      readOpusCode('30s0512ab34+1p00400000000f'),
      { address: '0512AB34', subtype: 'opus_bridge_switch1k' },
    ],
    ['Opus with a cut-off key', readOpusCode(SWITCH2K.slice(0, -1)), undefined],
    ['Opus with a digit too few', readOpusCode('30S00005123456+1P004000000006'), undefined],
    ['Eltako with a cut-off id', readEltakoCode('30S0000+1P0000000003EC'), undefined],
    ['Eltako without an address', readEltakoCode('0003EC#'), undefined],
    ['Becker without an address', readBeckerCode('30S+1P1'), undefined],
    ['an unknown Eltako', readEltakoCode('FFFFFF#05123456'), undefined],
    ['a Becker motor', readBeckerCode(SWITCH2K), { address: '05123456', key: KEY }],
    ['a Becker motor without its key', readBeckerCode('30S000005123456+1P1'), { address: '05123456', key: undefined }],
    ['six parts', readBeckerCode('1+2+3+4+5+6'), undefined],
    ['a window sensor', readRehauCode(`30S05123456+1P004000000000+14Z${KEY}+a+b`), { address: '05123456', key: KEY }],
    ['another Rehau', readRehauCode(`30S05123456+1P004000000001+14Z${KEY}`), undefined],
    ['a handle', readHoppeCode(`30S1+1P2+30P+14Z${KEY}`), { key: KEY }],
    ['a handle with a short fourth part', readHoppeCode(`30S1+1P2+30P+2P000+14Z${KEY}+S`), { key: KEY }],
    ['a handle without a key', readHoppeCode('30S1+1P2'), undefined],
  ])('of %s', (_name, label, expected) => {
    // Compares only the fields named in the row; others that the reader returns are ignored.
    if (expected) expect(label).toMatchObject(expected);
    else expect(label).toBeUndefined();
  });

  // Needs a test of its own because the table wouldn't notice a surplus field. 3EC isn't in the
  // list of series 62, so br must be absent, not merely undefined.
  it('of Eltako has no series where the product has none', () => {
    expect(readEltakoCode('0003EC#05123456')).not.toHaveProperty('br');
  });
});

// The address is expected just as the message has it, in its own case and with a channel such as
// ":1". "full" is recognised with the code 01000D, and a time-out has no text of its own.
it.each([
  ['address 0512AB34 already exists, delete first', '', 't_learn_error', '0512AB34'],
  ['Device address 0512ab34:1 already exists - delete it first', '', 't_learn_error', '0512ab34:1'],
  ['address FF80A1 already exists, delete first', '', 't_learn_error', 'FF80A1'],
  ['address already exists, delete first', '', 't_learn_error', undefined],
  ['learning process running', '', 't_learn_error_learn_running', undefined],
  ['full', '01000D', 't_learn_error_out_of_memory', undefined],
  ['time-out', 'FFFFFF', undefined, undefined],
])('the error "%s" %s is told as %s', (message, code, textKey, address) => {
  const failure = learnFailureOf({ message, code });
  expect([failure.textKey, failure instanceof KnownDevice ? failure.address : undefined]).toEqual([textKey, address]);
});
