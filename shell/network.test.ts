/*
 * Plays a page against a running shell and checks what the page gets back when the shell talks to
 * peers on this computer over HTTP, UDP, TCP and web sockets. A fresh shell and page stand ready
 * before each test, and both the shell and the peers noted in `servers` are closed after it. Calls
 * with one result are awaited with `ask`; those that go on reporting are begun with `start`, whose
 * list grows while `until` waits for a certain reply in it. The last test starts a second shell
 * with a simulated home, to see which addresses stay inside and which go out.
 */
import { createSocket } from 'node:dgram';
import { once } from 'node:events';
import { createServer, type IncomingMessage, type ServerResponse } from 'node:http';
import { type AddressInfo, createServer as createTcpServer, type Server } from 'node:net';
import { gzipSync } from 'node:zlib';
import { afterEach, beforeEach, describe, expect, it } from 'vitest';
import { WebSocketServer } from 'ws';
import { FakePage } from './fake-page';
import type { VirtualNetwork } from './network';
import { type Shell, startShell } from './shell';

/** No folder: the built app may be replaced while these tests run. */
const app = 'none';
let shell: Shell;
let page: FakePage;
const servers: { close(): unknown }[] = [];

beforeEach(async () => {
  shell = await startShell({ app });
  page = await FakePage.open(shell.url);
});
afterEach(async () => {
  await shell.close();
  // `splice(0)` also empties the shared list. A datagram socket left in it would be closed again
  // after the next test, and Node throws on that.
  for (const server of servers.splice(0)) server.close();
});

/**
 * Registers the server before it listens, so that it is closed even when the test fails early.
 * Port 0 lets the system pick a free one, which is returned.
 */
async function listen(server: Server): Promise<number> {
  servers.push(server);
  server.listen(0, '127.0.0.1');
  await once(server, 'listening');
  return (server.address() as AddressInfo).port;
}

describe('httprequest', () => {
  /** Tells each request back, with what it saw. */
  async function echo(request: IncomingMessage, response: ServerResponse): Promise<void> {
    const body: Buffer[] = [];
    for await (const part of request) body.push(part);
    const { authorization } = request.headers;
    if (request.url === '/away') return void response.writeHead(302, { location: elsewhere }).end();
    if (request.url === '/silent') return;
    if (request.url === '/round') {
      // One round takes 600 ms, less than the 1000 ms that the test allows. A limit counted anew
      // for each redirect would therefore never run out; one for the whole call ends during the
      // second round.
      return void setTimeout(() => response.writeHead(302, { location: '/round' }).end(), 600);
    }
    if (request.url === '/switch') {
      // Written past the response object, as a bare 101. Node's client closes such a connection
      // when nobody listens for the upgrade, and never hands over a reply.
      return void request.socket.write('HTTP/1.1 101 Switching Protocols\r\nConnection: Upgrade\r\nUpgrade: x\r\n\r\n');
    }
    if (request.url === '/bomb') {
      // 20 MiB of zeros shrink to some 20 KB, so a limit on the bytes received would let this
      // pass: only the unpacked size gives it away.
      return void response.writeHead(200, { 'content-encoding': 'gzip' }).end(gzipSync(Buffer.alloc(20 * 1024 * 1024)));
    }
    if (request.url === '/locked' && !authorization) {
      return void response.writeHead(401, { 'www-authenticate': 'Basic realm="gateway"' }).end();
    }
    response.setHeader('content-type', 'application/json');
    // `JSON.stringify` leaves out an undefined `authorization`, so an echo without that field
    // proves that no login has arrived.
    response.end(JSON.stringify({ method: request.method, body: String(Buffer.concat(body)), authorization }));
  }
  let elsewhere: string;
  let url: string;
  beforeEach(async () => {
    // The second server has another port and thus counts as another peer. Both are set before a
    // test sends anything, since `echo` reads `elsewhere` only when a request comes.
    elsewhere = `http://127.0.0.1:${await listen(createServer(echo))}/there`;
    url = `http://127.0.0.1:${await listen(createServer(echo))}`;
  });

  it('sends a body whose length the page has counted in characters', async () => {
    // "Tür1" has 4 characters but 5 bytes in UTF-8. Sent with the page's own length, the body
    // would not fit its header. The null header must not make the request fail either.
    const headers = { 'Content-Length': 4, 'X-None': null };
    const reply = await page.ask('httprequest', 'post', { url, headers, data: 'Tür1' });
    expect(reply).toMatchObject({ status: 200, headers: { 'content-type': 'application/json' } });
    expect(JSON.parse(String(reply.data))).toEqual({ method: 'POST', body: 'Tür1' });
  });

  it('follows redirects, without giving the login to another peer', async () => {
    const headers = { Authorization: 'Basic secret' };
    const reply = await page.ask('httprequest', 'post', { url: `${url}/away`, headers, data: 'x' });
    // After the 302 the POST goes on as a GET without its body "x", and without the login.
    expect(JSON.parse(String(reply.data))).toEqual({ method: 'GET', body: '' });
    const direct = await page.ask('httprequest', 'get', { url: `${url}/away`, allowRedirect: false });
    expect(direct.status).toBe(302);
  });

  it.each(['silent', 'round'])(
    'gives up after the time that the page sets, whatever the peer does: %s',
    async (path) => {
      // What is left of it after the first round lets a busy computer connect again.
      const timeout = path === 'silent' ? 50 : 1000;
      expect(await page.ask('httprequest', 'get', { url: `${url}/${path}`, timeout })).toEqual({
        error: 'timeout',
        close: 1,
      });
    },
  );

  it('ends when the peer switches to another protocol', async () => {
    // With the limit set, a switch that went unnoticed would end in "timeout" instead of "no
    // answer".
    expect(await page.ask('httprequest', 'get', { url: `${url}/switch`, timeout: 500 })).toEqual({
      error: 'no answer',
      close: 1,
    });
  });

  it('gives the page no reply that unpacks to more than it can read', async () => {
    const reply = await page.ask('httprequest', 'get', { url: `${url}/bomb` });
    expect(reply).toEqual({ error: 'reply too large', close: 1 });
    // The same 20 MiB are accepted as a file, because the page then gets a reference to it and not
    // the content.
    expect(await page.ask('httprequest', 'getFile', { url: `${url}/bomb` })).toHaveProperty('file');
  });

  it('keeps a received file for the page, with a login where the peer asks for one', async () => {
    const reply = await page.ask('httprequest', 'getFile', { url: `${url}/locked`, user: 'me', password: 'pw' });
    const file = await page.fetch(String(reply.file));
    expect(file.headers.get('content-type')).toMatch('text/plain');
    expect(await file.json()).toMatchObject({ authorization: `Basic ${btoa('me:pw')}` });
    expect(await page.ask('httprequest', 'getFile', { url: `${url}/locked` })).not.toHaveProperty('file');

    const upload = page.start('httprequest', 'postFile', { url, file: reply.file });
    await page.until(upload, (part) => part.close === 1);
    // The upload carries no login of its own: the word "authorization" in the echo comes from the
    // content of the file that was kept before.
    expect(upload).toMatchObject([{ status: 200 }, { data: expect.stringContaining('authorization') }, { end: 1 }]);
  });
});

