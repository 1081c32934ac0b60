/** The row of motion blinds. What they do can be seen at the window, so a failed command tells nothing. */
import { MUI } from '../../ui/mui';
import {
  type ButtonLine,
  ButtonRow,
  type Look,
  type MarkLine,
  plainLook,
  shadingLook,
  UP_STOP_DOWN,
} from '../kit/rows';
import { isTrue } from '../state-control';
import { motorKindOf, WITH_STEPS } from './kinds';

/** Positions tell how far a blind is open. */
const position = shadingLook('position', undefined, ['on', 'middle', 'off']);

/** Where the cloth hangs between the rails; 100 is the top of the window. The first line that fits counts. */
const HANGINGS: [name: string, fits: (top: number, bottom: number) => boolean][] = [
  ['off', (top, bottom) => top >= 95 && bottom >= 95],
  ['top', (top, bottom) => top >= 95 && bottom >= 70],
  ['on', (top, bottom) => top >= 95 && bottom < 15],
  ['middle', (top) => top >= 95],
  ['down', (top, bottom) => top < 40 && bottom < 5],
];
const rails: Look = {
  states: ['top', 'bottom'],
  picture(_info, top, bottom) {
    const [name] = HANGINGS.find(([, fits]) => fits(Number(top), Number(bottom))) ?? ['middle-2'];
    return `icons/top_down_bottom_up/${name}.png`;
  },
};
const looks = { cloth: position, slats: position, rails, plain: plainLook() };

const battery: MarkLine = [
  ['battery', 'lowbat'],
  (charge, isLow) => {
    if (isTrue(isLow)) return 'icons/sensors/battery_low.png';
    if (Number(charge) > 50) return 'icons/sensors/battery_full.png';
    return Number(charge) > 0 ? 'icons/sensors/battery_medium.png' : null;
  },
];

/** Products that have buttons in their row. */
const DRIVEN = ['blind', 'venetian', 'honey', 'roller', 'tdbu', 'double_roller'];

export class MMotionBlindsListItemView extends ButtonRow {
  private readonly kind = motorKindOf(this._device.info);
  protected readonly look = looks[this.kind];
  protected override readonly marks = this.kind === 'cloth' ? [battery] : [];
  protected override _states = this.silentStates();

  protected get buttons(): readonly ButtonLine[] {
    const { _target = '', data } = this._device.info;
    if (!DRIVEN.includes(_target)) return [];
    return data === 'venetian' && MUI.device === 'tablet' ? WITH_STEPS : UP_STOP_DOWN;
  }
  protected override _hasDetailView(): boolean {
    return true;
  }
}
