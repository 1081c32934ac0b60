/*
 * Plays the user on the settings screen of a device: it types into the fields, presses buttons and
 * answers dialogs, then compares the stored record, the requests made, the notices and the stack
 * of pages. Before each test the home is emptied, time is faked and the gateway replaced by a
 * stub, which writes requests to `asked` and takes its replies from `answers`. The screen under
 * test lies on a page called `below`, so a screen that was left shows as `['below']`. Rows
 * registered for the invented kind `xy` try out what a family can add. The last tests call the
 * helpers for run times and targets without a screen.
 */
import { afterEach, beforeAll, beforeEach, describe, expect, it, vi } from 'vitest';
import { CommandHandler } from '../../../modules/commandhandler';
import { SystemData } from '../../../modules/systemdata';
import { type Done, type GatewayObject, gatewayError } from '../../core/gateway';
import type { DeviceCommand, DeviceInfo, DeviceRecord } from '../../core/records';
import { MGateway } from '../../services/gateway';
import { loadTexts } from '../../texts';
import { MEvents } from '../../ui/events';
import { MUI } from '../../ui/mui';
import { MPageHandler } from '../../ui/pages';
import { MViewPage } from '../../ui/viewpage';
import { emptyHome, press, storedDevice } from '../testing';
import { blindTimeErrors, codedBlindTimes, storedBlindTimes } from './blindtimes';
import { infoRow, numberRow, selectRow, switchRow } from './kinds';
import { addSettings } from './rows';
import { MSimpleSettingsView } from './simple';
import { targetsOf } from './targets';

/** What the gateway is asked, and its answers to what a test lets fail. */
let asked: [target: string, params: unknown][];
/**
 * Keyed by request target, with `unlearn` for the replaced `SystemData.unlearnDevice`. A target
 * without an entry succeeds with an empty reply.
 */
let answers: Record<string, { error?: string; reply?: object }>;
/**
 * The listener below is registered once and keeps pushing into this array, so `beforeEach` empties
 * it between tests.
 */
const edited: number[] = [];

// Done once: a listener added before each test would report the same edit several times.
beforeAll(async () => {
  await loadTexts();
  MEvents.on(MEvents.DEVICE_EDITED, (_event, index) => edited.push(index));
});
beforeEach(() => {
  // Comes first, so that timers started by the UI or a page run on the fake clock.
  vi.useFakeTimers();
  MUI.init();
  emptyHome();
  asked = [];
  answers = {};
  edited.length = 0;
  // Calls back before the request returns, so no test has to wait for the gateway itself.
  const answer = (target: string, done: Done): void => {
    const { error, reply } = answers[target] ?? {};
    done(error ? gatewayError(error, 'refused') : null, reply ?? {});
  };
  // `getStates` exists twice here: this method always succeeds and leaves no trace, while
  // `answers.getStates` only affects a request of that name sent through `_executeRequest`.
  vi.spyOn(MGateway, 'getUXA').mockReturnValue({
    _executeRequest(target, params, _options, done) {
      asked.push([target, params]);
      answer(target, done);
    },
    getStates: (_handler, _device, done) => done(null),
  } as GatewayObject);
  // Assigned, not spied on, so `restoreAllMocks` doesn't undo it. It notes the bare address where
  // other requests note their parameters.
  SystemData.unlearnDevice = (device, done) => {
    asked.push(['unlearn', device.info.address]);
    answer('unlearn', (error) => done(error));
  };
  new MViewPage({ id: 'below', view: new MSimpleSettingsView(storedDevice({})), asRoot: true });
});
// Timers still pending run while the clock is fake and the stubs are in place; only then are both
// taken away.
afterEach(() => {
  vi.runAllTimers();
  vi.useRealTimers();
  vi.restoreAllMocks();
});

/**
 * A function because the home is set up anew before each test; an index read while the file loads
 * would come too early.
 */
const gateway = () => SystemData.getGateways()[0]!.index;

