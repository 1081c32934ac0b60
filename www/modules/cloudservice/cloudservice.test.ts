/*
 * Runs the cloud client against a simulated home whose host `cloud.sim` answers with what each
 * case hands it, and checks what reaches the callback. The answers cover the forms in which clouds
 * tell connections and devices, and commands that fail. A test sets the host's answer first and
 * then makes its call, because home and client are shared by the whole file.
 */
import { afterAll, beforeAll, expect, it } from 'vitest';
import { createHome } from '../../../simulator/home';
import { installTestHost, type TestHost } from '../../../simulator/test-host';
import { json } from '../../../simulator/web';
import { promised } from '../../script/core/async';
import { CloudService, type ModuleInfo } from '.';

const home = createHome({ patience: 0 });
const cloud = new CloudService('cloud.sim', null, 'home@example.com', 'home');
let host: TestHost;
beforeAll(() => {
  host = installTestHost(home);
});
afterAll(() => host.close());

it.each<[unknown, number]>([
  [[{ id: 1, state: 'ok' }], 1],
  [[1], 1],
  [['1', null], 1],
  [{ 1: { state: 'ok' } }, 1],
  [[], 0],
])('of the connections %j there are %i', async (connections, count) => {
  home.addHost('cloud.sim', () => json({ XC_SUC: { connections } }));
  const info = await promised<ModuleInfo>((done) => cloud.getModuleInfo('hue', done));
  expect(info.connections).toHaveLength(count);
});

/**
 * Null entries drop out in both forms. The connection is the record's key, thus the text '1',
 * unless the device brings its own: then the number 1 stays a number.
 */
const lamp = { id: 'a', name: 'Lamp' };
it.each<[string, unknown, unknown]>([
  ['a list', { 1: [lamp, null] }, '1'],
  ['a list, each with its connection', { 1: [{ ...lamp, connection: 1 }] }, 1],
  ['records by their ids', { 1: { a: { name: 'Lamp' }, b: null } }, '1'],
])('devices that are told as %s keep the number of their connection as it came', async (_form, told, connection) => {
  home.addHost('cloud.sim', () => json({ XC_SUC: told }));
  const devices = await promised((done) => cloud.getDeviceList('hue', done));
  expect(devices).toEqual([{ ...lamp, sys: 'cloudservice', module: 'hue', connection }]);
});

// An error told as a bare word arrives with `msg` too; an `XC_ERR` of null beside a result is no
// failure.
it.each<[unknown, unknown]>([
  [{ XC_SUC: null, XC_ERR: { msg: 'offline' } }, 'offline'],
  [{ XC_ERR: 'offline' }, 'offline'],
  [{ XC_SUC: {}, XC_ERR: null }, undefined],
])('a command that is answered with %j has failed with %j', async (answer, reason) => {
  home.addHost('cloud.sim', () => json(answer));
  const error = await new Promise((resolve) => cloud.executeModuleCommand('hue', { command: 'on' }, resolve));
  expect((error as { msg?: string } | null)?.msg).toBe(reason);
});
