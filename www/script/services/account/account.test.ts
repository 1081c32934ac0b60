/*
 * Signs in to a simulated home and checks what the account handler keeps for this run or for good,
 * then calls the older and the newer client of the account service, and at last the registration
 * of the phone for push messages. Small helpers turn the callbacks into promises, so a failure
 * shows as a rejection. Storage, credentials and home are made anew before each test. The clients
 * take the stored login when they are constructed, so a test has to sign in before it makes one.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { createHome, type Home } from '../../../../simulator/home';
import { installTestHost, type TestHost } from '../../../../simulator/test-host';
import { json } from '../../../../simulator/web';
import { SystemData } from '../../../modules/systemdata';
import { RequestFailure } from '../../core/operations';
import { credentials, runStorage, storage } from '../../core/storage';
import { loadTexts } from '../../texts';
import { MUI } from '../../ui/mui';
import { type AccountRecord, MAccountHandler, MLegacyWebserviceHandler, MWebserviceHandler, registeredSids } from '.';
import { MPushHandler, PUSH_DEVICE_KEY } from './push';

let home: Home;
let host: TestHost;

beforeEach(async () => {
  localStorage.clear();
  // The credentials don't lie in localStorage, so clearing that doesn't reach them.
  for (const key of credentials.keys()) credentials.remove(key);
  MUI.init();
  await loadTexts('en');
  home = createHome({ patience: 0 });
  host = installTestHost(home);
  SystemData.init();
});
afterEach(() => host.close());

/**
 * One instance serves all tests, since it keeps nothing itself: its getters read the storages at
 * each call.
 */
const account = new MAccountHandler();

type Options = { stays?: boolean; silent?: boolean };
/**
 * Silent by default, which leaves out the overlay and the notice that would come 500 ms after a
 * failure. The promise resolves after the login has been stored.
 */
const login = (mail = 'home@example.com', password = 'home', { stays = false, silent = true }: Options = {}) =>
  new Promise<AccountRecord>((success, failure) =>
    account.loginWithCredentials(mail, password, stays, { success, failure }, silent),
  );
/**
 * Checks the login as the app would with a stored one, without a typed password. Somebody must be
 * signed in. Passing on whether the login lasts keeps the check from changing that.
 */
const loginStored = () =>
  new Promise<unknown>((success, failure) =>
    account.loginWithAuth(account.getAuth()!, account.isPermanentlyLoggedIn(), { success, failure }, true),
  );
/** One operation as a promise of its result. */
const result = <R>(call: (failure: (error: unknown) => void, success: (none: unknown, value: R) => void) => void) =>
  new Promise<R>((resolve, reject) => call(reject, (_none, value) => resolve(value)));

