/** Devices of other vendors on the LAN: what their rows and screens show, what they send, and when they read again. */
import { afterEach, beforeAll, beforeEach, describe, expect, it, vi } from 'vitest';
import { CommandHandler } from '../../modules/commandhandler';
import { MDemoHandler } from '../core/modes';
import type { DeviceCommand, DeviceInfo, DeviceRecord, StateMap } from '../core/records';
import { destroy, View } from '../core/view';
import { loadTexts } from '../texts';
import { MUI } from '../ui/mui';
import { MNoty } from '../ui/noty';
import { MPageHandler } from '../ui/pages';
import { MViewPage } from '../ui/viewpage';
import { MDeviceDetailViewFactory } from './details/factory';
import { addressOf, ofCategory } from './junghome/devices';
import { MDeviceListItemViewFactory } from './rows/factory';
import { emptyHome, press, storedDevice } from './testing';
import './index';

/**
 * Commands given to the mocked execute, in the order they came. The mock below closes over this
 * array, so it is emptied before a test, never replaced.
 */
const sent: DeviceCommand[] = [];
/**
 * Views that drawn() has put on the page. They stay alive through a test, because rows and screens
 * have to follow later states, and are destroyed afterwards.
 */
const open: View[] = [];
/**
 * What the mocked execute answers with. A test has to set it before the tap, since the answer
 * comes within the same call.
 */
let failure: unknown;

beforeAll(() => loadTexts('en'));
beforeEach(() => {
  emptyHome();
  MUI.init();
  MUI.device = 'phone';
  sent.length = 0;
  failure = undefined;
  // Answers synchronously, so an expectation right after a tap already sees the outcome. Value and
  // ext alone are recorded, which keeps other fields of a command out of the comparisons.
  vi.spyOn(CommandHandler, 'execute').mockImplementation((_index, { value, ext }, _flag, done) => {
    sent.push(ext === undefined ? { value } : { value, ext });
    done?.(failure);
  });
  // By default a read succeeds at once and brings nothing new, so the states a test has set stay
  // as they are.
  vi.spyOn(CommandHandler, 'getStatesForDevice').mockImplementation((_device, done) => done?.(null, {}));
});
afterEach(() => {
  // splice(0) empties the list while handing out its views, so none is destroyed twice. This comes
  // before the real clock returns, so that a timer cleared on the way out is still known to the
  // fake one.
  for (const view of open.splice(0)) destroy(view);
  vi.useRealTimers();
  vi.restoreAllMocks();
});

/**
 * The spread comes last, so a test can replace the gateway and id. Passing "gateway: undefined"
 * makes a device that the phone drives itself. The states are set before anything is drawn.
 */
function device(info: Partial<DeviceInfo>, states: StateMap = {}): DeviceRecord {
  const stored = storedDevice({ gateway: 1, id: '7', ...info });
  CommandHandler.setStates(stored, states);
  return stored;
}
/**
 * The place is on the page before the view renders into it. A factory that returns null makes the
 * test fail right here, at render.
 */
function drawn(view: View | null): HTMLElement {
  const place = document.createElement('div');
  MUI.main.append(place);
  view!.render(place);
  open.push(view!);
  return place;
}
const row = (record: DeviceRecord): HTMLElement => drawn(MDeviceListItemViewFactory.getView(record));
const detail = async (record: DeviceRecord): Promise<HTMLElement> =>
  drawn(await MDeviceDetailViewFactory.getView(record));
/**
 * The path behind "icons/", whatever folder stands before it. Without a picture this is undefined,
 * which matches no row of the table.
 */
const pictureOf = (place: HTMLElement): string | undefined =>
  place.querySelector('.device-row-icon')?.getAttribute('src')?.split('icons/')[1];
/**
 * States are stored under the device's index and the state's name, joined by a colon.
 */