describe('sockets', () => {
  it('sends and receives datagrams, and frees the port for the next page', async () => {
    const peer = createSocket('udp4');
    servers.push(peer);
    peer.bind(0, '127.0.0.1');
    await once(peer, 'listening');
    // Finds a port number that is free now, by binding to any and letting go again. The test has
    // to know the number beforehand to compare it and to bind it a second time.
    const free = createSocket('udp4').bind(0);
    await once(free, 'listening');
    const { port } = free.address();
    free.close();

    const bound = page.start('udpsocket', 'bind', { port, type: 'ipv4' });
    const { socketID } = await page.until(bound, (reply) => 'socketID' in reply);
    const to = { host: '127.0.0.1', port: peer.address().port, socketID };
    // Listens before the page sends, or the datagram could arrive unheard.
    const heard = once(peer, 'message');
    expect(await page.ask('udpsocket', 'send', { msg: 'Tür auf', ...to })).toEqual({ close: 1 });
    const [message, from] = await heard;
    // The datagram leaves from the bound port, so the peer can answer to where it came from.
    expect([String(message), from.port]).toEqual(['Tür auf', port]);
    // In Latin-1 "ü" is the single byte 0xFC, which is not valid UTF-8 here. The page must still
    // read it as "ü", though its own texts go out as UTF-8.
    peer.send(Buffer.from('T\xfcr zu', 'latin1'), port, '127.0.0.1');
    expect(await page.until(bound, (reply) => 'msg' in reply)).toMatchObject({
      msg: 'Tür zu',
      address: '127.0.0.1',
      port: to.port,
    });

    // Another program on this computer, and one that doesn't share its port.
    const other = createSocket({ type: 'udp4', reuseAddr: true }).bind(port);
    await once(other, 'listening');
    other.close();
    const selfish = createSocket('udp4').bind(0);
    await once(selfish, 'listening');
    const taken = selfish.address().port;
    expect((await page.ask('udpsocket', 'bind', { port: taken })).error).toContain(String(taken));
    selfish.close();
    const next = await FakePage.open(shell.url);
    await next.until(next.start('udpsocket', 'bind', { port }), (reply) => 'socketID' in reply);
  });

  // A Mac has no local address but 127.0.0.1.
  it.skipIf(process.platform === 'darwin')('lets strangers answer, but not flood the page', async () => {
    const bound = page.start('udpsocket', 'bind', { port: 0 });
    const { socketID } = await page.until(bound, (reply) => 'socketID' in reply);
    const [stranger, friend] = [createSocket('udp4'), createSocket('udp4')];
    servers.push(stranger, friend);
    stranger.bind(0, '127.0.0.2');
    friend.bind(0, '127.0.0.3');
    await Promise.all([once(stranger, 'listening'), once(friend, 'listening')]);
    const heard = once(friend, 'message');
    await page.ask('udpsocket', 'send', { msg: '?', host: '127.0.0.3', port: friend.address().port, socketID });
    // Having been sent to makes the friend known, and its datagram reveals which port the system
    // chose for the page.
    const [, { port }] = await heard;
    const from = (sender: string): number => bound.filter(({ address }) => address === sender).length;
    for (let count = 1; count <= 100; count++) {
      stranger.send('flood', port, '127.0.0.1');
      friend.send('state', port, '127.0.0.1');
      // Waiting in each round shows that none of the friend's 100 datagrams is lost to the flood.
      // Of the stranger's 100, at least 1 and at most 59 may get through.
      await page.until(bound, () => from('127.0.0.3') === count);
    }
    expect(from('127.0.0.2')).toBeGreaterThan(0);
    expect(from('127.0.0.2')).toBeLessThan(60);
  });

  it('tells the whole life of a TCP connection to one receiver', async () => {
    const server = createTcpServer((socket) => {
      // A socket's "error" event without a listener would be thrown and end the test run.
      socket.on('error', () => {});
      socket.on('data', (data) => socket.end(data));
    });
    const port = await listen(server);
    const replies = page.start('tcpsocket', 'connect', { host: '127.0.0.1', port, encoding: 'binary' });
    const { socketID } = await page.until(replies, (reply) => 'socketID' in reply);
    const write = page.start('tcpsocket', 'write', { msg: [0, 255, 65], encoding: 'binary', socketID });
    await page.until(replies, (reply) => reply.close === 1);
    // Bytes become one character each, so 0 and 255 survive beside 65, "A". The exact list also
    // rules out a second close.
    expect(replies).toEqual([{ socketID }, { msg: '\x00\xffA' }, { close: 1 }]);
    // The write call itself hears nothing; data and end go to the receiver of `connect`.
    expect(write).toEqual([]);
  });

  it('passes texts through a web socket', async () => {
    const echo = new WebSocketServer({ port: 0, host: '127.0.0.1' });
    servers.push(echo);
    await once(echo, 'listening');
    echo.on('connection', (socket) => {
      // The prefix tells whether the frame was binary: "false" means that it went out as text.
      // Closing waits until the echo has been sent.
      socket.on('message', (data, isBinary) => socket.send(`${isBinary}:${data}`, () => socket.close()));
    });
    const url = `ws://127.0.0.1:${(echo.address() as AddressInfo).port}`;
    const replies = page.start('websocket', 'open', { url });
    const { socketID } = await page.until(replies, (reply) => 'socketID' in reply);
    page.start('websocket', 'send', { msg: 'hallo', socketID });
    await page.until(replies, (reply) => reply.close === 1);
    expect(replies).toEqual([{ socketID }, { msg: 'false:hallo' }, { close: 1 }]);
  });
});

