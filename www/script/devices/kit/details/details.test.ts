/** Screens as families describe them: what they show, and what they send. */
import { afterEach, beforeAll, beforeEach, describe, expect, it, vi } from 'vitest';
import { CommandHandler } from '../../../../modules/commandhandler';
import type { Done } from '../../../core/gateway';
import { MRemoteHandler } from '../../../core/modes';
import type { DeviceCommand, DeviceInfo, DeviceRecord, StateMap, StateValue } from '../../../core/records';
import { destroy, type View } from '../../../core/view';
import { MCloudHandler } from '../../../services/cloud';
import { loadTexts } from '../../../texts';
import { MUI } from '../../../ui/mui';
import { emptyHome, press, storedDevice } from '../../testing';
import { DialScreen, LightScreen, MBlindDetailView, modeLines, PRESETS } from '.';

/**
 * Emptied by its length before each test, because the constant array can't be replaced and the spy
 * in `shown` keeps writing to this same one.
 */
const sent: DeviceCommand[] = [];
const open: View[] = [];
/**
 * Handed to `done` by the mocked `execute`: undefined stands for success, anything else for a
 * refusal. A test may set it halfway, and it counts from the next command on.
 */
let failure: unknown;
/**
 * The device stored last, by `shown` or by `cloudLamp`. `stateOf` and the tests build their state
 * keys from its index, so one of the two has to run first.
 */
let device: DeviceRecord;

beforeAll(() => loadTexts('en'));
beforeEach(() => {
  emptyHome();
  MUI.init();
  sent.length = 0;
  failure = undefined;
});
afterEach(() => {
  // `splice(0)` hands over the views and empties the list in one go, so no view is destroyed a
  // second time after the next test.
  for (const view of open.splice(0)) destroy(view);
  vi.restoreAllMocks();
});

/** A radio device at the gateway, whose commands are written down. */
function shown(
  Screen: new (device: DeviceRecord) => View,
  states: StateMap = {},
  info: Partial<DeviceInfo> = {},
): HTMLElement {
  // Answers before `execute` returns, so a test can check `sent`, the screen and the states right
  // after a key or a tap, without waiting.
  vi.spyOn(CommandHandler, 'execute').mockImplementation((_index, command, _flag, done) => {
    sent.push(command);
    done?.(failure);
  });
  device = storedDevice(info);
  // The states are stored before the screen is built, so its first drawing already shows them.
  // Storing them later would test an update instead.
  CommandHandler.setStates(device, states);
  return opened(new Screen(device));
}
function opened(view: View): HTMLElement {
  const container = document.createElement('div');
  MUI.main.append(container);
  view.render(container);
  open.push(view);
  return container;
}
/**
 * States are kept under the device's index and the state's name, joined by a colon.
 */
const stateOf = (name: string): StateValue => CommandHandler.getCurrentState(`${device.index}:${name}`);
/** One step of a slider by the keyboard, as a short drag. */
function step(screen: HTMLElement, key: string, index = 0): void {
  const slider = screen.querySelectorAll('[role=slider]')[index];
  // Both events bubble, so a listener further up hears them too. Without a slider at `index`
  // nothing is dispatched and nothing fails here; the missing command shows in the test's own
  // expectation.
  for (const type of ['keydown', 'keyup']) slider?.dispatchEvent(new KeyboardEvent(type, { key, bubbles: true }));
}
/**
 * Keeps only the file name of each picture, in the order of the rows. The chosen mode is
 * recognised by its `_active` ending.
 */
