import { once } from 'node:events';
import { mkdir, mkdtemp, readdir, readFile, rm, stat, symlink, writeFile } from 'node:fs/promises';
import { request } from 'node:http';
import { connect } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, describe, expect, it } from 'vitest';
import { WebSocket } from 'ws';
import { ReceivedFiles } from './data/received';
import { cookieOf, FakePage } from './fake-page';
import { type Shell, type ShellOptions, startShell } from './shell';

let folder: string;
let shell: Shell;
const opened: string[] = [];

async function start(options: ShellOptions = {}): Promise<Shell> {
  const openOutside = (url: string) => void opened.push(url);
  shell = await startShell({ app: join(folder, 'app'), documents: join(folder, 'data'), openOutside, ...options });
  return shell;
}

beforeEach(async () => {
  folder = await mkdtemp(join(tmpdir(), 'shell-test-'));
  await mkdir(join(folder, 'app', 'sounds'), { recursive: true });
  await writeFile(join(folder, 'app', 'index.html'), '<html><head><title>App</title></head></html>');
  await writeFile(join(folder, 'app', 'sounds', 'alert1.mp3'), 'sound');
  await writeFile(join(folder, 'secret.txt'), 'secret');
  await start();
});

afterEach(async () => {
  await shell.close();
  await rm(folder, { recursive: true });
});

/** A request as it is, without what `fetch` tidies up. */
async function status(path: string, headers: Record<string, string>): Promise<number | undefined> {
  const { port } = new URL(shell.url);
  const sent = request({ host: '127.0.0.1', port, path, headers }).end();
  const [answer] = await once(sent, 'response');
  answer.resume();
  return answer.statusCode;
}

describe('admission', () => {
  it('turns the key into a cookie and takes it out of the address', async () => {
    const answer = await fetch(`${shell.url}&lang=de`, { redirect: 'manual' });
    expect(answer.headers.get('location')).toBe(`${new URL(shell.url).origin}/?lang=de`);
    expect(answer.headers.get('set-cookie')).toMatch(/HttpOnly; SameSite=Strict/);
    const page = await FakePage.open(shell.url);
    expect(await (await page.fetch('/')).text()).toContain('<head><script src="/host.js"></script><title>');
  });

  it.each([
    ['without a cookie', '/', { cookie: '' }, 403],
    ['with a wrong key', '/?key=wrong', {}, 403],
    ['a script asked for by a page of another origin', '/host.js', { 'sec-fetch-site': 'same-site' }, 403],
    ['from another origin', '/', { origin: 'http://127.0.0.1:1' }, 403],
    ['by a foreign name for this computer', '/', { host: 'evil.example' }, 403],
    ['a path out of the app', '/../secret.txt', {}, 403],
    ['an encoded path out of the app', '/sounds/%2e%2e/%2E%2E/secret.txt', {}, 403],
    ['a file of the app', '/sounds/alert1.mp3', {}, 200],
    ['a missing file', '/nothing.js', {}, 404],
    ['a damaged address', '/%E0%A4%A', {}, 404],
  ])('%s', async (_name, path, headers, expected) => {
    const own = { host: new URL(shell.url).host, cookie: await cookieOf(shell.url) };
    expect(await status(path, { ...own, ...headers })).toBe(expected);
  });

  it('admits a ticket once', async () => {
    const url = shell.ticketUrl();
    expect(await cookieOf(url)).not.toBe('');
    expect(await cookieOf(url)).toBe('');
  });

  it.each([
    ['of another origin', { origin: 'http://127.0.0.1:1' }],
    ['without the cookie', { cookie: '' }],
    ['that names no origin', { origin: '' }],
  ])('refuses a web socket %s', async (_name, headers) => {
    const { origin, host } = new URL(shell.url);
    const given = { origin, cookie: await cookieOf(shell.url), ...headers };
    const socket = new WebSocket(`ws://${host}/host`, { headers: given });
    const [error] = await once(socket, 'error');
    expect(error.message).toContain('403');
  });
});

it('outlives a stranger who breaks off while he is refused', async () => {
  const { port } = new URL(shell.url);
  for (let round = 0; round < 20; round++) {
    const stranger = connect(Number(port), '127.0.0.1').on('error', () => {});
    stranger.write('GET /x HTTP/1.1\r\nHost: x\r\nConnection: Upgrade\r\nUpgrade: websocket\r\n\r\n');
    await once(stranger, 'data');
    stranger.resetAndDestroy();
  }
  expect(await cookieOf(shell.url)).not.toBe('');
});

it.each([
  ['Image/PNG', 'image/png'],
  ['image/SVG+xml', 'text/plain; charset=utf-8'],
  ['text/html', 'text/plain; charset=utf-8'],
])('shows a received file of the type %s as %s', async (type, shown) => {
  const files = new ReceivedFiles(folder, '');
  expect(files.find(await files.add(new Uint8Array(), type))?.type).toBe(shown);
});

