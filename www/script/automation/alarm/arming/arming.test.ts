/*
 * Plays the alarm's screens against a simulated home and compares three things: the rules active
 * at the primary gateway, the gateways that are locked, and what the notice says. Taps go through
 * the pages as a user's would, while keys, other phones and broken gateways are played by changing
 * the simulated gateways directly. The app learns of such a change only when it asks or when a
 * test triggers an event, so the order of change, event and tap decides what a test proves. Tests
 * start from two gateways, home and upstairs; those on the older alarm save another home over it
 * first.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { gatewayIndex, homeConfig } from '../../../../../simulator/config';
import type { SimulatedGateway } from '../../../../../simulator/gateway/gateway';
import type { GatewayKey } from '../../../../../simulator/household';
import { button, loseAnswer, notice, settled, tapOn, useHome } from '../../../../../simulator/test-road';
import { SystemData } from '../../../../modules/systemdata';
import { type Task, taskManager } from '../../../../modules/taskmanager';
import { MRemoteHandler } from '../../../core/modes';
import type { GatewayRecord } from '../../../core/records';
import { storage } from '../../../core/storage';
import { press } from '../../../devices/testing';
import { type AlarmMode, isArmed, MAlarmWatch, prepareAlarm } from '../../../services/alarm';
import { MGateway } from '../../../services/gateway';
import { MHeartbeat } from '../../../services/heartbeat';
import { MEvents } from '../../../ui/events';
import { MPageHandler } from '../../../ui/pages';
import { openScreen } from '../../../ui/routes';
import { saveDelay } from '../delays';
import { forgetFailures } from './told';
import '..';
import '../../tasks';

const simulated = useHome();
/**
 * The live records of the simulated gateway: writing active here arms or disarms without telling
 * the app. Rule 9999 belongs to absence mode, 9997 to presence mode and 9998 to the pre-alarm.
 */
const rules = () => simulated.home.gateways.home.records.rle as Map<string, { active: string; trigger: unknown[] }>;
const armed = (): string[] => [...rules()].filter(([, { active }]) => active === '1').map(([id]) => id);
/**
 * The app's own record of a gateway, apart from the simulated one in simulated.home. The key must
 * belong to a gateway that SystemData holds, since the exclamation mark hides an empty result.
 */
const record = (key: GatewayKey): GatewayRecord =>
  SystemData.getGateways(({ index }) => index === gatewayIndex(key))[0]!;
/**
 * Reads the lock at the simulated gateways themselves, not what the app believes of it. The empty
 * array drops a gateway from the list, so with both locked the result is home, upstairs.
 */
const locked = (): string[] =>
  Object.entries(simulated.home.gateways).flatMap(([key, { isLocked }]) => (isLocked ? key : []));
/** Pages take a moment to go. */
const closed = () =>
  settled(() => expect([...document.querySelectorAll('.page')].map(({ id }) => id)).toEqual(['below']));
/** Who asks for the alarm's state hears of each change. */
const changed = vi.fn();
// Registered once for the whole run, so its calls add up over the tests unless they are cleared
// before each.
MEvents.on(MEvents.ALARM_UPDATE, changed);

/**
 * Spreads the PIN into single taps: 4861 becomes 4, 8, 6, 1 and then the button named by word. It
 * waits for the pad first, because opening a screen is not awaited.
 */
async function type(pin: string, word: string): Promise<void> {
  await settled(() => expect(document.querySelector('.pin-pad')).not.toBeNull());
  await tapOn(...pin, word);
}
/**
 * Returns once the PIN is entered, not once the alarm is armed. A test has to wait for the page to
 * close, or for a notice, before it looks at rules and locks.
 */
async function arm(pin = '4861', mode: AlarmMode = 'absence'): Promise<void> {
  openScreen('alarm-selection', record('home'));
  await tapOn(`${mode} mode`);
  await type(pin, 'activate');
}

beforeEach(async () => {
  // A failed arming stays told until the next PIN, so it could otherwise turn up among the notices
  // of the following test.
  forgetFailures();
  // Comes before any use of record, which looks the gateways up in SystemData.
  SystemData.save(homeConfig(['home', 'upstairs']));
  const { mac } = simulated.home.gateways.upstairs.about;
  // The primary has a number of its own for it.
  simulated.home.gateways.home.records.gtw.set('7', { type: 'uxa', mac });
  // Awaited before the spy is cleared, so that changes reported during the preparation don't count
  // as the test's own.
  await prepareAlarm(record('home'));
  changed.mockClear();
});

