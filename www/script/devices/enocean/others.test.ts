/** What the rows of windows, handles and drives show for their states, and what the window drive is sent. */
import { beforeAll, beforeEach, expect, it, vi } from 'vitest';
import { CommandHandler } from '../../../modules/commandhandler';
import type { DeviceInfo, DeviceRecord, StateMap } from '../../core/records';
import type { View } from '../../core/view';
import { loadTexts } from '../../texts';
import { MUI } from '../../ui/mui';
import { MDeviceListItemViewFactory } from '../rows/factory';
import { emptyHome, press, storedDevice } from '../testing';
import '../index';
import { timeLeft } from './roto/rows';
import { METecDriveSettingsView, MRotoETecDetailView } from './roto/screens';

// The expected strings below, such as 'Permanent ventilation' or '15 minutes', are the English
// ones, so the texts have to be there before the first test draws anything.
beforeAll(() => loadTexts('en'));
// The last test searches the whole document for `.dialog` and `.noty`, so whatever an earlier test
// left on the page has to go first. Restoring the mocks gives `CommandHandler.execute` its real
// code back.
beforeEach(() => {
  vi.restoreAllMocks();
  emptyHome();
  document.body.replaceChildren();
  MUI.init();
});

/**
 * The fields of `info` come last and can replace the default type and gateway. States are set
 * before the view is drawn, each under the key "index:name", for example "5:contact" for a device
 * with index 5.
 */
const known = (info: Partial<DeviceInfo>, states: StateMap): DeviceRecord => {
  const device = storedDevice({ type: 'ENOCEAN', gateway: 1, ...info });
  for (const [name, value] of Object.entries(states)) CommandHandler.setState(`${device.index}:${name}`, value);
  return device;
};
/**
 * The root is in the page before the view renders into it. It is returned so that a test can
 * search one view only: the last test has two screens of the same device on the page at once.
 */
