import { Socket } from 'node:dgram';
import { once } from 'node:events';
import { mkdtemp, rm, writeFile } from 'node:fs/promises';
import { createServer as createPlainServer } from 'node:http';
import { createServer } from 'node:https';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { installTestHost, type TestHost } from '../../simulator/test-host';
import { Fan } from '../../www/modules/lan/gealan';
import { resolveGateway as hubAt } from '../../www/modules/lan/junghome';
import type { VirtualNetwork } from '../network';
import { RealNetwork } from './real';

vi.mock('node:os', async (original) => ({
  ...(await original<typeof import('node:os')>()),
  networkInterfaces: () => ({
    cable: [{ family: 'IPv4', internal: false, address: '10.1.2.3', netmask: '255.0.0.0' }],
    vpn: [{ family: 'IPv4', internal: false, address: '192.0.2.130', netmask: '255.255.255.192' }],
  }),
}));

/** A device that was made for this test, and its factory, which nobody knows. Its certificate names no address. */
const CERTIFICATE = `-----BEGIN CERTIFICATE-----
MIIBYzCCAQigAwIBAgIBATAKBggqhkjOPQQDAjASMRAwDgYDVQQDDAdGYWN0b3J5
MCAXDTIwMDEwMTAwMDAwMFoYDzIwOTkxMjMxMjM1OTU5WjASMRAwDgYDVQQDDAdM
b2NrIDAxMFkwEwYHKoZIzj0CAQYIKoZIzj0DAQcDQgAE7mqcEJ7fw/B1pMB4GkhV
/Xxy7ZG60LI/EFv/VH8rZbQSlCuAwmnKIGxxKJNdvfKOen3+rq+B2zgBUWyG+WIi
RaNNMEswCQYDVR0TBAIwADAdBgNVHQ4EFgQUcrHLAOh5D4enIWdNJku84w76N0Iw
HwYDVR0jBBgwFoAUyBVCdS/VEG6mj47MjFEU8XopFy0wCgYIKoZIzj0EAwIDSQAw
RgIhAJ87Kr8gcEmuoRZSz3HyH2qYkTm6cNz3nFAxw7tf+/H7AiEA84teTF6aGi24
q3ez7Etl2vIc19E6ZbKVlPlLwbZ8Z0k=
-----END CERTIFICATE-----`;
const KEY = `-----BEGIN PRIVATE KEY-----
MIGHAgEAMBMGByqGSM49AgEGCCqGSM49AwEHBG0wawIBAQQghXJix68hH9SSqo2P
9vEJ/tR0FhtjmCr4y78PaMbTNQShRANCAATuapwQnt/D8HWkwHgaSFX9fHLtkbrQ
sj8QW/9UfytltBKUK4DCacogbHEok1298o56ff6ur4HbOAFRbIb5YiJF
-----END PRIVATE KEY-----`;

let folder: string;
let host: TestHost | undefined;
const ends: (() => unknown)[] = [];
beforeEach(async () => {
  folder = await mkdtemp(join(tmpdir(), 'real-'));
});
afterEach(async () => {
  host?.close();
  vi.unstubAllEnvs();
  for (const end of ends.splice(0)) end();
  await rm(folder, { recursive: true, force: true });
});

const ask = (run: (done: (error: Error | null, result?: unknown) => void) => void): Promise<unknown> =>
  new Promise((resolve, reject) => run((error, result) => (error ? reject(error) : resolve(result))));

const ANSWERS: Record<string, unknown> = {
  '/readName': 'Bedroom',
  '/setLevel4': null,
  '/isJungGateway': true,
  '/getToken': 'token',
  '/getDevices': [{ name: 'Lamp', type: 'switch' }],
};