describe('arming', () => {
  // Two attempts from outside: the first is refused before any PIN pad and leads back to the page
  // below, the second arms. The saved delay of 60 shows that no countdown holds up arming over the
  // cloud.
  it('by way of the cloud needs leave, and waits for nobody', async () => {
    // Without one, a gateway lets nobody in from outside.
    for (const key of ['home', 'upstairs'] as const) {
      // The password goes to both sides, the gateway and the app's record of it. If they differed,
      // arming would fail as it does for the gateway that wants another password.
      simulated.home.gateways[key].password = 'secret';
      record(key).info.password = 'secret';
    }
    vi.spyOn(MRemoteHandler, 'isRemote').mockReturnValue(true);
    saveDelay(record('home'), 'presence', 60);
    openScreen('alarm-selection', record('home'));
    await settled(() => expect(notice()).toContain('cannot be armed/unarmed over the cloud'));
    expect(MPageHandler.list()).toEqual(['below']);
    // Set at the primary alone, and yet both gateways get locked afterwards.
    simulated.home.gateways.home.settings.rcs = 1;
    await arm('4861', 'presence');
    await closed();
    expect([armed(), locked()]).toEqual([['9997'], ['home', 'upstairs']]);
  });

  // Both ways lead to the same armed and locked home, but only in the first has the app locked the
  // gateways itself.
  it.each(['the app', 'a key since the last heartbeat'])(
    'the PIN opens all gateways that %s has locked',
    async (by) => {
      if (by === 'the app') {
        await arm();
        await closed();
      } else {
        // The heartbeat has to be over before the rule and the locks are changed. What the app
        // remembers from it is then out of date, and the locks must be looked up anew when the PIN
        // is entered.
        const beat = vi.fn();
        MEvents.on(MEvents.HEARTBEAT_OK, beat);
        MHeartbeat.beatAtOnce();
        await settled(() => expect(beat).toHaveBeenCalled());
        rules().get('9999')!.active = '1';
        for (const key of ['home', 'upstairs'] as const) simulated.home.gateways[key].isLocked = true;
      }
      expect([armed(), locked()]).toEqual([['9999'], ['home', 'upstairs']]);
      openScreen('alarm-selection', record('home'));
      await type('4861', 'deactivate');
      await settled(() => expect(button('yes')).toBeDefined());
      // Disarmed already, while the question is still open.
      expect([armed(), locked()]).toEqual([[], ['home', 'upstairs']]);
      // The locks open only with this answer; the rule was switched off by the PIN alone.
      await tapOn('yes');
      await closed();
      expect([armed(), locked()]).toEqual([[], []]);
    },
  );

  // The PIN has disarmed absence mode, and then presence mode is armed from elsewhere before the
  // question is answered. The gateways must stay locked, whether the app hears of it by an event
  // or has to find out after the user's yes.
  it.each([
    ['which the gateway tells', true],
    ['of which no message comes', false],
  ])('opens nothing when somebody else arms while the question stands, %s', async (_case, isTold) => {
    await arm();
    await closed();
    openScreen('alarm-selection', record('home'));
    await type('4861', 'deactivate');
    await settled(() => expect(button('yes')).toBeDefined());
    rules().get('9997')!.active = '1';
    // With the event the question must go away by itself. Without it the user still says yes, and
    // that yes must not open anything.
    if (isTold) MEvents.trigger(MEvents.ALARM_UPDATE);
    else await tapOn('yes');
    await closed();
    // Looked at separately, because closed only knows of pages and a dialog could still stand
    // above them.
    await settled(() => expect(document.querySelector('.dialog')).toBeNull());
    expect([locked(), notice()]).toEqual([['home', 'upstairs'], 'Presence Mode: Alarm has been activated.']);
  });

  // No yes is tapped here: the page closes by itself and the lock remains.
  it('leaves a single gateway locked without a question', async () => {
    rules().get('9997')!.active = '1';
    simulated.home.gateways.home.isLocked = true;
    MHeartbeat.beatAtOnce();
    // Makes sure that the app knows of the lock, so that the missing question is not just a lack
    // of knowledge.
    await settled(() => expect(MHeartbeat.getLockedGateways()).toHaveLength(1));
    openScreen('alarm-selection', record('home'));
    await type('4861', 'deactivate');
    await closed();
    expect([armed(), locked()]).toEqual([[], ['home']]);
  });

  // When disarming, a wrong PIN closes the page and leaves the rule active. When arming, the pad
  // stays open for another try, as the test with differing PINs shows.
  it('stays with a wrong PIN, which is told with what is still armed', async () => {
    rules().get('9997')!.active = '1';
    openScreen('alarm-selection', record('home'));
    await type('1111', 'deactivate');
    await closed();
    expect([armed(), notice()]).toEqual([['9997'], expect.stringMatching(/Alarm not deactivated.*PIN is invalid/)]);
  });

  it('tells of a wrong PIN at once, while another gateway takes its time', async () => {
    rules().get('9997')!.active = '1';
    // This promise never settles, so the notice can only appear if the refusal of the PIN doesn't
    // wait for the search for locked gateways.
    vi.spyOn(MHeartbeat, 'findLockedGateways').mockReturnValue(new Promise(() => {}));
    openScreen('alarm-selection', record('home'));
    await type('1111', 'deactivate');
    await settled(() => expect(notice()).toContain('PIN is invalid'));
  });

  // Arms twice with a delay of one second: the first time it is cancelled during the countdown,
  // the second time it runs to its end.
  it('waits for who leaves the house, and not for who has thought better of it', async () => {
    saveDelay(record('home'), 'absence', 1);
    await arm();
    await tapOn('cancel');
    await closed();
    await settled(() => expect(notice()).toContain('deactivated'));
    // Longer than the delay of one second, so a countdown that outlived the cancelling would have
    // armed the rule by now.
    await new Promise((resolve) => setTimeout(resolve, 1100));
    expect(armed()).toEqual([]);
    await arm();
    // While the countdown is on the screen the gateway's rule is still off; it is switched on only
    // after the seconds have run out.
    await settled(() => expect(document.querySelector('.countdown')?.textContent).toContain('1'));
    expect(armed()).toEqual([]);
    await closed();
    expect(armed()).toEqual(['9999']);
  });

  // Going back while upstairs still owes its answer must end the arming for good, even though the
  // answer arrives later.
  it('ends with the pad, also while the PIN is checked', async () => {
    simulated.home.gateways.upstairs.delay = 200;
    const asked = vi.spyOn(simulated.home.gateways.upstairs, 'answer');
    await arm();
    // Without this wait the page could be left before the check of the PIN has begun, and the test
    // would prove nothing about a check under way.
    await settled(() => expect(asked).toHaveBeenCalled());
    MPageHandler.back();
    // Twice the gateway's delay of 200 ms, so the late answer is in before the result is looked
    // at.
    await new Promise((resolve) => setTimeout(resolve, 400));
    expect([armed(), locked()]).toEqual([[], []]);
  });

  // One gateway has the PIN 1111 while 4861 is typed. Neither rule nor lock may change then, also
  // when only the second gateway disagrees, so the PINs have to be checked before anything is
  // switched.
  it.each([
    ['its own', 'home', 'The entered PIN is invalid'],
    ['another', 'upstairs', 'different alarm PINs'],
  ] as const)('needs the PIN of every gateway: %s', async (_case, key, told) => {
    simulated.home.gateways[key].pin = '1111';
    await arm();
    await settled(() => expect(notice()).toContain(told));
    expect([armed(), locked(), document.querySelector('.noty-close')]).toEqual([[], [], null]);
    simulated.home.gateways[key].pin = '4861';
    // Typed into the pad that is still open, without opening the screen again; the earlier notice
    // must be gone after the success.
    await type('4861', 'activate');
    await closed();
    expect(notice()).not.toContain(told);
  });

  // Only upstairs is broken, and before arming starts. The healthy primary must then stay disarmed
  // and unlocked too, and the notice must name the gateway at fault.
  it.each<[string, string, (gateway: SimulatedGateway) => unknown]>([
    ['does not answer', 'Failed to retrieve', ({ ip }) => simulated.home.removeHost(ip)],
    ['wants another password', 'password protected', (gateway) => Object.assign(gateway, { password: 'other' })],
    ['is in recovery mode', 'recovery mode', (gateway) => Object.assign(gateway, { isInRecovery: true })],
  ])('names the gateway that %s', async (_case, reason, fail) => {
    fail(simulated.home.gateways.upstairs);
    await arm();
    await settled(() => expect(notice()).toContain(`${record('upstairs').name}: `));
    expect(notice()).toContain(reason);
    expect([armed(), locked()]).toEqual([[], []]);
  });

  // The window's state already fulfils the trigger of the rule, so arming is refused. The list of
  // open sensors comes on the screen before the refusal is told.
  it('is refused by an open window, which is told before', async () => {
    // The same window is needed twice: the app's record gives the id for the trigger, the
    // simulated device gets the state. The name joins the two.
    const window = SystemData.getDevices(({ name }) => name === 'Kitchen window')[0]!;
    const device = simulated.home.gateways.home.devices.find(({ about }) => about.name === window.name)!;
    device.set({ state: 'open' });
    rules().get('9999')!.trigger = [
      { state: { devices: [{ device: { id: window.info.sid } }], data: [{ value: 'state', states: ['open'] }] } },
    ];
    await arm();
    await settled(() => expect(document.querySelector('.open-sensors')?.textContent).toBe('Kitchen window (Kitchen)'));
    await settled(() => expect(notice()).toContain('not armed'));
    expect([armed(), locked()]).toEqual([[], []]);
  });

  // Motion fulfils this trigger just as an open window would, but must not hinder arming. The
  // stored trigger lacks a check; arming adds one that accepts both motion and ok, and keeps state
  // and delay as they were.
  it('doesn’t wait until nobody moves, also with a sensor that an older version has stored', async () => {
    const sensor = simulated.home.gateways.home.devices.find(({ about }) => about.name === 'Motion sensor')!;
    sensor.set({ state: 'motion' });
    const state = { devices: [{ device: { id: sensor.about.sid } }], data: [{ value: 'state', states: ['motion'] }] };
    rules().get('9999')!.trigger = [{ state, delay: '30' }];
    await arm();
    await closed();
    const check = [{ value: 'state', states: ['motion', 'ok'] }];
    expect(rules().get('9999')).toMatchObject({ active: '1', trigger: [{ state: { ...state, check }, delay: '30' }] });
  });

  // The open window is in the trigger of 9998 only, so the pre-alarm is refused while 9999 is
  // armed. The pad then stays and offers to deactivate instead of closing as after a full success.
  it('is told as it is when only one of both rules is taken', async () => {
    SystemData.addDevice({ name: 'Guarded', info: { sys: 'uxa', data: 'd2-06-10', address: '05A1', gateway: 1 } });
    const { devices } = simulated.home.gateways.home;
    const window = devices.find((device) => device.about.name === 'Kitchen window')!;
    window.set({ state: 'open' });
    const data = [{ value: 'state', states: ['open'] }];
    rules().get('9998')!.trigger = [{ state: { devices: [{ device: { id: window.about.sid } }], data } }];
    await arm();
    await settled(() => expect(button('deactivate')).toBeDefined());
    expect([armed(), notice()]).toEqual([['9999'], expect.stringContaining('Prealarm not armed')]);
  });

  describe('with a window that stands open to the alarm, but not to the pre-alarm', () => {
    const lock = () => document.querySelector('.arming-state')?.textContent;
    // The reverse of the test before: the open window now stands in the trigger of 9999, so the
    // pre-alarm can be armed and the alarm itself can't.
    beforeEach(() => {
      SystemData.addDevice({ name: 'Guarded', info: { sys: 'uxa', data: 'd2-06-10', address: '05A1', gateway: 1 } });
      const window = simulated.home.gateways.home.devices.find(({ about }) => about.name === 'Kitchen window')!;
      window.set({ state: 'open' });
      const data = [{ value: 'state', states: ['open'] }];
      rules().get('9999')!.trigger = [{ state: { devices: [{ device: { id: window.about.sid } }], data } }];
    });

    // The half-armed state must look the same whether this phone caused it or merely finds it on
    // opening the screen.
    it.each(['the PIN', 'a key'])('says after %s what is not armed, and offers both', async (by) => {
      if (by === 'the PIN') {
        await arm();
        await settled(() => expect(notice()).toContain('Alarm not armed'));
      } else {
        rules().get('9998')!.active = '1';
        openScreen('alarm-selection', record('home'));
      }
      await settled(() => expect(lock()).toBe('Partly activated'));
      expect(document.querySelector('.arming-lack')?.textContent).toContain('Alarm not armed');
      // A button that isn't there gives undefined, so this asks for both at once.
      expect([button('activate'), button('deactivate')]).not.toContain(undefined);
      await type('4861', 'deactivate');
      await closed();
      expect(armed()).toEqual([]);
    });
  });

  // Missing sensors don't prevent arming: the rule becomes active and the notice carries the
  // warning. An empty trigger and one whose only device is unknown are told in different words.
  it.each([
    ['none', [], 'nothing is guarded'],
    ['one that has been deleted', [{ state: { devices: [{ device: { id: '4711' } }] } }], 'no longer exist'],
  ])('says what is not guarded: %s', async (_case, trigger, told) => {
    rules().get('9999')!.trigger = trigger;
    await arm();
    await closed();
    expect([armed(), notice()]).toEqual([['9999'], expect.stringContaining(told)]);
  });

  it('needs no room in the phone’s storage', async () => {
    saveDelay(record('home'), 'absence', 1);
    openScreen('alarm-selection', record('home'));
    await tapOn('absence mode');
    // Storage fails only from here on, after the delay has been saved and the mode chosen. The
    // countdown and the arming that follow must manage without writing.
    vi.spyOn(storage, 'setItem').mockImplementation(() => {
      throw new DOMException('full', 'QuotaExceededError');
    });
    await type('4861', 'activate');
    await closed();
    expect(armed()).toEqual(['9999']);
  });

  // The gateway carries the request out and only its answer is lost, so the phone can't know
  // whether the alarm is armed and must say so.
  it('is unknown when an answer is lost, until the gateway has told', async () => {
    const { home } = simulated.home.gateways;
    const answer = home.answer.bind(home);
    let isLost = false;
    vi.spyOn(home, 'answer').mockImplementation(async (request) => {
      const reply = await answer(request);
      // Stays true once a request to activate has been seen, so the later answers get lost as well
      // until the test resets it. Otherwise the next question would clear up the state at once.
      isLost ||= request.body.includes('"activate"');
      if (isLost) throw new Error('the phone has left the Wi-Fi');
      return reply;
    });
    await arm();
    await settled(() => expect(document.querySelector('.arming-state')?.textContent).toBe('Unknown status'));
    isLost = false;
    MEvents.trigger(MEvents.HEARTBEAT_OK);
    await settled(() => expect(document.querySelector('.arming-state')?.textContent).toBe('Alarm activated'));
  });

  // The failure of absence mode must outlast the success of presence mode: it waits beneath the
  // newer notice and shows again when that is pressed away. Only the next PIN removes it.
  it('that has failed stays told until the next PIN, also when another mode is armed', async () => {
    const { home } = simulated.home.gateways;
    saveDelay(record('home'), 'absence', 1);
    await arm();
    await settled(() => expect(document.querySelector('.countdown')).not.toBeNull());
    // Takes the phone off the network during the countdown, so the arming at its end can't reach
    // the gateway.
    simulated.home.phoneWifi = '';
    await settled(() => expect(notice()).toContain('Absence Mode: Alarm not armed'));
    simulated.home.phoneWifi = 'Home';
    // Switches the rule at the gateway itself, as a key would, without any request from this
    // phone.
    home.automation.switchRule('9997', true);
    MEvents.trigger(MEvents.HEARTBEAT_OK);
    await closed();
    await settled(() => expect(notice()).toBe('Presence Mode: Alarm has been activated.'));
    press(document.querySelector('.noty'));
    await settled(() => expect(notice()).toContain('Absence Mode: Alarm not armed'));
    openScreen('alarm-selection', record('home'));
    await type('4861', 'deactivate');
    await closed();
    await settled(() => expect(notice()).toBe('Alarm has been deactivated.'));
    // With the last notice pressed away none may follow, which shows that the PIN has cleared the
    // old failure.
    press(document.querySelector('.noty'));
    await settled(() => expect(document.querySelector('.noty')).toBeNull());
  });

  // An active rule alone is no proof of success: 9997 is on, but the user wanted 9999. The notice
  // must speak of absence mode as not activated.
  it('is no success when the phone has slept over it and another one has armed the other mode', async () => {
    saveDelay(record('home'), 'absence', 1);
    await arm();
    await settled(() => expect(document.querySelector('.countdown')).not.toBeNull());
    simulated.home.gateways.home.automation.switchRule('9997', true);
    // Bound before the spy is set, as the replacement would otherwise call itself without end.
    const now = Date.now.bind(Date);
    // Puts the clock a minute ahead, far beyond the countdown of one second, as if the phone had
    // slept through its end.
    vi.spyOn(Date, 'now').mockImplementation(() => now() + 60_000);
    await closed();
    await settled(() => expect(notice()).toContain('Absence Mode: The alarm could not be activated'));
  });

  it('is no success when another phone disarms before all gateways are locked', async () => {
    const { home, upstairs } = simulated.home.gateways;
    const answer = upstairs.answer.bind(upstairs);
    vi.spyOn(upstairs, 'answer').mockImplementation((request) => {
      // The request to lock upstairs serves as the moment between arming and the last lock: the
      // rule goes off again just then, and the app must report the disarming rather than a
      // success.
      if (request.path === '/lock') home.automation.switchRule('9999', false);
      return answer(request);
    });
    await arm();
    await closed();
    expect(notice()).toContain('Absence Mode: Disarmed');
  });

  // The key arms presence mode during the countdown without an event. Cancelling must end only the
  // user's own arming, and then tell what the gateway has meanwhile.
  it('after the user has thought better of it, a key counts all the same', async () => {
    saveDelay(record('home'), 'absence', 5);
    await arm();
    await settled(() => expect(document.querySelector('.countdown')).not.toBeNull());
    simulated.home.gateways.home.automation.switchRule('9997', true);
    await tapOn('cancel');
    await settled(() => expect(notice()).toBe('Presence Mode: Alarm has been activated.'));
  });

  // The lock was carried out although its answer is missing, so the app must not report that
  // gateway as open.
  it('tells of no open gateway when only the answer to its lock got lost', async () => {
    loseAnswer(simulated.home, '/lock');
    await arm();
    await closed();
    expect([armed(), locked(), notice()]).toEqual([
      ['9999'],
      ['home', 'upstairs'],
      expect.stringContaining('been activated'),
    ]);
    expect(document.body.textContent).not.toContain('not locked');
  });

  it('is told as it is when a gateway then refuses to be locked', async () => {
    const { upstairs } = simulated.home.gateways;
    const answer = upstairs.answer.bind(upstairs);
    vi.spyOn(upstairs, 'answer').mockImplementation((request) => {
      // The PIN changes only when the lock is requested, after the earlier check has accepted it.
      // The rule is therefore armed already, and what remains is an armed alarm with one gateway
      // open.
      if (request.path === '/lock') upstairs.pin = '1111';
      return answer(request);
    });
    await arm();
    await settled(() => expect(button('deactivate')).toBeDefined());
    expect([armed(), locked()]).toEqual([['9999'], ['home']]);
    await settled(() => expect(notice()).toContain('not locked'));
    expect(document.querySelector('.noty-close')).toBeNull();
    expect(changed).toHaveBeenCalled();
  });
});

