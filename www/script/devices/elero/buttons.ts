/** The buttons of Elero devices, as rows, screens and settings have them. */
import { type ButtonLine, upStopDown } from '../kit/buttons';

export const STOP: ButtonLine = ['btn_stop', 'stop'];
/** An Elero motor behind an EnOcean module has other words. */
export const RADIO_MOVES = upStopDown('up', 'down');
/** Slowly, and so without a noise. */
export const SILENT_UP: ButtonLine = ['btn_silentUp', 'silentUp'];
export const SILENT_DOWN: ButtonLine = ['btn_silentDown', 'silentDown'];
/** Full, in between, and off. */
export const LEVELS: readonly ButtonLine[] = [
  ['btn_on', 'up'],
  ['btn_pos1', 'doubleDown'],
  ['btn_off', 'stop'],
];
