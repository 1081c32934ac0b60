/** What the rows of EnOcean devices show of their states, and what they send. */
import { afterEach, beforeAll, beforeEach, expect, it, vi } from 'vitest';
import { CommandHandler } from '../../../../modules/commandhandler';
import type { DeviceCommand, DeviceInfo, StateMap } from '../../../core/records';
import { destroy, type View } from '../../../core/view';
import { loadTexts } from '../../../texts';
import { MUI } from '../../../ui/mui';
import { MDeviceDetailViewFactory } from '../../details/factory';
import { MDeviceListItemViewFactory } from '../../rows/factory';
import { emptyHome, press, storedDevice } from '../../testing';
import '../family';

/**
 * Every command that the mocked handler receives, in order. It is emptied before each test, and
 * also by helpers that press several buttons and look only at their own commands.
 */
const sent: DeviceCommand[] = [];
/**
 * Views that a test has rendered and that have to be destroyed after it.
 */
const open: View[] = [];

// Some tests compare whole words such as 'yes', 'On' and 'Off', so the English texts have to be
// there first.
beforeAll(() => loadTexts('en'));
// Each test starts with an empty home, an empty page and a phone. A test that switches to 'tablet'
// therefore doesn't change the layout for the next one.
beforeEach(() => {
  emptyHome();
  document.body.replaceChildren();
  MUI.init();
  MUI.device = 'phone';
  sent.length = 0;
  // Nothing goes out to a gateway. The mock notes the command and calls done at once, so what a
  // view does after a command has already run when the press returns.
  vi.spyOn(CommandHandler, 'execute').mockImplementation((_index, command, _flag, done) => {
    sent.push(command);
    done?.(undefined);
  });
});
afterEach(() => {
  // splice(0) empties the list and hands over what was in it, so no view is destroyed twice. The
  // mock is still in place while the views go.
  for (const view of open.splice(0)) destroy(view);
  vi.restoreAllMocks();
});

/**
 * Renders into the page itself rather than into a loose element, and remembers the view for the
 * clean-up.
 */
function shown(view: View): HTMLElement {
  const container = document.createElement('div');
  MUI.main.append(container);
  view.render(container);
  open.push(view);
  return container;
}
/**
 * Stores a device, tells its states and renders its row. The returned tell changes states later,
 * which is how the tests check that a row on the page follows them.
 */
function rowOf(fields: Partial<DeviceInfo>, states: StateMap = {}) {
  const device = storedDevice({ type: 'ENOCEAN', gateway: 1, ...fields });
  const tell = (news: StateMap): void => {
    for (const [name, value] of Object.entries(news)) CommandHandler.setState(`${device.index}:${name}`, value);
  };
  // Told before the row exists, so the row has to pick up states that are already there.
  tell(states);
  return { device, tell, row: shown(MDeviceListItemViewFactory.getView(device)!) };
}
/**
 * Cuts a picture's address down to what follows "icons/" or "buttons/", as in 'co2/voct_low.png'.
 * Without an image or a match it gives an empty string, so a missing picture fails the comparison
 * instead of throwing.
 */
