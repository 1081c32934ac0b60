/*
 * Checks what the shade's screen shows at first and in which order a step works. A small subclass
 * stores a status, draws itself into the main element and notes the commands it would send. The
 * texts are loaded once, while page and home are emptied before each test.
 */
import { beforeAll, beforeEach, expect, it } from 'vitest';
import { CommandHandler } from '../../../modules/commandhandler';
import { loadTexts } from '../../texts';
import { MUI } from '../../ui/mui';
import { emptyHome, press, storedDevice } from '../testing';
import { MBlindDetailView } from './blind';

beforeAll(() => loadTexts());
beforeEach(() => {
  MUI.init();
  emptyHome();
});

class Blind extends MBlindDetailView {
  readonly sent: string[] = [];
  constructor(status: number | '?', isInverted = false) {
    const device = storedDevice({ data: 'blind' });
    // The state is stored before drawing, since render reads it only once.
    CommandHandler.setState(`${device.index}:status`, status);
    super(device);
    // Has to come before render, which hands the range to the slider.
    if (isInverted) this._setInversePos();
    this.render(MUI.main);
  }
  protected override _onStepDown = () => this.sent.push(`step to ${this._value}`);
  protected override _onMoveTo = (value: number) => this.sent.push(`move to ${value}`);
}
const position = () => MUI.main.querySelector('.device-position')?.textContent;

it('starts where the device is, and open while nothing is known', () => {
  new Blind(40);
  expect(position()).toBe('Position 40%');
  MUI.init();
  new Blind('?', true);
  expect(position()).toBe('Position 100%');
});

it.each([
  [false, 'step to 50'],
  [true, 'step to 30'],
])('moves the slider by a step before the step is sent (inverted: %s)', (isInverted, sent) => {
  // Both cases start at 40 and press the first button, the one that steps down.
  const blind = new Blind(40, isInverted);
  press(MUI.main.querySelectorAll('.device-buttons [role=button]')[0]);
  expect(blind.sent).toEqual([sent]);
});
