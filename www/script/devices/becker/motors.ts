/** How Becker Centronic motors look and move. */
import type { DeviceInfo } from '../../core/records';
import { type ButtonLine, stepButton, UP_STOP_DOWN, upStopDown } from '../kit/buttons';
import { isBlind, type Look, plainLook, shownAs } from '../kit/looks';

/** Other vendors' products have pictures of their own. */
const PLAIN = ['becker', 'mhz'];
export const motorLook: Look = plainLook((info) => {
  const vendor = info.vendor?.toLowerCase();
  return vendor && !PLAIN.includes(vendor) ? `${vendor}/${shownAs(info)}` : shownAs(info);
});

/** A venetian blind moves as a whole when its button is held for three seconds. */
const HELD = upStopDown('moveUp3s', 'moveDown3s');
export const movesOf = (info: DeviceInfo): readonly ButtonLine[] => (isBlind(info) ? HELD : UP_STOP_DOWN);

export const POSITIONS: readonly ButtonLine[] = [
  ['btn_pos1', 'pos1'],
  ['btn_pos2', 'pos2'],
];
export const STEPS: readonly ButtonLine[] = [
  stepButton('btn_stepup', 'moveUp'),
  stepButton('btn_stepdown', 'moveDown'),
];
