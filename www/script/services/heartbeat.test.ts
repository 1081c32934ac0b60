/*
 * Drives the one shared heartbeat on fake time and without a network. The mocked getUXA parks the
 * callback of each request under the gateway's name, and a test completes it later through answer,
 * so the test decides when and in which order gateways reply. MHeartbeat outlives each test and
 * remembers who was away, so one test's outcome can reach the next.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { SystemData } from '../../modules/systemdata';
import type { Done, GatewayObject } from '../core/gateway';
import { gatewayError } from '../core/gateway';
import { MEvents } from '../ui/events';
import { MGateway } from './gateway';
import { MHeartbeat } from './heartbeat';

/** Answers of the gateways by address, given when the test says so. */
const open = new Map<string, Done>();
const events: string[] = [];

beforeEach(() => {
  vi.useFakeTimers();
  localStorage.clear();
  SystemData.init();
  open.clear();
  // Emptied in place, because the listener below is registered once and keeps pushing to this same
  // array.
  events.length = 0;
  vi.spyOn(MGateway, 'getUXA').mockImplementation(
    (record) =>
      ({
        _executeRequest: (_path: string, _params: unknown, _options: unknown, done: Done) =>
          open.set(record?.name ?? '', done),
      }) as unknown as GatewayObject,
  );
  SystemData.addGateway('locked', { sys: 'uxa', hwv: 'C3', ip: '10.0.0.1' });
  SystemData.addGateway('dead', { sys: 'uxa', hwv: 'C3', ip: '10.0.0.2' });
  SystemData.addGateway('hub', { sys: 'uxa', type: 'fritz', gateway: 1 });
});

const names = Object.entries(MEvents).filter(([name]) => name.startsWith('HEARTBEAT'));
MEvents.on(...names.map(([, value]) => value as string), ({ type }) => events.push(type));

const answer = async (name: string, ...args: Parameters<Done>): Promise<void> => {
  open.get(name)?.(...args);
  // Zero milliseconds still let pending promises settle; the beat publishes only after them.
  await vi.advanceTimersByTimeAsync(0);
};

test('one event of each pair when all have answered; LAN hubs are not asked', async () => {
  MHeartbeat.start();
  await vi.advanceTimersByTimeAsync(5000);
  expect([...open.keys()]).toEqual(['locked', 'dead']);
  await answer('locked', null, { locked: true });
  expect(events).toEqual([]);
  await answer('dead', gatewayError('FFFFFF', 'no answer'));
  expect(events).toEqual(['heartbeat_failed', 'heartbeat_locked_true', 'heartbeat_recovery_false']);
  expect(MHeartbeat.getOfflineGateways().map(({ name }) => name)).toEqual(['dead']);
  MHeartbeat.stop();
});

test('a stop ends the beats but the first one, and drops answers on their way', async () => {
  MHeartbeat.start();
  MHeartbeat.stop();
  // The stop cleared the interval but not the timeout of the first beat, which still fires here.
  await vi.advanceTimersByTimeAsync(5000);
  expect([...open.keys()]).toEqual(['locked', 'dead']);
  // Raises the beat count, so the open beat finds its number outdated and publishes nothing.
  MHeartbeat.stop();
  for (const name of ['locked', 'dead']) await answer(name, gatewayError('FFFFFF', 'no answer'));
  expect([events, MHeartbeat.getOfflineGateways()]).toEqual([[], []]);
  open.clear();
  await vi.advanceTimersByTimeAsync(60_000);
  expect([...open.keys()]).toEqual([]);
});

test('tells which gateways were away, also when the phone had no network between two beats only', async () => {
  // Needs a beat that is already waiting for answers. It completes that one, reads the result,
  // then moves on 30 s so that the next beat is waiting for the following call.
  const beat = async (isDead: boolean): Promise<string[]> => {
    await answer('locked', null, {});
    await answer('dead', isDead ? gatewayError('FFFFFF', 'no answer') : null, {});
    const returned = MHeartbeat.getReturnedGateways().map(({ name }) => name);
    await vi.advanceTimersByTimeAsync(30_000);
    return returned;
  };
  MHeartbeat.start();
  await vi.advanceTimersByTimeAsync(5000);
  // Ends what an earlier test has left away.
  await beat(false);
  expect([await beat(true), await beat(false), await beat(false)]).toEqual([[], ['dead'], []]);
  // Arrives while a beat is open, so that beat reports both gateways as returned though neither
  // failed; the one after reports none.
  window.dispatchEvent(new Event('offline'));
  expect([await beat(false), await beat(false)]).toEqual([['locked', 'dead'], []]);
  await beat(true);
  // Drops the open beat and empties the offline list, but the gateway noted as away stays noted,
  // so its return is still told.
  MHeartbeat.beatAtOnce();
  await vi.advanceTimersByTimeAsync(0);
  expect(await beat(false)).toEqual(['dead']);
  MHeartbeat.stop();
});

test('an answer that comes after the next beat began counts for neither', async () => {
  MHeartbeat.start();
  await vi.advanceTimersByTimeAsync(5000);
  // Kept now, because the next beat overwrites this entry of the map.
  const late = open.get('dead');
  await answer('locked', null, {});
  await vi.advanceTimersByTimeAsync(30_000);
  late?.(gatewayError('FFFFFF', 'no answer'));
  await answer('locked', null, { mode: '0' });
  expect(events).toEqual([]);
  await answer('dead', null, {});
  expect(events).toEqual(['heartbeat_ok', 'heartbeat_locked_false', 'heartbeat_recovery_true']);
  MHeartbeat.stop();
});
