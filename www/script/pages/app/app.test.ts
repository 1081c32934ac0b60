import { afterEach, beforeAll, beforeEach, describe, expect, it, vi } from 'vitest';
import { homeConfig } from '../../../../simulator/config';
import { createHome, type Home } from '../../../../simulator/home';
import { installTestHost, type TestHost } from '../../../../simulator/test-host';
import { PORTS } from '../../../modules/gateway/wire';
import { SystemData } from '../../../modules/systemdata';
import { APP } from '../../core/app';
import { credentials, storage } from '../../core/storage';
import { press } from '../../devices/testing';
import { MAccountHandler } from '../../services/account';
import { MUpdateHandler } from '../../services/updates';
import { loadTexts } from '../../texts';
import { MUI } from '../../ui/mui';
import { MPageHandler } from '../../ui/pages';
import { MViewPage } from '../../ui/viewpage';
import { maskedForSupport } from './masking';
import { MFactoryResetView } from './reset';
import { restartApp } from './restart';
import { MContactSupportView } from './support';
import { configuration } from './support-data';
import { mailAddress } from './support-mail';
import { MPrivacyView } from './texts';
import { MWhatsNew } from './whatsnew';

let home: Home;
let host: TestHost;

beforeAll(() => loadTexts('en'));
beforeEach(() => {
  localStorage.clear();
  home = createHome({ patience: 0 });
  host = installTestHost(home);
  MUI.init();
  SystemData.save(homeConfig(['home', 'workshop']));
});
afterEach(() => host.close());

const find = <E extends HTMLElement = HTMLElement>(selector: string): E => document.querySelector<E>(selector)!;
const notice = (): string | null | undefined => document.querySelector('.noty-text')?.textContent;

