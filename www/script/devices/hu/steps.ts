/** Single steps, which turn a blind's slats. The gateway wants them written like this. */
import type { ButtonLine } from '../kit/buttons';

export const STEPS: readonly ButtonLine[] = [
  ['btn_stepup', 'StepUp'],
  ['btn_stepdown', 'stepDown'],
];
