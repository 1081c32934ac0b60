import { setTimeout as later } from 'node:timers/promises';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { gatewayIndex, homeConfig } from '../../../../simulator/config';
import { createHome, type Home } from '../../../../simulator/home';
import type { GatewayKey } from '../../../../simulator/household';
import { installTestHost, type TestHost } from '../../../../simulator/test-host';
import { json } from '../../../../simulator/web';
import { CommandHandler } from '../../../modules/commandhandler';
import { UXAGatewayAdmin } from '../../../modules/gateway';
import type { FlashRequest } from '../../../modules/gateway/firmware';
import { accessHash } from '../../../modules/gateway/hash';
import { SystemData } from '../../../modules/systemdata';
import type { GatewayRecord } from '../../core/records';
import { MUI } from '../../ui/mui';
import { MHeartbeat } from '../heartbeat';
import { MUpdateHandler } from '../updates';
import { MFirmwareHandler } from '.';
import type { FirmwareOffer } from './offers';

let home: Home;
let host: TestHost;
const part = (version: string, name: FirmwareOffer['name'] = 'fw'): FirmwareOffer => ({
  name,
  text: name,
  version,
  link: `https://update.sim/firmware/${version}.hex`,
});

beforeEach(() => {
  home = createHome({ patience: 4000 });
  host = installTestHost(home);
  SystemData.save(homeConfig());
  MUI.init();
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'setInterval', 'clearInterval', 'Date'] });
});
afterEach(() => {
  MHeartbeat.stop();
  MUpdateHandler.stopSocket();
  vi.useRealTimers();
  host.close();
  vi.restoreAllMocks();
});

/** Newest first, without the times. */
const log = (): string[] =>
  [...document.querySelectorAll('.progress-log li')].map(({ textContent }) => textContent!.slice(10));

/** Lets the gateways' time run; files are read and written in real time. */
async function until(isSo: () => boolean, step = 100): Promise<void> {
  for (let round = 0; round < 1000 && !isSo(); round++) {
    await vi.advanceTimersByTimeAsync(step);
    await later(2);
  }
}

function press(caption: string): void {
  const button = [...document.querySelectorAll<HTMLElement>('.dialog button')].find(
    ({ textContent, hidden }) => textContent === caption && !hidden,
  )!;
  for (const name of ['touchstart', 'touchend']) button.dispatchEvent(new Event(name, { bubbles: true }));
}
const percent = (): string => document.querySelector('.progress-percent')!.textContent!;
const recordOf = (key: GatewayKey): GatewayRecord =>
  SystemData.getGateways(({ index }) => index === gatewayIndex(key))[0]!;
const run = (key: GatewayKey, parts: FirmwareOffer[], done?: () => void): void =>
  MFirmwareHandler.runUpdate(parts, recordOf(key), done);

it.each<[GatewayKey, string]>([
  ['upstairs', 'restartinggw'],
  ['workshop', 'Post file: FINISH'],
  ['home', 'fwInstallK3P_stage1'],
])('updates the gateway "%s" on its own way, also with a stored access hash alone', async (key, line) => {
  MUpdateHandler.openSocket();
  home.gateways[key].password = 'secret';
  recordOf(key).info.at = accessHash('secret');
  const start = vi.spyOn(MHeartbeat, 'start');
  run(key, [part('9.0.1')]);
  await until(() => log()[0]!.includes('updateFirmwareSuccess') && home.gateways[key].firmware === '9.0.1');
  expect(log()[0]).toContain('updateFirmwareSuccess');
  expect(log()).toContain(line);
  expect(home.gateways[key].firmware).toBe('9.0.1');
  expect(start).toHaveBeenCalledOnce();
});

it.each<[string, GatewayKey, (poll: number) => object | null, string, minutes: number]>([
  [
    'lost its power and came back as it was',
    'upstairs',
    (poll) => (poll > 5 ? {} : { progress: 50 }),
    'errorFlashingFile',
    0,
  ],
  ['tells the same progress for ever', 'upstairs', () => ({ progress: 50 }), 'errorFlashingFile', 5],
  ['tells the same stage for ever', 'home', () => null, 'updateFirmwareTimeout', 10],
])('ends with an error when the gateway %s', async (_case, key, state, line, minutes) => {
  const gateway = home.gateways[key];
  const answer = gateway.answer.bind(gateway);
  let polls = 0;
  home.addHost(gateway.ip, (request) => {
    if (request.path !== '/update') return answer(request);
    return json({ XC_SUC: request.body ? {} : state(++polls) });
  });
  const start = Date.now();
  run(key, [part('9.0.1')]);
  const told = setInterval(() => gateway.update.tell({ stage: 2, progress: 30 }), 30_000);
  await until(() => log()[0]!.includes(line), 1000);
  clearInterval(told);
  expect(log()[0]).toContain(line);
  expect(Math.floor((Date.now() - start) / 60_000)).toBe(minutes);
});

it('goes on when the connection to a K3+ has died without a word', async () => {
  const { update } = home.gateways.home;
  const listen = update.listen.bind(update);
  const dead = { data: () => {}, closed: () => {} };
  const listening = vi.spyOn(update, 'listen');
  listening.mockImplementationOnce((events) => listen({ ...events, ...dead })).mockImplementation(listen);
  run('home', [part('9.0.1')]);
  await until(() => log()[0]!.includes('updateFirmware'), 500);
  expect(log()[0]).toContain('updateFirmwareSuccess');
});