function opened(device: DeviceRecord, settings = new MSimpleSettingsView(device)): MSimpleSettingsView {
  new MViewPage({ id: 'device-settings', view: settings });
  return settings;
}
const page = (): HTMLElement => MPageHandler.current()!.view;
/**
 * Setting `value` by script fires no event, so the `input` event is sent by hand. Selects and
 * switches are filled the same way, through the input that carries their name.
 */
function enter(name: string, value: string): void {
  const field = page().querySelector<HTMLInputElement>(`input[name="${name}"]`)!;
  field.value = value;
  field.dispatchEvent(new Event('input'));
}
/**
 * Takes the last match because the page below is a settings screen with a `#save-btn` too, and an
 * older dialog may still be in the document. The second on the fake clock lets promises and delays
 * finish before the test looks.
 */
const pressLast = async (selector: string): Promise<void> => {
  press([...document.querySelectorAll(selector)].at(-1));
  await vi.advanceTimersByTimeAsync(1000);
};
const yes = () => pressLast('.dialog footer .blue');
const no = () => pressLast('.dialog footer button:not(.blue)');
/**
 * An empty string means that no notice is shown.
 */
const notice = () => document.querySelector('.noty')?.textContent ?? '';

describe('saving', () => {
  it('moves the device at once, then stores the trimmed name, tells the app and leaves', async () => {
    // The screen offers the choice of room only when there is more than one. `_getRoomList`
    // reverses the rooms, so the first item of the dialog is Hall, which the test expects as room
    // 2.
    for (const name of ['Kitchen', 'Hall']) SystemData.addRoom({ name, type: 'room' });
    const device = storedDevice({}, 'Lamp', 1);
    opened(device);
    enter('name', ' Desk lamp ');
    press(page().querySelector('.select:has([name="move"])'));
    await pressLast('.dialog .list-item:first-child');
    // Not saved yet: the room has changed through the callback of the select, while the typed name
    // waits for `_takeForm`.
    expect(SystemData.getDevice(device.index)).toMatchObject({ name: 'Lamp', room: 2 });
    await pressLast('#save-btn');
    expect(SystemData.getDevice(device.index)).toMatchObject({ name: 'Desk lamp', room: 2 });
    expect([edited, MPageHandler.list()]).toEqual([[device.index], ['below']]);
  });

  it('refuses a name that is missing or too long', async () => {
    const device = storedDevice({});
    opened(device);
    // Two blanks are empty once trimmed, and 41 characters are one more than `LONGEST_NAME`
    // allows.
    for (const name of ['  ', 'x'.repeat(41)]) {
      enter('name', name);
      await pressLast('#save-btn');
      expect(notice()).toMatch(/name/i);
    }
    expect([device.name, MPageHandler.list().length]).toEqual(['Lamp', 2]);
    enter('name', 'Desk lamp');
    await pressLast('#save-btn');
    expect([device.name, notice()]).toEqual(['Desk lamp', '']);
  });

  it('keeps the target of a device that has none to choose from', async () => {
    // `beckerAndRoto` knows no vendor `other`, so the list is empty although the view is told that
    // there is a target. `_takeForm` skips an empty target instead of writing it over `light`.
    const device = storedDevice({ type: 'BK', data: 'switch', vendor: 'other', _target: 'light' });
    opened(device, new MSimpleSettingsView(device, true));
    await pressLast('#save-btn');
    expect(device.info._target).toBe('light');
  });

  it('shows a hidden contact again when it becomes a door', async () => {
    const device = storedDevice({ type: 'HM', data: 'contact', _target: 'contact', _hidden: true });
    opened(device, new MSimpleSettingsView(device, true));
    // `door` isn't among the `CONTACTS` of the view, so `_takeForm` deletes `_hidden`; with
    // `contact` the flag would stay.
    enter('target', 'door');
    await pressLast('#save-btn');
    expect(device.info).toMatchObject({ _target: 'door' });
    expect(device.info._hidden).toBeUndefined();
  });

  it('stores nothing when the gateway refused the run times', async () => {
    answers.hmblindcal = { error: '000001' };
    const device = storedDevice({ type: 'HM', data: 'blind', gateway: gateway(), address: 'M1' });
    opened(device);
    enter('blindtime', '12.3,20');
    await pressLast('#save-btn');
    // The times travel in tenths as four hex digits each, the second one first: 20 becomes 200 or
    // `00C8`, 12.3 becomes 123 or `007B`. `0505` follows in both codes that these tests expect.
    expect(asked).toEqual([['hmblindcal', { adr: 'M1', data: '00C8007B0505' }]]);
    expect([device.info._blindtime, notice()]).toEqual([undefined, 'An error occurred during the query']);
    answers = {};
    // The refusal left the form open with its entry, so a second press sends the same times again
    // and now stores them.
    await pressLast('#save-btn');
    expect([device.info._blindtime, asked.length]).toEqual(['12.3,20', 2]);
  });

  it('stores a new blind without the run times that the gateway refused', async () => {
    answers.hmblindcal = { error: '000001' };
    const device = storedDevice({ type: 'HM', data: 'blind', gateway: gateway(), address: 'M1' });
    // The flags have to be set before the page opens, since the form reads `isNewDevice` while it
    // is built.
    opened(device, Object.assign(new MSimpleSettingsView(device), { isNewDevice: true }));
    enter('name', 'Bedroom');
    await pressLast('#save-btn');
    expect([device.name, device.info._blindtime, MPageHandler.list()]).toEqual(['Bedroom', undefined, ['below']]);
    // Nobody typed run times here, yet the notice shows that a new blind sends them. A refusal
    // doesn't hold up its name, unlike with a known device.
    expect(notice()).toBe('An error occurred during the query');
  });

  it('leaves run times alone that the user has not touched: another phone may have set others', async () => {
    const device = storedDevice({ type: 'HM', data: 'blind', gateway: gateway(), address: 'M1' });
    opened(device);
    enter('name', 'Bedroom');
    await pressLast('#save-btn');
    expect([device.name, device.info._blindtime, asked]).toEqual(['Bedroom', undefined, []]);
    opened(device);
    enter('blindtime', '50,50');
    await pressLast('#save-btn');
    // The first save asked nothing, so this is the only request. 50 is 500 tenths, `01F4`, for
    // both directions.
    expect([device.info._blindtime, asked]).toEqual(['50,50', [['hmblindcal', { adr: 'M1', data: '01F401F40505' }]]]);
  });

  it('tells when the device is gone meanwhile', async () => {
    const device = storedDevice({});
    opened(device);
    // The record goes while its form is open; `saveDevice` then reports failure, and the view
    // warns and goes back without a `DEVICE_EDITED`.
    SystemData.deleteDevices(({ index }) => index === device.index);
    await pressLast('#save-btn');
    expect([notice(), MPageHandler.list()]).toEqual([expect.stringContaining('another phone'), ['below']]);
  });

  it('leads to the next channel of a device that was taught in with several', async () => {
    const next = vi.fn();
    const device = storedDevice({});
    const settings = new MSimpleSettingsView(device, false, false, next);
    Object.assign(settings, { isNewDevice: true, isMultiChannelDevice: true });
    opened(device, settings);
    expect(page().querySelector('#dele-btn')).toBeNull();
    await pressLast('#save-btn');
    // The callback replaces the way back: it has to open the next channel itself, so both pages
    // are still there.
    expect([next.mock.calls.length, MPageHandler.list().length]).toEqual([1, 2]);
  });
});

