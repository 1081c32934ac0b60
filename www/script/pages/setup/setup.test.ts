/*
 * Drives the setup screens through the document against a simulated household, so the whole path
 * from a pressed button to a stored gateway runs. Each test opens the setup with open, acts
 * through tap, back and type, and reads the outcome from progress, seen, notice and SystemData.
 * The clock is faked, so timers move on only by the time that tap and pass let go by. The tests
 * change passwords and flags on home.gateways directly, which is why home and host are set up
 * again before each one.
 */
import { afterEach, beforeAll, beforeEach, describe, expect, it, vi } from 'vitest';
import { homeConfig } from '../../../../simulator/config';
import { createHome, type Home } from '../../../../simulator/home';
import { type GatewayKey, HOME_WIFI } from '../../../../simulator/household';
import { installTestHost, type TestHost } from '../../../../simulator/test-host';
import { SystemData } from '../../../modules/systemdata';
import { press } from '../../devices/testing';
import { MStartUpHandler } from '../../services/startup';
import { pass } from '../../services/testing';
import { loadTexts } from '../../texts';
import { MUI } from '../../ui/mui';
import { MPageHandler } from '../../ui/pages';
import { addRoutes } from '../../ui/routes';
import { openBlank } from '../testing';
import { openSetup } from './index';

let home: Home;
let host: TestHost;
/**
 * The route is registered once, so one function serves all tests; beforeEach clears its calls to
 * let toHaveBeenCalledTimes count a single test.
 */
const dashboard = vi.fn();

beforeAll(async () => {
  await loadTexts('en');
  addRoutes({ dashboard });
});
beforeEach(() => {
  localStorage.clear();
  document.body.replaceChildren();
  MUI.init();
  home = createHome({ patience: 20 });
  host = installTestHost(home);
  // Only the named timers and Date are faked. Promises settle as usual, so awaiting a reply works
  // while waits have to be passed.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'setInterval', 'clearInterval', 'Date'] });
  // The real update must not run here; the spy also lets the cable test count its calls.
  vi.spyOn(MStartUpHandler, 'update').mockReturnValue();
  dashboard.mockClear();
});
// The blank root page opens first, while the fake clock and the host are still there, so whatever
// runs as the setup is replaced meets the same surroundings as the test.
afterEach(() => {
  openBlank('end');
  vi.useRealTimers();
  vi.restoreAllMocks();
  host.close();
});

/** Above another page when gateways are stored, else as the app's first. */
function open(stored: GatewayKey[] = [], model?: string, done?: () => void): void {
  // Saved before the setup opens, because the choice of models depends on what is stored: seven
  // with nothing, six beside a K3.
  SystemData.save(homeConfig(stored));
  // Without a model no page lies below, and the first test then expects a hidden arrow.
  if (model) openBlank('below');
  openSetup(model, done);
}
/**
 * Counts only what lies in the last step or in a dialog and not within a hidden element, so a
 * "Next" of an earlier step is not found by mistake.
 */
const inSight = (selector: string): HTMLElement[] =>
  [...document.querySelectorAll<HTMLElement>(`.step:last-child :is(${selector}), .dialog :is(${selector})`)].filter(
    (element) => !element.closest('[hidden]'),
  );
/**
 * The words must equal the whole text, and the first match is pressed. The time has to cover what
 * the press starts: a search needs 2500 ms where a mere change of step does with 300.
 */
async function tap(words: string, time = 300): Promise<void> {
  const target = inSight('.btn, .list-item').find(({ textContent }) => textContent === words);
  press(target ?? expect.fail(`no "${words}" in ${inSight('*')[0]?.textContent}`));
  await pass(time);
}
const arrow = (): HTMLElement => document.querySelector<HTMLElement>('.setup-bar .icon-btn')!;
/**
 * The arrow is hidden by its style and stays in the document, so finding it proves nothing; its
 * visibility is checked before the press.
 */
async function back(): Promise<void> {
  expect(arrow().style.visibility).toBe('visible');
  press(arrow());
  await pass();
}
/**
 * Sets the value without an input event, which is enough for forms that read their fields when a
 * button is pressed.
 */
