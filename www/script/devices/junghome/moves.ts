/** Blinds behind a JUNG HOME hub go up and down by their position. */
import type { ButtonLine } from '../kit/buttons';

export const BLIND_MOVES: readonly ButtonLine[] = [
  ['btn_up', 'position', '0'],
  ['btn_stop', 'stop'],
  ['btn_down', 'position', '100'],
];