const stateOf = ({ index }: DeviceRecord, name: string) => CommandHandler.getCurrentState(`${index}:${name}`);
/** One step of a slider by the keyboard, as a short drag. */
function step(place: HTMLElement, key: string): void {
  const slider = place.querySelector('[role=slider]');
  // Both events are needed for a complete drag: keydown moves the slider and keyup lets go. They
  // bubble, so a listener further up hears them too.
  for (const type of ['keydown', 'keyup']) slider?.dispatchEvent(new KeyboardEvent(type, { key, bubbles: true }));
}
/**
 * querySelectorAll gives a fixed list in document order. A redraw after one tap therefore adds no
 * buttons to the round, and the commands come in the order the buttons stand in.
 */
const tapAll = (place: HTMLElement): void => {
  for (const button of place.querySelectorAll('.img-btn, .text-btn')) press(button);
};

const shutter = { mod: 'fritz', type: 'shutter' };
const door = { mod: 'hautau', type: 'hscdi', subtype: 'hscdi', model: 103 };
const drive = { mod: 'hautau', type: 'drive', subtype: 'drive', model: 102, _target: 'window' };

// The same state 20 gives "on" for a plain shutter and "off" for an inverted one. A locked
// axxentDK still shows "closed", where an axxentHSA has a picture of its own for it. A geniusA
// uses the folder of geniusB. Of the state "../../up" just "up" is left in the name, so the
// picture stays in the device's folder.
it.each<[string, Partial<DeviceInfo>, StateMap]>([
  ['shutter/on.png', shutter, { state: 20 }],
  ['shutter/off.png', { ...shutter, _positionInverted: true }, { state: 20 }],
  ['shutter/stateless.png', shutter, {}],
  ['devicetypes/hautau_razk.png', { ...drive, model: 0 }, { state: 'closed' }],
  ['sliding_door/partly_open.png', door, { state: 'open', position: 37 }],
  ['sliding_door/open.png', door, { state: 'open', position: 100 }],
  ['blind/on.png', { ...drive, _target: 'blind' }, { state: 'closed' }],
  ['siegenia/axxentDK/closed.png', { mod: 'siegenia', subtype: 'axxentDK' }, { state: 'closed', locked: true }],
  ['siegenia/axxentHSA/locked.png', { mod: 'siegenia', subtype: 'axxentHSA' }, { state: 'closed', locked: true }],
  ['siegenia/axxentHSA/up.png', { mod: 'siegenia', subtype: 'axxentHSA' }, { state: '../../up' }],
  ['siegenia/geniusB/stateless_door.png', { mod: 'siegenia', subtype: 'geniusA' }, {}],
  ['blind/middle.png', { mod: 'junghome', type: 'blind' }, { state: 30 }],
])('shows %s', (picture, info, states) => {
  expect(pictureOf(row(device(info, states)))).toBe(picture);
});

describe('a shutter of a FRITZ!Box', () => {
  it('is drawn the other way round than it counts', async () => {
    // 71 from the device is drawn as 100 − 71 = 29 %. One step makes it 30 % on the screen, which
    // is sent as 100 − 30 = 70.
    const screen = await detail(device(shutter, { state: 71 }));
    expect(screen.querySelector('.shading-position')?.textContent).toBe('29 %');
    step(screen, 'ArrowDown');
    expect(sent).toEqual([{ value: 'position', ext: 70 }]);
  });
});

