/*
 * Checks the table of switch positions against the texts of every language, and the pictures that
 * a guide's steps lead to. The first test collects each wanted position that a translation fails
 * to name, so that a failure lists text key and position together. The second follows one device
 * from its guide to its pictures.
 */
import { expect, test } from 'vitest';
import { readTables } from '../../../../../tools/texts';
import type { TextKey } from '../../../texts/keys';
import { guideOf } from './guides';
import { picturesOfStep } from './pictures';
import { TURNED } from './turned';

/** Some languages write "4,5". */
const names = (text: string | null, position: string): boolean =>
  text === null ||
  text
    .toLowerCase()
    .replace(/(\d),(?=\d)/g, '$1.')
    .includes(position.toLowerCase());

test('the pictures of rotary switches show what the steps ask for, in every language', () => {
  const texts = readTables();
  const wrong = Object.entries(TURNED).flatMap(([key, positions]) => {
    // The texts write infinity as a sign, so "ESV_~" asks for "ESV" and "∞".
    const shown = positions.replace('~', '∞').split('_');
    const wanted = shown.filter((position) => position !== '-');
    return wanted.filter((position) => !texts[key]!.every((text) => names(text, position))).map((each) => [key, each]);
  });
  expect(wrong).toEqual([]);
});

test('a step without switches shows the device', () => {
  const item = { text: 'FSB61NP-230V', subtype: 'eltako_blind' } as Parameters<typeof guideOf>[0];
  const [first, , last] = guideOf(item).steps as TextKey[];
  // The general step has no entry in TURNED, so it falls back to the picture of the device itself.
  const shown = [first!, last!, 't_learn_general' as const].map((step) => picturesOfStep(step, item)[0]);
  expect(shown).toEqual(
    ['turned_CLR_-', 'turned_GS1_-', 'fsb61np-230v_image'].map((name) => `./images/vendors/eltako/${name}.png`),
  );
});