async function type(name: string, value: string): Promise<void> {
  (inSight(`input[name=${name}]`)[0] as HTMLInputElement).value = value;
}
const seen = (): string => inSight('.sheet')[0]?.textContent ?? '';
const notice = (): string | undefined => document.querySelector('.noty')?.textContent ?? undefined;
/** "2/6", or nothing while no bar is shown. */
function progress(): string | null {
  // The bar stays in the document while hidden, so the attribute decides. The second number counts
  // the drawn positions and thereby tells the paths apart: six for a K3, three for a K3 +.
  const bar = document.querySelector<HTMLElement>('.setup-progress')!;
  return bar.hidden ? null : `${bar.getAttribute('aria-valuenow')}/${bar.querySelectorAll('.setup-position').length}`;
}

describe('the steps', () => {
  it('follow the model, also when the user goes back and picks another', async () => {
    open();
    expect(inSight('.list-item')).toHaveLength(7);
    expect(inSight('.btn').map(({ textContent }) => textContent)).toEqual(['Load configuration', 'Logout']);
    expect([progress(), arrow().style.visibility]).toEqual([null, 'hidden']);
    await tap('UXA Gateway K3');
    // The step after the choice has no number yet. "Next" leads to 1/6, so two steps back are
    // needed to reach the list again.
    expect(progress()).toBeNull();
    await tap('Next');
    expect(progress()).toBe('1/6');
    await back();
    await back();
    await tap('UXA Gateway K3 +');
    await tap('Next');
    expect(progress()).toBe('1/3');
    await tap('Restart gateway setup');
    expect([progress(), inSight('.list-item').length]).toEqual([null, 7]);
  });

  // One model fewer is offered, and neither "Load configuration" nor "Logout". The chosen model
  // leads straight to 1/6, without the unnumbered step of a first setup.
  it('offer no K2+ beside a K3, and no other way in', async () => {
    open(['upstairs'], 'normal_enocean');
    expect([inSight('.list-item').length, inSight('.btn').length]).toEqual([6, 0]);
    await tap('Brix Gateway Mini');
    expect(progress()).toBe('1/6');
  });

  // A model given at the opening skips the list, and the new start returns to 1/3 instead of to
  // seven models.
  it('begin with the number 1 beside a K2+, also after a new start', async () => {
    open(['workshop'], 'pro');
    expect(progress()).toBe('1/3');
    await tap('Next', 3000);
    await tap('Restart gateway setup');
    expect(progress()).toBe('1/3');
    await tap('Next');
    expect(progress()).toBe('2/3');
  });

  it('answer the first of two quick taps', async () => {
    open();
    await tap('UXA Gateway K3');
    // No time passes after the first press, so the second comes at once. Its failure to find a
    // button is accepted; what counts is 1/6 and not 2/6.
    await tap('Next', 0);
    await tap('Next').catch(() => {});
    expect(progress()).toBe('1/6');
  });
});

