/*
 * Starts the whole app on stored data and checks the dashboard from outside: it presses what is
 * named on the page, sends events, and reads the pages, notices and dialogs that follow. What a
 * start depends on has to be stored before `open`, which adds the gateways and then calls `start`.
 * Requests go to fakes that answer at once from `answers` and note them in `requests`. The clock
 * is a fake too, so whatever happens later needs `pass`. Some tests replace routes to see which
 * screen is opened without drawing it.
 */
import { afterEach, beforeAll, beforeEach, describe, expect, it, vi } from 'vitest';
import { CommandHandler } from '../../../modules/commandhandler';
import { devicemanager } from '../../../modules/gateway';
import { SystemData } from '../../../modules/systemdata';
import { CFG } from '../../core/config';
import { type Done, type GatewayObject, gatewayError, NO_ANSWER, type Reply } from '../../core/gateway';
import { XC } from '../../core/host';
import { MDemoHandler, MRemoteHandler } from '../../core/modes';
import { RequestFailure } from '../../core/operations';
import type { GatewayInfo } from '../../core/records';
import { runStorage, storage } from '../../core/storage';
import { View } from '../../core/view';
import { press, storedDevice } from '../../devices/testing';
import '../../screens';
import { MAccountHandler } from '../../services/account';
import { MGateway } from '../../services/gateway';
import { MHeartbeat } from '../../services/heartbeat';
import { MStartUpHandler } from '../../services/startup';
import { start } from '../../start';
import { loadTexts } from '../../texts';
import { MEvents } from '../../ui/events';
import { text } from '../../ui/markup';
import { MNoty } from '../../ui/noty';
import { MPageHandler } from '../../ui/pages';
import { addRoutes, openScreen } from '../../ui/routes';
import { MViewPage } from '../../ui/viewpage';
import { addDevice } from '../adding';
import { offered } from '../entries';
import { openAccount } from './account';
import { menuEntries } from './entries';

/** What the gateways answer to each request; an error where there is nothing. */
let answers: Record<string, Reply | undefined>;
let requests: [ip: string, target: string, params: unknown][];

const gatewayAt = (ip: string): GatewayObject =>
  ({
    _ip: ip,
    _gateway: SystemData.getGateways(({ info }) => info.ip === ip)[0],
    getStates: () => {},
    _executeRequest(target, params, _options, done) {
      requests.push([ip, target, params]);
      // An empty list or object counts as a success, undefined as an error. The cases with
      // `GetAll` rely on that difference.
      const answer = answers[target];
      if (answer) done(null, answer);
      else done({ code: 'FFFFFF', msg: '', message: '' });
    },
  }) as Partial<GatewayObject> as GatewayObject;

class Simple extends View {
  render(container: HTMLElement): void {
    container.append('simple');
  }
}

beforeAll(async () => {
  await loadTexts('en');
  // Under the test's clock nobody waits for a script.
  await import('../lists/pages');
});
beforeEach(() => {
  vi.useFakeTimers();
  // These entries keep the start free of other pages and dialogs. A test about one of them
  // overwrites or removes it before it calls `open`. The news are stored as digits without dots:
  // 1.2.3 would become 123.
  storage.setItem('eulaAccepted', true);
  storage.setItem('whatsnew', CFG.version.replaceAll('.', ''));
  storage.setItem('confirmedAlarmHint', -1);
  runStorage.setItem('accountAuth', 'Basic aG9tZTpob21l');
  answers = {};
  requests = [];
  vi.spyOn(XC, 'callHost').mockReturnValue(undefined);
  vi.spyOn(MStartUpHandler, 'update').mockReturnValue(undefined);
  vi.spyOn(MGateway, 'getUXA').mockImplementation((record) => (record ? gatewayAt(record.info.ip ?? '') : null));
});
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
  MHeartbeat.stop();
  // Set by plain assignment in the last test, so `restoreAllMocks` wouldn't put it back.
  MDemoHandler._isDemo = false;
});

function open(gateways: Partial<GatewayInfo>[] = [{ hwv: 'C3', _primary: true }], size = [390, 844]): void {
  [window.innerWidth, window.innerHeight] = size as [number, number];
  SystemData.save({});
  for (const [index, info] of gateways.entries()) {
    SystemData.addGateway(`G${index}`, { sys: 'uxa', ip: `10.0.0.${index}`, ...info });
  }
  start();
}
const pass = (milliseconds = 300): Promise<unknown> => vi.advanceTimersByTimeAsync(milliseconds);
/**
 * Buttons in an inert part are passed over, as a user couldn't press them either: behind an open
 * menu or dialog nothing is found.
 */
