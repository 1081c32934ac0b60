import { beforeAll, expect, test } from 'vitest';
import { loadTexts } from '../texts';
import { buttonWord, stateWord } from './spoken';

beforeAll(() => loadTexts('en'));

test.each([
  [buttonWord, 'buttons/btn_up.png', 'Up'],
  [buttonWord, 'buttons/btn_stepup.png', 'Step up'],
  [buttonWord, 'buttons/btn_silentUp.png', 'Open (Silent mode)'],
  [buttonWord, 'buttons/btn_light_on.png', 'Light on'],
  [buttonWord, 'icons/heater/manu_on.png', 'Manu'],
  [buttonWord, 'icons/zahlen/1-active.png', '1'],
  [buttonWord, 'buttons/btn_a_inactive.png', 'activate'],
  [stateWord, 'icons/window/open.png', 'Opened'],
  [stateWord, 'icons/blind/off.png', 'Opened'],
  [stateWord, 'icons/light/off.png', 'Off'],
  [stateWord, 'dashboard/alarm_inactive.png', 'Deactivated'],
  [stateWord, 'icons/undefined.png', 'Unknown status'],
  [stateWord, 'icons/blind/stateless.png', ''],
  [stateWord, 'icons/devicetypes/smoke.png', ''],
  [stateWord, 'menu/alarm.png', ''],
])('%o says of %s: %s', (word, path, said) => expect(word(path)).toBe(said));
