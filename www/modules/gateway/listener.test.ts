/*
 * Sends malformed and valid datagrams from a simulated home through the gateway listener and
 * checks which of them change a device's state. Each row of the table runs against the same stored
 * devices and the same open socket, so the states are dropped before each row. A marker message
 * sent after each datagram shows when that one has been handled.
 */
import { afterEach, expect, it, vi } from 'vitest';
import { homeConfig } from '../../../simulator/config';
import { createHome } from '../../../simulator/home';
import { installTestHost } from '../../../simulator/test-host';
import { MUpdateHandler } from '../../script/services/updates';
import { CommandHandler } from '../commandhandler';
import { SystemData } from '../systemdata';
import type { Datagram } from './wire';

const home = createHome({ patience: 0 });
const host = installTestHost(home);
afterEach(() => host.close());

const HM = { type: 'HM', adr: 'X1', sid: '77' };
/** What anybody in the network may send, and what of it reaches the device. */
const DATAGRAMS: [message: unknown, level: unknown, kind?: unknown][] = [
  [null, '?'],
  [5, '?'],
  [['HM'], '?'],
  [{ type: 5, adr: 'X1', state: { level: 1 } }, '?'],
  [{ type: 'HM', adr: { a: 1 }, sid: 'none', state: { level: 2 } }, '?'],
  [{ type: 'HM', state: { level: 3 } }, '?'],
  [{ type: 'HM', adr: 'undefined', state: { level: 4 } }, '?'],
  [{ ...HM, state: [5] }, '?'],
  [{ ...HM, state: null }, '?'],
  [{ ...HM, state: { level: { a: 6 } } }, '?'],
  [{ ...HM, state: { level: 7 } }, '?', { kind: 'STA' }],
  [{ line: 8 }, '?', 'K2PLUS_MESSAGE'],
  [{ ...HM, data: 5 }, '?', 'EVT'],
  [{ ...HM, state: { level: 9, mode: null } }, 9],
  [{ ...HM, sid: 77, state: { level: 10 } }, 10],
];

it('takes of a datagram what can be read, and lets the rest change nothing', async () => {
  SystemData.save(homeConfig(['home']));
  const gateway = SystemData.getGateways()[0]!.index;
  // The given fields go over the shared ones and decide by what a message can find the device.
  const add = (info: object): number => {
    const device = SystemData.addDevice({ name: 'Device', info: { sys: 'uxa', type: 'HM', gateway, ...info } });
    return (device as { index: number }).index;
  };
  const device = add({ address: 'X1', sid: '77', _ver: 'k2+' });
  // None of these has a usable address, so a message with a missing `adr`, or with the text
  // "undefined", must not match them.
  const speakers = [add({}), add({ id: '5' }), add({ address: '' })];
  MUpdateHandler.openSocket();
  const level = (index: number): unknown => CommandHandler.getCurrentState(`${index}:level`);
  // The listener drops what comes before its socket is open, so the report is repeated until one
  // gets through.
  await vi.waitFor(() => {
    home.report(home.gateways.home, { kind: 'STA', message: { ...HM, state: { level: 0 } } });
    expect(level(device)).toBe(0);
  });
  CommandHandler.refreshUpdateStates = (line) => expect(line).toBeTypeOf('string');
  const seen = vi.fn();
  MUpdateHandler.setMonitor(seen);
  const arrived = async (): Promise<void> => {
    // Without this, the marker of the row before would end the wait at once.
    seen.mockClear();
    home.report(home.gateways.home, { kind: 'RULE', message: { type: 'RULE', id: 100 } });
    await vi.waitFor(() => expect(seen).toHaveBeenLastCalledWith({ type: 'RULE', id: 100 }, expect.anything(), 'RULE'));
  };
  // Repeated reports of level 0 may still be under way, and would spoil the first row if they came
  // after its reset.
  await arrived();
  for (const [message, expected, kind = 'STA'] of DATAGRAMS) {
    // Back to "?": otherwise the 9 of one row could pass for the result of the next.
    CommandHandler.dropStates();
    home.report(home.gateways.home, { kind, message } as Datagram);
    await arrived();
    // The message stands on both sides only so that a failure shows its row.
    expect([message, level(device)]).toEqual([message, expected]);
    expect(speakers.map(level)).toEqual(['?', '?', '?']);
  }
  MUpdateHandler.stopSocket();
});