describe('host calls', () => {
  let page: FakePage;
  beforeEach(async () => {
    page = await FakePage.open(shell.url);
  });

  it('answers each call with exactly one last reply', async () => {
    const calls: [string, string, Record<string, unknown>?][] = [
      ['SYSTEM', 'hideStartscreen'],
      ['SYSTEM', 'getIP'],
      ['SYSTEM', 'startApp', { scheme: 'sonos://' }],
      ['SYSTEM', 'constructor'],
      ['nothing', 'at all'],
      ['file', 'read', { file: 'missing' }],
      ['httprequest', 'get', { url: 'no address' }],
      ['udpsocket', 'send', { socketID: 77, msg: '', host: '127.0.0.1', port: 9 }],
      ['tcpsocket', 'write', { socketID: 77, msg: '' }],
      ['tcpsocket', 'connect', { host: '127.0.0.1', port: 1 }],
      ['websocket', 'open', { url: 'ws://127.0.0.1:1' }],
      ['locationservice', 'getCurrentLocation'],
      ['networkmanager', 'connectWifi', { ssid: 'home', password: '' }],
    ];
    const replies = calls.map((call) => page.start(...call));
    for (const list of replies) await page.until(list, (reply) => reply.close === 1);
    await page.ask('SYSTEM', 'getIP');
    for (const list of replies) expect(list.filter((reply) => reply.close === 1)).toHaveLength(1);
    const failed = replies.map((list) => list.some((reply) => typeof reply.error === 'string'));
    expect(failed).toEqual([false, false, ...Array(11).fill(true)]);
  });

  it('keeps the order of file calls that the page does not wait for', async () => {
    page.start('file', 'mkdirSync', { file: 'a/b' });
    page.start('file', 'write', { file: 'a/b/one', data: 'first\nsecond\n' });
    page.start('file', 'renameSync', { file: 'a/b/one', newFile: 'a/two' });
    expect(await page.ask('file', 'read', { file: 'a/two', encoding: 'utf-8', line: 1 })).toMatchObject({
      data: 'second',
    });
    expect(await page.ask('file', 'read', { file: 'a/two', encoding: 'binary', offset: 2, bytes: 3 })).toMatchObject({
      data: 'rst',
    });
    expect(await page.ask('file', 'read', { file: 'a/two', line: 2 })).toHaveProperty('error');
    page.start('file', 'rmdirSync', { file: 'a' });
    expect(await page.ask('file', 'stat', { file: 'a/two' })).toHaveProperty('error');
  });

  it('reaches no file outside the documents folder', async () => {
    const documents = join(folder, 'data', 'files');
    await symlink(folder, join(documents, 'link'));
    await symlink(join(folder, 'new.txt'), join(documents, 'dangling'));
    const paths = ['../private/credentials.key', '/etc/hostname', 'link/secret.txt', 'dangling', 'a\0b', '..', ''];
    for (const file of paths) {
      for (const func of ['read', 'write', 'rmdirSync']) {
        expect(await page.ask('file', func, { file, data: 'x' }), `${func} ${file}`).toHaveProperty('error');
      }
      expect(await page.ask('file', 'copySync', { file, newFile: 'copy' })).toHaveProperty('error');
    }
    expect(await page.ask('file', 'copyAppFileToTmp', { file: '../secret.txt' })).toHaveProperty('error');
    expect(await readFile(join(folder, 'secret.txt'), 'utf8')).toBe('secret');
    expect(await readdir(folder)).not.toContain('new.txt');
  });

  it('gives out copies of app files by an address that only the page can read', async () => {
    const { data } = await page.ask('file', 'copyAppFileToTmp', { file: './sounds/alert1.mp3' });
    expect(await (await page.fetch(String(data))).text()).toBe('sound');
    expect((await fetch(String(data))).status).toBe(403);
    expect(await page.ask('file', 'read', { file: data })).toMatchObject({ data: 'sound' });
  });

  it('opens only web and mail addresses outside', async () => {
    await page.ask('SYSTEM', 'loadUrl', { url: 'https://example.org/a b' });
    for (const url of ['file:///etc/passwd', 'javascript:alert(1)', 'app://x', '--help']) {
      expect(await page.ask('SYSTEM', 'loadUrl', { url })).toHaveProperty('error');
    }
    expect(opened).toEqual(['https://example.org/a%20b']);
  });
});

describe('what lasts', () => {
  it('keeps credentials for the next start, and nobody else can read them', async () => {
    const page = await FakePage.open(shell.url);
    page.start('credentials', 'write', { key: 'gateway', value: 'pass-word-1' });
    page.start('credentials', 'write', { key: 'other', value: 'x' });
    await page.ask('credentials', 'remove', { key: 'other' });
    const own = join(folder, 'data', 'private');
    for (const name of await readdir(own)) {
      expect(await readFile(join(own, name), 'latin1')).not.toContain('pass-word-1');
      expect((await stat(join(own, name))).mode & 0o077).toBe(0);
    }
    await shell.close();
    await start();
    const next = await FakePage.open(shell.url);
    expect(await next.ask('credentials', 'load')).toEqual({ entries: { gateway: 'pass-word-1' }, close: 1 });
  });

  it("has the page's storage ready for the next start, whatever its address", async () => {
    const page = await FakePage.open(shell.url);
    page.send({ stored: { language: 'fr', theme: 'dark' }, whole: true });
    page.send({ stored: { theme: null } });
    await page.ask('SYSTEM', 'getIP');
    await shell.close();
    await start();
    const next = await FakePage.open(shell.url);
    expect(await (await next.fetch('/host.js')).text()).toContain('"storage":{"language":"fr"}');
  });

  it('removes the received files of its run', async () => {
    const page = await FakePage.open(shell.url);
    await page.ask('file', 'copyAppFileToTmp', { file: 'sounds/alert1.mp3' });
    await shell.close();
    expect(await readdir(join(folder, 'data', 'files', 'tmp'))).toEqual([]);
    await start();
  });
});