describe('a gateway on a cable', () => {
  const toList = async (): Promise<void> => {
    await tap('UXA Gateway K3 +');
    await tap('Next');
    await tap('Next', 2500);
  };
  const found = (): (string | null)[] => inSight('.list-item').map(({ textContent }) => textContent);

  it('is stored once, with the password that it accepted, and ends at the dashboard', async () => {
    home.gateways.home.password = 'right-one';
    open();
    await toList();
    const [entry] = inSight('.list-item');
    // Two presses with no time between them must open a single dialog.
    for (const _ of [1, 2]) press(entry);
    await pass();
    expect(document.querySelectorAll('.dialog')).toHaveLength(1);
    expect(notice()).toBe('Gateway is password protected');
    await type('input', 'wrong-one');
    await tap('OK');
    expect(notice()).toContain('enter the correct password');
    // A gateway that does not answer must be told apart from one that refuses: the notice changes,
    // and nothing is stored.
    home.gateways.home.isSilent = true;
    await type('input', 'any');
    await tap('OK', 5500);
    expect([notice(), SystemData.getGateways()]).toEqual(['No gateway has been detected.', []]);
    home.gateways.home.isSilent = false;
    await type('input', 'right-one');
    await tap('OK', 1000);
    expect([progress(), arrow().style.visibility, notice()]).toEqual(['3/3', 'hidden', undefined]);
    // The gateway is stored on reaching 3/3 already; the last "Next" only leads on to the start-up
    // and the dashboard, once each.
    expect(SystemData.getGateways()).toMatchObject([{ name: 'Home', info: { password: 'right-one', _primary: true } }]);
    await tap('Next');
    expect(MStartUpHandler.update).toHaveBeenCalledTimes(1);
    expect(dashboard).toHaveBeenCalledTimes(1);
  });

  it('is found by its address, from a form that the arrow closes', async () => {
    open();
    // This is the home gateway's own MAC in lower case. It must count as stored whatever the case
    // of its letters, which leaves the list empty.
    SystemData.addGateway('Known', { sys: 'uxa', hwv: 'CA', mac: home.gateways.home.about.mac.toLowerCase() });
    await toList();
    expect(seen()).toContain('No gateway has been detected.');
    await tap('My gateway does not appear in the list.');
    // 256 is one above the highest value of a part, so the form refuses it. The next address has
    // blanks around it and still reaches a gateway, whose model is then the wrong one.
    await type('ip', '10.23.42.256');
    await tap('Save');
    expect(notice()).toBe('Invalid IP: 10.23.42.256');
    await type('ip', ` ${home.gateways.upstairs.ip} `);
    await tap('Save');
    expect(notice()).toContain('K3+');
    await back();
    expect([progress(), seen()]).toEqual(['2/3', expect.stringContaining('No gateway has been detected.')]);
  });

  it('is left to the screen that has asked for it', async () => {
    // The check runs inside the callback, so it proves that the setup has left the list of pages
    // before done is called.
    const done = vi.fn(() => expect(MPageHandler.list()).toEqual(['below']));
    open(['home'], 'pro2', done);
    // Set after open, so that it sees only what the setup itself would write.
    const written = vi.spyOn(SystemData, 'saveGateway');
    const wayOut = () => document.querySelector('#setup header .icon-btn')?.getAttribute('aria-label');
    expect(wayOut()).toBe('Back');
    await tap('UXA Gateway K3 +');
    expect(wayOut()).toBe('Close');
    await tap('Next', 2500);
    // The home gateway is stored and listed all the same, unlike in the test before, where a
    // stored one was left out.
    expect(found()).toEqual([expect.stringContaining(home.gateways.home.ip)]);
    press(inSight('.list-item')[0]);
    await pass();
    await pass();
    await tap('Next');
    expect(done).toHaveBeenCalledTimes(1);
    expect(written).not.toHaveBeenCalled();
    expect(SystemData.getGateways()).toHaveLength(1);
  });
});