describe('the mail to the support', () => {
  it.each<[string, unknown, string]>([
    [
      'members of any depth',
      { list: [{ PWD: 'S3CRET', _token: 'S3CRET', pk: 'S3CRET', newpin: 'S3CRET' }], name: 'Home' },
      'Home',
    ],
    ['a login in an address', { url: 'http://admin:S3CRET@10.0.0.5/live' }, '10.0.0.5/live'],
    ['an address in a message', 'no answer: http://10.0.0.5/cmd?XC_FNC=GetSI&at=S3CRET', 'GetSI'],
    ['the login of a camera', '/live.cgi?usr=S3CRET&pwd=S3CRET&size=2', 'size=2'],
    ['a record as JSON', { data: JSON.stringify({ pin: 'S3CRET', delay: 30 }) }, 'delay'],
    ['a radio key', { IWK: 'S3CRET', sid: '01' }, '"sid":"01"'],
    [
      "a task's HTTP action",
      {
        pathname: '/on',
        auth: 'a:S3CRET',
        query: { pass: 'S3CRET', apikey: 'S3CRET', alarmPin: 'S3CRET' },
        ping: 'yes',
      },
      '"ping":"yes"',
    ],
    ['a list of headers', { headers: [{ name: 'X-Api-Key', value: 'S3CRET' }, ['a', 'Bearer S3CRET']] }, 'headers'],
    ['an address within an address', 'http://hub/?go=http%3A%2F%2Fcam%2F%3Fapikey%3DS3CRET', 'go=http'],
    ['a message with JSON', 'refused: {"delay":30,"userPass":"my S3CRET", "at" : "S3CRET"}', 'delay'],
    ['the key of a web hook', { pathname: '/trigger/open/with/key/S3CRET' }, '/trigger/open/with'],
    ['the user of a hub', 'http://10.0.0.7/api/S3CRET/lights/3/state', 'lights/3/state'],
    [
      'an endless answer',
      { info: { ip: '10.0.0.7' }, list: JSON.parse('['.repeat(20_000) + ']'.repeat(20_000)) },
      '10.0.0.7',
    ],
    ['the user of a hub alone', { pathname: '/api/S3CRET' }, 'pathname'],
    ['the token of a bot', 'https://bots.example/bot123:S3CRET/sendMessage?text=open', 'sendMessage?text=open'],
    ['a path that is a key itself', 'https://hub.example/in/a1S3CRET-x7Yz90Qk/ring', '/ring'],
    ['a parameter in German', '/on?kennwort=S3CRET&level=5', 'level=5'],
    ['a name with accents', 'http://hub/on?contrase%C3%B1a=S3CRET&Schl%c3%bcssel[1]=S3CRET&level=5', 'level=5'],
    ["a gateway's own route", 'no answer: http://10.0.0.5/api/rules/12?at=S3CRET', '/api/rules/12'],
    ['the way through the cloud', 'timeout: https://cloud/rapi/live/S3CRET/info', '/info'],
  ])('carries no secret in %s', (_place, value, kept) => {
    const text = JSON.stringify(maskedForSupport(value));
    expect(text).not.toContain('S3CRET');
    expect(text).toContain(kept);
  });

  it('is written at once, whatever a peer calls its records', () => {
    const start = performance.now();
    maskedForSupport('key-'.repeat(5000));
    expect(performance.now() - start).toBeLessThan(2000);
  });

  it('carries no secret of the configuration, which stays as it is', () => {
    const [gateway] = SystemData.getGateways();
    SystemData.saveGateway({ ...gateway!, name: 'A&B', info: { ...gateway!.info, password: 'S3CRET' } });
    SystemData.load().qrcodes.push({ index: 1, name: 'Valve', vendor: 'hmip', code: 'S3CRET' });
    const text = JSON.stringify(configuration());
    expect(text).toContain('"name":"AB"');
    expect(text).toContain('"name":"Valve"');
    expect(text).not.toContain('S3CRET');
    expect(SystemData.getGateways()[0]).toMatchObject({ name: 'A&B', info: { password: 'S3CRET' } });
  });

  it('arrives whole, with the signs that the support reads as words', () => {
    const gateways = [{ type: '/info', gw: '10.0.0.5', res: { a: 'b=c' } }];
    const { searchParams } = new URL(mailAddress({ message: 'Fan & lamp = #1?', ticket: '123', app: {}, gateways }));
    expect(searchParams.get('subject')).toBe('Support Email von TALVORIN OVU [#123]');
    const body = searchParams.get('body');
    expect(body).toMatch(/^Fan _and_ lamp = #1\?\n/);
    expect(body).toContain('{"a":"b_equals_c"}');
    expect(body?.match(/Not attached/g)).toHaveLength(2);
  });

  it('is written only with a message and a ticket number, and tells what each gateway answers', async () => {
    new MViewPage({ id: 'support', view: new MContactSupportView(), asRoot: true });
    await vi.waitFor(() => expect(document.querySelector('.overlay-info')).toBeNull());
    const link = find<HTMLAnchorElement>('.link-button');
    const follow = (message: string, ticket: string): boolean => {
      find<HTMLTextAreaElement>('textarea').value = message;
      find<HTMLInputElement>('input[name=ticket]').value = ticket;
      return link.dispatchEvent(new Event('click', { cancelable: true }));
    };
    expect([follow('', ''), notice()]).toEqual([false, MUI.text('t_error_message')]);
    expect([follow('Hi', '12a'), notice()]).toEqual([false, MUI.text('invalid_ticket_no')]);
    expect(follow('Hi', '12345678901')).toBe(false);
    press(document.querySelectorAll('.attachments .switch-view')[1]!);
    await vi.waitFor(() => {
      expect(follow('Hi', '1234567890')).toBe(true);
      const asked = new URL(link.href).searchParams.get('body')?.match(/[\d.]+: \S+/g) ?? [];
      expect(asked).toHaveLength(20);
      expect(asked).toEqual(expect.arrayContaining(['10.23.42.20: GetAll', '10.23.42.22: GetTask']));
    });
  });
});

it('resets the app only with the password and a yes', async () => {
  const restart = vi.spyOn(APP, 'restart').mockImplementation(() => {});
  await new Promise<unknown>((success) =>
    new MAccountHandler().loginWithCredentials('home@example.com', 'home', true, { success }, true),
  );
  SystemData.saveGateway({ ...SystemData.getGateways()[0]!, info: { sys: 'uxa', password: 'secret' } });
  for (const key of ['eulaAccepted', 'whatsnew'] as const) storage.setItem(key, 1);
  new MViewPage({ id: 'factory-reset', view: new MFactoryResetView(), asRoot: true });
  const reset = (password: string): void => {
    find<HTMLInputElement>('input[name=password]').value = password;
    press(find('#resetBtn'));
  };
  const http = vi.spyOn(home, 'http');
  reset('');
  expect([notice(), http.mock.calls.length]).toEqual([MUI.text('t_error_password'), 0]);
  reset('wrong');
  await vi.waitFor(() => expect(notice()).toBe(MUI.text('t_info_wrong_pw')));
  reset('home');
  await vi.waitFor(() => expect(find('.dialog')).not.toBeNull());
  expect(storage.getItem('eulaAccepted')).toBe('1');
  press(find('.dialog .btn.blue'));
  expect(Object.keys(localStorage)).toEqual(['whatsnew']);
  expect(credentials.keys()).toEqual(['accountEmail']);
  await vi.waitFor(() => expect(restart).toHaveBeenCalledOnce(), 3000);
});

it('leaves its ports to the page that follows in the same shell', async () => {
  vi.spyOn(APP, 'restart').mockImplementation(() => {});
  const bind = async (): Promise<void> => (await home.bindDatagram(PORTS.events, 'ipv4', () => {})).close();
  MUpdateHandler.openSocket();
  await vi.waitFor(() => expect(bind()).rejects.toThrow('in use'));
  restartApp();
  await vi.waitFor(bind);
});

it('closes the news that can’t be loaded, but no page that has opened over them', async () => {
  const failed = vi.spyOn(globalThis, 'fetch').mockRejectedValue(new Error('gone'));
  const below = new MContactSupportView();
  below.render = () => {};
  new MViewPage({ id: 'below', view: below, asRoot: true });
  new MViewPage({ id: 'whatsnew', view: new MWhatsNew() });
  await vi.waitFor(() => expect(MPageHandler.list()).toEqual(['below']));

  const above = new MContactSupportView();
  above.render = () => {};
  new MViewPage({ id: 'whatsnew', view: new MWhatsNew() });
  new MViewPage({ id: 'above', view: above });
  await new Promise((resolve) => setTimeout(resolve, 50));
  expect(MPageHandler.list()).toEqual(['below', 'whatsnew', 'above']);
  failed.mockRestore();
});

it('keeps the last choice of who agrees to the use of his data, however the answers come', async () => {
  const stored: boolean[] = [];
  const answers: (() => void)[] = [];
  vi.spyOn(MAccountHandler.prototype, 'setPrivacy').mockImplementation((choice, done) => {
    stored.push(choice);
    answers.push(() => done?.());
  });
  let tell = (_agrees: boolean): void => {};
  vi.spyOn(MAccountHandler.prototype, 'getPrivacy').mockImplementation((done) => {
    tell = (agrees) => done(null, agrees);
  });
  new MViewPage({ id: 'privacy', view: new MPrivacyView() });
  const consent = find('[role=switch]');
  // The text of the page has been loaded by then.
  await vi.waitFor(() => {
    press(consent);
    expect(stored).toEqual([true]);
  });
  press(consent);
  tell(true);
  expect([stored, consent.getAttribute('aria-checked')]).toEqual([[true], 'false']);
  answers[0]!();
  await vi.waitFor(() => expect(stored).toEqual([true, false]));
  vi.restoreAllMocks();
});
