/** What families describe by a few fields: rows, screens and teach-ins. */
import { afterEach, beforeAll, beforeEach, describe, expect, it, vi } from 'vitest';
import { CommandHandler } from '../../../modules/commandhandler';
import type { DeviceCommand, StateMap } from '../../core/records';
import { destroy, type View } from '../../core/view';
import { loadTexts } from '../../texts';
import { MUI } from '../../ui/mui';
import { emptyHome, press, storedDevice } from '../testing';
import { drawButtons, stepButton } from './buttons';
import { ButtonScreen, ControlScreen, MBlindDetailView } from './details';
import {
  type ButtonLine,
  ButtonRow,
  ControlRow,
  DimmerRow,
  onOffLook,
  plainLook,
  StateRow,
  SwitchRow,
  setAndSend,
  shadingLook,
  stateLook,
  UP_STOP_DOWN,
  untilChanged,
  untilReads,
} from './rows';

/**
 * Commands that the fake `execute` was given, in order. The array is emptied in place before each
 * test, because the fake keeps pushing to this same one.
 */
const sent: DeviceCommand[] = [];
/**
 * Views drawn by `shown`, kept so that they can be destroyed once the test is over.
 */
const open: View[] = [];
/**
 * The error that the fake `execute` answers with; undefined means success. It is read at each
 * call, so a test can let one press succeed and the next one fail.
 */
let failure: unknown;

// Some expectations compare English sentences, such as "Device is offline", so the language is
// fixed.
beforeAll(() => loadTexts('en'));
beforeEach(() => {
  emptyHome();
  document.body.replaceChildren();
  MUI.init();
  sent.length = 0;
  failure = undefined;
  // Answers before `execute` returns. That is why tests can check the row right after a press
  // without waiting. Tests that need a late answer, or states told in between, put their own
  // implementation in its place.
  vi.spyOn(CommandHandler, 'execute').mockImplementation((_index, command, _flag, done) => {
    sent.push(command);
    done?.(failure);
  });
});
afterEach(() => {
  // `splice(0)` hands over the views and empties the list in one step, so the next test starts
  // with none. Views go while a fake clock is still in place, so a timer they clear belongs to the
  // clock it was set on. Two tests destroy their row themselves, so `destroy` has to bear a second
  // call.
  for (const view of open.splice(0)) destroy(view);
  vi.useRealTimers();
  vi.restoreAllMocks();
});

/**
 * Draws a view inside the page, not in a loose element, and returns the container around it.
 * Whatever is drawn this way is destroyed after the test.
 */
function shown(view: View): HTMLElement {
  const container = document.createElement('div');
  MUI.main.append(container);
  view.render(container);
  open.push(view);
  return container;
}
/**
 * The values of a row as the user reads them, from top to bottom and with their units, such as "40
 * %".
 */
const values = (view: HTMLElement) => [...view.querySelectorAll('.device-row-value')].map((place) => place.textContent);

it('counts each tap on a step, and only the first of a quick series on any other button', () => {
  vi.useFakeTimers();
  const told: string[] = [];
  drawButtons(MUI.main, [stepButton('btn_up', 'dimUp'), ['btn_on', 'on']], (command) => told.push(command));
  vi.advanceTimersByTime(1000);
  // Five taps per button, 100 ms apart. The first tap on the second button comes just 100 ms after
  // the last one on the step button and still has to count, so a series on one button must not
  // block another.
  for (const button of MUI.main.querySelectorAll('.img-btn'))
    for (let taps = 0; taps < 5; taps++) {
      // A plain `Event` has no `touches`, so they are assigned to it: one finger when the tap
      // starts, none when it ends.
      for (const [type, touches] of [
        ['touchstart', [{ pageX: 0, pageY: 0 }]],
        ['touchend', []],
      ] as const)
        button.dispatchEvent(Object.assign(new Event(type, { bubbles: true }), { touches }));
      vi.advanceTimersByTime(100);
    }
  // All five taps on the step arrive, but of the five on the other button just the first, although
  // the last comes 400 ms after it.
  expect(told).toEqual(['dimUp', 'dimUp', 'dimUp', 'dimUp', 'dimUp', 'on']);
});