describe('signing in', () => {
  it('keeps the login for this run or for good, with every letter and colon', async () => {
    home.services.register('jörg@example.com', 'pä:ss:🔑', 'Jörg');
    await login('jörg@example.com', 'pä:ss:🔑');
    // The login is split at its first colon, so the password may have more of them. The key symbol
    // would make a bare btoa throw.
    expect([account.getMail(), account.getPassword()]).toEqual(['jörg@example.com', 'pä:ss:🔑']);
    expect([account.getUsername(), account.isPermanentlyLoggedIn()]).toEqual(['Jörg', false]);

    await login('home@example.com', 'home', { stays: true });
    expect([account.getMail(), account.getUsername()]).toEqual(['home@example.com', 'Alex Home']);
    // The login for the run has to go, because it would come before the lasting one and
    // isPermanentlyLoggedIn would say false.
    expect(runStorage.getItem('accountAuth')).toBeNull();
    expect(localStorage.length).toBe(0);

    account.logout();
    expect([account.getAuth(), account.getMail(), account.isPermanentlyLoggedIn()]).toEqual([null, null, false]);
  });

  it('goes on with the login of an older version, which lay in the plain storage', async () => {
    localStorage.setItem('accountAuth', `Basic ${btoa('home@example.com:home')}`);
    await credentials.load();
    expect([account.getMail(), account.isPermanentlyLoggedIn()]).toEqual(['home@example.com', true]);
    // Loading the credentials has moved the entry: the plain storage is empty and the host has it.
    expect([localStorage.length, host.credentials.has('accountAuth')]).toEqual([0, true]);
  });

  it('changes nothing when it fails', async () => {
    await login();
    // On a failure the handler returns before it stores anything, so the earlier password stays.
    await expect(login('home@example.com', 'wrong')).rejects.toMatchObject({ status: 401 });
    expect(account.getPassword()).toBe('home');
  });

  it('with the stored login leaves the free way into the account menu as the user has set it', async () => {
    await login('home@example.com', 'home', { stays: true });
    // Stands for a user who has switched the free way off. The check of an unchanged login leaves
    // it so; the typed password further down switches it on, for this run only.
    credentials.remove('accountAuthenticated');
    await loginStored();
    expect(account.getAccountAuth()).toBeNull();
    await login();
    expect(account.getAccountAuth()).toBe('true');
  });

  it('for this run only leaves nothing behind, whoever was signed in for good', async () => {
    await login('home@example.com', 'home', { stays: true });
    SystemData.addGateway('CloudService', { sys: 'cloudservice', username: 'home@example.com', password: 'home' });
    home.services.register('guest@example.com', 'guest', 'Guest');
    await login('guest@example.com', 'guest');
    // The guest's login is for this run, and its check must not make it last.
    await loginStored();
    // Empties what belongs to the run, as its end would. Neither the guest nor the user who was
    // signed in for good may be left.
    runStorage.load({});
    expect([account.getMail(), credentials.keys()]).toEqual([null, []]);
  });

  it('registers the gateways with the cloud', async () => {
    SystemData.addGateway('Home', { sys: 'uxa', sid: 'A1' });
    await login();
    // The login doesn't wait for the cloud's answer, and an id is listed only after that.
    await vi.waitFor(() => expect(registeredSids.list()).toEqual(['A1']));
    expect(home.services.sids.get('A1')?.mail).toBe('home@example.com');
  });

  it('does not come back after a logout while the stored login was being checked', async () => {
    await login('home@example.com', 'home', { stays: true });
    const checked = loginStored();
    // Comes while the request is under way. The answer then finds the stored login gone and isn't
    // stored, but the success callback is still called, so the promise resolves.
    account.logout();
    await checked;
    expect(account.getAuth()).toBeNull();
  });

  it('as another user brings the cloud record up to date and lets the gateways be registered anew', async () => {
    await login();
    registeredSids.add('A1');
    // Added twice, listed once.
    registeredSids.add('A1');
    SystemData.addGateway('CloudService', { sys: 'cloudservice', username: 'home@example.com', password: 'home' });
    await login();
    // The same mail keeps the list; only a login with another mail clears it, as below.
    expect(registeredSids.list()).toEqual(['A1']);
    home.services.register('other@example.com', 'other', 'Other');
    await login('other@example.com', 'other');
    expect(registeredSids.list()).toEqual([]);
    const { username, password } = SystemData.getGateways()[0]!.info;
    expect([username, password]).toEqual(['other@example.com', 'other']);
    // The record itself lies in plain storage, so the password must not be written with it.
    expect(localStorage.getItem('system')).not.toContain('password');
    registeredSids.add('A1');
    account.logout();
    expect(registeredSids.list()).toEqual([]);
    // Logging out strips the password from the cloud's record but leaves the record in place.
    expect(SystemData.getGateways()[0]!.info.password).toBeUndefined();
  });

  // Status 0 is answered before the text is parsed. An error that isn't in the table is shown with
  // its code, as "Locked(7)", and a text that isn't JSON ends in the unknown error.
  it.each([
    [new RequestFailure(0), 'Login failed. Please check your internet connection'],
    [new RequestFailure(401, '{"error":"Bad credentials"}'), 'Wrong user/password combination'],
    [new RequestFailure(400, '{"error":"User is disabled"}'), 'This account has not been activated yet'],
    [new RequestFailure(400, '{"error":"Locked","error_code":7}'), 'Locked(7)'],
    [new RequestFailure(500, '<h1>'), 'An unknown error occurred'],
  ])('%# tells the user why it failed', (failure, message) => {
    expect(String(account._resolveErrorMessage(failure))).toContain(message);
  });
});