it('a device or hub with a certificate of its own is read and driven once the user has named that', async () => {
  const asked: unknown[] = [];
  const device = createServer({ cert: CERTIFICATE, key: KEY }, ({ url, headers }, response) => {
    asked.push(url);
    const isOpen = url !== '/getDevices' || headers.authorization === 'Bearer token';
    response.end(JSON.stringify(isOpen ? ANSWERS[url!] : { error: 'no token' }));
  }).listen(0, '127.0.0.1');
  ends.push(() => device.close());
  await once(device, 'listening');
  const { port } = device.address() as AddressInfo;
  const fan = (): Fan => new Fan('127.0.0.1', undefined, 'user', 'secret');
  const begin = (): void => {
    host?.close();
    const network = new RealNetwork();
    const http = network.http.bind(network);
    // Port 443 isn't a test's to take.
    network.http = (request) => http({ ...request, url: Object.assign(new URL(request.url), { port }).href });
    host = installTestHost(network as unknown as VirtualNetwork);
  };

  vi.stubEnv('NODE_EXTRA_CA_CERTS', '');
  begin();
  await expect(ask((done) => fan().readName(done))).rejects.toThrow(/certificate/);
  await expect(hubAt({ ip: '127.0.0.1' }).isJungGateway()).rejects.toThrow(/certificate/);
  expect(asked).toEqual([]);

  const named = join(folder, 'fan.pem');
  vi.stubEnv('NODE_EXTRA_CA_CERTS', named);
  await writeFile(named, CERTIFICATE.replace(/\n.+/, ''));
  const warn = vi.spyOn(console, 'error').mockImplementation(() => {});
  begin();
  expect(warn).toHaveBeenCalledWith(expect.stringContaining(named));
  warn.mockRestore();

  await writeFile(named, CERTIFICATE);
  begin();
  expect(await ask((done) => fan().readName(done))).toBe('Bedroom');
  await ask((done) => fan().setLevel4(done));
  const hub = hubAt({ ip: '127.0.0.1' });
  expect(await hub.isJungGateway()).toBe(true);
  const token = await hub.getToken('app');
  expect(await ask((done) => hubAt({ ip: '127.0.0.1', token }).getDevices(done))).toMatchObject([{ name: 'Lamp' }]);
  expect(asked).toEqual(Object.keys(ANSWERS));
});

it('a request whose connection comes only after a sleep is not sent', async () => {
  const heard = vi.fn();
  const server = createPlainServer((request, reply) => {
    heard(request.url);
    reply.end();
  }).listen(0, '127.0.0.1');
  ends.push(() => server.close());
  await once(server, 'listening');
  const url = `http://127.0.0.1:${(server.address() as AddressInfo).port}`;
  const ask = (path: string) =>
    new RealNetwork().http({ method: 'POST', url: url + path, headers: {}, timeout: 5000, allowRedirect: false });
  const evening = ask('/evening');
  const clock = vi.spyOn(Date, 'now').mockReturnValue(Date.now() + 8 * 3_600_000);
  await expect(evening).rejects.toThrow();
  clock.mockRestore();
  await ask('/morning');
  expect(heard.mock.calls).toEqual([['/morning']]);
});

it('who asks everyone asks in each network that the computer is in, also without a router', async () => {
  const socket = await new RealNetwork().bindDatagram(0, 'ipv4', () => {});
  ends.push(() => socket.close());
  const asked: unknown[] = [];
  vi.spyOn(Socket.prototype, 'send').mockImplementation((...[, , address, done]: unknown[]) => {
    asked.push(address);
    (done as (error: Error | null) => void)(address === '255.255.255.255' ? new Error('ENETUNREACH') : null);
  });
  ends.push(() => vi.restoreAllMocks());
  await socket.send(Buffer.from('?'), { address: '255.255.255.255', port: 1903 });
  expect(asked).toEqual(['255.255.255.255', '10.255.255.255', '192.0.2.191']);
  await socket.send(Buffer.from('?'), { address: '192.0.2.5', port: 1903 });
  expect(asked.slice(3)).toEqual(['192.0.2.5']);
});