const named = (name: string): HTMLElement | undefined =>
  [...document.querySelectorAll<HTMLElement>('button, [role=button]')].find(
    (element) => element.textContent?.trim().toLowerCase() === name.toLowerCase() && !element.closest('[inert]'),
  );
const shownText = (selector: string): string | undefined =>
  [...document.querySelectorAll(selector)].at(-1)?.textContent ?? undefined;
const exits = () => vi.mocked(XC.callHost).mock.calls.filter(([, name]) => name === 'exit');

it('opens with all that an older version has stored, also when nothing more can be written', async () => {
  const gateway = { index: 1, name: 'Old', info: { sys: 'uxa', version: 'E1', password: 'secret' } };
  localStorage.setItem('system', JSON.stringify({ gateways: [gateway], rooms: [], devices: [] }));
  // The old data must be stored before this, as from here on each write throws. The error surfaces
  // while time passes, and the dashboard has to stand all the same.
  const written = vi.spyOn(Storage.prototype, 'setItem').mockImplementation(() => {
    throw new DOMException('full', 'QuotaExceededError');
  });
  start();
  // The user is told.
  await expect(pass()).rejects.toThrow('full');
  written.mockRestore();
  expect(named('Alarm')).toBeDefined();
});

describe('the back key', () => {
  const pressBack = async (): Promise<void> => {
    XC._handleBackButton();
    await pass();
  };

  it('closes the menu, then asks once, and leaves the app when the user says so', async () => {
    open();
    press(document.querySelector('.menu-trigger'));
    expect(document.querySelector('.menu-open')).not.toBeNull();
    const takesKeys = (): boolean => !document.querySelector<HTMLElement>('.dashboard-content')?.inert;
    expect(takesKeys()).toBe(false);
    await pressBack();
    expect(document.querySelector('.menu-open')).toBeNull();
    expect(takesKeys()).toBe(true);
    // In each round the first press asks, and neither an alarm update nor a second press may add a
    // dialog or leave the app. After 'No' the question can come again; 'Yes' brings the single
    // exit counted below.
    for (const answer of ['No', 'Yes']) {
      await pressBack();
      MEvents.trigger(MEvents.ALARM_UPDATE);
      await pass();
      await pressBack();
      expect(document.querySelectorAll('.dialog')).toHaveLength(1);
      expect(exits()).toHaveLength(0);
      press(named(answer));
      await pass();
    }
    expect(exits()).toHaveLength(1);
  });

  it('leaves other pages alone', async () => {
    open();
    new MViewPage({ id: 'above', view: new Simple() });
    await pressBack();
    expect(MPageHandler.list()).toEqual(['dashboard']);
    expect(document.querySelector('.dialog')).toBeNull();
  });
});

it('turns to the next tab when a finger swipes over the tiles', () => {
  open();
  const selected = () => document.querySelector('[role=tab][aria-selected=true]')?.getAttribute('aria-label');
  expect(selected()).toBe('Home');
  // From 300 to 150 at the same height is a swipe to the left. The events bubble, so a listener
  // above the tile can take them.
  for (const [name, pageX] of Object.entries({ touchstart: 300, touchmove: 150 })) {
    const event = Object.assign(new Event(name, { bubbles: true }), { touches: [{ pageX, pageY: 0 }] });
    document.querySelector('.home-tab .tile')?.dispatchEvent(event);
  }
  expect(selected()).toBe('Sensors');
});

describe('the menu', () => {
  const keys = (): string[] => offered(menuEntries).map(({ key }) => key);

  // The second case has a C3 as well and still gets no groups, so it isn't enough that one of the
  // gateways could do it.
  it.each<[string, string[], boolean, boolean]>([
    ['a brix alone', ['E2'], false, false],
    ['a K2+ before a K3', ['EA', 'C3'], true, false],
    ['a K3', ['C3'], true, true],
  ])('offers %s what it can do', (_case, models, schedules, groups) => {
    open(models.map((hwv) => ({ hwv })));
    expect([keys().includes('heating_schedules'), keys().includes('add_group')]).toEqual([schedules, groups]);
  });

  it('follows the gateways, and stays open when an entry is refused', async () => {
    open([{ hwv: 'E2', _cloudAccessActive: true }]);
    // An E2 alone has no heating schedules to offer. The event has to bring them into the menu of
    // a dashboard that is already drawn.
    const added = SystemData.addGateway('New', { sys: 'uxa', hwv: 'C3' });
    MEvents.trigger(MEvents.GATEWAY_ADDED, added.index);
    press(document.querySelector('.menu-trigger'));
    // Switched on after the menu has opened, so the entry is there to be pressed and the refusal
    // comes from the press.
    vi.spyOn(MRemoteHandler, 'isRemote').mockReturnValue(true);
    press(named('Heating schedules'));
    expect(document.querySelector('.menu-open')).not.toBeNull();
    expect(shownText('.noty')).toContain('cloud access');
    press(named('Account'));
    expect(document.querySelector('.menu-open')).toBeNull();
  });
});

