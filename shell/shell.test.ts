/*
 * Starts real shells on temporary folders and checks over real connections what a page, a
 * stranger, a crash or a full disk can do to them. Before each test a new folder gets a small app
 * and a shell is started on it; afterwards the shell is closed and the folder goes. Tests about
 * lasting data close the running shell, change the files beneath it and start another, which takes
 * its place in the shared `shell`. Messages of a page are taken in order, so a plain call such as
 * getIP serves as a fence: once it is answered, what was sent before has arrived.
 */
import { randomBytes } from 'node:crypto';
import { once } from 'node:events';
import { mkdir, mkdtemp, readdir, readFile, rm, stat, symlink, writeFile } from 'node:fs/promises';
import { request } from 'node:http';
import { type AddressInfo, connect, createServer } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { WebSocket } from 'ws';
import { encrypt } from './data/credentials';
import { passingName } from './data/folders';
import { type Claim, claim } from './data/owner';
import { ReceivedFiles } from './data/received';
import { Records } from './data/records';
import { FakePage } from './fake-page';
import { type Shell, type ShellOptions, startShell } from './shell';

/**
 * Root of one test: `app` is what the shell serves, `data` holds its documents, and secret.txt
 * lies beside both, where no request or file call may reach it.
 */
let folder: string;
let shell: Shell;
/**
 * Collects what the shell wants to open outside, in place of a real browser. It is not emptied
 * between tests, so a check of the whole list counts on no other test adding to it.
 */
const opened: string[] = [];

/**
 * `shell` changes only when the start succeeds. After a rejected start it still holds the shell
 * before, which the closing step then closes once more.
 */
async function start(options: ShellOptions = {}): Promise<Shell> {
  const openOutside = (url: string) => void opened.push(url);
  // The options come last so that a test can replace any default. Even `openOutside: undefined`
  // does so, and the shell then falls back to its own way of opening a browser.
  shell = await startShell({ app: join(folder, 'app'), documents: join(folder, 'data'), openOutside, ...options });
  return shell;
}

beforeEach(async () => {
  folder = await mkdtemp(join(tmpdir(), 'shell-test-'));
  await mkdir(join(folder, 'app', 'sounds'), { recursive: true });
  await writeFile(join(folder, 'app', 'index.html'), '<html><head><title>App</title></head></html>');
  await writeFile(join(folder, 'app', 'sounds', 'alert1.mp3'), 'sound');
  await writeFile(join(folder, 'secret.txt'), 'secret');
  // The app must be in place by now, because a start reads its pages and scripts into memory.
  await start();
});

afterEach(async () => {
  // The shell goes first, as closing still writes the last changes and clears its own files in the
  // folder. A test may have closed it already, so a second close has to work too.
  await shell.close();
  await rm(folder, { recursive: true });
});

/**
 * Gives a plain object because the parts of a URL are getters on its prototype, which a spread
 * would not copy. `search` carries the key.
 */
function urlParts(): { host: string; origin: string; search: string } {
  const { host, origin, search } = new URL(shell.url);
  return { host, origin, search };
}

/** A request as it is, without what `fetch` tidies up. */
async function status(path: string, headers: Record<string, string>): Promise<number | undefined> {
  const { port } = new URL(shell.url);
  // `fetch` would shorten `/../secret.txt` to `/secret.txt` before sending it, and would not let
  // the Host header be chosen.
  const sent = request({ host: '127.0.0.1', port, path, headers }).end();
  const [answer] = await once(sent, 'response');
  // The body is of no interest, but left unread it would keep the response from ending.
  answer.resume();
  return answer.statusCode;
}

