/** The pictures of RT devices, and the steps of those with slats. */
import { own } from '../../core/own';
import type { DeviceInfo } from '../../core/records';
import { type ButtonLine, stepButton, upStopDown } from '../kit/buttons';
import { type Look, plainLook, shownAs } from '../kit/looks';

/** Kinds that are drawn as another product. */
const DRAWN_AS: Record<string, string> = { jalousie: 'blind', lamella: 'lamella_rail' };

const product = (info: DeviceInfo): string => own(DRAWN_AS, shownAs(info)) ?? shownAs(info);

export const look: Look = plainLook((info) => (info.vendor === 'roto' ? `roto/${product(info)}` : product(info)));

export const RT_STEPS: readonly ButtonLine[] = [stepButton('btn_stepup', 'up'), stepButton('btn_stepdown', 'down')];
export const STEP_LEFT: ButtonLine = stepButton('btn_stepleft', 'up');
export const STEP_RIGHT: ButtonLine = stepButton('btn_stepright', 'down');

/** The whole way, for products on which a short press only makes a step. */
export const FULL_WAY = upStopDown('fullUp', 'fullDown');