it('asks for the room of a new device in the order of the rooms, and begins with a room when there is none', async () => {
  open();
  addDevice();
  await vi.waitFor(() => expect(MPageHandler.list()).toEqual(['dashboard', 'room-list', 'room-create']));
  MPageHandler.back(1);
  // Added as C, A, B with the orders 3, 1, 2, so a list in the order of adding would be noticed.
  for (const [name, order] of Object.entries({ C: 3, A: 1, B: 2 })) SystemData.addRoom({ name, type: 'other', order });
  press(document.querySelector('.menu-trigger'));
  press(named('Add device'));
  expect([...document.querySelectorAll('.dialog .list-item')].map((row) => row.textContent)).toEqual(['A', 'B', 'C']);
  // The menu, which closes now, leaves the keys to the question.
  expect(document.activeElement?.matches('.dialog')).toBe(true);
});

it.each<[string, Record<string, string>, boolean, string, unknown]>([
  ['the login without one', { accountAuth: '' }, true, 'login', expect.anything()],
  ['the password first when that is wanted', {}, true, 'account-authorize', expect.anything()],
  ['the account itself', { accountAuthenticated: 'true' }, true, 'account', { title: 'Alex Home', replaces: false }],
  ['the login after a refusal', { accountAuthenticated: 'true' }, false, 'login', expect.anything()],
])('leads to the account: %s', async (_case, stored, isKnown, screen, options) => {
  const opened = vi.fn();
  for (const name of ['login', 'account', 'account-authorize'])
    addRoutes({ [name]: (given: unknown) => opened(name, given) });
  // The defaults stand for a user who is signed in but hasn't given the password; a case changes
  // at most one of them.
  for (const [key, value] of Object.entries({ accountAuthenticated: '', accountUsername: 'Alex Home', ...stored })) {
    runStorage.setItem(key, value);
  }
  // `openAccount` makes its own handlers, so the prototype is replaced. A refusal comes as an
  // error, which `check` turns into null and so into the login. A known account opens with
  // `replaces` false, as no page for signing in lies before it.
  vi.spyOn(MAccountHandler.prototype, 'checkCredentials').mockImplementation((_auth, done) =>
    isKnown ? done(null, { account: 'a@home', name: 'Alex' }) : done(new RequestFailure(401, '')),
  );
  openAccount();
  await pass();
  expect(opened).toHaveBeenCalledExactlyOnceWith(screen, options);
});

it.each([
  ['1263', 1],
  ['9999', 0],
])('after the news of version %s, opens those of a greater one only', (seen, times) => {
  const opened = vi.fn();
  addRoutes({ whatsnew: opened });
  // Takes the place of what `beforeEach` has stored. 1263 is below the app's own number, so the
  // news open once; 9999 is above it and keeps them closed.
  storage.setItem('whatsnew', seen);
  open();
  expect(opened).toHaveBeenCalledTimes(times);
});

const alarmTask = (triggerids: string): object => ({ sys: 'GROUP', id: 'FF', triggerids });
it.each<[string, Reply | undefined, string | undefined]>([
  ['has moved once its task is gone', [], 'has been moved'],
  ['still guards', [alarmTask('01')], 'still guards'],
  ['was never used: nothing', [alarmTask('')], undefined],
  ['may still be there, as no gateway tells: nothing', undefined, undefined],
])('tells who had an older alarm that it %s', async (_what, tasks, told) => {
  storage.removeItem('confirmedAlarmHint');
  // An empty list proves that the task is gone. Undefined makes the request fail, which proves
  // nothing, so no dialog may come.
  answers.GetAll = tasks;
  open([
    { hwv: 'C3', _primary: true },
    { hwv: 'E2', tasks: [{ id: 'FF' }] },
  ]);
  await pass(1000);
  // An empty text is contained in any other, so this can't fail where no dialog is expected; the
  // next line decides there.
  expect(shownText('.dialog') ?? '').toContain(told ?? '');
  expect(!!shownText('.dialog')).toBe(!!told);
  // Nobody has answered the dialog, so nothing may be stored as confirmed.
  expect(storage.getItem('confirmedAlarmHint')).toBeNull();
});

