/*
 * Puts a made-up shell into `window.XCHost` and checks what the bridge passes to it and hands
 * back. Calls to `callHostFunc` land in `calls`, emptied before each test; their fourth argument
 * is the id under which a reply is sent. The bridge looks the shell up anew at each call, so
 * `host` may switch it at any time.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { HostBridge, type HostObject } from './host';

const calls: unknown[][] = [];
const host = (type: string): void => {
  window.XCHost = { getType: () => type, callHostFunc: (...args: unknown[]) => calls.push(args) } as HostObject;
};

beforeEach(() => {
  calls.length = 0;
  host('QT');
});
afterEach(() => {
  window.XCHost = undefined;
});

test('a receiver keeps its id, and released ids are given out from the bottom', () => {
  const bridge = new HostBridge();
  const [a, b, c, d] = [vi.fn(), vi.fn(), vi.fn(), vi.fn()];
  const idOf = (callback: () => void): unknown => {
    bridge.callHost('SYSTEM', 'getIP', undefined, callback);
    return calls.at(-1)?.[3];
  };
  expect([a, b, c].map(idOf)).toEqual([1, 2, 3]);
  bridge.callCallback(2, { close: 1 });
  // The reply with `close` has freed 2, so d takes it, while a is still registered and keeps 1.
  expect([idOf(d), idOf(a)]).toEqual([2, 1]);
});

test('a receiver that sends again from inside its last reply gets the next one too', () => {
  const bridge = new HostBridge();
  const replies: number[] = [];
  const receiver = (reply: { line?: number }): void => {
    replies.push(reply.line ?? 0);
    if (replies.length < 3) bridge.callHost('file', 'read', {}, receiver);
  };
  bridge.callHost('file', 'read', {}, receiver);
  for (const line of [1, 2, 3]) bridge.callCallback(calls.at(-1)?.[3] as number, { line, close: 1 });
  expect(replies).toEqual([1, 2, 3]);
});

test('Android gets the arguments as text, also when there are none', () => {
  host('Android');
  const bridge = new HostBridge();
  bridge.callHost('SYSTEM', 'exit');
  bridge.callHost('SYSTEM', 'loadUrl', { url: 'a:b' });
  expect(calls.slice(-2)).toEqual([
    ['SYSTEM', 'exit', 'undefined', null],
    ['SYSTEM', 'loadUrl', '{"url":"a:b"}', null],
  ]);
});

test.each([
  ['as dense as the display', 275, 'width=device-width'],
  ['of its own', 150, /^initial-scale=1.5,/],
])('Android enlarges a page once, by a scale %s', (_whose, percent, content) => {
  vi.stubGlobal('devicePixelRatio', 2.75);
  document.head.innerHTML = '<meta name="viewport" content="width=device-width">';
  // 275 makes 2.75, just the pixel ratio, so the tag stays; 150 makes 1.5, which is more than 0.02
  // away and gets written.
  window.XCHost = { getType: () => 'Android', getScale: () => percent };
  new HostBridge().init();
  expect(document.querySelector('meta')?.content).toMatch(content);
});

test('iOS gets its calls as the address of a frame', () => {
  host('iOS');
  const sources: (string | null)[] = [];
  // The bridge removes its frame right after appending it, so the address is caught at the append.
  const append = vi.spyOn(document.documentElement, 'append').mockImplementation((frame) => {
    sources.push((frame as Element).getAttribute('src'));
  });
  const bridge = new HostBridge();
  bridge.callHost('SYSTEM', 'hideStartscreen');
  bridge.callHost('SYSTEM', 'loadUrl', { url: 'a:b' }, () => {});
  append.mockRestore();
  expect(sources).toEqual([
    'xchost:SYSTEM:hideStartscreen:undefined',
    'xchost:SYSTEM:loadUrl:%7B%22url%22%3A%22a%3Ab%22%7D:1',
  ]);
});

test('the host gets exactly one completion of a resume, also when the hook fails or completes twice', () => {
  const bridge = new HostBridge();
  const done = vi.fn();
  bridge.lifecycle = {
    pause: (end) => end(),
    resume: () => {
      throw new Error('no module');
    },
    exit: (end) => end(),
  };
  bridge.applicationResume(done);
  bridge.lifecycle.resume = (end) => {
    end();
    // The hook is complete by now, so this call does nothing: two resumes give two completions in
    // all.
    end();
  };
  bridge.applicationResume(done);
  expect(done).toHaveBeenCalledTimes(2);
});

test('the host learns of a pause when it is complete, not before', () => {
  const bridge = new HostBridge();
  const done = vi.fn();
  bridge.applicationPause(done);
  expect(done).toHaveBeenCalledTimes(1);
  let end = (): void => {};
  const later = (complete: () => void): void => {
    // Keeps the completion, so that the test decides when the pause is over.
    end = complete;
  };
  bridge.lifecycle = { pause: later, resume: later, exit: later };
  bridge.applicationPause(done);
  expect(done).toHaveBeenCalledTimes(1);
  end();
  expect(done).toHaveBeenCalledTimes(2);
});

test('a Base64 reply is read as UTF-8', () => {
  const bridge = new HostBridge();
  const receiver = vi.fn();
  bridge.callHost('file', 'read', {}, receiver);
  // `btoa` takes no character above 255, so the text becomes UTF-8 bytes first; "ü" travels as
  // two.
  bridge.callCallbackB64(1, btoa(String.fromCharCode(...new TextEncoder().encode('{"data":"Küche"}'))));
  expect(receiver).toHaveBeenCalledWith({ data: 'Küche' });
});