describe('a thermostat', () => {
  it.each([
    [21.5, '21.5 °C'],
    ['off', 'Heat Off'],
    ['on', 'MAX'],
  ])('tells that its target is %s', (state, text) => {
    const place = row(device({ mod: 'fritz', type: 'heater' }, { state, temperature: 19 }));
    // The target is the last value in the row. The measured 19 degrees is there as well and must
    // not be taken for it.
    expect([...place.querySelectorAll('.device-row-value')].at(-1)?.textContent?.trim()).toBe(text);
  });

  it('counts in fifths of a degree where the phone drives it itself', async () => {
    // 107 / 5 = 21.4 °C. One step to the right sends 108, as a string and as the value itself,
    // without ext.
    const zone = device({ sys: 'alpha2', gateway: undefined }, { target_temp: 107, prog_weekend_1: 'active' });
    const place = row(zone);
    expect(place.textContent).toContain('21.4 °C');
    step(place, 'ArrowRight');
    expect(sent).toEqual([{ value: '108' }]);
    // The command succeeded, so the new target is kept: the screen, drawn afterwards from the same
    // record, shows 108 / 5 = 21.6 °C.
    const screen = await detail(zone);
    expect(screen.querySelector('.device-dial-value')?.textContent).toBe('21.6 °C');
    // Just the weekend's first programme is active, so one picture of an active p1 is expected and
    // no second one elsewhere on the screen.
    expect(screen.querySelectorAll('[src*=p1_active]')).toHaveLength(1);
  });

  it('goes back to what it was when the command fails', () => {
    const zone = device({ mod: 'alpha', type: 'heater' }, { state: 20 });
    // Set before the step, because the failure arrives while the key is still being handled.
    failure = new Error('unreachable');
    step(row(zone), 'ArrowRight');
    // The step of 0.2 was really sent. Without this check, a slider that did nothing would pass
    // the next line as well.
    expect(sent).toEqual([{ value: 'temperature', ext: 20.2 }]);
    expect(stateOf(zone, 'state')).toBe(20);
  });
});

it('a dimmer that has never told its level tells none after a failed command either', () => {
  failure = new Error('unreachable');
  // No states at all: there is no earlier level to return to after the failure, and the row has to
  // show "unknown" again instead of 100 or an invented 0 %.
  const place = row(device({ mod: 'junghome', type: 'dimmer' }));
  step(place, 'End');
  expect(sent).toEqual([{ value: 'brightness', ext: '100' }]);
  expect(place.textContent).toContain('? %');
  // The slider needs some number and rests at 0, while the text beside it keeps the question mark.
  expect(place.querySelector('[role=slider]')?.ariaValueNow).toBe('0');
});

describe('a HAUTAU drive', () => {
  it('is read until it has arrived, and once more after a stop', () => {
    vi.useFakeTimers();
    const window = device(drive, { state: 'closed' });
    const [opening, stop] = row(window).querySelectorAll('.img-btn');
    const read = vi.mocked(CommandHandler.getStatesForDevice);
    const reads = (): number => read.mock.calls.length;
    // Forgets reads made while the row was drawn. The mock keeps its answer, which is empty, so
    // the drive's state changes just where the test sets it.
    read.mockClear();
    press(opening);
    // The first read comes exactly 500 ms after the tap: none at 499, one at 500.
    vi.advanceTimersByTime(499);
    expect(reads()).toBe(0);
    vi.advanceTimersByTime(1);
    expect(reads()).toBe(1);
    // The drive has arrived. One more read follows, and then none for the rest of the minute, so
    // the count stops at 2.
    CommandHandler.setStates(window, { state: 'open' });
    vi.advanceTimersByTime(60_000);
    expect(reads()).toBe(2);

    CommandHandler.setStates(window, { state: 'closed' });
    press(opening);
    // This time the drive stays "closed", so reading goes on: two more reads within five seconds
    // make 4.
    vi.advanceTimersByTime(5000);
    expect(reads()).toBe(4);
    // A stop ends the series. A single read follows it, although the state never became "open", so
    // the count ends at 5.
    press(stop);
    vi.advanceTimersByTime(60_000);
    expect(reads()).toBe(5);
  });

  it('has a screen for its errors, which goes with the last of them', async () => {
    // The clock also moves along with real time, so the awaited screen can arrive, while the test
    // can still jump ahead.
    vi.useFakeTimers({ shouldAdvanceTime: true });
    // An empty root page, so that something remains underneath when the device's screen closes.
    class Below extends View {
      render(): void {}
    }
    new MViewPage({ id: 'below', view: new Below(), asRoot: true });
    // The error text is split at its commas, and the space inside "Over heated" is dropped.
    // "blocked" adds a third entry, PowerCutOff, which isn't part of that text.
    const window = device(drive, { state: 'closed', error: 'Motor, Over heated', blocked: true });
    const arrow = row(window).querySelector<HTMLElement>('.icon-btn')!;
    expect(arrow.hidden).toBe(false);
    new MViewPage({ id: 'device-detail', view: (await MDeviceDetailViewFactory.getView(window))! });
    const names = [...document.querySelectorAll('.device-errors .texts')].map(({ textContent }) => textContent);
    expect(names).toEqual(['"Motor"', '"Overheated"', '"PowerCutOff"']);
    // Clearing the text isn't enough: the drive is still blocked, so one error is left and the
    // screen stays.
    CommandHandler.setStates(window, { error: '' });
    vi.advanceTimersByTime(100);
    expect(MPageHandler.list()).toEqual(['below', 'device-detail']);
    // Now the last error is gone. The screen closes by itself, and the arrow in the row, which
    // leads to it, is hidden.
    CommandHandler.setStates(window, { blocked: false });
    vi.advanceTimersByTime(1000);
    expect(MPageHandler.list()).toEqual(['below']);
    expect(arrow.hidden).toBe(true);
  });
});

