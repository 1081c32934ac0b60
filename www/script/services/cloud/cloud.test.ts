/*
 * Runs the cloud handlers against a simulated home whose hosts answer the requests, so a test
 * changes the outside world by adding a connection, replacing a host or taking it away. A fresh
 * home, test host and stored login precede each test, and the handlers are created afterwards
 * because they read that login when constructed. Callback methods are wrapped in promises, some
 * giving a rejection and others the raw callback arguments. From there the tests follow the
 * gateway record, device states and commands, account connections, and camera pictures, streams
 * and recordings.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { createHome, type Home } from '../../../../simulator/home';
import { installTestHost, type TestHost } from '../../../../simulator/test-host';
import { json } from '../../../../simulator/web';
import type { CloudDevice } from '../../../modules/cloudservice';
import { CommandHandler } from '../../../modules/commandhandler';
import { SystemData } from '../../../modules/systemdata';
import { promised } from '../../core/async';
import { MDemoHandler } from '../../core/modes';
import type { DeviceRecord, GatewayRecord, StateMap } from '../../core/records';
import { XC_https } from '../../core/shim';
import { runStorage } from '../../core/storage';
import type { View } from '../../core/view';
import { MUI } from '../../ui/mui';
import { MNoty } from '../../ui/noty';
import { MViewPage } from '../../ui/viewpage';
import { MCloudConnection, MCloudHandler } from '.';
import { MCloudCamHandler, MRingCamHandler, type Picture } from './cameras';
import { homematicStates } from './homematic';
import { motionsIn, type PageMarker, piecesOf } from './recordings';

let home: Home;
let host: TestHost;

// The login is stored last, on the emptied storage. It has the form of a Basic header, and the
// first test expects both its halves back in the gateway record.
beforeEach(() => {
  localStorage.clear();
  home = createHome({ patience: 0 });
  host = installTestHost(home);
  SystemData.init();
  runStorage.setItem('accountAuth', `Basic ${btoa('home@example.com:home')}`);
});
// Fake timers, spies and the test host would otherwise reach into the next test, also when a test
// fails halfway.
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
  host.close();
});

/**
 * Resolves with undefined when the cloud can't be read, since updateCloudGateway then calls back
 * without a record. It doesn't reject.
 */
const updated = () => new Promise<GatewayRecord | undefined>((done) => new MCloudHandler().updateCloudGateway(done));

/**
 * Takes the device's info from the list that the simulated cloud gives for the module, so the
 * connection must exist in the home. An id that isn't in the list would be stored with undefined
 * as its info.
 */
async function addDevice(module: string, id: string): Promise<DeviceRecord> {
  const service = new MCloudHandler(module).getService();
  const list = await promised<CloudDevice[]>((done) => service.getDeviceList(module, done));
  return SystemData.addDevice({ name: id, info: list.find((entry) => entry.id === id)! }) as DeviceRecord;
}

describe("the cloud's gateway record", () => {
  it('is added with the login, then follows the hosts that the cloud names', async () => {
    // Has to come before the update, so that the cloud names a host for this module. The record
    // keeps the port, while the handler's _cloudUrl is cut at the colon.
    home.services.accounts[0]!.connections.add('gardena');
    const { info } = (await updated())!;
    expect(info).toMatchObject({ username: 'home@example.com', password: 'home' });
    expect(info.moduleInfo).toMatchObject({ gardena: { domain: 'gardena.cloud.sim:443' } });
    expect(new MCloudHandler('gardena')._cloudUrl).toBe('gardena.cloud.sim');

    // Neither entry may get into the record. In a URL, what stands before an @ is user
    // information, so the second domain would lead to stranger.sim.
    home.addHost('cloud.sim', () =>
      json({ XC_SUC: { unheard: { domain: 'x' }, hue: { domain: 'cloud.sim@stranger.sim' } } }),
    );
    // With no domain left, moduleInfo is absent instead of empty: the old one is taken off the
    // known record and a new one is added only if it has keys. The record is saved over the old
    // one, hence still a single gateway.
    expect((await updated())!.info.moduleInfo).toBeUndefined();
    expect(SystemData.getGateways()).toHaveLength(1);

    // A failed request stores nothing, so the record and its login stay as they were.
    home.removeHost('cloud.sim');
    expect(await updated()).toBeUndefined();
    expect(SystemData.getGateways()[0]!.info.password).toBe('home');
  });
});