it('asks the simulated home for its own addresses only', async () => {
  // The slash at the end matters: a fetched reply names its address in normal form, and that is
  // compared with this one below.
  const url = `http://127.0.0.1:${await listen(createServer((_request, response) => response.end('real')))}/`;
  const home = {
    owns: (host) => host.endsWith('.sim'),
    http: async () => ({ status: 302, headers: { location: url }, body: new Uint8Array() }),
    joinWifi: async (ssid) => {
      if (ssid !== 'gateway') throw new Error('no such network');
    },
  } as Partial<VirtualNetwork> as VirtualNetwork;
  const opened: string[] = [];
  const simulated = await startShell({ app, home, openOutside: (address) => void opened.push(address) });
  const guest = await FakePage.open(simulated.url);
  // The home answers for cloud.sim without any connection, but its redirect leads to an address it
  // doesn't own, which the real server then answers.
  expect(await guest.ask('httprequest', 'get', { url: 'https://cloud.sim/' })).toMatchObject({ data: 'real' });
  expect(await guest.ask('networkmanager', 'connectWifi', { ssid: 'gateway' })).toEqual({ close: 1 });
  expect(await guest.ask('networkmanager', 'connectWifi', { ssid: 'x' })).toEqual({
    error: 'no such network',
    close: 1,
  });
  expect((await guest.fetch(simulated.simulated('cloud.sim'))).url).toBe(url);
  expect((await guest.fetch(simulated.simulated('127.0.0.1'))).status).toBe(404);
  // The system's browser knows none of the simulated names.
  await guest.ask('SYSTEM', 'loadUrl', { url: 'https://cloud.sim/connect?user=a%26b' });
  await guest.ask('SYSTEM', 'loadUrl', { url });
  // The simulated name is exchanged for an address at the shell, while path and query stay as they
  // were: a decoded %26 would split "a&b" into two parameters. The real address passes unchanged.
  expect(opened).toEqual([`${simulated.simulated('cloud.sim')}connect?user=a%26b`, url]);
  // `afterEach` knows only the shell from `beforeEach`, so this one is closed here.
  await simulated.close();
});