it('a lock, which locks itself again, is read for the next list too when this one is left', () => {
  vi.useFakeTimers();
  const place = row(device({ mod: 'winkhaus', subtype: 'eav' }, { state: 'closed', locked: true }));
  const read = vi.mocked(CommandHandler.getStatesForDevice);
  read.mockClear();
  press(place.querySelector('.img-btn'));
  // The list is left before the read is due. The read must not depend on the row's life, or the
  // next list would show the lock as it was before it closed again. The afterEach then finds no
  // views left.
  for (const view of open.splice(0)) destroy(view);
  vi.advanceTimersByTime(8000);
  expect(read).toHaveBeenCalledOnce();
});

it('a device that its hub doesn’t reach takes commands on its screen, also before that is known', async () => {
  vi.useFakeTimers();
  const fan = device({ mod: 'siegenia', type: 'fan', subtype: 'aerotube' });
  // This mock never calls back, which is how a device looks whose answer is still awaited.
  const read = vi.mocked(CommandHandler.getStatesForDevice).mockReturnValue();
  const silent = await detail(fan);
  expect(silent.classList.contains('covered')).toBe(true);
  // After five seconds without an answer the cover goes, so commands can be given although nothing
  // is known yet.
  vi.advanceTimersByTime(5000);
  expect(silent.classList.contains('covered')).toBe(false);
  // Now the read fails at once. The screen says that there is no connection, and it isn't covered
  // either.
  read.mockImplementation((_device, done) => done?.({ code: '1', msg: 'no' } as never));
  const unreached = await detail(fan);
  expect([unreached.textContent?.includes('no connection'), unreached.classList.contains('covered')]).toEqual([
    true,
    false,
  ]);
});

describe('a Siegenia device', () => {
  it('moves one wing alone', async () => {
    const info = { mod: 'siegenia', type: 'door', subtype: 'axxentHSA2' };
    const screen = await detail(device(info, { state: 'open', wing2: 'open' }));
    // The third line belongs to the second wing, and its second button is the stop. The wing
    // travels in ext.
    press(screen.querySelectorAll('.device-line')[2]?.querySelectorAll('.img-btn')[1]);
    expect(sent).toEqual([{ value: 'stop', ext: { wing: 2 } }]);
  });

  it('opens for a while only when it is known for how long', async () => {
    const lock = device({ mod: 'siegenia', type: 'door', subtype: 'geniusB' }, { state: 'closed', timer: false });
    const screen = await detail(lock);
    // The second switch on the screen is the one for opening for a while.
    const pulse = screen.querySelectorAll('[role=switch]')[1];
    press(pulse);
    // Without a known time the tap sends nothing, and the switch must not look as if it had been
    // turned on.
    expect(sent).toEqual([]);
    expect(pulse?.getAttribute('aria-checked')).toBe('false');
    // With the time known, the same button works without a new screen: 7 goes along as ext, for
    // turning off as well.
    CommandHandler.setStates(lock, { time: 7 });
    press(pulse);
    expect(sent).toEqual([{ value: 'enableTimer', ext: 7 }]);
    CommandHandler.setStates(lock, { timer: true });
    press(pulse);
    expect(sent.at(-1)).toEqual({ value: 'disableTimer', ext: 7 });
  });
});

