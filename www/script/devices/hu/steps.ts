/** Single steps, which turn a blind's slats. The gateway wants them written like this. */
import { type ButtonLine, stepButton } from '../kit/buttons';

export const HU_STEPS: readonly ButtonLine[] = [
  stepButton('btn_stepup', 'StepUp'),
  stepButton('btn_stepdown', 'stepDown'),
];