describe('a Wi-Fi gateway', () => {
  const toSearch = async (): Promise<void> => {
    await tap('UXA Gateway K3');
    await tap('Next');
    await tap('Next');
  };

  it('is taken over when it is in the home’s network already', async () => {
    home.gateways.upstairs.password = 'of upstairs';
    open();
    await tap('UXA Gateway K3 EnOcean');
    await tap('Next');
    // 5500 ms cover the search of five seconds in the home's network. From there the setup jumps
    // to 6/6.
    await tap('Gateway is already in WLAN', 5500);
    await type('input', 'of upstairs');
    await tap('OK', 1000);
    expect([progress(), arrow().style.visibility]).toEqual(['6/6', 'hidden']);
    expect(SystemData.getGateways()).toMatchObject([{ name: 'Upstairs', info: { password: 'of upstairs' } }]);
  });

  it('is not stored with the password of one that was chosen before', async () => {
    const gateway = home.gateways.new;
    gateway.password = 'of the first';
    open();
    await toSearch();
    await home.joinWifi(gateway.accessPointName, '');
    await tap('Search Gateway', 2500);
    await type('input', 'of the first');
    await tap('OK', 600);
    await tap('Next');
    // The first password is confirmed here and now kept by the page. Two steps back and a takeover
    // of the gateway, now without a password, must not store the old one.
    await tap('OK', 1000);
    expect(progress()).toBe('3/6');
    await back();
    await back();
    Object.assign(gateway, { isAccessPoint: false, password: null });
    home.moved(gateway);
    await tap('Gateway is already in WLAN', 6000);
    expect(SystemData.getGateways()).toHaveLength(1);
    expect(SystemData.getGateways()[0]?.info).not.toHaveProperty('password');
  });

  it('is missed while the phone is in another network, and found in the gateway’s own', async () => {
    open();
    await toSearch();
    await tap('Search Gateway', 2500);
    expect(notice()).toBe('No gateway has been detected.');
    await home.joinWifi(home.gateways.new.accessPointName, '');
    await tap('Search Gateway', 2500);
    expect(seen()).toContain('5A-10-4C-21-00-05');
    // Coming back to the step shows the search again and not the gateway found before.
    await back();
    await tap('Next');
    expect(seen()).toContain('UXAGATEWAY-XXXXXX');
  });

  it('shows names from the air as text, and takes the arrow back from the form to the networks', async () => {
    // Read as markup, the second name would have the text "Café" only; the comparison with the
    // full string shows that the tags stay text.
    const names = [HOME_WIFI.ssid, '<b>Café</b>'];
    vi.spyOn(home, 'networks').mockReturnValue(names.map((ssid) => ({ ssid })));
    open();
    await toSearch();
    await home.joinWifi(home.gateways.new.accessPointName, '');
    await tap('Search Gateway', 2500);
    await tap('Next');
    expect(inSight('.list-item').map(({ textContent }) => textContent)).toEqual(names);
    await tap('My Wifi is not listed');
    // The empty form is refused with two messages before any request goes out.
    const http = vi.spyOn(home, 'http');
    await tap('Connect to Wi-Fi');
    expect(document.querySelectorAll('.noty li')).toHaveLength(2);
    expect(http).not.toHaveBeenCalled();
    // The arrow only closes the form, so the position stays 3/6.
    await back();
    expect([progress(), inSight('.list-item').length]).toEqual(['3/6', 2]);
  });

  it('gets three waits, and then a new start', async () => {
    open();
    await toSearch();
    await home.joinWifi(home.gateways.new.accessPointName, '');
    await tap('Search Gateway', 2500);
    await tap('Next');
    await tap(HOME_WIFI.ssid);
    await type('pswd', 'wrong');
    // After 14 seconds the first wait shows its last second, and 2 seconds later it is gone. Two
    // more waits of 16 seconds follow, and the third "yes" brings the advice on the password
    // instead of a fourth.
    await tap('Connect to Wi-Fi', 14_000);
    const waits = (): string | null | undefined => document.querySelector('.overlay-text')?.textContent;
    expect(waits()).toContain('1 seconds');
    await pass(2000);
    expect(waits()).toBeUndefined();
    for (const _ of [2, 3]) await tap('yes', 16_000);
    await tap('yes');
    expect(document.querySelector('.dialog')?.textContent).toContain('check the Wi-Fi password');
    await tap('OK');
    expect([progress(), inSight('.list-item').length]).toEqual([null, 7]);
  });
});

it('ends whatever it has started when the user leaves it', async () => {
  open(['upstairs'], 'normal_enocean');
  Object.assign(home.gateways.new, { isAccessPoint: false });
  await tap('UXA Gateway K3');
  // The user leaves one second into a search of five. The 10 seconds after that would show any
  // notice, dialog, overlay or stored gateway that a search still running brings.
  await tap('Gateway is already in WLAN', 1000);
  MPageHandler.back();
  await pass(10_000);
  expect(SystemData.getGateways()).toHaveLength(1);
  expect([MPageHandler.list(), document.querySelectorAll('.noty, .dialog, .inactive-overlay').length]).toEqual([
    ['below'],
    0,
  ]);
});