describe('looks', () => {
  const info = { sys: 'uxa', data: 'shutter', _target: 'blind' };
  // Each case gives a look, the states it is handed and the picture expected. For a shade 29 is
  // still "off", 30 is "middle" even as a string, and 75 is "on"; "?" and -1 count as unknown. A
  // state with a path in it must not lead out of the icon folder: of "../../secret" only the last
  // part is used.
  it.each([
    [shadingLook('pos'), [29], 'icons/blind/off.png'],
    [shadingLook('pos'), ['30'], 'icons/blind/middle.png'],
    [shadingLook('pos'), [75], 'icons/blind/on.png'],
    [shadingLook('pos'), ['?'], 'icons/blind/stateless.png'],
    [shadingLook('pos'), [-1], 'icons/blind/stateless.png'],
    [onOffLook('level', 'dimmer'), [1], 'icons/dimmer/on.png'],
    [onOffLook('level', 'dimmer'), ['off'], 'icons/dimmer/off.png'],
    [stateLook('state'), ['?'], 'icons/undefined.png'],
    [stateLook('state'), ['../../secret'], 'icons/blind/secret.png'],
    [plainLook(({ data }) => `roto/${data}`), [], 'icons/roto/shutter/stateless.png'],
  ])('%# shows the state', (look, states, picture) => expect(look.picture(info, ...states)).toBe(picture));
});

