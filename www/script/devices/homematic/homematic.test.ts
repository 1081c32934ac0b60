/** What Homematic devices are told, by where they come from, and what their rows and screens make of the answers. */
import { afterEach, beforeAll, beforeEach, describe, expect, it, vi } from 'vitest';
import { CommandHandler } from '../../../modules/commandhandler';
import { SystemData } from '../../../modules/systemdata';
import type { Done } from '../../core/gateway';
import type { DeviceCommand, DeviceInfo, DeviceRecord, StateMap } from '../../core/records';
import { destroy, type View } from '../../core/view';
import { loadTexts } from '../../texts';
import { MUI } from '../../ui/mui';
import { MDeviceDetailViewFactory } from '../details/factory';
import { MDeviceListItemViewFactory } from '../rows/factory';
import { emptyHome, press, storedDevice } from '../testing';
import '../index';
import { versionOf } from './channels';

/**
 * Both lists are constants that the hooks empty in place: the mocked `execute` fills the first,
 * `drawn` the second.
 */
const sent: DeviceCommand[] = [];
const open: View[] = [];
/**
 * What the gateway replies to a command. `undefined` stands for success and a text such as `lost`
 * for a failure; a test that wants a failure sets this before it presses anything.
 */
let answer: (command: DeviceCommand) => unknown;

// The expected words below are English, so the texts have to be there before any view is drawn.
beforeAll(() => loadTexts('en'));
beforeEach(() => {
  // Each test starts with one gateway, which `device` takes as its own by its place in the list. A
  // test that needs another generation calls `emptyHome` again before it makes its device.
  emptyHome({ hwv: 'CA' });
  MUI.init();
  sent.length = 0;
  answer = () => undefined;
  // The command is noted first and `done` is called at once, not later. That is why the tests of
  // rows can compare `words()` right after a press without waiting.
  vi.spyOn(CommandHandler, 'execute').mockImplementation((_index, command, _flag, done) => {
    sent.push(command);
    done?.(answer(command));
  });
});
afterEach(() => {
  // `splice(0)` hands over the views and empties the list in one go, so that no view is destroyed
  // twice.
  for (const view of open.splice(0)) destroy(view);
  vi.restoreAllMocks();
  vi.useRealTimers();
});

// A result that brings its own version keeps it. Without one, the kind alone gives no version at
// this gateway, but the same kind with `isListed` gives `k2+`.
it.each([
  [{ data: 'switch', _ver: 'k2+' }, 'k2+'],
  [{ data: 'ip_switch' }, undefined],
  [{ data: 'ip_switch', isListed: true }, 'k2+'],
])('a gateway that has taught in %j speaks of it as %s', (result, version) =>
  expect(versionOf(result, SystemData.getGateways()[0]!)._ver).toBe(version),
);

/**
 * Spread into a record, this makes it a device behind an access point. It has no `type`, so `HM`
 * from `device` stays unless a case names another, as the blinds do.
 */
const CLOUD = { sys: 'cloudservice', module: 'homematic', connection: '1', id: 'D1' };
/**
 * `info` is spread last and can replace the type and the gateway. The states are set before any
 * view exists, so a view finds them when it is drawn.
 */
function device(info: Partial<DeviceInfo>, states: StateMap = {}): DeviceRecord {
  const stored = storedDevice({ type: 'HM', gateway: SystemData.getGateways()[0]!.index, ...info });
  CommandHandler.setStates(stored, states);
  return stored;
}
/**
 * Puts the view into the page before it renders, and notes it so that `afterEach` destroys it. A
 * factory that gives `null` makes the test fail here.
 */