describe('admission', () => {
  it('opens for the key, and gives no cookie that would go to every port', async () => {
    const answer = await fetch(`${shell.url}&lang=de`, { headers: { 'sec-fetch-site': 'cross-site' } });
    expect(answer.headers.get('set-cookie')).toBeNull();
    // The order matters: the start data stands before host.js, which needs it, and both come
    // before what the app has in its own head.
    expect(await answer.text()).toMatch(
      /<head><script [^>]*id="host-start">.*<script src="\/host.js"><\/script><title>/,
    );
  });

  // Each row has a name, a path, additional headers and the expected status. KEY and HOME stand
  // for the two keys of the running shell, and neither is accepted in place of the other. Files of
  // the app are given out without a key, the start page is not.
  it.each([
    ['without a key', '/', {}, 403],
    ['with a wrong key', '/?key=wrong', {}, 403],
    ['with the key', '/?key=KEY', {}, 200],
    ['the simulated home without its key', '/sim/wrong/home.sim/', {}, 403],
    ["the simulated home with the app's key", '/sim/KEY/home.sim/', {}, 403],
    ["with the simulated home's key", '/?key=HOME', {}, 403],
    ['a script asked for by a page of another origin', '/host.js', { 'sec-fetch-site': 'same-site' }, 403],
    ['from another origin', '/?key=KEY', { origin: 'http://127.0.0.1:1' }, 403],
    ['by a foreign name for this computer', '/?key=KEY', { host: 'evil.example' }, 403],
    ['a path out of the app', '/../secret.txt', {}, 403],
    ['an encoded path out of the app', '/sounds/%2e%2e/%2E%2E/secret.txt', {}, 403],
    ['a file of the app', '/sounds/alert1.mp3', {}, 200],
    ['a missing file', '/nothing.js', {}, 404],
    ['a damaged address', '/%E0%A4%A', {}, 404],
  ])('%s', async (_name, path, headers, expected) => {
    const { host, searchParams } = new URL(shell.url);
    // The key of the simulated home is the path segment after `sim/` in any address that the shell
    // makes for that home.
    const [, home] = /sim\/([^/]+)/.exec(shell.simulated('home.sim')) ?? [];
    const given = path.replace('KEY', String(searchParams.get('key'))).replace('HOME', String(home));
    // The right Host is the default, and a row with a `host` of its own overrides it.
    expect(await status(given, { host, ...headers })).toBe(expected);
  });

  it.each([
    ['of another origin', { origin: 'http://127.0.0.1:1' }],
    ['without the key', { search: '' }],
    ['that names no origin', { origin: '' }],
  ])('refuses a web socket %s', async (_name, changed) => {
    // Each row spoils one part and leaves the others right, so the refusal can only come from that
    // part.
    const { host, origin, search } = { ...urlParts(), ...changed };
    const socket = new WebSocket(`ws://${host}/host${search}`, { headers: { origin } });
    const [error] = await once(socket, 'error');
    // The ws client reports a refused handshake as an error that has the status in its message.
    expect(error.message).toContain('403');
  });
});

it('outlives a stranger who breaks off while he is refused', async () => {
  const { port } = new URL(shell.url);
  // Whether the reset meets the server's socket at the critical moment is a matter of timing, so
  // one round would prove little.
  for (let round = 0; round < 20; round++) {
    const stranger = connect(Number(port), '127.0.0.1').on('error', () => {});
    stranger.write('GET /x HTTP/1.1\r\nHost: x\r\nConnection: Upgrade\r\nUpgrade: websocket\r\n\r\n');
    await once(stranger, 'data');
    // A reset, unlike an orderly end, raises an error on the server's socket. Without a listener
    // there, that error would end the whole process.
    stranger.resetAndDestroy();
  }
  expect((await fetch(shell.url)).status).toBe(200);
});

it('ends although a stranger holds on to a refused connection', async () => {
  const { port } = new URL(shell.url);
  // With allowHalfOpen the stranger doesn't answer the server's end with his own. The connection
  // then goes only if the server destroys it, and `server.close` waits for it until then.
  const stranger = connect({ port: Number(port), host: '127.0.0.1', allowHalfOpen: true }).on('error', () => {});
  stranger.write('GET /x HTTP/1.1\r\nHost: x\r\nConnection: Upgrade\r\nUpgrade: websocket\r\n\r\n');
  await once(stranger, 'data');
  // If closing hangs, the sleep wins after three seconds and gives undefined, so the test fails
  // with a clear result and doesn't hang itself.
  const ended = await Promise.race([shell.close().then(() => true), sleep(3000)]);
  stranger.destroy();
  expect(ended).toBe(true);
});