// Runs outside the group above but with the same preparation, since the first beforeEach holds for
// the whole module. The type is removed before arming, so both arming and disarming have to
// recognise the rules without it.
it('can be disarmed when its rules were stored without a type', async () => {
  for (const rule of rules().values()) Object.assign(rule, { type: undefined });
  await arm();
  await closed();
  expect(armed()).toEqual(['9999']);
  openScreen('alarm-selection', record('home'));
  await type('4861', 'deactivate');
  await tapOn('yes');
  await closed();
  expect(armed()).toEqual([]);
});

// A tile means that its pad is opened before the key acts; without one the first screen stays. In
// the last row the rule is already on, so that first screen is the pad itself.
it.each([
  ['a pad that would now disarm', 'absence mode', '9999', true],
  ['the choice of what is to be guarded', undefined, '9997', true],
  ['a pad that would now arm', undefined, '9999', false],
])('a key that is faster closes %s', async (_case, tile, id, on) => {
  const { automation } = simulated.home.gateways.home;
  if (!on) automation.switchRule(id, true);
  openScreen('alarm-selection', record('home'));
  if (tile) await tapOn(tile);
  // Waits for what the case needs: the digit 1 shows that a pad is open, the tile that the choice
  // of modes is. The key must not act before that.
  await settled(() => expect(button(tile || !on ? '1' : 'absence mode')).toBeDefined());
  automation.switchRule(id, on);
  // As the gateway tells it to all who listen.
  MEvents.trigger(MEvents.ALARM_UPDATE);
  await closed();
  expect([armed(), notice()]).toEqual([on ? [id] : [], expect.stringContaining(on ? 'been activated' : 'deactivated')]);
});