describe('cloud devices', () => {
  it('are commanded as all others are, keep their states when it can’t be asked, and forget them when it has none', async () => {
    const lock = await addDevice('nuki', 'nuki-1');
    // Reaches the cloud through the CommandHandler.cloud hooks, which are set when the handlers'
    // module is imported.
    await promised((done) => CommandHandler.execute(lock.index, { value: 'unlock' }, false, done));
    await promised((done) => CommandHandler.getStatesForDevice(lock, done));
    expect(CommandHandler.getCurrentState(`${lock.index}:state`)).toBe('unlocked');
    expect(CommandHandler.getCurrentState(`${lock.index}:online`)).toBe(true);

    // The callback gets the states that CommandHandler holds after the read, with the cloud's
    // online flag merged in among them.
    const told = await promised((done) => new MCloudHandler('nuki').getDeviceStates(lock, done));
    expect(told).toMatchObject({ state: 'unlocked', online: true });

    // Here the request itself fails. readDevices then gives the device back as lost without
    // replacing its states, so the last known one survives.
    const http = vi.spyOn(home, 'http').mockRejectedValue(new Error('timeout'));
    await expect(promised((done) => CommandHandler.getStatesForDevice(lock, done))).rejects.toBeTruthy();
    expect(CommandHandler.getCurrentState(`${lock.index}:state`)).toBe('unlocked');
    http.mockRestore();

    // Now the request succeeds but the answer lacks the device. Its states are replaced by an
    // empty set, which reads as "?", and the caller gets the same error as after a failed request.
    // The mock had to be restored first to get this far.
    home.services.accounts[0]!.connections.delete('nuki');
    const read = promised((done) => new MCloudHandler('nuki').getDeviceStates(lock, done));
    await expect(read).rejects.toBe('No states');
    expect(CommandHandler.getCurrentState(`${lock.index}:state`)).toBe('?');
  });

  it.each<[string, StateMap, StateMap]>([
    ['ip_heater', { temperature: 20, valve_actual_temperature: 21, battery: 30 }, { temp: 21, lowbat: true }],
    ['ip_smoke', { smoke: false, battery: 31 }, { state: 'ok', lowbat: false }],
    ['ip_presence', { presence: true, battery: 'low' }, { state: 'motion', lowbat: 'low' }],
    ['ip_siren', { state: 'on' }, { state: 'on' }],
  ])('%s has the names of states that the app knows', (kind, told, expected) => {
    expect(homematicStates(kind, told)).toEqual(expected);
  });

  it('are left alone in the demo', async () => {
    // Both calls must still call back in the demo: the command with success, the connection's
    // request with an error that this promise ignores.
    const http = vi.spyOn(home, 'http');
    MDemoHandler._isDemo = true;
    try {
      await promised((done) => new MCloudHandler('hue').executeCommand({ command: 'on' }, done));
      await new Promise((done) => new MCloudConnection('hue').executeRequest('info', null, done));
      expect(http).not.toHaveBeenCalled();
    } finally {
      // The flag is static, so leaving it set would put later tests into the demo.
      MDemoHandler._isDemo = false;
    }
  });
});

