/** Single steps, which turn a blind's slats. */
import { type ButtonLine, stepButton } from '../kit/buttons';

export const SLATS_UP: ButtonLine = stepButton('btn_stepup', 'up');
export const SLATS_DOWN: ButtonLine = stepButton('btn_stepdown', 'down');