function drawn(view: View | null): HTMLElement {
  const place = document.createElement('div');
  MUI.main.append(place);
  view!.render(place);
  open.push(view!);
  return place;
}
const rowOf = (record: DeviceRecord): HTMLElement => drawn(MDeviceListItemViewFactory.getView(record));
const detailOf = async (record: DeviceRecord) => drawn(await MDeviceDetailViewFactory.getView(record));
/**
 * Gives the file names of the visible pictures in the order of the page. The greedy pattern cuts
 * up to the last slash, so `icons/garage/open.png` becomes `open.png`. Hidden ones are left out
 * because rows hide elements rather than remove them.
 */
const pictures = (place: HTMLElement, selector = '.img-btn'): string[] =>
  [...place.querySelectorAll<HTMLElement>(selector)]
    .filter(({ hidden }) => !hidden)
    .map((image) => image.getAttribute('src')!.replace(/.*\//, ''));
/**
 * Presses in the order of the page, so the expected lists also pin the order of the buttons.
 * Switches count as buttons here.
 */
const pressAll = (place: HTMLElement): void => {
  for (const button of place.querySelectorAll('.img-btn, .text-btn, [role=switch]')) press(button);
};
/**
 * A command with an extension is written with a colon: `onFor` with `10` becomes `onFor:10`. One
 * without is its bare word.
 */
const words = (): string[] => sent.map(({ value, ext }) => (ext === undefined ? value : `${value}:${ext}`));

describe('a row', () => {
  // No states are given here, so these are the words that a row sends before it has heard anything
  // from its device.
  it.each<[string, Partial<DeviceInfo>, StateMap, string[]]>([
    ['a classic thermostat', { data: 'wallthermostat' }, {}, ['setAuto', 'setManu', 'setBoost']],
    ['an IP thermostat ends its boost first', { data: 'ip_heater' }, {}, ['boostOff', 'manu', 'boostOn']],
    ['a classic dimmer', { data: 'dimmer' }, {}, ['onTo:100', 'onTo:0']],
    ['an IP dimmer goes back to its level', { data: 'ip_dimmer' }, {}, ['restore', 'dimTo:0']],
    ['a classic blind', { data: 'blind' }, {}, ['moveUp', 'stop', 'moveDown']],
    ['a garage relay', { data: 'ip_garagedoor', _cmdon: 'onFor.10' }, {}, ['onFor:10']],
    ['a garage', { data: 'ip_tormatic' }, {}, ['open', 'stop', 'close', 'partialOpen', 'lightToggle']],
  ])('sends the words of %s', (_name, info, states, expected) => {
    pressAll(rowOf(device(info, states)));
    expect(words()).toEqual(expected);
  });

  it('speaks another language to blinds at gateways of the newer generation', () => {
    // Replaces the gateway of `beforeEach`. It must come before `device`, which reads the
    // gateway's index when it is called.
    emptyHome({ hwv: 'EA' });
    pressAll(rowOf(device({ data: 'blind', _ver: 'k2+' })));
    expect(words()).toEqual(['up', 'stop', 'down']);
  });

  // The cases pin both the name of the state and its direction. The same 75 gives `on.png` for a
  // classic blind and for one behind the cloud, but `off.png` for an IP blind at a gateway or a
  // classic one that is turned round.
  it.each<[string, Partial<DeviceInfo>, StateMap, string]>([
    ['an old gateway', { data: 'switch' }, { switchState: 'on' }, 'on.png'],
    ['a newer one', { data: 'switch', _ver: 'k2+' }, { state: 'on' }, 'on.png'],
    ['a classic blind, closed', { data: 'blind' }, { blindState: 75 }, 'on.png'],
    ['the same, turned round', { data: 'blind', _positionInverted: true }, { blindState: 75 }, 'off.png'],
    ['an IP blind, open', { data: 'ip_blind' }, { blindLevel: 75 }, 'off.png'],
    ['a blind behind the cloud', { ...CLOUD, data: 'ip_blind', type: 'blind' }, { blindLevel: 75 }, 'on.png'],
    [
      'a curtain from the right',
      { data: 'ip_blind', _target: 'curtain', _direction: 'rtl' },
      { blindLevel: 80 },
      'closed.png',
    ],
    ['a device that came by itself', { data: 'ip_bsl', _target: 'ip_bsl' }, { state: 'on' }, 'on.png'],
  ])('shows the state of %s', (_name, info, states, picture) => {
    expect(pictures(rowOf(device(info, states)), '.device-row-icon')).toEqual([picture]);
  });

  // While the boost lasts, the mode `auto` is known but its button isn't lit. When `boost` turns
  // false, the button lights up without a new report of the mode.
  it('shows the mode that a boost has interrupted once it is over', () => {
    const record = device({ data: 'wallthermostat' }, { boost: true, mode: 'auto' });
    const row = rowOf(record);
    expect(pictures(row)).toEqual(['auto.png', 'manu.png', 'boost_on.png']);
    CommandHandler.setState(`${record.index}:boost`, false);
    expect(pictures(row)).toEqual(['auto_on.png', 'manu.png', 'boost.png']);
  });

  it('puts the slider of a thermostat that is off or on at its end', () => {
    const record = device({ data: 'ip_heater' }, { state: 21 });
    const row = rowOf(record);
    // The slider stops at 5 and 30, while the text keeps the true value: 4.5 puts the slider at 5
    // and still reads "4.5 °C", and 30.5 puts it at 30.
    const shown = [4.5, 30.5].map((degrees) => {
      CommandHandler.setState(`${record.index}:state`, degrees);
      return [row.querySelector('[role=slider]')?.ariaValueNow, row.textContent?.includes(`${degrees} °C`)];
    });
    expect(shown).toEqual([
      ['5', true],
      ['30', true],
    ]);
  });

  it('tells the wanted temperature also where the cloud lets nobody set it', () => {
    // The empty `commands` leave nothing to set. The measured value comes from `temp` and the
    // wanted one from `state`, which the expected order of 20.5 and 21 tells apart.
    const info = { ...CLOUD, data: 'ip_heater', states: { temperature: {}, state: {} }, commands: {} };
    const row = rowOf(device(info, { temp: 20.5, state: 21 }));
    const readings = [...row.querySelectorAll('.device-row-value')].map(({ textContent }) => textContent);
    expect(readings).toEqual(['20.5 °C', '21 °C']);
  });

  it.each([
    ['ip_blind', 'blind', 2],
    ['ip_tormatic', 'door', 2],
  ])('asks once where a cloud drive has arrived: %s', async (data, type, button) => {
    // The clock must be faked before the press, or the timer that the press starts would run in
    // real time.
    vi.useFakeTimers();
    const row = rowOf(device({ ...CLOUD, data, type }));
    // Replaced only after the row is drawn, so a read made while drawing isn't counted. The third
    // button closes the drive; then nothing may be asked for 29 seconds, and exactly one read must
    // come within the next 60.
    const asked = vi.spyOn(CommandHandler, 'getStatesForDevice').mockReturnValue();
    press(row.querySelectorAll('.img-btn')[button]);
    await vi.advanceTimersByTimeAsync(29_000);
    expect(asked).not.toHaveBeenCalled();
    await vi.advanceTimersByTimeAsync(60_000);
    expect(asked).toHaveBeenCalledOnce();
  });

  // At a gateway a failed command raises a notice. Behind the cloud `failureOf` gives `null`,
  // because the next read shows what became of the command, so no notice may appear.
  it.each([
    ['at a gateway tells', {}, 'could not be reached'],
    ['behind the cloud only shows', { ...CLOUD, commands: { toggle: {} } }, ''],
  ])('%s that its command has failed', (_case, where, told) => {
    answer = () => 'lost';
    pressAll(rowOf(device({ ...where, data: 'ip_switch' }, { state: 'off' })));
    expect(words()).toEqual(['toggle']);
    expect(document.querySelector('.noty')?.textContent ?? '').toContain(told);
    // An empty `told` is contained in any text, so for the cloud it is this line that checks that
    // there is no notice.
    expect(!!document.querySelector('.noty')).toBe(!!told);
  });

  it('takes 0 for a temperature, and hides the weather while there is an alarm', () => {
    // Starts at 1 so that the step to 0 is a real change. Humidity has no value here, so its place
    // stays hidden and adds nothing to the readings.
    const record = device({ ...CLOUD, data: 'hmip_group_home' }, { temperature: 1, alarm: false });
    const row = rowOf(record);
    const readings = (): string =>
      [...row.querySelectorAll<HTMLElement>('.device-row-value')]
        .filter(({ hidden }) => !hidden)
        .map(({ textContent }) => textContent)
        .join();
    CommandHandler.setState(`${record.index}:temperature`, 0);
    expect(readings()).toBe('0 °C');
    CommandHandler.setState(`${record.index}:alarm`, true);
    expect(readings()).toBe('Alarm');
  });
});

describe('a detail screen', () => {
  // Moves the first slider of the screen by a key. Both events are sent, as a real key press would
  // do.
  const step = (place: HTMLElement, key: string): void => {
    const slider = place.querySelector('[role=slider]');
    for (const type of ['keydown', 'keyup']) slider?.dispatchEvent(new KeyboardEvent(type, { key, bubbles: true }));
  };

  // The state 30 means 30 % open and is shown as 70 % closed. One step down sends 29, so the
  // command keeps the device's own scale and not the one on the screen.
  it('shows how far a blind is closed that tells how far it is open', async () => {
    const screen = await detailOf(device({ data: 'jalousie' }, { blindState: 30 }));
    expect(screen.querySelector('.shading-position')?.textContent).toBe('70 %');
    step(screen, 'ArrowDown');
    expect(words()).toEqual(['moveTo:29']);
  });

  // One slider sets the position, a second one the slats. `_lamella` gives a gateway's shading its
  // slats, but the chosen target `roller` takes them away again. An IP blind has none at a gateway
  // and has them behind the cloud.
  it('has slats only where a drive turns some', async () => {
    const hasSlats = async (info: Partial<DeviceInfo>) =>
      (await detailOf(device(info))).querySelectorAll('[role=slider]').length === 2;
    expect(await hasSlats({ data: 'ip_shading', _lamella: true })).toBe(true);
    expect(await hasSlats({ data: 'ip_shading', _lamella: true, _target: 'roller' })).toBe(false);
    expect(await hasSlats({ data: 'ip_blind' })).toBe(false);
    expect(await hasSlats({ ...CLOUD, data: 'ip_blind', type: 'blind' })).toBe(true);
  });

  it('has the step down in front of the step up', async () => {
    // The steps are the last two pictures of the screen, hence the `slice(-2)`. For a curtain,
    // right takes the place of down and left that of up.
    const steps = async (_target?: string) =>
      pictures(await detailOf(device({ data: 'ip_jalousie', _target }))).slice(-2);
    expect(await steps()).toEqual(['btn_stepdown.png', 'btn_stepup.png']);
    expect(await steps('curtain')).toEqual(['btn_stepright.png', 'btn_stepleft.png']);
  });

  it('silences both the sound and the light of a siren behind the cloud, though one of them fails', async () => {
    const screen = await detailOf(device({ ...CLOUD, data: 'ip_siren', commands: {} }));
    // Fails the command for the sound alone; for the light this gives `false`, which counts as
    // success. Both commands must have gone out, so the second may not depend on how the first one
    // ended.
    answer = ({ value }) => value === 'test_acoustic' && 'lost';
    press(screen.querySelectorAll('.img-btn')[1]);
    expect(words()).toEqual(['test_acoustic:DISABLE_ACOUSTIC_SIGNAL', 'test_optical:DISABLE_OPTICAL_SIGNAL']);
  });

  it('names the colours of its lights in words', async () => {
    const screen = await detailOf(device({ data: 'ip_bsl' }));
    const names = [...screen.querySelectorAll('.swatch')].map((swatch) => swatch.getAttribute('aria-label'));
    expect(names.slice(0, 4)).toEqual(['Off', 'Blue', 'Green', 'Turquoise']);
  });

  it('lists what was known when it opened', async () => {
    const record = device({ data: 'ip_weather', _ver: 'k2+' });
    // Opened before any state is known. It is compared at the end and must still say that there
    // are no data, though states have come in since.
    const blank = await detailOf(record);
    CommandHandler.setStates(record, { weatherSunD: 75, weatherWindS: 1, lowbat: false });
    const screen = await detailOf(record);
    // The lines are fixed when the screen opens, but their values go on changing: the wind moves
    // from 1 to 12.345 and is shown rounded as 12.35. The 75 minutes of sun read 1.25 h. `lowbat`
    // gets no line, even once it is true.
    CommandHandler.setStates(record, { weatherWindS: 12.345, lowbat: true });
    expect(blank.textContent).toContain('No status data');
    expect([...screen.querySelectorAll('.state-item')].map(({ textContent }) => textContent)).toEqual([
      'Sunshine hours1.25 h',
      'Wind speed12.35 km/h',
    ]);
  });
});

describe('the alarm of an access point', () => {
  /** Chooses a mode, and the cloud says `becomes` when it is asked. */
  async function chosen(from: string, mode: string, becomes: string, refusal?: string) {
    // Fakes the clock before the screen opens, so that the waiting after a choice can be skipped.
    vi.useFakeTimers();
    answer = () => refusal;
    const record = device({ ...CLOUD, data: 'hmip_group_home' }, { alarm_mode: from });
    vi.spyOn(CommandHandler, 'getStatesForDevice').mockImplementation((asked, done) => {
      // A read made while the screen opens must leave `from` as it is. Only when a timer is
      // running or a command has gone out does the cloud answer with `becomes`.
      if (vi.getTimerCount() || sent.length) CommandHandler.setState(`${asked.index}:alarm_mode`, becomes);
      (done as Done<StateMap>)?.(null, {});
    });
    const screen = await detailOf(record);
    press([...screen.querySelectorAll('[role=radio]')].find(({ textContent }) => textContent === mode));
    // Six seconds let the reads after the command run, so that the mark and the notice have
    // settled.
    await vi.advanceTimersByTimeAsync(6000);
    // Is `undefined` when no mode is marked, which is what the case with the unknown mode `?`
    // expects.
    const marked = screen.querySelector('[role=radio][aria-checked=true]')?.textContent;
    return [marked, document.querySelector('.noty')?.textContent ?? ''];
  }

  // The mark follows what the cloud says afterwards and not what was pressed: Absence Mode that
  // ends as `disarmed` marks Disarmed and tells that it was not activated. Failing to disarm gives
  // an error, whether or not the command itself was refused.
  it.each([
    ['disarmed', 'Absence Mode', 'full_protection', undefined, 'Absence Mode', ''],
    ['disarmed', 'Absence Mode', 'disarmed', undefined, 'Disarmed', 'not activated'],
    ['full_protection', 'Disarmed', 'full_protection', undefined, 'Absence Mode', 'Error'],
    ['full_protection', 'Disarmed', 'full_protection', 'lost', 'Absence Mode', 'Error'],
    ['disarmed', 'Absence Mode', '?', undefined, undefined, 'not activated'],
    ['arming', 'Disarmed', 'disarmed', undefined, 'Disarmed', ''],
  ])('from %s by "%s" to %s (%s): shows %s', async (from, mode, becomes, refusal, marked, notice) => {
    const [shown, told] = await chosen(from, mode, becomes, refusal);
    expect(shown).toBe(marked);
    expect(told).toContain(notice);
  });
});