describe('a speaker', () => {
  it('is heard again when it is turned up, and stays muted at 0', () => {
    const states = { muted: true, volume: 1, state: 'playing' };
    const speaker = device({ mod: 'sonos', type: 'speaker' }, states);
    // Reads go on reporting a muted speaker, so a read can't be what unmutes it.
    vi.mocked(CommandHandler.getStatesForDevice).mockImplementation((_device, done) => done?.(null, states));
    const place = row(speaker);
    step(place, 'ArrowLeft');
    // One step down from 1 gives 0. Setting that volume alone is sent, with no "unmute" behind it.
    expect(sent).toEqual([{ value: 'volume', ext: '0' }]);
    step(place, 'End');
    // Turning up sends two commands, the volume first. slice(1) skips the one checked above.
    expect(sent.slice(1)).toEqual([{ value: 'volume', ext: '100' }, { value: 'unmute' }]);
  });

  it('shows what a tap does', () => {
    const place = row(device({ mod: 'sonos', type: 'speaker' }, { muted: true, volume: 0, state: 'paused' }));
    tapAll(place);
    // The third button offers "play" because the speaker is paused, and the last one "unmute"
    // because it is muted.
    expect(sent.map(({ value }) => value)).toEqual(['previous', 'stop', 'play', 'next', 'unmute']);
  });

  it('shows at once what was tapped, and goes back when that has failed', () => {
    const speaker = device({ sys: 'sonos', type: 'play', gateway: undefined }, { state: 'paused' });
    const place = row(speaker);
    const notice = vi.spyOn(MNoty, 'warning');
    // Holds the answers back, so the test can look at the row between the tap and its failure.
    const answers: (() => void)[] = [];
    vi.mocked(CommandHandler.execute).mockImplementation((_index, _command, _flag, done) => {
      answers.push(() => done?.(new Error('unreachable')));
    });
    press(place.querySelectorAll('.img-btn')[2]);
    // Already drawn as playing, with a pause button, before any answer has come.
    expect(place.querySelector('[src*="player/pause"]')).not.toBeNull();
    // The failure arrives now: the state returns to "paused", and the user is told once.
    answers[0]?.();
    expect(stateOf(speaker, 'state')).toBe('paused');
    expect(notice).toHaveBeenCalledOnce();
  });

  it('seems to play in the demo, which sends nothing', () => {
    vi.spyOn(MDemoHandler, 'isDemo').mockReturnValue(true);
    const speaker = device({ mod: 'sonos', type: 'speaker' });
    tapAll(row(speaker));
    expect(sent).toEqual([]);
    // The taps run through "stop" and then "play", so playing is what remains. The last tap mutes,
    // since nothing was known about it before.
    expect([stateOf(speaker, 'state'), stateOf(speaker, 'muted')]).toEqual(['playing', true]);
  });
});

it.each([
  ['light', 'dimmer', ['switch', 'brightness'], '2.1;17;18'],
  ['light', 'dimmerrgbw', ['switch'], '2.1;17'],
  ['shading', 'blind', ['level', 'angle'], '2.1;17;18'],
  ['shading', 'blind', ['level'], '2.1;17'],
  ['shading', 'shutter', ['level', 'angle'], '2.1;17'],
  ['switch', 'socket', ['switch'], '2.1;17'],
  ['heater', 'heater', ['temperature_ctrl'], '2.1'],
])('JUNG HOME: in "%s", a %s with %j has the address %s', (category, type, points, address) => {
  // The ids count up from 17 in the order of the points: "level" and "angle" become 17 and 18. A
  // shutter leaves its angle out of the address, and a heater has no point in it at all.
  const datapoints = points.map((point, index) => ({ type: point, id: String(17 + index) }));
  const others = { address: '3', name: 'Other', type: 'other', jungInfo: { datapoints } };
  const found = ofCategory(category, [others, { address: '2.1', name: 'One', type, jungInfo: { datapoints } }]);
  // One result is expected, so this also checks that the device of type "other" was filtered out,
  // though it has the same data points.
  expect(found.map(addressOf)).toEqual([address]);
});