describe('deleting', () => {
  // Stops at the question: the dialog is open and nothing is decided until the test calls `yes` or
  // `no`.
  const remove = async (fields: Partial<DeviceInfo> = {}, Settings = MSimpleSettingsView): Promise<DeviceRecord> => {
    const device = storedDevice({ type: 'IT', address: 'D1', gateway: gateway(), ...fields });
    opened(device, new Settings(device));
    await pressLast('#dele-btn');
    return device;
  };
  const isStored = ({ index }: DeviceRecord): boolean => !!SystemData.getDevice(index);

  it('asks first, then takes the device off its gateway and out of the app', async () => {
    const device = await remove();
    expect(asked).toEqual([]);
    await yes();
    // `/info` comes after the user's consent and before the removal, because a locked gateway must
    // stop it in time.
    expect(asked.map(([target]) => target)).toEqual(['/info', 'unlearn']);
    expect([isStored(device), MPageHandler.list()]).toEqual([false, ['below']]);
  });

  it('changes nothing on a locked gateway, and goes on without an answer', async () => {
    answers['/info'] = { reply: { locked: true } };
    const device = await remove();
    await yes();
    // The lock ends it after `/info`, so the form stays open and its delete button can be pressed
    // again.
    expect([isStored(device), asked.length]).toEqual([true, 1]);
    answers['/info'] = { error: 'FFFFFF' };
    await pressLast('#dele-btn');
    await yes();
    expect(isStored(device)).toBe(false);
  });

  it('asks again when the gateway could not reach the device, and tells when it is left there all the same', async () => {
    answers.unlearn = { error: '010002' };
    // Names the type and address of the device being removed, so the gateway counts as still
    // having it.
    answers.getStates = { reply: [{ type: 'IT', adr: 'D1' }] };
    const device = await remove();
    await yes();
    // Answers the second question. The device stays, but the screen is left all the same.
    await no();
    expect([isStored(device), MPageHandler.list()]).toEqual([true, ['below']]);
    opened(device);
    await pressLast('#dele-btn');
    await yes();
    // The first `yes` agrees to the deletion, the second to forcing it, which sends `delSensor`
    // with `force: 1`.
    await yes();
    expect(asked).toContainEqual(['delSensor', { type: 'IT', adr: 'D1', force: 1 }]);
    expect([isStored(device), notice()]).toEqual([false, expect.stringContaining('may still have the device')]);
  });

  it('can be left while the user has something to do at the device, and is completed when the gateway has done it', async () => {
    let forgotten = (_error: unknown): void => {};
    // Holds back the gateway's answer until the test calls `forgotten`. Only the first call is
    // replaced: `_forgetDevice` calls `removeDevices` again and needs the real one to drop the
    // record.
    vi.spyOn(SystemData, 'removeDevices').mockImplementationOnce((_filter, { done }) => {
      forgotten = done!;
    });
    const device = await remove();
    await yes();
    await vi.advanceTimersByTimeAsync(3000);
    await pressLast('.overlay-info button');
    expect([isStored(device), MPageHandler.list()]).toEqual([true, ['below']]);
    forgotten(null);
    // No time passes; this only lets the promises behind the callback run.
    await vi.advanceTimersByTimeAsync(0);
    expect(isStored(device)).toBe(false);
  });

  it.each([
    ['the gateway has it still', [{ type: 'IT', adr: 'D1' }], true],
    ['only the answer got lost', [], false],
  ])('without an answer tells whether the device may be left: %s', async (_what, list, isTold) => {
    // The record goes in both cases. What the gateway lists afterwards decides whether the user is
    // told.
    answers.unlearn = { error: 'FFFFFF' };
    answers.getStates = { reply: list };
    const device = await remove();
    await yes();
    expect(isStored(device)).toBe(false);
    expect(notice().includes('may still have the device')).toBe(isTold);
  });

  it('tells after "Close", too, when the gateway keeps the device', async () => {
    let refused = (_error: unknown): void => {};
    vi.spyOn(SystemData, 'removeDevices').mockImplementationOnce((_filter, { done }) => {
      refused = done!;
    });
    // The list can't be had either, and not knowing counts as "may still have".
    answers.getStates = { error: 'FFFFFF' };
    const device = await remove();
    await yes();
    await vi.advanceTimersByTimeAsync(3000);
    await pressLast('.overlay-info button');
    refused(gatewayError('FFFFFF', 'timeout'));
    await vi.advanceTimersByTimeAsync(0);
    expect([isStored(device), notice().includes('may still have the device')]).toEqual([false, true]);
  });

  it('waits no longer for a gateway that was silent before than for any answer', async () => {
    // Sets `isSilent` in the view, which `remove` hands on to `unlearned`. The stub below never
    // answers, so only a time limit can end the wait.
    answers['/info'] = { error: 'FFFFFF' };
    vi.spyOn(SystemData, 'removeDevices').mockImplementationOnce(() => {});
    const device = await remove();
    await yes();
    // With the second inside `yes` this makes 9 seconds, and the device is still there; at 11 it
    // has to be gone.
    await vi.advanceTimersByTimeAsync(8000);
    expect(isStored(device)).toBe(true);
    await vi.advanceTimersByTimeAsync(2000);
    expect(isStored(device)).toBe(false);
  });

  it('leaves a device that another record stands for on the gateway', async () => {
    class ChannelSettings extends MSimpleSettingsView {
      /**
       * Makes `remove` skip both the clearing and `unlearned`. `/info` is still asked, since that
       * check belongs to `mayDelete`.
       */
      protected override _sharesRadioDevice = () => true;
    }
    const device = await remove({}, ChannelSettings);
    await yes();
    expect([isStored(device), asked.map(([target]) => target)]).toEqual([false, ['/info']]);
  });
});