describe('connections', () => {
  // Resolves with the pair of result and error, in that order, which is the reverse of the
  // handlers' callbacks. A failure therefore shows up as null and an error, not as a rejection.
  const ask = (type: string, ...args: [Parameters<MCloudConnection['executeRequest']>[0], Record<string, unknown>?]) =>
    new Promise<[unknown, unknown]>((resolve) =>
      new MCloudConnection(type).executeRequest(args[0], args[1] ?? null, (...told) =>
        resolve(told as [unknown, unknown]),
      ),
    );

  it('are set up, listed, read and removed', async () => {
    expect(await ask('openweathermap', 'info')).toEqual([[], null]);
    const http = vi.spyOn(home, 'http');
    await ask('openweathermap', 'auth', { name: 'Bad Ems, DE', apikey: 'a&b' });
    // The parameters travel in the address and must be encoded: a bare & in the key would end it
    // after "a".
    expect(http.mock.calls[0]![0].url).toBe(
      'https://cloud.sim/eapi/v1/openweathermap/connect?name=Bad%20Ems%2C%20DE&apikey=a%26b',
    );
    // Without parameters "info" gives the numbers of the connections; with an id it gives the
    // state of that one as text.
    expect(await ask('openweathermap', 'info')).toEqual([[1], null]);
    expect(await ask('openweathermap', 'info', { id: 1 })).toEqual(['connected', null]);
    expect(Object.keys((await ask('openweathermap', 'states'))[0] as object)).toEqual(['Bad Ems, DE']);
    await ask('openweathermap', 'disconnect', { id: 1 });
    expect(await ask('openweathermap', 'info')).toEqual([[], null]);
  });

  it('without a first connection, without the cloud and without a login give no result', async () => {
    // The answer has only a connection numbered 2, while states are read from number 1, so a
    // successful request still ends in an error.
    home.addHost('cloud.sim', () => json({ XC_SUC: { 2: {} } }));
    expect(await ask('hue', 'states')).toEqual([null, new Error("{msg : 'no_conn'}")]);
    home.removeHost('cloud.sim');
    expect(await ask('hue', 'info')).toEqual([null, expect.any(Error)]);
    // Takes effect at once because ask creates a new MCloudConnection for each call, and that
    // reads the login in its constructor.
    runStorage.removeItem('accountAuth');
    const notice = vi.spyOn(MNoty, 'info').mockReturnValue();
    expect((await ask('hue', 'info'))[0]).toBeNull();
    expect(notice).toHaveBeenCalledOnce();
  });
});

