import { mkdtemp, rm, stat, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { Browser, Page, WebSocketRoute } from 'playwright-core';
import { afterAll, afterEach, beforeAll, beforeEach, expect, it, vi } from 'vitest';
import { launch } from '../../e2e/browser';
import { StartPages } from '../browser';
import { type Shell, startShell } from '../shell';

/** The browser may have to share the computer with a build. */
vi.setConfig({ hookTimeout: 60_000 });

/** A small app: notes the touches, and has a bridge that keeps the replies of each id. */
const APP = `
  window.log = [];
  window.replies = [];
  window.XC = {
    onReturnKeyDown: () => log.push('back'),
    applicationPause: (done) => { log.push('pause'); setTimeout(done, 20); },
    applicationResume: () => log.push('resume'),
    applicationWillExit: (done) => { localStorage.setItem('ended', 'well'); done(); },
  };
  XCHost.callHostFunc('SYSTEM', 'getIP', {}, 1);
  XCHost.callCallback.connect((id, result) => replies.push({ id, ...result }));
  for (const name of ['touchstart', 'touchmove', 'touchend', 'touchcancel', 'click']) {
    document.addEventListener(name, (event) => log.push(name + ' ' + event.target.id + (event.touches?.[0]?.pageX ?? '')));
  }
  document.querySelector('#b').addEventListener('touchend', (event) => event.preventDefault());
`;
const STYLE = 'position: absolute; top: 0; width: 100px; height: 100px';

let folder: string;
let browser: Browser;
let shell: Shell;
/** Addresses that went to the system's browser. */
const opened: string[] = [];
let page: Page;

beforeAll(async () => {
  browser = await launch();
  folder = await mkdtemp(join(tmpdir(), 'host-test-'));
  const squares = `<div id="a" style="${STYLE}; left: 0"></div><div id="b" style="${STYLE}; left: 100px"></div>`;
  await writeFile(
    join(folder, 'index.html'),
    `<html><head></head><body>${squares}<script src="./app.js"></script></body></html>`,
  );
  await writeFile(join(folder, 'app.js'), APP);
});
afterAll(async () => {
  await browser.close();
  await rm(folder, { recursive: true });
});
beforeEach(async () => {
  shell = await startShell({
    app: folder,
    documents: join(folder, 'data'),
    openOutside: (url) => void opened.push(url),
  });
  page = await browser.newPage();
  await page.goto(shell.url);
});
afterEach(async () => {
  await shell.close();
  await page.close();
});

const log = (): Promise<string[]> => page.evaluate('log.splice(0)');
const waitFor = (test: string): Promise<void> => expect.poll(() => page.evaluate(test)).toBeTruthy();

it('answers calls that were made before the app was ready for replies', async () => {
  await waitFor('replies.some(({ id, ip, close }) => id === 1 && ip && close === 1)');
});

it('makes one touch of a drag with the mouse, on the element where it began', async () => {
  await page.mouse.move(10, 10);
  await page.mouse.down();
  await page.mouse.move(150, 10);
  await page.mouse.up();
  await page.mouse.move(20, 10);
  expect(await log()).toEqual(['touchstart a10', 'touchmove a150', 'touchend a150']);
});

it("opens other sites in the system's browser, and the app stays", async () => {
  const url = page.url();
  await page.evaluate(`document.body.innerHTML = '<a href="https://docs.sim/new?a=b"><b>news</b></a>'`);
  await page.click('b');
  await expect.poll(() => opened).toEqual(['https://docs.sim/new?a=b']);
  expect(page.url()).toBe(url);
});

it('gives a click after a touch, unless the app has prevented it', async () => {
  await page.mouse.click(10, 10);
  await page.mouse.click(110, 10);
  expect(await log()).toEqual(['touchstart a10', 'touchend a10', 'click a', 'touchstart b110', 'touchend b110']);
});

it('takes no further press of a double click on what has come under it since the first, but all on one control', async () => {
  const press = async (clickCount: number): Promise<string[]> => {
    await page.mouse.down({ clickCount });
    await page.mouse.up({ clickCount });
    return log();
  };
  await page.mouse.move(10, 10);
  await page.evaluate(`a.onclick = () => { b.style.left = 0; dispatchEvent(new Event('settle')); }`);
  expect(await press(1)).toEqual(['touchstart a10', 'touchend a10', 'click a']);
  for (const later of [2, 3]) expect(await press(later)).toEqual([]);
  for (const count of [1, 2]) {
    expect(await press(count)).toEqual(['touchstart b10', 'touchend b10']);
    await page.evaluate(`dispatchEvent(new Event('settle'))`);
  }
  // Each page has an arrow back of its own.
  const arrow = (id: string): string =>
    `<header><i class="nav left"><img id="${id}" src="icons/back.png" style="${STYLE}"></i></header>`;
  await page.evaluate(`document.body.innerHTML = '${arrow('c')}'`);
  expect(await press(1)).toContain('touchend c10');
  const shield = `<div class="settling" style="${STYLE}"></div>`;
  await page.evaluate(`document.body.innerHTML = '${arrow('d')}${shield}'; dispatchEvent(new Event('settle'))`);
  expect(await press(2)).toEqual([]);
  await page.waitForTimeout(300);
  expect(await press(3)).toContain('touchend d10');
});

it('adds nothing to a real touch', async () => {
  const phone = await browser.newContext({ hasTouch: true });
  const touched = await phone.newPage();
  await touched.goto(shell.url);
  await touched.touchscreen.tap(10, 10);
  await expect.poll(() => touched.evaluate('log.length')).toBe(3);
  expect(await touched.evaluate('log')).toEqual(['touchstart a10', 'touchend a', 'click a']);
  await phone.close();
});

it('ends the program with the back key at the first page, but not with Escape', async () => {
  const exited = vi.fn();
  void shell.exited.then(exited);
  await page.evaluate(`XC.onReturnKeyDown = () => XCHost.callHostFunc('SYSTEM', 'exit', {}, null)`);
  await page.keyboard.press('Escape');
  await page.evaluate(`XCHost.callHostFunc('SYSTEM', 'getIP', {}, 7)`);
  await waitFor('replies.some(({ id }) => id === 7)');
  expect(exited).not.toHaveBeenCalled();
  await page.evaluate(`window.dispatchEvent(new KeyboardEvent('keydown', { key: 'BrowserBack' }))`);
  await shell.exited;
});

it('lets the screen sleep again, also when its lock comes after the work has ended', async () => {
  await page.evaluate(`
    window.locks = [];
    navigator.wakeLock.request = async () => {
      await new Promise((given) => setTimeout(given, 50));
      const lock = { isHeld: true, release: async () => void (lock.isHeld = false) };
      locks.push(lock);
      return lock;
    };
    for (const value of ['true', 'false']) XCHost.callHostFunc('SYSTEM', 'setKeepAlive', { value }, 7);
  `);
  await waitFor('replies.some(({ id }) => id === 7)');
  await page.waitForTimeout(100);
  expect(await page.evaluate('locks.filter(({ isHeld }) => isHeld).length')).toBe(0);
});

it('gives no late reply to the next owner of an id', async () => {
  await waitFor('replies.length');
  await page.evaluate(`
    replies.length = 0;
    XCHost.callHostFunc('SYSTEM', 'startApp', {}, 5);
    XCHost.releaseCallback(5);
    XCHost.callHostFunc('SYSTEM', 'getIP', {}, 5);
    XCHost.callHostFunc('SYSTEM', 'getIP', {}, 6);
  `);
  await waitFor('replies.some(({ id }) => id === 6)');
  expect(await page.evaluate('replies.map(({ id, error }) => [id, error])')).toEqual([
    [5, undefined],
    [6, undefined],
  ]);
});

it('waits until the app has paused, and keeps what it stores for the next start', async () => {
  await page.evaluate(`localStorage.clear(); localStorage.setItem('theme', 'dark'); location.reload()`);
  await page.waitForEvent('load');
  expect(await page.evaluate('localStorage.theme')).toBe('dark');
  await waitFor('replies.length');
  await shell.callHook('applicationPause');
  expect(await log()).toEqual(['pause']);
  await shell.close();

  shell = await startShell({ app: folder, documents: join(folder, 'data') });
  page = await (await browser.newContext()).newPage();
  await page.goto(shell.url);
  expect(await page.evaluate('({ ...localStorage })')).toMatchObject({ theme: 'dark', ended: 'well' });
});

it('tells the app of a pause after the computer has slept', async () => {
  await page.clock.install();
  await page.reload();
  await page.clock.runFor(300_000);
  expect(await log()).toEqual([]);
  for (const slept of [20_000, 300_000]) {
    await page.evaluate('log.length = 0');
    await page.clock.fastForward(slept);
    await page.clock.runFor(100);
    expect(await log()).toEqual(['pause', 'resume']);
  }
});

it('opens from a file that only this user can read, so that no command line tells the key', async () => {
  const pages = await StartPages.open(folder);
  const start = await pages.write(`${shell.url}&user=a%22b&lt=1`);
  expect(start).not.toContain('key');
  if (process.platform !== 'win32') expect((await stat(new URL(start))).mode & 0o077).toBe(0);
  await page.goto(start);
  await page.waitForURL(`${shell.url}&user=a%22b&lt=1`);
  await waitFor('replies.length');
  await pages.close();
  await expect(stat(new URL(start))).rejects.toThrow('ENOENT');
});

it('leaves nobody waiting when another page takes the place', async () => {
  const told: unknown[] = [];
  await page.exposeFunction('tell', (reply: unknown) => told.push(reply));
  await page.evaluate(`
    XCHost.callCallback.connect((id, result) => tell({ id, ...result }));
    XCHost.callHostFunc('udpsocket', 'bind', { port: 0 }, 3);
  `);
  await expect.poll(() => told).toContainEqual({ id: 3, socketID: 1 });
  const next = await browser.newPage();
  await next.goto(shell.url);
  await expect.poll(() => told).toContainEqual({ id: 3, error: expect.any(String), close: 1 });
  await next.close();
});

it('says that the program has ended, and takes no more input', async () => {
  await page.evaluate(`
    document.documentElement.lang = 'de';
    setInterval(() => document.body.append('still here'), 10);
  `);
  await shell.close();
  const text = () => page.evaluate('document.body.innerText').catch(() => '');
  await expect.poll(text).toBe('Das Programm wurde beendet. Starten Sie es neu, um weiterzumachen.');
  await page.waitForTimeout(50);
  expect(await text()).not.toContain('still here');
});

it('leaves nothing in the browser, neither while it runs nor when the program has ended', async () => {
  await page.evaluate(`
    localStorage.setItem('system', 'home');
    sessionStorage.setItem('accountAuth', 'login');
    XCHost.callCallback.connect(() => setTimeout(() => sessionStorage.setItem('accountAuth', 'late')));
    XCHost.callHostFunc('udpsocket', 'bind', { port: 0 }, 3);
  `);
  /** As another page of this address sees them. */
  const shared = () =>
    page.evaluate(`document.body.appendChild(document.createElement('iframe')).contentWindow.localStorage.length`);
  await waitFor(`document.readyState === 'complete'`);
  expect(await shared()).toBe(0);
  await shell.close();
  await expect.poll(() => page.innerText('body').catch(() => '')).toContain('ended');
  await page.waitForTimeout(50);
  expect([await shared(), await page.evaluate('sessionStorage.length')]).toEqual([0, 0]);
});

it('leaves to a newer page of the same browser what that has stored', async () => {
  const context = await browser.newContext();
  const [before, next] = [await context.newPage(), await context.newPage()];
  for (const one of [before, next]) await one.goto(shell.url);
  await next.evaluate(`localStorage.setItem('system', 'new')`);
  await expect.poll(() => before.innerText('body').catch(() => '')).toContain('another window');
  expect(await next.evaluate('localStorage.system')).toBe('new');
  await context.close();
});

it('sends the latest version of a record only, and goes on after what cannot be sent', async () => {
  await waitFor('replies.length');
  await page.evaluate(`
    const { send } = WebSocket.prototype;
    window.sent = [];
    WebSocket.prototype.send = function (text) { sent.push(text); send.call(this, text); };
    const endless = {};
    endless.self = endless;
    replies.length = 0;
    XCHost.callHostFunc('file', 'write', endless, 8);
    for (const version of ['one', 'two', 'three']) localStorage.setItem('system', version);
    XCHost.callHostFunc('SYSTEM', 'getIP', {}, 9);
  `);
  await waitFor('replies.some(({ id }) => id === 9)');
  expect(await page.evaluate('replies.filter(({ id }) => id === 8)')).toMatchObject([{ error: expect.any(String) }]);
  expect(await page.evaluate(`sent.join().match(/one|two|three/g)`)).toEqual(['three']);
});

it('takes records along from the page that was connected last, and from no other', async () => {
  const other = await browser.newContext();
  const next = await other.newPage();
  await page.evaluate(`localStorage.setItem('system', 'old')`);
  await page.evaluate(
    `new Promise((done) => { XCHost.callCallback.connect(done); XCHost.callHostFunc('SYSTEM', 'getIP', {}, 7) })`,
  );
  await next.goto(shell.url);
  await next.evaluate(`localStorage.setItem('system', 'new')`);
  await expect.poll(() => page.innerText('body')).toContain('another window');
  await page.reload();
  expect(await page.evaluate('localStorage.system')).toBe('new');
  await page.evaluate(`localStorage.setItem('system', 'newest'); location.reload()`);
  await page.waitForEvent('load');
  expect(await page.evaluate('localStorage.system')).toBe('newest');
  await other.close();
});

it('begins with the newest records in a tab that the browser brings back as it was before', async () => {
  const tab = () => page.evaluate('({ ...sessionStorage })');
  await page.evaluate(`localStorage.setItem('system', 'old')`);
  const open = await tab();
  await page.goto(new URL('/app.js', shell.url).href);
  const left = await tab();
  await page.goto(shell.url);
  await page.evaluate(`localStorage.setItem('system', 'new')`);
  for (const old of [left, open]) {
    await page.close();
    page = await (await browser.newContext()).newPage();
    await page.addInitScript(`Object.assign(sessionStorage, ${JSON.stringify(old)})`);
    await page.goto(shell.url);
    expect(await page.evaluate('localStorage.system')).toBe('new');
  }
});

it('goes on when the browser takes its connection, and begins anew when the page stays nevertheless', async () => {
  const sockets: WebSocketRoute[] = [];
  await page.routeWebSocket(/host/, (socket) => {
    socket.connectToServer();
    sockets.push(socket);
  });
  await page.clock.install();
  await page.reload();
  await waitFor('replies.length');
  await sockets[0]!.close({ code: 1001 });
  await expect.poll(() => sockets.length).toBe(2);
  await page.evaluate(`
    localStorage.setItem('system', 'home');
    XCHost.callHostFunc('SYSTEM', 'getIP', {}, 7);
  `);
  await waitFor('replies.some(({ id, ip }) => id === 7 && ip)');
  await Promise.all([page.waitForEvent('load'), page.clock.runFor(10_000)]);
  expect(await page.evaluate('localStorage.system')).toBe('home');
});

it('begins anew when the browser has put it to sleep, but leaves the app to a newer page', async () => {
  /** Chromium takes the connection of a page that sleeps, which hears of it when it wakes. */
  const sleep = (): Promise<void> =>
    page.evaluate(`
      const { send } = WebSocket.prototype;
      WebSocket.prototype.send = function (text) {
        window.wake = this.onclose.bind(this, { wasClean: false });
        this.onclose = this.onmessage = null;
        send.call(this, text);
      };
      localStorage.setItem('system', 'home');
    `);
  await sleep();
  await Promise.all([page.waitForEvent('load'), page.evaluate('wake()')]);
  expect(await page.evaluate('localStorage.system')).toBe('home');
  await sleep();
  const next = await browser.newPage();
  await next.goto(shell.url);
  await page.evaluate('wake()');
  await expect.poll(() => page.innerText('body').catch(() => '')).toContain('another window');
  expect(await next.innerText('body')).toBe('');
  await next.close();
});

it('begins anew when the browser has kept it while another address was shown', async () => {
  await page.evaluate(`
    localStorage.setItem('system', 'home');
    for (const name of ['pagehide', 'pageshow']) dispatchEvent(new PageTransitionEvent(name, { persisted: true }));
  `);
  await page.waitForEvent('load');
  expect(await page.evaluate('localStorage.system')).toBe('home');
});
