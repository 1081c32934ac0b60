/** Sockets that are closed while the host still opens them. */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { Buffer } from './buffer';
import { type HostObject, XC } from './host';
import { XC_dgram, XC_tcpsocket, XC_websocket } from './shim';

const callHostFunc = vi.fn();
beforeEach(() => {
  XC._callbacks.clear();
  window.XCHost = { getType: () => 'QT', callHostFunc } as HostObject;
});
afterEach(() => {
  window.XCHost = undefined;
});

const openings: [string, (opened: () => void) => { close(): void }][] = [
  [
    'udpsocket',
    (opened) => {
      const socket = XC_dgram.createSocket('udp4').on('listening', opened);
      socket.bind(1901);
      return socket;
    },
  ],
  [
    'websocket',
    (opened) => {
      const socket = XC_websocket.createWebSocket('ws://gateway');
      socket.onopen = opened;
      socket.open();
      return socket;
    },
  ],
];

test.each(openings)('a %s doesn’t stay open at the host', (target, open) => {
  const opened = vi.fn();
  const socket = open(opened);
  const id = callHostFunc.mock.lastCall?.[3];
  socket.close();
  XC.callCallback(id, { socketID: 5 });
  expect(callHostFunc.mock.lastCall?.slice(0, 3)).toEqual([target, 'close', { socketID: 5 }]);
  expect([opened.mock.calls.length, XC._callbacks.size]).toEqual([0, 0]);
});

test('a TCP socket that is ended too early says its last word, then ends', () => {
  const socket = XC_tcpsocket.connect({ host: 'hub', port: 80 });
  socket._doConnect();
  const id = callHostFunc.mock.lastCall?.[3];
  socket.end('bye');
  callHostFunc.mockClear();
  XC.callCallback(id, { socketID: 5 });
  expect(callHostFunc.mock.calls.map(([, func, args]) => [func, args])).toEqual([
    ['write', { msg: 'bye', encoding: 'utf8', socketID: 5 }],
    ['end', { socketID: 5 }],
  ]);
});

test('bytes go to the host as bytes', () => {
  XC_tcpsocket.connect({ host: 'hub', port: 80 }).write(new Buffer([0, 255]));
  expect(callHostFunc.mock.lastCall?.[2]).toMatchObject({ msg: [0, 255], encoding: 'binary' });
});