it('goes on when the app of another phone ends, which can be opened again without the login of that run', async () => {
  await shell.close();
  // With `isOther` an exit ends the page alone. Otherwise it would only resolve `exited` and leave
  // the rest to the program.
  await start({ isOther: true });
  const page = await FakePage.open(shell.url);
  page.start('credentials', 'hold', { key: 'login', value: 'pass-word-1' });
  const told: string[] = [];
  page.socket.on('message', (message) => told.push(`${message}`));
  page.start('SYSTEM', 'exit');
  await once(page.socket, 'close');
  // The applicationWillExit hook is sent before the end, so only the last message is compared.
  expect(told.at(-1)).toBe('{"end":"app"}');
  const next = await FakePage.open(shell.url);
  // The credentials of the run are cleared in the same turn in which the end is sent. A page that
  // connects after the close can't find the login any more.
  expect(await next.ask('credentials', 'load')).toEqual({ entries: {}, ofRun: {}, close: 1 });
});

it('outlives whatever its page sends', async () => {
  const page = await FakePage.open(shell.url);
  // Texts that are no JSON, JSON of the wrong shape, and at last a record with one bad and one
  // good entry, of which only `b` may be kept.
  const odd = [
    '',
    '{',
    'null',
    '5',
    '[null,[],{}]',
    '{"stored":null}',
    '{"stored":5}',
    '{"stored":{"a":{},"b":"kept"}}',
  ];
  for (const text of [...odd, '{"completed":{}}', '{"call":{"toString":1},"target":{"toString":1}}'])
    page.socket.send(text);
  page.socket.send(Buffer.from([0xff, 0, 0xfe]));
  // Arguments of null must lead to an error reply like any other failure. As this call was sent
  // last, its reply also shows that the odd messages before it have been dealt with.
  expect(await page.until(page.start('file', 'read', null as never), ({ close }) => close === 1)).toHaveProperty(
    'error',
  );
  expect(await storageOf(shell)).toEqual({ b: 'kept' });
});

it('keeps no more received files than there is room for', async () => {
  const own = join(folder, 'received');
  const files = new ReceivedFiles(own, '');
  // One file of 150 MB fits, two do not: the older one must make way, on the disk as well as in
  // the list.
  const large = new Uint8Array(150 * 1024 * 1024);
  const [first, second] = [await files.add(large), await files.add(large)];
  expect([files.find(first), files.find(second)]).toEqual([null, expect.anything()]);
  expect(await readdir(own)).toHaveLength(1);
});

// SVG and HTML can carry scripts, which would run with the shell's origin if a browser showed them
// as what they are. As plain text they are harmless to display. The first row shows that capitals
// in a type make no difference.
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
  // Runs after the outer step, so the shell is already up when the page connects.
  beforeEach(async () => {
    page = await FakePage.open(shell.url);
  });

  it('answers each call with exactly one last reply', async () => {
    // The first two calls succeed and the other eleven fail, each in a way of its own.
    // `constructor` is a name that every object inherits: it must count as unknown, not as a host
    // function.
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
    // One more round trip gives a surplus last reply time to arrive before the replies are
    // counted.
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
    // Offset 2 skips "fi", and the next three bytes are "rst".
    expect(await page.ask('file', 'read', { file: 'a/two', encoding: 'binary', offset: 2, bytes: 3 })).toMatchObject({
      data: 'rst',
    });
    expect(await page.ask('file', 'read', { file: 'a/two', line: 2 })).toHaveProperty('error');
    page.start('file', 'rmdirSync', { file: 'a' });
    expect(await page.ask('file', 'stat', { file: 'a/two' })).toHaveProperty('error');
  });

  it('reaches no file outside the documents folder', async () => {
    const documents = join(folder, 'data', 'files');
    await symlink(folder, join(documents, 'link'), 'junction');
    // This link leads to a file that doesn't exist yet. Writing through it would create new.txt
    // outside the documents, which is why the folder is listed at the end.
    await symlink(join(folder, 'new.txt'), join(documents, 'dangling'), 'junction');
    const paths = ['../private/credentials.key', '/etc/hostname', 'link/secret.txt', 'dangling', 'a\0b', '..', ''];
    for (const file of paths) {
      for (const func of ['read', 'write', 'rmdirSync']) {
        expect(await page.ask('file', func, { file, data: 'x' }), `${func} ${file}`).toHaveProperty('error');
      }
      expect(await page.ask('file', 'copySync', { file, newFile: 'copy' })).toHaveProperty('error');
    }
    expect(await page.ask('file', 'copyAppFileToTmp', { file: '../secret.txt' })).toHaveProperty('error');
    // An error reply alone doesn't show that nothing was done before it, so the secret itself is
    // compared.
    expect(await readFile(join(folder, 'secret.txt'), 'utf8')).toBe('secret');
    expect(await readdir(folder)).not.toContain('new.txt');
  });

  it('gives out copies of app files by an address of their own', async () => {
    const { data } = await page.ask('file', 'copyAppFileToTmp', { file: './sounds/alert1.mp3' });
    // The same text serves as an address for the page and as a file name for later file calls.
    expect(await (await page.fetch(String(data))).text()).toBe('sound');
    expect(await page.ask('file', 'read', { file: data })).toMatchObject({ data: 'sound' });
  });

  it('opens only web and mail addresses outside', async () => {
    await page.ask('SYSTEM', 'loadUrl', { url: 'https://example.org/a b' });
    for (const url of ['file:///etc/passwd', 'javascript:alert(1)', 'app://x', '--help']) {
      expect(await page.ask('SYSTEM', 'loadUrl', { url })).toHaveProperty('error');
    }
    // The address arrives in its normal form, with the space as %20. The four refused ones never
    // got as far as being opened.
    expect(opened).toEqual(['https://example.org/a%20b']);
  });
});

