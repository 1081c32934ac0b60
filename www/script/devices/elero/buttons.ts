/** The buttons of Elero devices, as rows, screens and settings have them. */
import { type ButtonLine, stepButton, upStopDown } from '../kit/buttons';

export const STOP: ButtonLine = ['btn_stop', 'stop'];
export const UP_STOP_DOWN: readonly ButtonLine[] = upStopDown('up', 'down');
/** Slowly, and so without a noise. */
export const SILENT_UP: ButtonLine = ['btn_silentUp', 'silentUp'];
export const SILENT_DOWN: ButtonLine = ['btn_silentDown', 'silentDown'];
export const STEPS: readonly ButtonLine[] = [
  stepButton('btn_stepup', 'stepUp'),
  stepButton('btn_stepdown', 'stepDown'),
];
/** Full, in between, and off. */
export const LEVELS: readonly ButtonLine[] = [
  ['btn_on', 'up'],
  ['btn_pos1', 'doubleDown'],
  ['btn_off', 'stop'],
];
