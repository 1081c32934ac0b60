/** Single steps, which turn a blind's slats. */
import type { ButtonLine } from '../kit/buttons';

export const STEP_UP: ButtonLine = ['btn_stepup', 'stepUp'];
export const STEP_DOWN: ButtonLine = ['btn_stepdown', 'stepDown'];