it.runIf(process.platform === 'linux')('tells no login or key on the command line of a browser', async () => {
  await shell.close();
  const told = join(folder, 'told');
  await writeFile(join(folder, 'xdg-open'), `#!/bin/sh\necho "$@" > ${told}\n`, { mode: 0o755 });
  vi.stubEnv('PATH', `${folder}:${process.env.PATH}`);
  await start({ openOutside: undefined });
  const page = await FakePage.open(shell.url);
  const url = 'https://cloud.example/connect?user=me&pwd=S3CRET';
  expect(await page.ask('SYSTEM', 'loadUrl', { url })).toEqual({ close: 1 });
  // The command line may show no more than the address of a local file, since other users of the
  // computer can list it. The opener runs on its own, so the file `told` may not exist yet at the
  // first look.
  await expect.poll(() => readFile(told, 'utf8').catch(() => '')).toMatch(/^file:\S+\n$/);
  const way = await readFile(new URL((await readFile(told, 'utf8')).trim()), 'utf8');
  // The local page carries the real address, with its & escaped for HTML.
  expect(way).toContain(url.replace('&', '&amp;'));
  vi.unstubAllEnvs();
});

describe('what lasts', () => {
  it('keeps credentials for the next start, and nobody else can read them', async () => {
    const page = await FakePage.open(shell.url);
    // `write` is for good, `hold` for this run only, and `hold` without a value drops the entry
    // again. Hence `login` is still there for the second page, but gone after the restart.
    page.start('credentials', 'write', { key: 'gateway', value: 'pass-word-1' });
    page.start('credentials', 'write', { key: 'other', value: 'x' });
    await page.ask('credentials', 'remove', { key: 'other' });
    for (const key of ['login', 'old']) page.start('credentials', 'hold', { key, value: 'pass-word-1' });
    await page.ask('credentials', 'hold', { key: 'old' });
    const other = await FakePage.open(shell.url);
    expect(await other.ask('credentials', 'load')).toMatchObject({ ofRun: { login: 'pass-word-1' } });
    await shell.close();
    const own = join(folder, 'data', 'private');
    for (const name of await readdir(own)) {
      // Read as latin1, each byte becomes one character, so encrypted files can be searched like
      // text.
      expect(await readFile(join(own, name), 'latin1')).not.toContain('pass-word-1');
      // The mask leaves the rights of the group and of others: 0o600 gives 0, while 0o644 would
      // give 0o044. Windows has no such bits.
      if (process.platform !== 'win32') expect((await stat(join(own, name))).mode & 0o077).toBe(0);
    }
    await start();
    const next = await FakePage.open(shell.url);
    expect(await next.ask('credentials', 'load')).toEqual({ entries: { gateway: 'pass-word-1' }, ofRun: {}, close: 1 });
  });

  it("has the page's storage ready for the next start, whatever its address", async () => {
    const page = await FakePage.open(shell.url);
    page.send({ stored: { language: 'fr', theme: 'dark' }, whole: true });
    // The first message set two entries and null takes `theme` away again, which leaves `language`
    // alone.
    page.send({ stored: { theme: null } });
    await page.ask('SYSTEM', 'getIP');
    await shell.close();
    await start();
    expect(await storageOf(shell)).toEqual({ language: 'fr' });
  });

  it('goes on trying while the disk takes nothing, and says so once', async () => {
    const page = await FakePage.open(shell.url);
    const notices = page.start('records', 'watch');
    page.send({ stored: { name: 'old' } });
    await page.ask('SYSTEM', 'getIP');
    // A file can't take the place of a folder: writing fails as on a full disk.
    const blocked = join(folder, 'data', 'private', 'storage.json');
    // This has to happen before the change just sent is written: once storage.json is a file, no
    // folder can be made there.
    await mkdir(join(blocked, 'x'), { recursive: true });
    page.start('credentials', 'write', { key: 'gateway', value: 'password' });
    await page.until(notices, ({ notice }) => notice === 'unsaved');
    // Put into the start page as it is, this value would close the script element early, and the
    // start data could not be parsed.
    page.send({ stored: { name: '</script>new' } });
    // Leaves time for further tries to fail, so that a notice for each try would show up in the
    // count.
    await new Promise((resolve) => setTimeout(resolve, 500));
    await rm(blocked, { recursive: true });
    // Closing makes the last attempt to write, and now nothing is in the way.
    await shell.close();
    expect(notices).toHaveLength(1);
    await start();
    expect(await storageOf(shell)).toEqual({ name: '</script>new' });
    const next = await FakePage.open(shell.url);
    expect(await next.ask('credentials', 'load')).toMatchObject({ entries: { gateway: 'password' } });
  });

  it('sets damaged records aside and tells the page', async () => {
    await shell.close();
    const own = join(folder, 'data', 'private');
    for (const name of ['storage.json', 'credentials']) await writeFile(join(own, name), '{"system":"half of');
    await start();
    const page = await FakePage.open(shell.url);
    const notices = page.start('records', 'watch');
    await page.ask('SYSTEM', 'getIP');
    // Both notices arose during the start, before any page was there. They are kept for whoever
    // begins to watch later.
    expect(notices).toEqual([{ notice: 'storage' }, { notice: 'credentials' }]);
    const aside = (await readdir(own)).filter((name) => name.includes('damaged'));
    expect(aside).toHaveLength(2);
    for (const name of aside) expect(await readFile(join(own, name), 'utf8')).toBe('{"system":"half of');
    await shell.close();
    await start();
    const next = await FakePage.open(shell.url);
    const later = next.start('records', 'watch');
    await next.ask('SYSTEM', 'getIP');
    // The damaged files now have other names, so the next start finds nothing wrong and stays
    // silent.
    expect(later).toEqual([]);
  });

  it('does not take records that cannot be opened for a first start', async () => {
    await shell.close();
    const file = join(folder, 'data', 'private', 'storage.json');
    await mkdir(file);
    // Only a missing file means a first start. If another failure to read were taken for one, the
    // shell would begin empty and later write over what the user had.
    await expect(start()).rejects.toThrow(join('private', 'storage.json'));
    await rm(file, { recursive: true });
    await start();
  });

  it('never has a record without its password on the disk', async () => {
    const page = await FakePage.open(shell.url);
    const own = join(folder, 'data', 'private');
    const seen = new Set<string>();
    for (let gateway = 1; gateway < 12; gateway++) {
      // A gateway goes and another takes its number, while the one before is being written.
      const password = { key: '1', value: `password of ${gateway}` };
      const changes = [{ target: 'credentials', func: 'write', args: password }, { stored: { system: `${gateway}` } }];
      // Both changes go in one message because the list is the unit that is saved together. As two
      // messages they could be torn apart by a write between them.
      page.socket.send(JSON.stringify(changes));
      // Long and short waits take turns, so the folder is looked at in different stages of
      // writing.
      await new Promise((resolve) => setTimeout(resolve, gateway % 2 ? 202 : 20));
      // Opens the folder a second time, as a start would find it if the program were killed at
      // this moment.
      const { storage, credentials } = await Records.open(own, { changed: () => {}, damaged: () => {} });
      const system = storage.all()?.system;
      // The password must belong to the very system that was read: with system "3" only "password
      // of 3" will do. Before the first write both are undefined.
      expect(credentials.get('1')).toBe(system && `password of ${system}`);
      if (system) seen.add(system);
    }
    // Without this the test would also pass if nothing had ever been written.
    expect(seen.size).toBeGreaterThan(0);
  });

  it('takes over what earlier versions kept in two files, and drops an odd entry alone', async () => {
    await shell.close();
    const own = join(folder, 'data', 'private');
    const key = randomBytes(32);
    // Only texts are valid entries: `odd` and `none` are dropped, and `theme` stays.
    await writeFile(join(own, 'storage.json'), JSON.stringify({ theme: 'dark', odd: 5, none: null }));
    await writeFile(join(own, 'credentials.key'), key);
    await writeFile(join(own, 'credentials'), encrypt('{"gateway":"password"}', key));
    // The first round reads the two old files, the second what the first one wrote in their place.
    for (let round = 0; round < 2; round++) {
      await start();
      const page = await FakePage.open(shell.url);
      expect(await storageOf(shell)).toMatchObject({ theme: 'dark' });
      expect(await page.ask('credentials', 'load')).toMatchObject({ entries: { gateway: 'password' } });
      // A change makes the shell write its records anew, after which the old credentials file has
      // to be gone.
      page.send({ stored: { round: 'next' } });
      await page.ask('SYSTEM', 'getIP');
      await shell.close();
    }
    expect(await readdir(own)).not.toContain('credentials');
    await start();
  });

  it('tidies up what a killed program had begun to write', async () => {
    await shell.close();
    const mine = join(folder, 'data', 'files', 'rules', '.mine.part');
    await mkdir(join(mine, '..'));
    await writeFile(mine, '');
    // One leftover lies among the documents and one among the shell's own records. Both go at the
    // start, while the user's own hidden file stays.
    const left = [passingName(join(mine, '..', 'rule')), passingName(join(folder, 'data', 'private', 'storage.json'))];
    for (const path of left) await writeFile(path, '');
    await start();
    for (const path of left) await expect(stat(path)).rejects.toThrow('ENOENT');
    // `stat` rejects if the file is gone, so the bare call is the check.
    await stat(mine);
  });

  it('removes the received files of its run', async () => {
    const page = await FakePage.open(shell.url);
    await page.ask('file', 'copyAppFileToTmp', { file: 'sounds/alert1.mp3' });
    await shell.close();
    expect(await readdir(join(folder, 'data', 'files', 'tmp'))).toEqual([]);
    await start();
  });
});