// The rule changes without an event, so the open choice of modes is out of date. Tapping the tile
// must discover this and close the page without asking for a PIN.
it('a phone that hears no messages is told when it is about to arm what is armed already', async () => {
  openScreen('alarm-selection', record('home'));
  await settled(() => expect(button('absence mode')).toBeDefined());
  rules().get('9999')!.active = '1';
  await tapOn('absence mode');
  await closed();
  expect(notice()).toBe('Absence Mode: Alarm has been activated.');
});

// One PIN disarms one mode: the first ends presence mode and brings a new pad for absence mode.
// Only after the second may the notice say that the alarm is deactivated.
it('with both modes armed, nobody is told that the alarm is off before it is', async () => {
  for (const id of ['9997', '9999']) rules().get(id)!.active = '1';
  openScreen('alarm-selection', record('home'));
  await type('4861', 'deactivate');
  await settled(() => expect(notice()).toBe('Presence Mode: Disarmed'));
  await settled(() => expect(document.querySelectorAll('.pin-pad')).toHaveLength(1));
  await type('4861', 'deactivate');
  await closed();
  expect([armed(), notice()]).toEqual([[], expect.stringContaining('deactivated')]);
});

// The trigger has a delay of one second before the siren. Disarming within it must keep the siren
// off; without disarming it must sound.
it.each([
  ['is silent for who types the PIN in time', true],
  ['rings for who does not', false],
])('the front door %s', async (_case, isInTime) => {
  const { devices } = simulated.home.gateways.home;
  const [door, siren] = ['Front door', 'Siren'].map((name) => devices.find(({ about }) => about.name === name)!);
  const address = `address=${siren!.about.address}`;
  const ring = { command: `/cmd?XC_FNC=sendSC&type=HM&${address}&data=triggerAlarm1,0,60,0` };
  const state = { devices: [{ device: { id: door!.about.sid } }], data: [{ value: 'state', states: ['open'] }] };
  Object.assign(rules().get('9999')!, { trigger: [{ delay: '1', state }], actions: [ring] });
  await arm();
  await closed();
  door!.set({ state: 'open' });
  // Setting the state only changes the device; the report is what passes the change on within the
  // gateway.
  simulated.home.gateways.home.report(door!);
  if (isInTime) {
    openScreen('alarm-selection', record('home'));
    await type('4861', 'deactivate');
  }
  // Outlasts the delay of one second, so a siren that is still off by now has really been stopped.
  await new Promise((resolve) => setTimeout(resolve, 1300));
  expect(siren!.states.state).toBe(isInTime ? 'off' : 'on');
});

