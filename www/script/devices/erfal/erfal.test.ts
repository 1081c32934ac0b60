/** Erfal's models that only listen make steps by a timed "stop"; a rail that is drawn from the right counts in reverse. */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { CommandHandler } from '../../../modules/commandhandler';
import type { DeviceInfo, DeviceRecord } from '../../core/records';
import { destroy, type View } from '../../core/view';
import { loadTexts } from '../../texts';
import { MShadingSliderHorizontalView } from '../../ui/controls';
import { MUI } from '../../ui/mui';
import { MOverlay } from '../../ui/overlay';
import { MDeviceDetailViewFactory } from '../details/factory';
import { MDeviceListItemViewFactory } from '../rows/factory';
import { emptyHome, press, storedDevice } from '../testing';
import './family';

/**
 * The commands in the order of sending, each with its `ext`. The array is emptied in place,
 * because the mock keeps pushing into this one.
 */
const sent: [string, unknown][] = [];
/**
 * Answers the latest command other than "stop", at the moment a test chooses.
 */
let answer: (error?: unknown) => void;

beforeEach(async () => {
  await loadTexts('en');
  emptyHome();
  document.body.replaceChildren();
  MUI.init();
  sent.length = 0;
  // Stands in for the gateway. A "stop" is answered at once; any other command stays open until a
  // test calls `answer`, so it can fail or remain unanswered.
  vi.spyOn(CommandHandler, 'execute').mockImplementation((_index, { value, ext }, _flag, done) => {
    sent.push([value, ext]);
    if (value === 'stop') done?.(null);
    else answer = (error) => done?.(error as never);
  });
});
// The fake clock and the spies on shared prototypes would otherwise reach into the next test.
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

const erfal = (info: Partial<DeviceInfo>): DeviceRecord => storedDevice({ type: 'ERFAL', gateway: 1, ...info });
async function opened(device: DeviceRecord): Promise<{ view: View; root: HTMLElement }> {
  const root = document.createElement('div');
  // The detail classes are registered lazily, so the view has to be awaited.
  const view = (await MDeviceDetailViewFactory.getView(device))!;
  view.render(root);
  // Drops whatever opening the screen has sent, so that a test sees only what it causes itself.
  sent.length = 0;
  return { view, root };
}
const commands = (): string[] => sent.map(([command]) => command);

it('makes a step of a movement, also when the command failed and the screen is gone', async () => {
  const slats = erfal({ data: 'venetian', _target: 'lamella', _unidirectional: true });
  const { view, root } = await opened(slats);
  // Starts after the screen has loaded. From here on time moves only when the test advances it,
  // including the `Date.now` that `moveFor` reads.
  vi.useFakeTimers();
  // The steps are the last two image buttons: "moveUp" for 250 milliseconds and "moveDown" for
  // 2500.
  const [left, right] = [...root.querySelectorAll('.img-btn')].slice(-2);
  press(left);
  // The movement fails, yet the overlay must stay and the "stop" must still follow.
  answer(new Error('no'));
  expect(MOverlay.isSetted()).toBe(true);
  // One millisecond short of the step's 250, so no "stop" may be out yet; the next millisecond
  // brings it.
  await vi.advanceTimersByTimeAsync(249);
  expect(commands()).toEqual(['moveUp']);
  await vi.advanceTimersByTimeAsync(1);
  expect(commands()).toEqual(['moveUp', 'stop']);

  sent.length = 0;
  press(right);
  // The screen goes away in the middle of the step, and this command is never answered. The "stop"
  // must still come after 2500 milliseconds.
  destroy(view);
  await vi.advanceTimersByTimeAsync(2499);
  expect(commands()).toEqual(['moveDown']);
  await vi.advanceTimersByTimeAsync(1);
  expect(commands()).toEqual(['moveDown', 'stop']);
  // The overlay closes once the "stop" is answered, which the mock does immediately.
  expect(MOverlay.isSetted()).toBe(false);
});

it('counts a rail that is drawn from the right from its other end, position and slats alike', async () => {
  const device = erfal({ data: 'venetian', _target: 'lamella', _direction: 'rtl' });
  CommandHandler.setStates(device, { position: 20, lamella: 30 });
  // Both spies must be in place before the screen opens, since rendering sets the value and hands
  // over the callback.
  const shown = vi.spyOn(MShadingSliderHorizontalView.prototype, 'setLamellaValue');
  const told = vi.spyOn(MShadingSliderHorizontalView.prototype, 'setLamellaCallback');
  const { root } = await opened(device);
  expect(root.querySelector('.shading-position')?.textContent).toContain('80');
  expect(shown).toHaveBeenLastCalledWith(70, true);
  // The way back: the user's 70 on the slider must leave as 100 - 70 = 30, the value the device
  // reported.
  told.mock.calls[0]![0](70);
  expect(sent).toEqual([['lamellaTo', 30]]);
});

// The same 10 percent is open from the left but closed from the right, because `railLook` reverses
// its pictures for "rtl".
it.each([
  ['ltr', 10, 'open_ltr'],
  ['rtl', 10, 'closed_rtl'],
  ['rtl', 80, 'open_rtl'],
])('drawn "%s" to %i percent looks "%s"', (_direction, position, name) => {
  // Without `_unidirectional` the row follows the position; a model that only listens would look
  // the same at any percentage.
  const device = erfal({ data: 'blind', _target: 'curtain', _direction });
  CommandHandler.setStates(device, { position });
  const list = document.createElement('div');
  MDeviceListItemViewFactory.getView(device)!.render(list);
  expect(list.querySelector('.device-row-icon')?.getAttribute('src')).toContain(`icons/curtain/${name}.png`);
});