const pathOf = (image: Element | null): string => image?.getAttribute('src')?.split(/(?:icons|buttons)\//)[1] ?? '';
/**
 * Leaves out what is hidden itself or stands inside something hidden, since closest begins with
 * the element.
 */
const seen = (row: HTMLElement, selector: string): Element[] =>
  [...row.querySelectorAll(selector)].filter((element) => !element.closest('[hidden]'));
/**
 * The texts come in the order of the page, values and tiles alike, so the expected lists also fix
 * where each one stands.
 */
const textsOf = (row: HTMLElement): string[] =>
  seen(row, '.device-row-value, .device-row-tiles > div').map((place) => place.textContent ?? '');

// Each case names the kind, its states, the picture, the visible texts and the marks. Left-out
// texts or marks mean that none may show. Many cases sit on a border: voct is low at 220, middle
// at 221 and high at 661, and a weather station shows "998 lx" at 998 but "12 klx" from s2 at 999.
// Others leave states out, to see what a row shows before its device has told them.
it.each<[string, StateMap, picture: string, texts?: string[], marks?: string[]]>([
  ['eltako_flgtf', { voct: 220 }, 'co2/voct_low.png', ['220 ppb']],
  ['eltako_flgtf', { voct: 221 }, 'co2/voct_middle.png', ['221 ppb']],
  ['eltako_flgtf', { voct: 661 }, 'co2/voct_high.png', ['661 ppb']],
  ['eltako_flgtf', {}, 'co2/voct.png', ['? ppb']],
  ['a5-09-04', { co2: 812, temperature: 21.5, humidity: 40 }, 'co2/co2.png', ['812 ppm', '21.5 °C', '40 %']],
  ['a5-09-08', { co2: 1199 }, 'co2/low.png', ['1199 ppm']],
  ['a5-09-09', { co2: 2000 }, 'co2/high.png', ['2000 ppm']],
  ['a5-04-03', { temperature: 21, humidity: 47.6 }, 'temp/ok.png', ['21.0 °C', '48 %']],
  ['eltako_tf_smoke', { smoke: false, temperature: 20 }, 'smoke/ok.png', ['20 °C']],
  ['eltako_tf_smoke', { smoke: true }, 'smoke/alarm.png', ['? °C']],
  ['eltako_tf_smoke', { smoke: 1 }, 'smoke/alarm.png', ['? °C']],
  ['afriso_asd_10', {}, 'smoke/ok.png'],
  ['afriso_asd_10', { smoke: 'false' }, 'smoke/ok.png'],
  ['afriso_water_eco', { water: true }, 'water/water.png'],
  [
    'eltako_tf_contact',
    { contact: 'open', lowbat: false, voltage: 3.1 },
    'window/open.png',
    [],
    ['sensors/battery_full.png'],
  ],
  ['eltako_tf_contact', { contact: 'open', lowbat: false, voltage: '0.0' }, 'window/open.png'],
  ['eltako_tf_contact', { contact: 'open', lowbat: true }, 'window/open.png', [], ['sensors/battery.png']],
  ['a5-14-0a', { state: 'tilted', vibration: 1 }, 'window/tilted.png', [], ['warning.png']],
  [
    'd2-06-40',
    { window: 'closed', locked: true, battery: 60, lowbat: false },
    'window/closed.png',
    [],
    ['sensors/locked.png', 'sensors/battery_full.png'],
  ],
  [
    'd2-06-40',
    { window: 'closed', locked: true, error: 'jammed', battery: 90, lowbat: true },
    'window/closed.png',
    [],
    ['warning.png', 'sensors/battery_low.png'],
  ],
  ['eltako_motion', { state: 'motion', illumination: 300 }, 'motion/motion.png', ['300 lx']],
  ['eltako_fabh130', { motion: false }, 'motion/ok.png'],
  ['eltako_fbh65tf', { motion: true, illumination: 300 }, 'motion/motion.png', ['300 lx', '? °C', '? %']],
  ['eltako_button4', { buttonAO: 'pressed', buttonBO: 'pressed' }, 'eltako_button4/buttonAO.png'],
  ['eltako_sec_button6', { button5: 'pressed' }, 'eltako_f6t/buttonCI.png'],
  ['eltako_fzs', { button: 'released' }, 'eltako_fzs/released.png'],
  ['eltako_siren', {}, 'siren/ok.png'],
  ['eltako_weather', { illumination: 998, s2: 12, rain_state: 0 }, 'devicetypes/weatherstation.png', ['998 lx']],
  [
    'eltako_weather',
    { illumination: 999, s2: 12, rain_state: 2, timeout: true },
    'devicetypes/weatherstation.png',
    ['yes', '12 klx'],
    ['sensors/timeout.png'],
  ],
  [
    'eltako_powermeter',
    { power: 230, energy: 1234, ongoing_energy_usage: 'unknown', energyNT: 999 },
    'electricity_meter/middle.png',
    ['230 W', '1.2 kWh', '...', '1 kWh (NT)'],
  ],
  [
    'eltako_dsz14drsz',
    { energy: 2960, power_delivery: 1500, energy_delivery: 2500, ongoing_energy_delivery: 0 },
    'electricity_meter/middle.png',
    ['...', '3 kWh', '...', '-1500 W', '-2.5 kWh', '0 kWh'],
  ],
  ['eltako_f3z14d_gc', { meter_gas: 1234.56, gas_flow: 0.5 }, 'gas_meter/middle.png', ['1234.56 m³', '0.5 l/s', '...']],
  ['eltako_blind', { pos: 29 }, 'shutter/off.png'],
  ['eltako_pl_blind', { position: 74 }, 'shutter/middle.png'],
  ['becker_motor', { position: 75 }, 'blind/on.png'],
  [
    'a5-20-04',
    { temperature: 19, setpoint: 21, error: 'blocked_valve' },
    'heater/heater.png',
    ['19 °C', '21 °C'],
    ['warning.png'],
  ],
])('%s with %j shows %s', (data, states, picture, texts = [], marks = []) => {
  // The kind alone picks the row through the factory, so each case also checks that the kind is
  // registered for the right one.
  const { row } = rowOf({ data }, states);
  expect(pathOf(row.querySelector('.device-row-icon'))).toBe(picture);
  expect(textsOf(row)).toEqual(texts);
  expect(seen(row, '.device-row-warnings img').map(pathOf)).toEqual(marks);
});

// When _target only repeats the kind, it is no choice of the user, and the usual folder has to
// come out.
it('takes its pictures from what the user chose, and from nothing else that stands there', () => {
  const folder = (fields: Partial<DeviceInfo>, states: StateMap) =>
    pathOf(rowOf(fields, states).row.querySelector('.device-row-icon'));
  // A real choice: the contact would show a window by itself, and 'door' replaces that.
  expect(folder({ data: 'eltako_tf_contact', _target: 'door' }, { contact: 'open' })).toBe('door/open.png');
  expect(folder({ data: 'f6-05-02', _target: 'f6-05-02' }, { smoke: 'alarm' })).toBe('smoke/alarm.png');
  expect(folder({ data: 'd5-00-01', _target: 'd5-00-01' }, { contact: 'open' })).toBe('window/open.png');
  expect(folder({ data: 'd2-06-10', _target: 'd2-06-10' }, { window: 'tilted' })).toBe('window/tilted.png');
  expect(folder({ data: 'eltako_switch', _target: 'light' }, { state: 'on' })).toBe('light/on.png');
  expect(folder({ data: 'eltako_switch', _target: 'eltako_switch' }, { state: 'on' })).toBe('switch/on.png');
});

// Only a time above zero makes a command with a duration. '0' and no time at all both give a plain
// toggle.
it.each<[unknown, DeviceCommand]>([
  ['30', { value: 'onFor', ext: '30' }],
  ['0', { value: 'toggle' }],
  [undefined, { value: 'toggle' }],
])('switches on for a time of %j', (_onForTime, command) => {
  // The device is off at first, since the time matters for switching on.
  const { row } = rowOf({ data: 'eltako_fsr14', _onForTime }, { state: 'off' });
  press(row.querySelector('[role=switch]'));
  expect(sent).toEqual([command]);
});

// The station's tiles don't simply mirror the states. The steps build on each other, so their
// order matters.
it('a weather station keeps what it has told, until it tells something else of the same', () => {
  const { row, tell } = rowOf({ data: 'eltako_weather' }, { illumination: 998, s2: 12, rain_state: 2 });
  // Reads just the direct children that aren't hidden, because tiles may be in the row without
  // being shown.
  const tiles = () => [...row.querySelectorAll('.device-row-tiles > :not([hidden])')].map((tile) => tile.textContent);
  expect(tiles()).toEqual(['yes', '998 lx']);
  // At 999 the illumination no longer counts as a reading in lx, so s2 appears with "12 klx" and
  // the old "998 lx" stays. The rain that has been told stays as well, although rain_state is now
  // 0.
  tell({ rain_state: 0, s2: 12, illumination: 999 });
  expect(tiles()).toEqual(['yes', '12 klx', '998 lx']);
  // News from s1 brings "5 klx". The 0 from s2 doesn't replace its "12 klx", but the reading in lx
  // is gone.
  tell({ s1: 5, s2: 0 });
  expect(tiles()).toEqual(['yes', '5 klx', '12 klx']);
  // An illumination below 999 takes over again, and both readings in klx disappear.
  tell({ illumination: 100 });
  expect(tiles()).toEqual(['yes', '100 lx']);
});

// Starts at 60, the lowest level with a full battery. At 10 the old picture must stay, because
// lowbat hasn't been told as true; 59 then gives the medium one.
it('keeps a handle’s battery picture when the level is too low for one', () => {
  const { row, tell } = rowOf({ data: 'd2-06-40' }, { lowbat: false, battery: 60 });
  // The lock's mark comes first and the battery's last, hence at(-1).
  const battery = () => pathOf(seen(row, '.device-row-warnings img').at(-1)!);
  tell({ battery: 10 });
  expect(battery()).toBe('sensors/battery_full.png');
  tell({ battery: 59 });
  expect(battery()).toBe('sensors/battery_medium.png');
});

// The range of this kind is 8 to 30, so 35 can be shown as a text but has no place on the slider,
// which stays at 21.
it('leaves the slider where it is for a temperature outside its range', () => {
  const { row, tell } = rowOf({ data: 'ot_rtronic_rt_b' }, { temperature: 20, setpoint: 21 });
  tell({ setpoint: 35 });
  expect(textsOf(row)).toContain('35 °C');
  expect(row.querySelector('[role=slider]')?.getAttribute('aria-valuenow')).toBe('21');
});

// Plays through both modes in one row: first "limit", where the slider belongs to the app's own
// value, then 'manu', where it shows the one in force.
it('shares a temperature with the room controller', () => {
  const { row, tell } = rowOf(
    { data: 'eltako_fhk' },
    { mode: 'limit', setpoint: 21, actualSetPoint: 19.5, temperature: 20 },
  );
  const slider = row.querySelector('[role=slider]')!;
  const at = () => Number(slider.getAttribute('aria-valuenow'));
  // The first text is the measured temperature, then come the one in force and the app's own. The
  // slider stands at 21, not at 19.5.
  expect([textsOf(row), at()]).toEqual([['20 °C', '19.5 °C', '21 °C  +/- 3K'], 21]);
  // One key press is one step of 0.5. The text has to change while the key is still down, and by
  // the time it is released exactly one command must have gone out.
  slider.dispatchEvent(new KeyboardEvent('keydown', { key: 'ArrowRight', bubbles: true }));
  expect(textsOf(row)).toContain('21.5 °C  +/- 3K');
  slider.dispatchEvent(new KeyboardEvent('keyup', { key: 'ArrowRight', bubbles: true }));
  expect(sent).toEqual([{ value: 'tempTo', ext: 21.5 }]);
  // No new temperature is told here: the change of mode alone has to hide the limit and move the
  // slider to 19.5.
  tell({ mode: 'manu' });
  expect([textsOf(row), at()]).toEqual([['20 °C', '19.5 °C'], 19.5]);
});

// The slider has no text of its own, so the empty string at the end of the list shows that it
// comes after both buttons.
it('has the buttons of an Opus dimmer above its slider on phones', () => {
  const { row } = rowOf({ data: 'opus_bridge_dimmer' });
  const controls = [...row.querySelectorAll('.text-btn, [role=slider]')];
  expect(controls.map((control) => control.textContent)).toEqual(['On', 'Off', '']);
});

it('moves a garage door only to where it isn’t', () => {
  const { row, tell } = rowOf({ data: 'eltako_fgtz' });
  // Presses both buttons whatever they look like and gives what was sent, so a blocked button is
  // one that adds nothing.
  const pressBoth = (): string[] => {
    sent.length = 0;
    for (const button of row.querySelectorAll('.img-btn')) press(button);
    return sent.map(({ value }) => value);
  };
  // Before the door has told its state, neither way is free.
  expect(pressBoth()).toEqual([]);
  tell({ doorState: 'open' });
  expect(pressBoth()).toEqual(['close']);
});

// The same kind has more buttons on a tablet than on a phone, and a blind has more than a shutter.
// The lists are in the order of the buttons.
it('shows short moves and slats where there is room, and on the screen', async () => {
  const commands = (root: HTMLElement): string[] => {
    sent.length = 0;
    for (const button of root.querySelectorAll('.img-btn')) press(button);
    return sent.map(({ value }) => value);
  };
  const ofRow = (data: string, _target?: string) => commands(rowOf({ data, _target }).row);
  const MOVES = ['up', 'stop', 'down'];
  expect(ofRow('eltako_blind', 'blind')).toEqual(MOVES);
  // From here on there is room for the short moves. Rows that were rendered earlier aren't looked
  // at again.
  MUI.device = 'tablet';
  expect(ofRow('eltako_blind', 'blind')).toEqual(['stepUp', 'stepDown', ...MOVES]);
  expect(ofRow('eltako_blind', 'shutter')).toEqual(MOVES);
  // This kind has commands with other names for the long moves, and its short ones follow after
  // them. It has them even as a shutter.
  expect(ofRow('opus_bridge_blind', 'shutter')).toEqual(['moveup', 'stop', 'movedown', 'stepUp', 'stepDown']);

  const { device } = rowOf({ data: 'opus_bridge_blind', _target: 'blind' });
  const screen = shown((await MDeviceDetailViewFactory.getView(device))!);
  // The screen may have further buttons, and their order is left open. Only the presence of these
  // commands counts, among them the slats, which the rows above don't offer.
  expect(commands(screen)).toEqual(
    expect.arrayContaining(['moveup', 'movedown', 'stepUp', 'stepDown', 'lamellaUp', 'lamellaDown']),
  );
});

// Each case gives a kind and the commands of its detail screen, in the order in which its controls
// stand there.
it.each<[Partial<DeviceInfo>, string[]]>([
  [{ data: 'eltako_dsz14drsz' }, ['resetEnergy', 'resetEnergyDelivery']],
  [{ data: 'eltako_f3z14d_wc' }, ['resetWater']],
  [{ data: 'eltako_siren' }, ['alertOn', 'alertOff']],
  [{ data: 'eltako_fhk_old' }, ['cent', 'manu', 'limit']],
  [{ data: 'a5-20-04' }, ['buttonLock']],
  [{ data: 'eltako_rgbw' }, ['on']],
])('%j has a screen that sends %j', async (fields, commands) => {
  const { device } = rowOf(fields);
  const screen = shown((await MDeviceDetailViewFactory.getView(device))!);
  // Presses every button and switch, so a control that is added to one of these screens and sends
  // something makes the test fail.
  for (const control of screen.querySelectorAll('.text-btn, .img-btn, [role=switch]')) press(control);
  // The three modes share the command 'mode' and differ only in what goes with it, so that is
  // compared in its place.
  expect(sent.map(({ value, ext }) => (value === 'mode' ? ext : value))).toEqual(commands);
});