describe('rows of a family', () => {
  // Not emptied between tests, as just one of them deletes an `xy` device.
  const order: string[] = [];
  const isXy = ({ data }: DeviceInfo): boolean => data === 'xy';
  const cycles = ['10', '60'].map((value) => ({ value, text: `${value} s` }));
  // Registered while the tests are collected and never taken back; `when` keeps these rows off the
  // devices of the other tests.
  addSettings(
    infoRow({ when: isXy, label: 'radio_level', of: 'rssi', write: (value) => `${value}%` }),
    numberRow({ when: isXy, name: 'ramp', label: 'ramptime', state: 'ramp', command: 'setRamp', range: [0, 255] }),
    selectRow({ when: isXy, name: 'cycle', label: 'mode', state: 'cycle', command: 'setCycle', list: () => cycles }),
    switchRow({ when: isXy, name: 'rtl_direction', field: '_direction', values: ['ltr', 'rtl'] }),
    {
      when: isXy,
      // A false result would end `remove` with the device still in place.
      clear: () => {
        order.push('clear');
        return true;
      },
      // The record has to be gone by now. The error shows that a failing clean-up neither stops
      // the deletion nor keeps the user on the page.
      cleanUp: ({ index }) => {
        order.push(SystemData.getDevice(index) ? 'too early' : 'clean up');
        throw new Error('the rules are out of reach');
      },
    },
  );
  const sent: DeviceCommand[] = [];
  let failure: unknown;
  beforeEach(() => {
    sent.length = 0;
    failure = undefined;
    // Notes the command and reports `failure` at once; undefined stands for success.
    vi.spyOn(CommandHandler, 'execute').mockImplementation((_index, command, _flag, done) => {
      sent.push(command);
      done?.(failure);
    });
  });

  function openedXy(fields: Partial<DeviceInfo> = {}): DeviceRecord {
    const device = storedDevice({ data: 'xy', gateway: gateway(), ...fields });
    opened(device);
    // The states arrive after the form is drawn, so the fields have to follow them live.
    CommandHandler.setStates(device, { rssi: 80, ramp: 12, cycle: '60' });
    return device;
  }
  const value = (name: string) => page().querySelector<HTMLInputElement>(`input[name="${name}"]`)?.value;

  it('show live states, and leave what the user has entered', () => {
    const device = openedXy();
    expect([page().querySelector('.device-info-value')?.textContent, value('ramp'), value('cycle')]).toEqual([
      '80%',
      '12',
      '60',
    ]);
    enter('ramp', '40');
    // A state arriving after the user's entry must not replace 40 by 13.
    CommandHandler.setState(`${device.index}:ramp`, 13);
    expect(value('ramp')).toBe('40');
  });

  it('store what takes effect at once, and take what the device tells', async () => {
    const device = openedXy({ _target: 'contact' });
    await pressLast('.switch:has([name=show_device])');
    expect(device.info._hidden).toBe(true);
    // Neither field was touched by the user, so both still follow the device, even after the
    // switch has stored something.
    CommandHandler.setStates(device, { ramp: 13, cycle: '10' });
    expect([value('ramp'), value('cycle')]).toEqual(['13', '10']);
  });

  it('store nothing before the device has taken its part', async () => {
    const device = openedXy();
    enter('name', 'New');
    // One above the range; the check fails before any `send`, so no command goes out.
    enter('ramp', '256');
    await pressLast('#save-btn');
    expect([notice(), sent]).toEqual(['The value has to be between 0 and 255.', []]);
    enter('ramp', '40');
    enter('rtl_direction', 'true');
    failure = 'lost';
    await pressLast('#save-btn');
    // The failed `ramp` ends `_save` before `_takeForm`, so neither name nor direction reaches the
    // record. `cycle` wasn't touched and isn't sent.
    expect([sent, device.name, device.info._direction]).toEqual([[{ value: 'setRamp', ext: '40' }], 'Lamp', undefined]);
    failure = undefined;
    enter('cycle', '10');
    await pressLast('#save-btn');
    // The first entry is the failed attempt. `ramp` counts as unsent and goes out again, followed
    // by `cycle` in the order of the rows.
    expect(sent.slice(1).map(({ ext }) => ext)).toEqual(['40', '10']);
    expect([device.name, device.info._direction, MPageHandler.list()]).toEqual(['New', 'rtl', ['below']]);
  });

  it('clear a device before it goes, and clean up after it', async () => {
    openedXy();
    await pressLast('#dele-btn');
    await yes();
    expect([order, asked.map(([target]) => target), MPageHandler.list()]).toEqual([
      ['clear', 'clean up'],
      ['/info', 'unlearn'],
      ['below'],
    ]);
  });

  it('don’t show on other devices', () => {
    opened(storedDevice({}));
    expect(value('ramp')).toBeUndefined();
  });
});