it.each<[GatewayKey, string]>([
  ['upstairs', 'errorMismatchCRC'],
  ['workshop', 'errorFlashingFile'],
  ['home', 'firmware image is not valid'],
])('tells that the gateway "%s" refuses a damaged file, and takes it at the next try', async (key, line) => {
  MUpdateHandler.openSocket();
  home.gateways[key].update.trouble = 'the file is damaged';
  run(key, [part('9.0.1')]);
  await until(() => log()[0]!.includes(line));
  expect([log()[0]!.includes(line), home.gateways[key].firmware === '9.0.1']).toEqual([true, false]);
  press('done');
  await vi.advanceTimersByTimeAsync(1000);
  run(key, [part('9.0.1')]);
  await until(() => home.gateways[key].firmware === '9.0.1');
  await until(() => log()[0]!.includes('updateFirmwareSuccess'));
  expect(log()[0]).toContain('updateFirmwareSuccess');
});

describe('a gateway whose answers are known', () => {
  let requests: FlashRequest[];
  beforeEach(() => {
    requests = [];
    const collect = async (request: FlashRequest): Promise<void> => void requests.push(request);
    for (const name of ['updateFirmware', 'updateFirmwareCC'] as const) {
      vi.spyOn(UXAGatewayAdmin.K2, name).mockImplementation(collect);
    }
    vi.spyOn(UXAGatewayAdmin.K2Plus, 'updateFirmware').mockImplementation(collect);
  });
  afterEach(() => vi.restoreAllMocks());

  it('counts all parts together, and offers a retry of what is left when a file was damaged', async () => {
    const parts = [part('1.0.2', 'fwCC'), part('2.0.0')];
    run('upstairs', parts);
    await until(() => requests.length === 1);
    requests[0]!.onUpdate(50);
    expect(percent()).toBe('25 %');
    requests[0]!.success();
    for (const progress of [0, 50, 50, 60, 50]) requests[1]!.onUpdate(progress);
    expect(percent()).toBe('75 %');
    expect(log()).toEqual(['Flashing ESP Attempt: 2', 'Flashing ESP', 'Flashing ST', 'updateInitiating']);

    requests[1]!.error({ code: '06' });
    expect(log()[0]).toBe('updateFirmwareError - errorMismatchCRC');
    press('retry');
    await until(() => requests.length === 3);
    expect(requests.map(({ data }) => data.link)).toEqual([parts[0], parts[1], parts[1]].map((one) => one!.link));
    expect(parts).toHaveLength(2);
  });

  it('follows the console of a K2+ and never goes back', async () => {
    run('workshop', [part('1.1.9')]);
    await until(() => requests.length === 1);
    const tell = (line: string, from = '10.23.42.22'): void =>
      CommandHandler.refreshUpdateStates!(`\u001b[0m ${line}`, from);
    tell('Progress: 40%');
    expect(percent()).toBe('34 %');
    tell('Progress: 10%');
    tell('Reboot', '10.23.42.99');
    expect(percent()).toBe('34 %');
    expect(requests[0]!.data.fwUnder1_1_6).toBe(false);
    tell('system update finish');
    expect(log()[1]).toBe('updateFinished 100%');
  });

  it('ends by time-out when the gateway falls silent; what it says later ends no other update', async () => {
    const start = vi.spyOn(MHeartbeat, 'start');
    const done = vi.fn();
    run('upstairs', [part('2.0.0')], done);
    await vi.advanceTimersByTimeAsync(61_000);
    expect(log()[0]).toBe('updateFirmwareTimeout');
    expect(start).toHaveBeenCalledOnce();
    press('done');
    expect(done).toHaveBeenCalledOnce();
    await vi.advanceTimersByTimeAsync(1000);

    run('cellar', [part('1.0.90')]);
    await until(() => requests.length === 2);
    requests[0]!.success();
    expect(log()).toEqual(['updateInitiating']);
    // The heartbeat stays away from a gateway that is being flashed.
    expect(start).toHaveBeenCalledOnce();
  });
});

it('never flashes another gateway that has the address by now', async () => {
  const [record] = SystemData.getGateways();
  home.gateways.home.isSilent = true;
  record!.info.ip = home.gateways.upstairs.ip;
  const flashed = vi.spyOn(home.gateways.upstairs, 'answer');
  run('home', [part('9.0.1')]);
  await until(() => log()[0] === 't_error_Gateway');
  expect(log()[0]).toBe('t_error_Gateway');
  expect(flashed.mock.calls.map(([{ path }]) => path)).not.toContain('/update');
});

it('flashes nothing after the phone has slept', async () => {
  const { home: gateway } = home.gateways;
  const answer = gateway.answer.bind(gateway);
  const asked = vi.spyOn(gateway, 'answer').mockImplementation((request) => {
    vi.setSystemTime(Date.now() + 3_600_000);
    return answer(request);
  });
  run('home', [part('9.0.1')]);
  await until(() => log()[0] === 't_error_Gateway');
  expect(asked.mock.calls.map(([{ path }]) => path)).toEqual(['/info']);
});

it('is done at once with a gateway that has no way', () => {
  const done = vi.fn();
  const [record] = SystemData.getGateways();
  MFirmwareHandler.runUpdate([part('2.0.0')], { ...record!, info: { ...record!.info, hwv: 'C6' } }, done);
  expect(done).toHaveBeenCalledOnce();
});