describe('cameras', () => {
  const camera = { index: 9, name: 'Drive', info: { sys: 'cloudservice', module: 'ivideon', id: '100/a' } };

  // Events come newest first and motions leave oldest first. The motion started at 30 has no end,
  // so the second argument, 90, closes it.
  it('pair each motion with its end, and with the pieces of video that follow it', () => {
    const started = (time: number) => ({ type: 'camera/motion/started', time });
    const finished = (time: number) => ({ type: 'camera/motion/finished', time });
    const motions = motionsIn([started(30), finished(25), started(20), started(10), finished(15)], 90);
    expect(motions.map(({ time, duration }) => [time, time + duration])).toEqual([
      [10, 15],
      [20, 25],
      [30, 90],
    ]);
    // Two starts before one end both run to it: 15 - 10 = 5 and 15 - 12 = 3.
    expect(motionsIn([started(10), started(12), finished(15)]).map(({ duration }) => duration)).toEqual([5, 3]);
    // Start times of pieces count in thousandths of the motions' unit. The piece at 9_000 precedes
    // every motion; the one at 31_000 follows all three and so belongs to each.
    const pieces = [
      { start_time: 9_000, duration: 1 },
      { start_time: 21_000, duration: 1 },
      { start_time: 24_000, duration: 1 },
      { start_time: 31_000, duration: 1 },
    ];
    expect(piecesOf(motions, pieces)).toEqual([pieces.slice(1), pieces.slice(1), pieces.slice(3)]);
  });

  it('show one picture after another, however long each takes, until they are left', async () => {
    vi.useFakeTimers();
    // Holds the callbacks of open requests, so the test decides when a picture arrives.
    const waiting: ((file: string) => void)[] = [];
    const fetched = vi.spyOn(XC_https, 'getFile').mockImplementation(((_url, _options, done) => {
      waiting.push(done);
    }) as typeof XC_https.getFile);
    const shown = vi.fn();
    const previews = new MCloudCamHandler().getPreviews(camera, 2000, shown);
    // More than four intervals pass, yet there is one request: the next waits for the answer to
    // the first.
    await vi.advanceTimersByTimeAsync(9000);
    expect(fetched).toHaveBeenCalledTimes(1);
    waiting[0]!('1.jpg');
    expect(shown).toHaveBeenLastCalledWith(null, { url: '1.jpg' });
    await vi.advanceTimersByTimeAsync(2000);
    // Left while the second request is open. Its late answer must not lead to a third.
    previews.off();
    waiting[1]!('2.jpg');
    await vi.advanceTimersByTimeAsync(9000);
    expect([fetched.mock.calls.length, shown.mock.calls.length]).toEqual([2, 2]);
  });

  it('show no more pictures after one that can’t be had', async () => {
    vi.useFakeTimers();
    // The second file would arrive if the handler went on asking, and the error would then no
    // longer be the last call.
    const files = [null, '1.jpg'];
    vi.spyOn(XC_https, 'getFile').mockImplementation(((_url, _options, done) => {
      done(files.shift() ?? null);
    }) as typeof XC_https.getFile);
    const shown = vi.fn();
    const previews = new MCloudCamHandler().getPreviews(camera, 2000, shown);
    await vi.advanceTimersByTimeAsync(30_000);
    expect(shown).toHaveBeenLastCalledWith('cannot get preview');
    previews.off();
  });

  it('play one video for two taps, and none over another page', async () => {
    MUI.init();
    const open = (id: string) => new MViewPage({ id, view: { render: () => {} } as unknown as View });
    open('cameras');
    const players = () => document.querySelectorAll('.video-player').length;
    const service = new MCloudCamHandler();
    const answered = vi.spyOn(service.getService(), '_doJsonRequest');
    // The second tap comes while the first is still waiting for its answer, and must not send a
    // request of its own.
    for (const _tap of [1, 2]) service.startLiveStream(camera);
    await vi.waitFor(() => expect(players()).toBe(1));
    expect(answered).toHaveBeenCalledOnce();
    document.querySelector('.video-player')!.remove();
    service.startLiveStream(camera);
    // Opens before the stream's answer arrives, so the player would land on a page that didn't ask
    // for it.
    open('above');
    // A player that doesn't appear gives nothing to wait for, and waiting for a count of 0 would
    // succeed at once. Hence a fixed delay.
    await new Promise((done) => setTimeout(done, 100));
    expect(players()).toBe(0);
  });

  it('of a doorbell tell those events that have a video, which the player shows', async () => {
    MUI.init();
    home.services.accounts[0]!.connections.add('ring');
    const doorbell = { index: 9, name: 'Door', info: { sys: 'cloudservice', module: 'ring', id: 'ring-1' } };
    const service = new MRingCamHandler();
    const read = (marker?: PageMarker) =>
      new Promise<Parameters<Parameters<typeof service.getRecordings>[2]>>((resolve) =>
        service.getRecordings(doorbell, marker, (...told) => resolve(told)),
      );
    const [error, recordings, next] = await read();
    // Event 2 is left out. The marker for the next page is 0, which must be told apart from no
    // marker: reading with it gives an empty last page, not the first one again.
    expect([error, recordings.map(({ id }) => id), next]).toEqual([null, [0, 1, 3], 0]);
    expect(recordings[0]!.time.getTime()).toBeLessThan(Date.now());
    expect(await read(next)).toEqual([null, [], undefined]);
    service.startRecordStream(doorbell, recordings[0]!);
    await vi.waitFor(() => expect(document.querySelector<HTMLVideoElement>('.video-player video')?.src).toBeTruthy());
    document.querySelector('.video-player')!.remove();
  });

  it('look through three pages of events for a recording', async () => {
    const service = new MCloudCamHandler();
    const read = (): Promise<unknown[]> =>
      new Promise((resolve) => service.getRecordings(camera, null, (...told) => resolve(told)));
    const [error, recordings] = (await read()) as [null, Picture[]];
    expect([error, recordings.length > 5, recordings[0]!.url.slice(0, 14)]).toEqual([null, true, 'data:image/png']);

    // Each page is empty and promises another, so the search would never end by itself. It stops
    // after three requests and hands on the marker, from which a caller can continue.
    const asked = vi.fn(() => json({ XC_SUC: { items: [], next_page: 'more' } }));
    home.addHost('cloud.sim', asked);
    expect(await read()).toEqual([null, [], 'more']);
    expect(asked).toHaveBeenCalledTimes(3);
  });
});