it('reads the run times of blinds', () => {
  // Each row is the typed text and the start of each error, cut to 22 characters; a valid entry
  // stands alone. 180.9 still passes and 181 doesn't, and one decimal is allowed but not two.
  const errors = ['12.5,180', '180.9,10', '12.55,10', '181,10', '10;10', '1,2,3'].map((typed) => [
    typed,
    ...blindTimeErrors(typed).map(({ html }) => html.slice(0, 22)),
  ]);
  expect(errors).toEqual([
    ['12.5,180'],
    ['180.9,10'],
    ['12.55,10', 'Please enter valid num'],
    ['181,10', 'The maximum run time i'],
    ['10;10', 'Please separate the tw'],
    ['1,2,3', 'Please use a point to '],
  ]);
  expect([codedBlindTimes('50,50'), storedBlindTimes('50.0,50')]).toEqual(['01F401F40505', '50,50']);
});

// The second value lists the expected targets in order, and an empty string means no choice.
// `general` offers its list for `a5-14-0a` only because `door` is in it, and `CF3` needs more than
// two channels.
it.each<[Partial<DeviceInfo>, string]>([
  [{ mod: 'hautau', type: 'drive' }, 'door window blind'],
  [{ type: 'BK', data: 'switch', vendor: 'roto' }, 'switch radio_receiver'],
  [{ type: 'BK', data: 'blind', vendor: 'Mhz' }, 'roller'],
  [{ type: 'ENOCEAN', vendor: 'opus', data: 'd5-00-01' }, 'door window'],
  [{ type: 'ENOCEAN', vendor: 'general', data: 'a5-14-0a', _target: 'door' }, 'door window sliding_door'],
  [{ type: 'ENOCEAN', vendor: 'becker', data: 'eltako_switch' }, ''],
  [{ type: 'CF3', data: '3' }, 'wheel slider'],
  [{ type: 'CF3', data: '2' }, ''],
])('%j may be %s', (fields, targets) => {
  const list = targetsOf({ sys: 'uxa', ...fields });
  expect(list.map(({ value }) => value).join(' ')).toBe(targets);
});