// Leaving the page doesn't end this countdown, unlike the arming above that ends with its pad. It
// is found running on return, and takes the PIN and cancel to stop.
it('the older alarm counts on when its pad is opened again', async () => {
  SystemData.save(homeConfig(['cellar']));
  const { cellar } = simulated.home.gateways;
  cellar.alarm = { pin: '1234' };
  cellar.tasks.push({ sys: 'GROUP', id: 'FF', active: '0' });
  // The delay is hexadecimal text: 1E is 1 × 16 + 14 = 30, the number the countdown then shows.
  record('cellar').info._alarmDelay = '1E';
  openScreen('alarm');
  await type('1234', 'activate');
  await settled(() => expect(document.querySelector('.countdown')?.textContent).toContain('30'));
  MPageHandler.back();
  await closed();
  openScreen('alarm');
  await settled(() => expect(document.querySelector('.countdown')).not.toBeNull());
  await type('1234', 'cancel');
  await closed();
  expect(cellar.tasks.at(-1)!.active).toBe('0');
});

// The gateway accepts the arming but shows the task as inactive for a while. During the countdown
// the app must count the alarm as armed all the same, and tell of success once the gateway
// confirms it.
it('the older alarm counts as armed while a gateway waits with telling so', async () => {
  SystemData.save(homeConfig(['cellar']));
  const { cellar } = simulated.home.gateways;
  cellar.alarm = { pin: '1234' };
  const task = { sys: 'GROUP', id: 'FF', active: '0' };
  cellar.tasks.push(task);
  record('cellar').info._alarmDelay = '02';
  const answer = cellar.answer.bind(cellar);
  vi.spyOn(cellar, 'answer').mockImplementation(async (request) => {
    const reply = await answer(request);
    if (!request.body.includes('"active":"1"')) return reply;
    // Takes back what the request has just set and restores it after 2.5 seconds, a little longer
    // than the delay of two seconds given as 02.
    task.active = '0';
    setTimeout(() => Object.assign(task, { active: '1' }), 2500);
    return reply;
  });
  openScreen('alarm');
  await type('1234', 'activate');
  await settled(() => expect(document.querySelector('.countdown')).not.toBeNull());
  expect([task.active, isArmed(await MAlarmWatch.ask())]).toEqual(['0', 'armed']);
  await closed();
  await settled(() => expect([task.active, notice()]).toEqual(['1', expect.stringContaining('been activated')]));
});

