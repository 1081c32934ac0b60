/*
 * Drives rows of devices from outside: a stored device is rendered into the page, a state, an edit
 * or a press is sent, and the resulting DOM is read. States travel from the command handler
 * through the subscription that `render` makes to the row's redraw, so a test of redrawing must
 * render first. Two small subclasses open up protected methods and record calls that leave no
 * trace in the DOM. The tests share the home's data, the command handler and the page, so each
 * starts from `emptyHome` and a blank body, and spies or fake timers are put back at the end of
 * the test that set them.
 */
import { beforeAll, beforeEach, describe, expect, it, vi } from 'vitest';
import { CommandHandler } from '../../../modules/commandhandler';
import { SystemData } from '../../../modules/systemdata';
import type { DeviceInfo, DeviceRecord, StateMap } from '../../core/records';
import { destroy } from '../../core/view';
import { loadTexts } from '../../texts';
import { MEvents } from '../../ui/events';
import { MIpListItem, plainLook } from '../kit/rows';
import { emptyHome, press, storedDevice } from '../testing';
import '../index';
import { MDeviceListItemViewFactory } from './factory';
import { MListItem } from './list-item';

// Returns the promise, so that no test starts before the words of notices and messages are there.
beforeAll(() => loadTexts());
beforeEach(() => {
  emptyHome();
  // Notices are looked up in the whole document, so one left by an earlier test would satisfy a
  // later one.
  document.body.replaceChildren();
});

/**
 * Returns the container, not the row's own element, so a row that draws nothing can be seen as an
 * empty one. The default fits listed devices only, as the factory gives null for the others.
 */
function shown(device: DeviceRecord, row = MDeviceListItemViewFactory.getView(device)!): HTMLElement {
  const container = document.createElement('div');
  document.body.append(container);
  row.render(container);
  return container;
}
const title = (row: HTMLElement) => row.querySelector('.device-row-title')?.textContent;
/**
 * Reads the attribute rather than `src`, which the browser would resolve, folding any "../" out of
 * sight. What is left after the last "icons/" is folder and file, such as "water/ok.png".
 */