/**
 * Reads the storage from the start data in the page. A plain fetch opens no web socket, so a
 * connected page keeps its place. If the script is not found, parsing fails and the test with it.
 */
async function storageOf({ url }: Shell): Promise<unknown> {
  const page = await (await fetch(url)).text();
  const [, start] = /id="host-start">(.*?)<\/script>/.exec(page) ?? [];
  return JSON.parse(start ?? '').storage;
}

describe('the data folder', () => {
  // Eight claims compete at once. Those that lose get null, and exactly one may win.
  async function claimOnce(shared: string): Promise<Claim> {
    const claims = await Promise.all(Array.from({ length: 8 }, () => claim(shared)));
    const owners = claims.filter((one) => one !== null);
    expect(owners).toHaveLength(1);
    return owners[0]!;
  }

  it('goes to one of many programs that start at the same moment, and to the next when that has ended', async () => {
    const own = join(folder, 'shared');
    for (let round = 0; round < 10; round++) (await claimOnce(own)).release();
    // Each claim takes the next number and the folders of earlier owners are removed, so after ten
    // rounds only the tenth is left.
    expect(await readdir(join(own, 'private'))).toEqual(['owner-10']);
  });

  it('is free after a crash, whoever has the number or the port of the dead program now', async () => {
    const stranger = createServer().listen(0, '127.0.0.1');
    await once(stranger, 'listening');
    const { port } = stranger.address() as AddressInfo;
    const closed = 1;
    // Neither sign of life is enough alone. First the port answers, but the process number is
    // above any that Linux gives out; then the process lives, as it is this one, but nobody
    // listens on its port.
    for (const owner of [
      { pid: 2 ** 22 + 1, port },
      { pid: process.pid, port: closed },
    ]) {
      const crashed = await mkdtemp(join(folder, 'crashed-'));
      await mkdir(join(crashed, 'private', 'owner-7'), { recursive: true });
      await writeFile(join(crashed, 'private', 'owner-7', 'owner'), JSON.stringify(owner));
      (await claimOnce(crashed)).release();
    }
    stranger.close();
  });
});