it('the older alarm stands in the list of tasks, and is not switched or deleted there', async () => {
  SystemData.save(homeConfig(['cellar']));
  const { cellar } = simulated.home.gateways;
  cellar.alarm = { pin: '1234' };
  cellar.tasks.push({ sys: 'GROUP', id: 'FF', active: '0' });
  openScreen('task-list');
  // Failing on a missing card makes settled try again; once the card is there, it is handed back.
  const card = await settled(() => document.querySelector('.automation-card') ?? expect.fail());
  expect(card.textContent).toBe('ALARM: Alarmtask');
  expect([...card.querySelectorAll('[aria-label]')].map(({ ariaLabel }) => ariaLabel)).toEqual(['Edit']);
  const [task] = await new Promise<Task[]>((resolve) =>
    taskManager.getAllTasks([MGateway.getUXA(record('cellar'))!], (_error, tasks) => resolve(tasks)),
  );
  // A function, so that the attempt can be made a second time after the task's flag has changed.
  const refusal = () => new Promise((resolve) => taskManager.setTaskActive(task!, true, resolve));
  expect(await refusal()).toMatchObject({ msg: 'pin error' });
  // As an app does that doesn't know it for the alarm.
  task!.isAlarmTask = false;
  expect(await refusal()).toMatchObject({ msg: 'pin error' });
  expect(cellar.tasks.at(-1)!.active).toBe('0');
});