const drawn = (view: View): HTMLElement => {
  const root = document.createElement('div');
  MUI.main.append(root);
  view.render(root);
  return root;
};
/** Names of the pictures that are seen, the device's own first. */
const pictures = (root: HTMLElement): string[] =>
  [...root.querySelectorAll<HTMLImageElement>('img:not([hidden])')]
    .filter((image) => !image.closest('[hidden], .img-btn, .slider-view'))
    .map(({ src }) => src.replace(/^.*\/icons\//, '').replace('.png', ''));

const siegenia = (name: string): string => `siegenia/windowSI/${name}`;
const HANDLE = { data: 'd2-06-50', subtype: 'window' };
// Each case gives the device, its states and the pictures expected in document order; one too
// many, one missing or a swapped pair fails. Neighbouring cases mark the limits: 2.29 volts show
// the battery warning and 2.3 don't, while a handle's battery reads as half at 50 and as full at
// 51.
it.each<[string, Partial<DeviceInfo>, StateMap, string[]]>([
  ['a contact on a door', { data: 'd5-00-01', _target: 'door' }, { contact: 'open' }, ['door/open']],
  [
    'a low battery',
    { data: 'a5-14-01', vendor: 'general' },
    { state: 'closed', voltage: 2.29 },
    ['window/closed', 'sensors/battery'],
  ],
  [
    'a battery at its limit',
    { data: 'a5-14-01', vendor: 'general' },
    { state: 'closed', voltage: 2.3 },
    ['window/closed'],
  ],
  ['a bolt', { data: 'schueco_bolt' }, { state: 'locked' }, ['schueco_bolt/locked']],
  [
    'a sliding door',
    { data: 'a5-14-0a', vendor: 'roto', _target: 'sliding_door' },
    { state: 'open', voltage: 2.7, vibration: 1 },
    ['sliding_door/partly_open', 'sensors/battery_low', 'warning'],
  ],
  [
    'a tilted window',
    HANDLE,
    { contact: 'open', handle: 'tilted', battery: 50, lowbat: false, locked: true },
    [siegenia('tilted'), siegenia('battery-half'), siegenia('handle_tilted'), siegenia('locked')],
  ],
  [
    'a window that opens in parallel',
    { ...HANDLE, subtype: 'paf_window' },
    { contact: 'open', handle: 'tilted', battery: 51, alarm: 'alarm', timeout: true },
    [siegenia('02_tilted'), siegenia('battery_full'), 'window/alarm', siegenia('handle_tilted')],
  ],
  [
    'a handle that has fallen silent',
    HANDLE,
    { contact: 'closed', battery: 9, lowbat: true },
    [siegenia('closed'), siegenia('battery-empty'), siegenia('battery-empty')],
  ],
  [
    'an alarm before the alarm',
    { data: 'd2-06-10', vendor: 'rehau' },
    { window: 'tilted', pre_alarm: true, alarm: false, voltage: 2.4 },
    ['window/tilted', 'sensors/battery', 'window/prealarm'],
  ],
  [
    'a time-out with a low battery',
    { data: 'd2-06-10', vendor: 'rehau' },
    { window: 'closed', timeout: true, voltage: 2.4 },
    ['window/closed', 'window/warning_timeout'],
  ],
  [
    'a filter that is due',
    { data: 'd2-20-00' },
    { level: 3, filter_remaining_time: '0:0:0:0', message_code: 0, temperature: 8, anti_freeze: 'off' },
    ['window_fan/stateless', 'window_fan/filter_change', 'more_2', 'window_fan/fan_level_3', 'window_fan/outdoor'],
  ],
  [
    'a ventilation unit that has told nothing',
    { data: 'd2-20-00' },
    {},
    ['window_fan/stateless', 'window_fan/anti_freeze', 'more_2', 'undefined', 'window_fan/outdoor'],
  ],
  [
    'a drive with a fault',
    { data: 'd2-06-20' },
    { position: 20, locked: 0, error: 'tilt_error', running_state: 'movingLock' },
    ['window/tilted', 'sensors/unlocked', 'window/alarm', 'more_2'],
  ],
])('%s', (_name, info, states, expected) => {
  // The factory chooses the row by the device's info, so a case also fails when data, subtype or
  // vendor lead to another kind of row.
  expect(pictures(drawn(MDeviceListItemViewFactory.getView(known(info, states))!))).toEqual(expected);
});

// 125 seconds are 2 × 60 + 5 and read "2:05 min", with the seconds padded to two digits. A single
// second and an unknown time read as nothing. 65 535 is told in words, but only while the position
// is above 0.
it.each([
  [125, 20, '2:05 min'],
  [61, 20, '1:01 min'],
  [1, 20, ''],
  ['?', 20, ''],
  [65_535, 20, 'Permanent ventilation'],
  [65_535, 0, ''],
])('%s seconds at %s % read "%s"', (remaining, position, told) => {
  expect(timeLeft(remaining, position)).toBe(told);
});

// A position without a duration is refused with a notice; with both chosen, one command carries
// them together. The settings screen then has to send the same programme, first with a failing
// answer and then with a good one.
it('the programme of a drive is sent as a whole, or not at all', async () => {
  const sent = vi.spyOn(CommandHandler, 'execute').mockImplementation((_index, _command, _flag, done) => done?.(null));
  const device = known({ data: 'd2-06-20' }, { functionTilt: 30 });
  const choose = async (root: HTMLElement, index: number, entry: string): Promise<void> => {
    // The drop-downs are told apart by their place: 0 is the position, 1 the duration. The list
    // that opens is searched for in the document, not in `root`.
    press(root.querySelectorAll('.select')[index]);
    press([...document.querySelectorAll('.dialog li')].find(({ textContent }) => textContent?.trim() === entry));
    // Without this wait the next call could still find the entries of the list that is closing.
    await vi.waitFor(() => expect(document.querySelector('.dialog')).toBeNull());
  };
  const detail = drawn(new MRotoETecDetailView(device));
  await choose(detail, 0, '40 %');
  expect(sent).not.toHaveBeenCalled();
  expect(document.querySelector('.noty')?.textContent).toBe('Please choose a duration');
  await choose(detail, 1, '15 minutes');
  // "40 %" becomes 40, and "15 minutes" become 15 × 60 = 900 seconds.
  const programme = [
    { value: 'position', ext: 40 },
    { value: 'duration', ext: 900 },
  ];
  // The comparison covers all calls so far, so it also proves that the incomplete choice was never
  // sent later.
  expect(sent.mock.calls.map(([, command]) => command)).toEqual([{ value: 'setFunction', ext: programme }]);

  // Nothing is chosen on this screen, yet saving must send the programme that was put together on
  // the other one.
  const save = drawn(new METecDriveSettingsView(device)).querySelector('#save-btn');
  sent.mockImplementation((_index, _command, _flag, done) => done?.({ code: '010002' } as never));
  press(save);
  await vi.waitFor(() =>
    expect(document.querySelector('.noty')?.textContent).toBe('An error occurred during the query'),
  );
  // The reset also drops the recorded calls. Otherwise the check below could be met by the attempt
  // that failed.
  sent.mockReset().mockImplementation((_index, _command, _flag, done) => done?.(null));
  press(save);
  await vi.waitFor(() => expect(sent.mock.calls.at(-1)?.[1]).toEqual({ value: 'setFunction', ext: programme }));
});