describe('the two forms of the service', () => {
  beforeEach(async () => void (await login()));
  const config = (devices: string) => ({ app: 'a', name: 'My home', devices, macros: '', ircodes: '', crypto: 'x=y' });

  it('keep configurations and backups', async () => {
    const older = () => new MLegacyWebserviceHandler();
    // Plus, slash, equals sign and space would be changed by careless form encoding; they must
    // come back as they were.
    await result((...told) => older().saveConfig(config('a+b/c= d'), ...told));
    expect(await result((...told) => older().getConfigList(...told))).toEqual(['My home']);
    expect(await result((...told) => older().getConfig('tqconfig/getdevices', 'My home', ...told))).toBe('a+b/c= d');

    await result((...told) => older().saveBackup({ name: 'B', info: '{}', encryptedData: 'q+/=', hwv: 'C3' }, ...told));
    const [backup] = await result<{ id: number }[]>((...told) => older().listBackups(...told));
    expect(await result((...told) => older().getBackup(backup!.id, ...told))).toBe('q+/=');
    await result((...told) => older().deleteBackup(backup!.id, ...told));
    expect(await result((...told) => older().listBackups(...told))).toEqual([]);

    const newer = () => new MWebserviceHandler();
    // The "&macros=2" inside the value must not be taken for the field macros, which stays empty,
    // and "%25" must not be decoded once too often.
    const devices = 'http://lamp/?a=1&macros=2&b=%25';
    await result((...told) => newer().setFile('config/Ü & co', config(devices), ...told));
    // Both forms work on the same account, so the configuration saved through the older one is
    // listed too.
    expect(await result((...told) => newer().listFiles('config', ...told))).toEqual(['My home', 'Ü & co']);
    const record = await result<string>((...told) => newer().getFile('config/Ü & co', ...told));
    const fields = ['name', 'devices', 'macros', 'crypto', 'other'].map((field) =>
      newer().resolveConfigFile(record, field),
    );
    expect(fields).toEqual(['My home', devices, '', 'x=y', undefined]);
    // Null in place of a record deletes the file.
    await result((...told) => newer().setFile('config/Ü & co', null, ...told));
    expect(await result((...told) => newer().listFiles('config', ...told))).toEqual(['My home']);
  });

  // Whatever the service's refusal looks like, it becomes status 400 with error and error_code,
  // the form that _resolveErrorMessage reads. "access denied: a" turns into "Bad credentials",
  // which has a text of its own there; a message without a code gets 1.
  it.each<[string, unknown, unknown[]]>([
    ['an empty refusal', { XC_ERR: {} }, ['An unknown error occurred', 'undefined']],
    ['access denied', { XC_ERR: { msg: 'access denied: a', code: 3 } }, ['Bad credentials', 3]],
    ['a taken name', { XC_ERR: { msg: 'username exists' } }, ['username exists', 1]],
  ])('tell failures in one form: %s', async (_case, answer, expected) => {
    home.addHost('account.sim', () => json(answer));
    const failure = await result((...told) => new MWebserviceHandler().getUserData(...told)).catch((error) => error);
    const { status, responseText } = failure as RequestFailure;
    const { error, error_code } = JSON.parse(responseText);
    expect([status, error, error_code]).toEqual([400, ...expected]);
  });

  it.each<[string, unknown]>([
    ['the refusal', { XC_ERR: { msg: 'access denied' } }],
    ['nothing', null],
    ['a foreign page', '<html>'],
  ])('register no gateway id on %s of the cloud', async (_case, answer) => {
    home.addHost('cloud.sim', () => json(answer));
    // The failure callback comes first. The request itself succeeds in each case, so only the
    // content of the answer can tell that the id wasn't registered. It must stay off the list, or
    // registerSids would skip it from then on.
    const told = await new Promise((resolve) =>
      new MLegacyWebserviceHandler().connectSID(
        'A1',
        () => resolve('refused'),
        () => resolve('registered'),
      ),
    );
    expect(told).toBe('refused');
    expect(registeredSids.list()).toEqual([]);
  });

  it.each([null, {}, 'none'])('take %j for no list', async (answer) => {
    // Wrapped for paths under /service and bare for the others, so that each operation gets past
    // the envelope and fails at the list itself.
    home.addHost('account.sim', ({ path }) => json(path.startsWith('/service') ? { XC_SUC: answer } : answer));
    const older = new MLegacyWebserviceHandler();
    // Status 200 marks an answer that arrived but couldn't be read; listBackups gives a fixed
    // "error" in its place.
    await expect(result((...told) => older.listSnsEndpoints(...told))).rejects.toMatchObject({ status: 200 });
    await expect(result((...told) => older.listBackups(...told))).rejects.toBe('error');
    const newer = new MWebserviceHandler();
    await expect(result((...told) => newer.listFiles('config', ...told))).rejects.toMatchObject({ status: 200 });
  });

  it.each([false, 0, ''])('take the answer %j for a success', async (answer) => {
    home.addHost('account.sim', () => json({ XC_SUC: answer }));
    // Success is told by which callback is called, not by the value, so false, 0 and "" come
    // through unchanged.
    expect(await result((...told) => new MWebserviceHandler().deleteUserData(...told))).toBe(answer);
  });

  it('say that a file is missing or empty, and give one with a stray "%" as it is', async () => {
    const [account] = home.services.accounts;
    account!.files.set('empty', '').set('stray', '100 %');
    // decodeURIComponent would throw on this lone "%", so the text has to be given as it is.
    expect(await result((...told) => new MWebserviceHandler().getFile('stray', ...told))).toBe('100 %');
    // After the name stand the arguments that the failure callback gets: none for a missing file,
    // true for an empty one.
    for (const [file, ...told] of [['missing'], ['empty', true]]) {
      const failed = vi.fn();
      new MWebserviceHandler().getFile(file as string, failed);
      await vi.waitFor(() => expect(failed.mock.calls).toEqual([told]));
    }
  });
});

it('the registered phone keeps its place when its push token changes', async () => {
  await login();
  const service = new MLegacyWebserviceHandler();
  MPushHandler.refresh();
  const phone = { name: 'Phone', pushType: MPushHandler.pushType(), token: 'old' };
  MPushHandler.keepUuid(await result((...told) => service.saveSnsEndpoint(phone, ...told)));
  // A second entry with the same old token: only the kept uuid tells which of the two is this
  // phone.
  await result((...told) => service.saveSnsEndpoint({ ...phone, name: 'Other' }, ...told));
  MPushHandler.refresh();
  const token = await new Promise((resolve) => MPushHandler.getToken((_error, found) => resolve(found)));
  const endpoints = home.services.accounts[0]!.endpoints;
  // The new token replaces the old one in the first entry; the other keeps its own, and no third
  // is added.
  await vi.waitFor(() => expect(endpoints.map(({ pushid }) => pushid)).toEqual([token, 'old']));
  expect(storage.getItem(PUSH_DEVICE_KEY)).toBe(endpoints[0]!.uuid);
});