describe('of two older gateways', () => {
  const state = (): string => document.querySelector('.arming')?.textContent ?? '';
  // The two keep their state differently: the cellar as text in the task pushed last, the workshop
  // as a boolean. A pair of 1 and true means that both are armed.
  const active = () => {
    const { cellar, workshop } = simulated.home.gateways;
    return [cellar.tasks.at(-1)!.active, workshop.alarm.active];
  };
  beforeEach(async () => {
    SystemData.save(homeConfig(['cellar', 'workshop']));
    const { cellar, workshop } = simulated.home.gateways;
    cellar.alarm = { pin: '1234' };
    cellar.tasks.push({ sys: 'GROUP', id: 'FF', active: '0' });
    Object.assign(workshop, { pin: '1111', alarm: { active: false } });
    // What is still being asked of the home before counts no more.
    await MAlarmWatch.ask();
  });

  // The cellar has the PIN 1234 and the workshop 1111, so one entry reaches only one of them and
  // leaves the home partly activated. The pad stays open for the second PIN, and disarming works
  // the same way in the other order.
  it('each is armed, and disarmed, with its own PIN', async () => {
    openScreen('alarm');
    await settled(() => expect(state()).toContain('Disarmed'));
    await type('1234', 'activate');
    await settled(() => expect(state()).toContain('Partly activated'));
    expect(notice()).toContain(`${record('workshop').name}: The entered PIN is invalid`);
    await type('1111', 'activate');
    await closed();
    expect([active(), notice()]).toEqual([['1', true], expect.stringMatching(/been activated.*nothing is guarded/)]);
    openScreen('alarm');
    await settled(() => expect(state()).toContain('Alarm activated'));
    await type('1111', 'deactivate');
    await settled(() => expect(state()).toContain('Partly activated'));
    await type('1234', 'deactivate');
    await closed();
    expect([active(), notice()]).toEqual([['0', false], expect.stringContaining('deactivated')]);
  });

  // Two digits are typed while the workshop is silent, and the other two after the state on the
  // screen has been checked. They must still add up to 1234 and disarm the cellar.
  it('one that is off keeps nobody from disarming the other, and is named', async () => {
    const { cellar, workshop } = simulated.home.gateways;
    workshop.isSilent = true;
    cellar.tasks.at(-1)!.active = '1';
    openScreen('alarm');
    await settled(() => expect(state()).toContain('Unknown status'));
    await tapOn('1', '2');
    await settled(() => expect(state()).toContain(`Alarm activated${record('workshop').name}: Unknown status`));
    await tapOn('3', '4', 'deactivate');
    await settled(() => expect(active()[0]).toBe('0'));
    await settled(() => expect(notice()).toContain(`${record('workshop').name}: Unknown status`));
  });

  it('one that answers at last takes nobody’s digits away', async () => {
    const { workshop } = simulated.home.gateways;
    workshop.isSilent = true;
    openScreen('alarm');
    await settled(() => expect(state()).toContain(`Disarmed${record('workshop').name}: Unknown status`));
    await tapOn('1', '2');
    // The answer arrives in the middle of typing. The state on the screen must follow it, while
    // the digits 1 and 2 remain for the rest of the PIN.
    workshop.isSilent = false;
    MEvents.trigger(MEvents.HEARTBEAT_OK);
    await settled(() => expect(state()).not.toContain('Unknown status'));
    await tapOn('3', '4', 'activate');
    await settled(() => expect(active()[0]).toBe('1'));
  });

  // The workshop is silent when the PIN is entered and comes back disarmed during the cellar's 30
  // seconds. The notice must then name it, and not leave this to the countdown page.
  it('one that comes back disarmed while the seconds run is told of for good', async () => {
    const { workshop } = simulated.home.gateways;
    workshop.isSilent = true;
    record('cellar').info._alarmDelay = '1E';
    openScreen('alarm');
    await settled(() => expect(state()).toContain('Disarmed'));
    await type('1234', 'activate');
    await settled(() => expect(document.querySelector('.countdown')).not.toBeNull());
    workshop.isSilent = false;
    MEvents.trigger(MEvents.HEARTBEAT_OK);
    await settled(() => expect(notice()).toContain(`Partly activated${record('workshop').name}: Disarmed`));
  });

  it('the pad follows another phone, also while the seconds run', async () => {
    // With the same PIN for both, one entry arms the two gateways together.
    simulated.home.gateways.workshop.pin = '1234';
    // A number here and hexadecimal text for the cellar, but both mean 30 seconds, so the
    // countdown is still running when the other phone disarms.
    simulated.home.gateways.workshop.alarm.delay = 30;
    record('cellar').info._alarmDelay = '1E';
    openScreen('alarm');
    await settled(() => expect(state()).toContain('Disarmed'));
    await type('1234', 'activate');
    await settled(() => expect(document.querySelector('.countdown')).not.toBeNull());
    simulated.home.gateways.cellar.tasks.at(-1)!.active = '0';
    simulated.home.gateways.workshop.alarm.active = false;
    MEvents.trigger(MEvents.HEARTBEAT_OK);
    await settled(() => expect(state()).toContain('Disarmed'));
  });
});