describe('gateways in recovery mode', () => {
  const two = [{ hwv: 'C3', _primary: true }, { hwv: 'C1' }];
  const restarts = () => requests.filter(([, target]) => target === '/restart').map(([ip]) => ip);
  const found = (offline = 0): void => {
    vi.spyOn(MHeartbeat, 'getOfflineGateways').mockReturnValue(SystemData.getGateways().slice(0, offline));
  };
  const confirm = async (): Promise<void> => {
    vi.spyOn(MHeartbeat, 'getRecoveryModeGateways').mockReturnValue(SystemData.getGateways());
    // Two events in a row must lead to one dialog. After the OK just 10 ms pass, which leaves the
    // countdown at 60.
    MEvents.trigger(MEvents.HEARTBEAT_RECOVERY_TRUE);
    MEvents.trigger(MEvents.HEARTBEAT_RECOVERY_TRUE);
    expect(document.querySelectorAll('.dialog')).toHaveLength(1);
    press(named('OK'));
    await pass(10);
  };

  it('are waited for until all of them answer again', async () => {
    answers['/restart'] = {};
    open(two);
    await confirm();
    expect(restarts()).toEqual(['10.0.0.0', '10.0.0.1']);
    expect(shownText('.overlay-text')).toContain('60');
    await pass(1000);
    expect(shownText('.overlay-text')).toContain('59');
    // One gateway is still offline, so the event isn't enough and the countdown stays in sight.
    // With none offline the text changes, and 2.5 s later the overlay is gone.
    found(1);
    MEvents.trigger(MEvents.HEARTBEAT_RECOVERY_FALSE);
    expect(shownText('.overlay-text')).toContain('59');
    found(0);
    MEvents.trigger(MEvents.HEARTBEAT_RECOVERY_FALSE);
    expect(shownText('.overlay-text')).toBe('Gateways has been detected');
    await pass(2500);
    expect(document.querySelector('.inactive-overlay')).toBeNull();
  });

  it('are left when the first refuses, until the next heartbeat', async () => {
    const warning = vi.spyOn(MNoty, 'warning');
    // `/restart` has no answer here, so the first request fails and the second gateway isn't
    // asked. The next confirmation sends one more request, which makes two altogether.
    open(two);
    await confirm();
    expect(restarts()).toEqual(['10.0.0.0']);
    expect(warning).toHaveBeenCalledWith(text('request_error'));
    await pass();
    await confirm();
    expect(restarts()).toHaveLength(2);
  });
});

it('reads the states of silent devices after a pause, whatever the one before has answered, and lets the host go on', async () => {
  open();
  const [gateway] = SystemData.getGateways();
  const blind = (index?: number) => storedDevice({ type: 'DY2', gateway: index });
  const [lost, silent, known] = [blind(999), blind(gateway?.index), blind(gateway?.index)];
  // Taken from the end: the first reading gets the error, a later one null and thus a success.
  // `lost` names a gateway that isn't stored; had it used up the error, `silent` would show 40 and
  // not '?'.
  const answers = [gatewayError(NO_ANSWER, 'no network')];
  const read = (_gateway: unknown, _info: unknown, done: Done): void => done(answers.pop() ?? null, {});
  vi.spyOn(devicemanager, 'getSystem').mockReturnValue({ _getCurrentState: read, _handleState: () => ({ pos: 40 }) });
  const done = vi.fn();
  // The host waits for `done`, which has to come exactly once although one reading failed.
  XC.applicationResume(done);
  await pass();
  expect(done).toHaveBeenCalledTimes(1);
  const positions = [lost, silent, known].map(({ index }) => CommandHandler.getCurrentState(`${index}:pos`));
  expect(positions).toEqual(['?', '?', 40]);
});

it('begins anew when it is opened again, and ends what it had started', async () => {
  open();
  MDemoHandler._isDemo = true;
  // The new dashboard takes the place of the old one. If the old one still listened, the back key
  // would be handled twice and bring two dialogs.
  openScreen('dashboard');
  expect(MPageHandler.list()).toEqual(['dashboard']);
  MEvents.trigger(MEvents.BACK_PRESSED);
  expect(document.querySelectorAll('.dialog')).toHaveLength(1);
});