const icon = (row: HTMLElement) =>
  row
    .querySelector('.device-row-icon')
    ?.getAttribute('src')
    ?.replace(/^.*icons\//, '');
/**
 * Rows create their warning pictures hidden and show them on demand, so only those without
 * `hidden` count. A path ending in "/battery.png" becomes "battery".
 */
const warnings = (row: HTMLElement) =>
  [...row.querySelectorAll<HTMLImageElement>('.device-row-warnings img:not([hidden])')].map((image) =>
    image.src.replace(/^.*\/|\.png$/g, ''),
  );

/**
 * Writes down which states it is asked to redraw, in order, and counts openings instead of loading
 * a detail screen.
 */
class Row extends MListItem {
  drawn: string[] = [];
  opened = 0;
  protected override _getChannels = () => ({ state: 'state', level: 'level' });
  protected override _onUpdate(name: string): void {
    this.drawn.push(name);
  }
  protected override _hasDetailView(): boolean {
    return true;
  }
  protected override _openDeviceDetail(): void {
    this.opened++;
  }
  fail = () => this._commandFailed();
}

describe('a row', () => {
  it('shows a name as it was given', () => {
    const name = '<img src=x onerror=alert(1)>';
    const row = shown(storedDevice({ type: 'XX' }, name));
    expect(title(row)).toBe(name);
    expect(row.querySelector('img[src=x]')).toBeNull();
  });

  it('names the room where the list asks for it and the room exists', () => {
    const kitchen = SystemData.addRoom({ name: 'Kitchen', type: 'kitchen' });
    // No room has the index 99, so that row falls back to the bare name. For the kitchen, the
    // space in "Kitchen Lamp" comes from the room's own span.
    const rows = [kitchen.index, 99].map((room) => {
      const device = storedDevice({}, 'Lamp', room);
      return title(shown(device, MDeviceListItemViewFactory.getView(device, true)!));
    });
    expect(rows).toEqual(['Kitchen Lamp', 'Lamp']);
  });

  it('redraws one value for one state, follows edits, and leaves nothing behind', () => {
    const device = storedDevice({});
    const row = new Row(device);
    const element = shown(device, row);
    CommandHandler.setState(`${device.index}:level`, 40);
    expect(row.drawn).toEqual(['level']);
    // This ends in `refresh`, which goes through the channels in their order and so adds "state"
    // and "level" to the one entry before.
    CommandHandler.refreshSubscribers();
    expect(row.drawn).toEqual(['level', 'state', 'level']);

    SystemData.saveDevice({ ...device, name: 'Desk lamp' });
    MEvents.trigger(MEvents.DEVICE_EDITED, device.index);
    expect(title(element)).toBe('Desk lamp');

    destroy(row);
    CommandHandler.setState(`${device.index}:level`, 50);
    // Still the three from before: the edit redraws title and picture without `_onUpdate`, and the
    // state set after `destroy` no longer reaches the row.
    expect(row.drawn).toHaveLength(3);
  });

  it('of a hidden device is empty and subscribes to nothing', () => {
    const subscribed = vi.spyOn(CommandHandler, 'subscribeForDevice');
    expect(shown(storedDevice({ _hidden: true })).childElementCount).toBe(0);
    expect(subscribed).not.toHaveBeenCalled();
    subscribed.mockRestore();
  });

  it('is covered while it waits for its device, and not for ever', () => {
    // Must come before the spinner is shown, as its 30-second limit has to run on the fake clock.
    vi.useFakeTimers();
    const device = storedDevice({ sys: 'cloudservice' });
    const row = shown(device);
    // A function, because each message is a new element that is removed when it goes.
    const message = () => row.querySelector('.device-row-message');
    CommandHandler.showSpinnerForSubscribers([device]);
    expect(message()).not.toBeNull();
    CommandHandler.setState(`${device.index}:state`, 'on');
    expect(message()).toBeNull();
    CommandHandler.showSpinnerForSubscribers([device]);
    vi.runAllTimers();
    expect(message()).toBeNull();
    CommandHandler.showNoConnectionForSubscriber(device.index);
    // Only a spinner has a time limit. The offline message sets no timer, so it outlasts them all.
    vi.runAllTimers();
    expect(message()?.textContent).toBeTruthy();
    vi.useRealTimers();
  });

  // The second one tells no failures.
  it.each([
    ['IT', 'switch'],
    ['HU', 'shutter'],
  ])(
    'shows for %s that a command is under way when the gateway is slow, until the last one is answered',
    (type, data) => {
      vi.useFakeTimers();
      // Holds the callbacks of commands under way, oldest first; nothing is answered until the
      // test takes one out.
      const answers: (() => void)[] = [];
      const execute = vi.spyOn(CommandHandler, 'execute').mockImplementation((_index, _command, _flag, done) => {
        answers.push(() => done?.(null));
      });
      const element = shown(storedDevice({ type, data })).querySelector('.device-row')!;
      const isWaiting = () => element.classList.contains('waiting');
      const toggle = element.querySelector('[role=switch], .img-btn');
      press(toggle);
      // Answered at once, so the mark must not turn up later, even after two seconds.
      answers.shift()?.();
      vi.advanceTimersByTime(2000);
      expect(isWaiting()).toBe(false);
      press(toggle);
      // Two commands are now open. The mark is still missing at 900 ms and there at 1100 ms; the
      // first answer leaves it, as one command remains, and the second takes it away.
      press(toggle);
      vi.advanceTimersByTime(900);
      expect(isWaiting()).toBe(false);
      vi.advanceTimersByTime(200);
      expect(isWaiting()).toBe(true);
      answers.shift()?.();
      expect(isWaiting()).toBe(true);
      answers.shift()?.();
      expect(isWaiting()).toBe(false);
      execute.mockRestore();
      vi.useRealTimers();
    },
  );

  it('is quiet while nothing is known of its device, and stands out in danger', () => {
    // Leaves only the marks beside the base class: "device-row unknown" gives "unknown", and a row
    // with none gives an empty string.
    const marks = (row: HTMLElement) => row.firstElementChild?.className.replace('device-row', '').trim();
    const smoke = storedDevice({ type: 'HM', data: 'ip_smoke' });
    const row = shown(smoke);
    expect(marks(row)).toBe('unknown');
    CommandHandler.setState(`${smoke.index}:state`, 'alarm');
    expect(marks(row)).toBe('danger');
    CommandHandler.setState(`${smoke.index}:state`, 'ok');
    expect(marks(row)).toBe('');
    // A device that never tells a state has none to wait for; one without a row of its own can't show any.
    expect(marks(shown(storedDevice({ type: 'IT', data: 'shutter' })))).toBe('');
    expect(marks(shown(storedDevice({ type: 'XX' })))).toBe('unknown');
  });

  it('offers a detail screen where its kind has one', () => {
    const plain = storedDevice({ type: 'IT' });
    const device = storedDevice({ type: 'HU' });
    const button = (row: HTMLElement) => row.querySelector<HTMLElement>('.icon-btn')!;
    // `Row` claims a detail view for both devices, so the difference comes from `_canOpenDetail`,
    // which asks the factory of detail screens about the kind.
    expect(button(shown(plain, new Row(plain))).hidden).toBe(true);
    const row = new Row(device);
    const element = shown(device, row);
    expect(button(element).hidden).toBe(false);
    press(button(element));
    expect(row.opened).toBe(1);
  });

  it('goes back to the known states when a command fails', () => {
    const device = storedDevice({});
    const row = new Row(device);
    shown(device, row);
    row.fail();
    // Nothing was drawn through `_onUpdate` before, so both entries come from the refresh that
    // follows the notice.
    expect(row.drawn).toEqual(['state', 'level']);
    expect(document.querySelector('.noty')?.textContent).toContain('Lamp');
  });
});

describe('the row of a LAN device', () => {
  // Makes the protected reading and sending callable from the test.
  class Fan extends MIpListItem {
    protected readonly look = plainLook();
    run = () => this.send('on');
    read = () => this._updateStates();
  }
  it('reads nothing and reports a failed command when its home gateway or its vendor is unknown', () => {
    for (const fields of [
      { gateway: 99, mod: 'siegenia' },
      { gateway: 1, mod: 'nobody' },
    ]) {
      const device = storedDevice(fields);
      const row = new Fan(device);
      shown(device, row);
      row.read();
      // The page is not emptied between the two passes, so a notice from the first would hide a
      // missing one in the second.
      document.querySelector('.noty')?.remove();
      row.run();
      expect(document.querySelector('.noty')).not.toBeNull();
    }
  });
});

describe('the row of a sensor', () => {
  // Sets the states after rendering, so what is checked is the result of an update and not of the
  // first drawing.
  function sensor(fields: Partial<DeviceInfo>, states: StateMap): HTMLElement {
    const device = storedDevice({ type: 'HM', ...fields });
    const row = shown(device);
    CommandHandler.setStates(device, states);
    return row;
  }

  // The capacity cases lie on either side of each change of picture: 10 is still low, 5 is empty.
  // For "ip_water" moisture alone is enough for the water picture. The state "../../x" must lose
  // its dots and slashes, or it would lead out of the folder "contact".
  it.each<[Partial<DeviceInfo>, StateMap, string]>([
    [{ data: 'capacity' }, { state: 60 }, 'capacity/full.png'],
    [{ data: 'capacity' }, { state: 30 }, 'capacity/middle.png'],
    [{ data: 'capacity' }, { state: 10 }, 'capacity/low.png'],
    [{ data: 'capacity' }, { state: 5 }, 'capacity/empty.png'],
    [{ data: 'water' }, { state: 'dry' }, 'water/ok.png'],
    [{ data: 'ip_water' }, { water: false, moisture: true }, 'water/water.png'],
    [{ data: 'ip_water' }, { water: false }, 'water/ok.png'],
    [{ data: 'ip_pmfs' }, { powerMainsFailure: true }, 'energymeter_s/on.png'],
    [{ data: 'ip_siren' }, {}, 'siren/stateless.png'],
    [{ data: 'ip_contact', _target: 'window' }, { state: 'open' }, 'window/open.png'],
    [{ data: 'ip_contact' }, { state: '../../x' }, 'contact/x.png'],
  ])('%j with %j shows %s', (fields, states, picture) => expect(icon(sensor(fields, states))).toBe(picture));

  it('shows the trouble that one common state names', () => {
    expect(warnings(sensor({ data: 'ip_contact' }, { error: 'timeout' }))).toEqual(['timeout']);
    expect(warnings(sensor({ data: 'ip_contact' }, { error: 'low_bat' }))).toEqual(['battery']);
    expect(warnings(sensor({ data: 'ip_contact', _ver: 'k2+' }, { lowbat: true, sabotage: false }))).toEqual([
      'battery',
    ]);
  });

  it('shows the values that its kind measures', () => {
    const values = (row: HTMLElement) =>
      [...row.querySelectorAll('.device-row-value')].map((value) => value.textContent);
    expect(values(sensor({ data: 'temp' }, { temp: 21.5 }))).toEqual(['21.5 °C']);
    // A value not yet told keeps its place as "?", and so does one out of range, such as a
    // capacity of 150 below.
    expect(values(sensor({ data: 'ip_weather3' }, { temperature: 3 }))).toEqual(['3 °C', '? %']);
    expect(values(sensor({ data: 'ip_ste2' }, {}))).toHaveLength(3);
    expect(values(sensor({ data: 'capacity' }, { state: 150 }))).toEqual(['? %']);
  });
});

it('two lists of the same 300 devices leave no subscription behind', { timeout: 30_000 }, () => {
  const devices = Array.from({ length: 300 }, () => storedDevice({ type: 'HM', data: 'ip_contact' }));
  const counted = new Set<unknown>();
  // Bound before the spy replaces the method; otherwise the mock would call itself without end.
  const subscribe = CommandHandler.subscribeForDevice.bind(CommandHandler);
  const spy = vi.spyOn(CommandHandler, 'subscribeForDevice').mockImplementation((...args) => {
    const subscription = subscribe(...args);
    counted.add(subscription);
    const unsubscribe = (): void => {
      counted.delete(subscription);
      subscription.unsubscribe();
    };
    // The row gets this wrapper to end its subscription, so the set shrinks only when a row really
    // lets go.
    return { unsubscribe };
  });
  const lists = [1, 2].map(() => devices.map((device) => MDeviceListItemViewFactory.getView(device)!));
  // Making a row must not subscribe; only `render` does, once per row, which gives 2 × 300 = 600.
  expect(counted.size).toBe(0);
  for (const row of lists.flat()) row.render(document.createElement('div'));
  expect(counted.size).toBe(600);
  for (const row of lists.flat()) destroy(row);
  expect(counted.size).toBe(0);
  spy.mockRestore();
});