const pictures = (screen: HTMLElement): string[] =>
  [...screen.querySelectorAll('.device-modes .img-btn')].map((each) => each.getAttribute('src')!.replace(/.*\//, ''));

describe('a position screen', () => {
  // Having a tilt but neither a second rail nor a sideways product, it is drawn with slats, so its
  // screen holds two sliders: the position first, the slats second.
  class Blind extends MBlindDetailView {
    protected override readonly position = 'pos';
    protected override readonly tilt = 'slats';
    protected override readonly isTiltInverted = true;
    protected override readonly tiltCommand = 'rotation';
    protected override readonly ends = { moveDown: 100 };
  }
  class Rails extends MBlindDetailView {
    protected override readonly top = 'top';
    protected override readonly position = 'bottom';
  }

  it('moves the shade and turns its slats, each as the device counts', () => {
    const screen = shown(Blind, { pos: 40, slats: 30 });
    step(screen, 'ArrowDown');
    // The told tilt of 30 is mirrored to 70 for the slider, the key makes it 80, and mirrored back
    // it is sent as 20.
    step(screen, 'ArrowUp', 1);
    expect(sent).toEqual([
      { value: 'moveTo', ext: 50 },
      { value: 'rotation', ext: 20 },
    ]);
  });

  it('shows where a command leads before the device tells it', () => {
    const screen = shown(Blind, { pos: 40 });
    // The third button sends `moveDown`, which `ends` maps to 100. The mocked command leaves the
    // state `pos` at 40, so the 100 % can only come from `ends`.
    press(screen.querySelectorAll('.device-buttons .img-btn')[2]);
    expect(screen.querySelector('.shading-position')?.textContent).toBe('100 %');
  });

  it('moves both rails with one command', () => {
    // Only the upper rail moves, from 20 to 30, yet the lower one is sent along with its unchanged
    // 70.
    step(shown(Rails, { top: 20, bottom: 70 }), 'ArrowDown');
    const ext = [
      { value: 'top', ext: 30 },
      { value: 'bottom', ext: 70 },
    ];
    expect(sent).toEqual([{ value: 'position', ext }]);
  });

  it('counts the segments of a shutter from where it is open', () => {
    class Segments extends MBlindDetailView {
      protected override readonly slider = 'segments';
      protected override readonly isInverted = true;
    }
    // No position is known, so the screen falls back to fully open, which is 100 for an inverted
    // device. One step of 10 towards closed then sends 90.
    const screen = shown(Segments);
    expect(screen.querySelector('.device-position')?.textContent).toBe('Position 100%');
    step(screen, 'ArrowDown');
    expect(sent).toEqual([{ value: 'moveTo', ext: 90 }]);
  });

  // `_target` picks the product: the first two close sideways, an awning is pulled down like a
  // shade, and a device without a target becomes a shutter.
  it.each([
    [{ _target: 'curtain' }, '.shading-slider.curtain'],
    [{ _target: 'lamella' }, '.shading-slider.lamella'],
    [{ _target: 'awning' }, '.shading-slider.awning'],
    [{}, '.shading-slider.shutter'],
  ])('draws %j', (info, product) => {
    class Plain extends MBlindDetailView {}
    expect(shown(Plain, {}, info).querySelector(product)).not.toBeNull();
  });
});

describe('a dial screen', () => {
  class Zone extends DialScreen {
    /**
     * The ring counts steps of 0.5, so 5 to 30 degrees become 10 to 60, and 21.5 stands at 43. One
     * key leads to 44, which is sent as 22.
     */
    protected override readonly scale = { range: [5, 30], step: 0.5 } as const;
    protected override readonly modes = [
      { name: 'mode', state: 'mode', lines: modeLines('icons/heater', ['auto', 'manu']), command: 'mode' },
      { state: 'program', lines: modeLines('icons/heater', [0, 1], { pictures: { 0: 'p0', 1: 'p1' } }) },
    ] as const;
  }
  const target = (screen: HTMLElement) => screen.querySelector('.device-dial-value')?.textContent;

  it('sets the temperature in its steps, and takes it back when the device refuses', () => {
    const screen = shown(Zone, { state: 21.5, temperature: 20.3 });
    expect([target(screen), screen.querySelector('.device-dial-measured')?.textContent]).toEqual([
      '21.5 °C',
      '20.3 °C',
    ]);
    step(screen, 'ArrowRight');
    expect([sent, target(screen), stateOf('state')]).toEqual([[{ value: 'tempTo', ext: 22 }], '22 °C', 22]);
    failure = 'lost';
    // This step asks for 22.5. Since the command fails, both the dial and the stored state have to
    // return to 22, the last value that was accepted.
    step(screen, 'ArrowRight');
    expect([target(screen), stateOf('state')]).toEqual(['22 °C', 22]);
  });

  it('shows after a second that the device has not answered yet', () => {
    vi.useFakeTimers();
    const screen = shown(Zone, { state: 20 });
    let answer = (): void => {};
    // Replaces the mock that `shown` has installed, so it must come after it. The answer is held
    // back until the test calls `answer`.
    vi.mocked(CommandHandler.execute).mockImplementation((_index, _command, _flag, done) => {
      answer = () => done?.();
    });
    step(screen, 'ArrowRight');
    const seen = [screen.ariaBusy];
    vi.advanceTimersByTime(1100);
    seen.push(screen.ariaBusy);
    answer();
    expect([...seen, screen.ariaBusy]).toEqual([null, 'true', 'false']);
    vi.useRealTimers();
  });

  it('sends a mode with its command, or as the command', () => {
    const screen = shown(Zone, { mode: 'auto', program: 1 });
    expect(pictures(screen)).toEqual(['auto_active.png', 'manu.png', 'p0.png', 'p1_active.png']);
    const buttons = screen.querySelectorAll('.device-modes .img-btn');
    // The first row has a command, so its mode travels as the argument. The second row has none,
    // so the number 0 itself becomes the command, as the text "0".
    press(buttons[1]);
    press(buttons[2]);
    expect(sent).toEqual([{ value: 'mode', ext: 'manu' }, { value: '0' }]);
  });

  it('waits for a temperature that isn’t known yet', () => {
    const screen = shown(Zone);
    expect(target(screen)).toBe('? °C');
    // Storing a state reaches the open screen through what it follows; nothing is rendered anew.
    CommandHandler.setState(`${device.index}:state`, 19);
    expect(target(screen)).toBe('19 °C');
  });
});

describe('a light screen', () => {
  class Lamp extends LightScreen {
    protected override readonly brightness = { state: 'brightness', command: 'brightness' };
    protected override readonly colour = { state: 'color', command: 'color' };
    protected override readonly white = { state: 'warmth', command: 'colorTemperature' };
    protected override readonly presets = PRESETS;
    protected override readonly goesDark = true;
  }
  const level = (screen: HTMLElement) => screen.querySelector('.device-light-level')?.textContent;

  it('sends what is touched', () => {
    const screen = shown(Lamp, { state: 'on', brightness: 40, color: '#ff8000' });
    // The DOM may give the colour back as hex digits or as an rgb value, so both are accepted.
    expect(screen.querySelector<HTMLElement>('.device-light-preview')?.style.color).toMatch(/ff8000|255, 128, 0/);
    step(screen, 'ArrowRight');
    // The sixth preset is `#00d169`; its hash is removed before it is sent.
    press(screen.querySelectorAll('.swatch')[5]);
    press(screen.querySelector('[role=switch]'));
    expect(sent).toEqual([{ value: 'brightness', ext: 41 }, { value: 'color', ext: '00d169' }, { value: 'off' }]);
    // The brightness state isn't touched. The level reads 0 because `goesDark` makes the dial
    // follow the power state as well.
    CommandHandler.setState(`${device.index}:state`, 'off');
    expect(level(screen)).toBe('0 %');
  });

  /** What its cloud reaches of the lamp. */
  function cloudLamp(read: (done: Done<StateMap>) => void): HTMLElement {
    // Colour and colour temperature aren't among the commands, so wheel, presets and bar are left
    // out although `Lamp` describes them. The dial takes its range from here, 1 to 254.
    const commands = { on: {}, brightness: { value: { min: 1, max: 254 } } };
    device = storedDevice({ sys: 'cloudservice', module: 'hue', id: 'h1', connection: 7, commands });
    // Hands the callback to the test, which decides when the cloud answers and whether with states
    // or with an error.
    vi.spyOn(CommandHandler, 'getStatesForDevice').mockImplementation((_device, done) => read(done!));
    return opened(new Lamp(device));
  }

  it('has what a cloud device offers, and sends by its cloud', () => {
    // Spied on the prototype, so it catches the call whichever instance makes it.
    const command = vi.spyOn(MCloudHandler.prototype, 'executeCommand').mockReturnValue();
    const screen = cloudLamp((done) => done(null, {}));
    expect(screen.querySelector('.color-wheel, .device-light-bar, .swatch')).toBeNull();
    step(screen, 'End');
    expect(command.mock.calls[0]?.[0]).toEqual({ device: 'h1', connection: 7, command: 'brightness', value: 254 });
  });

  it('says that its cloud doesn’t reach it, until it does', async () => {
    vi.useFakeTimers();
    let isReached = false;
    const screen = cloudLamp((done) => (isReached ? done(null, {}) : done({ code: '1', msg: 'no' } as never)));
    const message = () => screen.querySelector('.device-message')?.textContent;
    expect(message()).toBe('no connection');
    isReached = true;
    // The async variant also lets promises settle between timers, so a later read can succeed and
    // its result be drawn before the check.
    await vi.advanceTimersByTimeAsync(5000);
    expect(message()).toBeUndefined();
  });

  it('says so too when its cloud is silent for longer than the looks of those away from home are apart', async () => {
    vi.useFakeTimers();
    vi.spyOn(MRemoteHandler, 'isChosen').mockReturnValue(true);
    // Each read fails only after a minute, while newer ones may have begun. The late failure still
    // has to bring up the message.
    const screen = cloudLamp((done) => void setTimeout(() => done({ code: '1', msg: 'no' } as never), 60_000));
    await vi.advanceTimersByTimeAsync(61_000);
    expect(screen.querySelector('.device-message')?.textContent).toBe('no connection');
  });
});