describe('rows', () => {
  // A shade with four buttons that is read again after a command until `pos` changes. Several
  // tests below share it, and `Drive` replaces its way of reading.
  class Shade extends ButtonRow {
    protected readonly look = shadingLook('pos');
    /**
     * The third item of a line is sent along as `ext`, here 40.
     */
    protected readonly buttons = [...UP_STOP_DOWN, ['btn_pos', 'moveTo', 40]] as ButtonLine[];
    protected override readonly reads = untilChanged('pos');
    protected override readonly warnings = [['timeout', 'icons/sensors/timeout.png', 'timeout']] as const;
  }
  const buttons = (view: HTMLElement) => view.querySelectorAll('.img-btn');

  it('send what their buttons say', () => {
    const row = shown(new Shade(storedDevice({ data: 'shutter' })));
    for (const button of buttons(row)) press(button);
    expect(sent).toEqual([{ value: 'moveUp' }, { value: 'stop' }, { value: 'moveDown' }, { value: 'moveTo', ext: 40 }]);
  });

  // The energy is written by a function, 1500 becoming "1.500". While nothing is known that
  // function must not be applied: it would make "NaN" of "?". No power is ever told here, so its
  // "?" stays.
  it('show warnings and values as their states change', () => {
    class Meter extends StateRow {
      protected readonly look = plainLook('energymeter');
      protected override readonly warnings = [['error', 'icons/sensors/battery.png', 'low_bat']] as const;
      protected override readonly values = [
        ['power', 'W'],
        ['energy', 'kWh', (value: unknown) => (Number(value) / 1000).toFixed(3)],
      ] as const;
    }
    const device = storedDevice({});
    const row = shown(new Meter(device));
    const warning = row.querySelector<HTMLElement>('.device-row-warnings img')!;
    expect([values(row), warning.hidden]).toEqual([['? W', '? kWh'], true]);
    CommandHandler.setStates(device, { energy: 1500, error: 'low_bat' });
    expect([values(row), warning.hidden]).toEqual([['? W', '1.500 kWh'], false]);
  });

  // From keydown to keyup the slider belongs to the user: 100 stays although the device tells 10
  // meanwhile. Letting go sends `dimTo` 100, and after that the device's 90 is followed again.
  it('show the level that the user sets, whatever the device tells meanwhile', () => {
    class Lamp extends DimmerRow {
      protected readonly look = onOffLook('level', 'dimmer');
    }
    const device = storedDevice({});
    const row = shown(new Lamp(device));
    const slider = row.querySelector('[role=slider]');
    const key = (type: string) => slider?.dispatchEvent(new KeyboardEvent(type, { key: 'End', bubbles: true }));
    CommandHandler.setState(`${device.index}:level`, 40);
    key('keydown');
    CommandHandler.setState(`${device.index}:level`, 10);
    expect(values(row)).toEqual(['100 %']);
    key('keyup');
    expect([values(row), sent]).toEqual([['100 %'], [{ value: 'dimTo', ext: 100 }]]);
    CommandHandler.setState(`${device.index}:level`, 90);
    expect(values(row)).toEqual(['90 %']);
  });

  it('read the states again until they have changed, and no longer than they are seen', async () => {
    vi.useFakeTimers();
    const device = storedDevice({});
    // Answers with no states, so reading alone never changes `pos`. The test decides with
    // `setState` when the device has moved.
    const read = vi.spyOn(CommandHandler, 'getStatesForDevice').mockImplementation((_device, done) => done?.(null, {}));
    const row = new Shade(device);
    const [up] = buttons(shown(row));
    press(up);
    await vi.advanceTimersByTimeAsync(3000);
    expect(read).toHaveBeenCalledTimes(2);
    CommandHandler.setState(`${device.index}:pos`, 10);
    await vi.advanceTimersByTimeAsync(60_000);
    // Once `pos` has changed, one more read follows, and then none for the rest of the minute.
    expect(read).toHaveBeenCalledTimes(3);
    press(up);
    destroy(row);
    await vi.advanceTimersByTimeAsync(60_000);
    // The second press would start a new series of reads, but the row is destroyed first, so the
    // count stays at three.
    expect(read).toHaveBeenCalledTimes(3);
  });

  it('follow the level of a dimmer, which may say "on" and "off" beside it', () => {
    class Dimmer extends DimmerRow {
      protected readonly look = onOffLook('level', 'dimmer');
    }
    const device = storedDevice({});
    const row = shown(new Dimmer(device));
    // "on" says nothing about the level, so the 40 told before stays; "off" means 0.
    const seen = ['?', 40, 'on', 'off'].map((level) => {
      CommandHandler.setState(`${device.index}:level`, level);
      return values(row)[0];
    });
    expect(seen).toEqual(['? %', '40 %', '40 %', '0 %']);
    press(row.querySelector('.text-btn'));
    expect([sent, values(row)]).toEqual([[{ value: 'dimTo', ext: 100 }], ['100 %']]);
    // This "on" leaves the 100 in place. The next command fails, so its level is taken back and
    // 100 shows again.
    CommandHandler.setState(`${device.index}:level`, 'on');
    failure = 'lost';
    press(row.querySelectorAll('.text-btn')[1]);
    expect(values(row)).toEqual(['100 %']);
  });

  it('follow a drive until it has arrived, or until its next command', async () => {
    vi.useFakeTimers();
    class Drive extends Shade {
      /**
       * Reading goes on until `pos` is 0 or 100, the ends of the way; a change in between isn't
       * enough.
       */
      protected override readonly reads = untilReads('pos', [0, 100], 4000);
    }
    const device = storedDevice({});
    const read = vi.spyOn(CommandHandler, 'getStatesForDevice').mockImplementation((_device, done) => done?.(null, {}));
    const [up, stop] = buttons(shown(new Drive(device)));
    press(up);
    await vi.advanceTimersByTimeAsync(4600);
    expect(read).toHaveBeenCalledTimes(2);
    press(stop);
    await vi.advanceTimersByTimeAsync(4600);
    // Two more reads after the stop, as many as in the same time after the first press. Had the
    // first series gone on beside the new one, there would be more.
    expect(read).toHaveBeenCalledTimes(4);
    CommandHandler.setState(`${device.index}:pos`, 100);
    await vi.advanceTimersByTimeAsync(60_000);
    expect(read).toHaveBeenCalledTimes(5);
  });

  it('put a switch back whose command got lost', () => {
    class Socket extends SwitchRow {
      protected readonly look = plainLook('switch');
      /**
       * Without a state to follow, the switch can only show what was last sent. A failed command
       * must therefore put it back to that, here to "on".
       */
      protected override readonly state = null;
    }
    const toggle = shown(new Socket(storedDevice({}))).querySelector('[role=switch]')!;
    press(toggle);
    expect([sent, toggle.ariaChecked]).toEqual([[{ value: 'on' }], 'true']);
    failure = 'lost';
    press(toggle);
    expect(toggle.ariaChecked).toBe('true');
  });

  it('tell that a command has failed also when they have gone', () => {
    // Keeps the callback so that the test can answer after the row is gone. The notice has to name
    // the device, as its row is no longer there to show which one is meant.
    let answer = (_error: unknown): void => {};
    vi.mocked(CommandHandler.execute).mockImplementation((_index, _command, _flag, done) => {
      answer = done!;
    });
    const row = new Shade(storedDevice({}, 'Patio'));
    press(buttons(shown(row))[0]);
    destroy(row);
    answer('lost');
    expect(document.querySelector('.noty')?.textContent).toContain('Patio');
  });

  it('of thermostats show their mode at once, and the device’s own when it refuses', () => {
    class Thermostat extends ControlRow {
      protected readonly look = plainLook('heater', 'heater');
      protected override _renderRightItem(container: HTMLElement): void {
        this.addModes(container, 'mode', [
          ['auto', 'a.png', 'a_on.png'],
          ['manu', 'm.png', 'm_on.png'],
        ]);
      }
    }
    const device = storedDevice({});
    const row = shown(new Thermostat(device));
    // File names without their folders, enough to tell the chosen mode (`_on`) from the others.
    const pictures = () => [...buttons(row)].map((button) => button.getAttribute('src')?.replace(/.*\//, ''));
    CommandHandler.setState(`${device.index}:mode`, 'auto');
    press(buttons(row)[1]);
    expect([sent, pictures()]).toEqual([[{ value: 'manu' }], ['a.png', 'm_on.png']]);
    failure = 'refused';
    press(buttons(row)[1]);
    // The stored mode is still "auto", as the device never confirmed "manu". The refusal therefore
    // brings "auto" back, not the mode pressed before.
    expect(pictures()).toEqual(['a_on.png', 'm.png']);
  });

  it('of cloud devices read them after a command, also after a failed one, and say when they are out of reach', async () => {
    class Lamp extends SwitchRow {
      protected readonly look = onOffLook('state', 'light');
    }
    const device = storedDevice({ sys: 'cloudservice', module: 'hue', id: 'h1', connection: 7 });
    // Each read reports the device as offline, and does so before it answers. The message in the
    // row thus comes from the read after the command, not from the command itself.
    const read = vi.spyOn(CommandHandler, 'getStatesForDevice').mockImplementation((_device, done) => {
      CommandHandler.setStates(device, { online: false, state: 'on' });
      done?.(null, {});
    });
    const row = shown(new Lamp(device));
    press(row.querySelector('[role=switch]'));
    await vi.waitFor(() => expect(row.querySelector('.device-row-message')?.textContent).toBe('Device is offline'));
    CommandHandler.setState(`${device.index}:online`, true);
    expect(row.querySelector('.device-row-message')).toBeNull();
    failure = 'refused';
    press(row.querySelector('[role=switch]'));
    expect(document.querySelector('.noty')?.textContent).toContain('could not be reached');
    await vi.waitFor(() => expect(read).toHaveBeenCalledTimes(2));
  });
});

describe('a value that is shown before the device confirms it', () => {
  // The state starts at 18 and 22 is set. `told` is what the device reports before the command is
  // answered. In the last case it reports the same 22, so comparing values isn't enough to decide
  // whether to go back: what the device has said must stand even when the command fails.
  it.each([
    ['stays', undefined, undefined, 22],
    ['goes back when the command fails', 'error', undefined, 18],
    ['gives way to what the device says', 'error', 19, 19],
    ['stays when the device has told it, though the answer is lost', 'error', 22, 22],
  ])('%s', (_name, error, told, expected) => {
    const device = storedDevice({});
    const key = `${device.index}:state`;
    CommandHandler.setState(key, 18);
    vi.mocked(CommandHandler.execute).mockImplementation((_index, _command, _flag, done) => {
      if (told) CommandHandler.setState(key, told);
      done?.(error);
    });
    const failed = vi.fn();
    setAndSend(device, 'state', 22, { value: 'tempTo', ext: 22 }, failed);
    expect(CommandHandler.getCurrentState(key)).toBe(expected);
    expect(failed).toHaveBeenCalledTimes(error ? 1 : 0);
  });

  // 18 is known, then 20 and 22 are set before either is answered. A failure goes back to the last
  // value that holds, not simply to the one shown before: when both fail that is 18, not 20. When
  // only the first fails, the later 22 must not be touched.
  it.each([
    ['all fail', ['error', 'error'], 18],
    ['the last fails', [undefined, 'error'], 20],
    ['the first fails', ['error', undefined], 22],
  ])('is one of several that were set in a row: %s', (_name, errors, expected) => {
    const device = storedDevice({});
    const key = `${device.index}:state`;
    CommandHandler.setState(key, 18);
    const answers: ((error?: unknown) => void)[] = [];
    vi.mocked(CommandHandler.execute).mockImplementation((_index, _command, _flag, done) => void answers.push(done!));
    for (const value of [20, 22]) setAndSend(device, 'state', value, { value: 'tempTo', ext: value }, vi.fn());
    for (const [index, error] of errors.entries()) answers[index]!(error);
    expect(CommandHandler.getCurrentState(key)).toBe(expected);
  });
});

describe('detail screens', () => {
  it('draw two rows of buttons', () => {
    class Blind extends ButtonScreen {
      protected readonly commands = UP_STOP_DOWN;
      protected override readonly steps = [['btn_stepup', 'stepUp']] as const;
    }
    const screen = shown(new Blind(storedDevice({ data: 'blind' })));
    // Three commands in the first row and the one step in the second.
    expect([...screen.querySelectorAll('.device-buttons')].map((row) => row.childElementCount)).toEqual([3, 1]);
    press(screen.querySelector('.device-buttons:last-child .img-btn'));
    expect(sent).toEqual([{ value: 'stepUp' }]);
  });

  it('redraw a picture that shows the state', () => {
    class Awning extends ButtonScreen {
      protected readonly commands = UP_STOP_DOWN;
      protected override readonly look = shadingLook('pos', 'awning');
    }
    const device = storedDevice({});
    const picture = shown(new Awning(device)).querySelector<HTMLImageElement>('.device-picture')!;
    CommandHandler.setState(`${device.index}:pos`, 80);
    // `src` gives the resolved address, so only its end is compared. At 80 the awning counts as
    // "on".
    expect(picture.src).toContain('awning/on.png');
  });

  // An unknown position must not be turned round for an inverted shade, which would otherwise
  // begin at 100 %.
  it.each([false, true])('show a shade open while its position is unknown (inverted: %s)', (isInverted) => {
    class Shade extends MBlindDetailView {
      protected override readonly isInverted = isInverted;
    }
    expect(shown(new Shade(storedDevice({}))).textContent).toMatch(/^0 %/);
  });

  it('follow the position and list what is measured', () => {
    class Shade extends MBlindDetailView {
      protected override readonly position = 'pos';
    }
    class Air extends ControlScreen {
      protected renderControls(root: HTMLElement): void {
        this.addMeasures(root, [['temp', 'temp', '°C']]);
      }
    }
    const device = storedDevice({ data: 'shutter' });
    const shade = shown(new Shade(device));
    const air = shown(new Air(device));
    // One report reaches both screens, as they show the same device; each takes the state it
    // follows.
    CommandHandler.setStates(device, { pos: 60, temp: 21.5 } satisfies StateMap);
    expect(shade.textContent).toContain('60');
    expect(air.querySelector('.state')?.textContent).toBe('21.5 °C');
  });
});
