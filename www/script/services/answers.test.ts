/*
 * Crosses operations of the gateway services with gateways that answer badly, and checks that the
 * callback comes exactly once: left out, it would keep a caller waiting for good. For each pair a
 * new home is set up, one handler takes over the first gateway's address, and the clock is faked
 * so that time limits pass quickly. What the callback is told isn't checked; a failure is as good
 * as a result.
 */
import { setTimeout as later } from 'node:timers/promises';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { homeConfig } from '../../../simulator/config';
import { createHome } from '../../../simulator/home';
import { installTestHost, type TestHost } from '../../../simulator/test-host';
import { json, reply, type WebHandler } from '../../../simulator/web';
import { Actions, Rules, Systems, UXAGatewayAdmin } from '../../modules/gateway';
import { SystemData } from '../../modules/systemdata';
import type { DeviceRecord, GatewayRecord } from '../core/records';
import { MKxAlarmHandler, MKxAlarmHandler2 } from './alarm';
import { MGatewayBackupHandler } from './backup';
import { MFirmwareHandler } from './firmware';
import { MGateway } from './gateway';
import { MIpDeviceHandler } from './lan';
import { MGatewayExtenderHandler } from './primaries';
import { MAlertSoundsHandler, MCodeUxaDevHandler, MRfmHandler } from './small';
import { MStartUpHandler } from './startup';
import { MGatewayDevicesSyncHandler, MOrphanedDevicesHandler } from './sync';

let host: TestHost;
afterEach(() => {
  vi.useRealTimers();
  host.close();
});

type Done = (...answer: unknown[]) => void;
/**
 * Looked up at each call: the configuration is saved in beforeEach, so a record taken while the
 * module loads would come too early. The operations are functions for the same reason.
 */
const first = (): GatewayRecord => SystemData.getGateways()[0]!;
const uxa = () => MGateway.getUXA(first())!;
const extender = new MGatewayExtenderHandler();
const device = { index: 1, name: 'Remote', info: { sys: 'uxa', type: 'CODE', id: '1' } } as DeviceRecord;
const hub = { sys: 'uxa', type: 'fritz', gateway: 1 };

const OPERATIONS: Record<string, (done: Done) => void> = {
  getSecondaryGateways: (done) => MGateway.getSecondaryGateways(uxa(), done),
  getRules: (done) => new Rules().getAll([uxa()], null, done),
  saveRule: (done) => new Rules().save(null, uxa(), {}, done),
  getActions: (done) => new Actions().getActionsByGw(uxa(), done),
  registerAtCloud: (done) => UXAGatewayAdmin.K2.registerAtCloudServer('key', done),
  sync: (done) => new MGatewayDevicesSyncHandler().sync(null, done),
  getPrimary: (done) => MGateway.getPrimary(done),
  getPrimaryGateway: (done) => extender.getPrimaryGateway(done),
  setPrimariesAndSecondaries: (done) => extender.setPrimariesAndSecondaries(SystemData.getGateways(), done),
  getFreeGatewayExtender: (done) => extender.getFreeGatewayExtender(uxa(), first(), done),
  getGatewayConfig: (done) => extender.getGatewayConfig(uxa(), done),
  saveGatewayExtender: (done) => extender.saveGatewayExtender(uxa(), first(), done),
  deleteGateway: (done) => extender.deleteGateway(uxa(), 2, done),
  initAlarmRules: (done) => MStartUpHandler.initAlarmRules(null, done),
  activateAlarm: (done) => MKxAlarmHandler2.activateAlarm(uxa(), true, '1', 'absence', done),
  getAlarmState: (done) => MKxAlarmHandler2.getAlarmState(first(), done),
  addAlarmRules: (done) => MKxAlarmHandler2.addAlarmRules(uxa(), null, done),
  updateAlarmRules: (done) => MKxAlarmHandler2.updateAlarmRules(uxa(), true, done),
  // Both outcomes lead to the same callback, so either counts as the answer, and a success
  // followed by a failure counts as two.
  createAlarmTask: (done) =>
    new MKxAlarmHandler().createAlarmTaskIfMissing({ gw: first(), success: done, failure: done }),
  createHub: (done) => new MIpDeviceHandler(first(), Systems.Fritz!).createGateway('Hub', { ...hub }, done),
  orphanedDevices: (done) => new MOrphanedDevicesHandler().get(first(), done),
  checkRadioMode: (done) => new MRfmHandler().checkRfmCompatibility(uxa(), '0D', done),
  addCodes: (done) => new MCodeUxaDevHandler().addDevice(device, done),
  updateCodes: (done) => new MCodeUxaDevHandler().updateDevice(device, done),
  alertSounds: (done) => new MAlertSoundsHandler().init(first(), done),
  getVersions: (done) => MFirmwareHandler.getVersions(first().info.ip!, undefined, done),
  backup: (done) => new MGatewayBackupHandler().generate(first(), done),
  restore: (done) => new MGatewayBackupHandler().restore(first(), { getsi: { TZ: '21' } }, () => {}, done),
};

/**
 * They fail at different depths: no usable reply, a refusal, or a proper envelope around content
 * of the wrong shape. The last one sends a fine reply, but after 90 seconds of the faked clock.
 */
const PEERS: Record<string, WebHandler> = {
  'an error': () => json({ XC_ERR: { code: '000001', msg: 'invalid request' } }),
  // Its promise stays pending for good, so nothing but a time limit can end the operation.
  nothing: () => new Promise(() => {}),
  'half a reply': () => reply('{"XC_SUC": {"a": [', 'application/json'),
  'an empty reply': () => reply('', 'application/json'),
  null: () => json({ XC_SUC: null }),
  'a number': () => json({ XC_SUC: 5 }),
  'a list of nothing': () => json({ XC_SUC: [null, 5, 'a', [null], {}] }),
  'records of nothing': () => json({ XC_SUC: { 1: null, 9997: null, 2: 5, 3: { type: 5, info: null }, sid: 5 } }),
  'an odd refusal': () => json({ XC_ERR: 5 }),
  'too late': () => new Promise((resolve) => setTimeout(() => resolve(json({ XC_SUC: {} })), 90_000)),
};

describe.each(Object.keys(PEERS))('a gateway that answers %s', (peer) => {
  beforeEach(() => {
    const home = createHome();
    host = installTestHost(home);
    SystemData.save(homeConfig(['home']));
    // Must follow the save, as first() reads the address from the configuration.
    home.addHost(first().info.ip!, PEERS[peer]!);
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'Date'] });
  });

  it.each(Object.keys(OPERATIONS))('%s calls back once', async (name) => {
    const done = vi.fn();
    OPERATIONS[name]!(done);
    // Files are read in real time, of which little passes for each second of the test.
    for (let second = 0; second < 600 && !done.mock.calls.length; second++) {
      // One second at a time, so that what has just arrived can start its own timers before the
      // clock goes on. 600 rounds make ten minutes, room for several time limits in a row.
      await vi.advanceTimersByTimeAsync(1000);
      await later(1);
    }
    // 100 seconds more, longer than the 90 of the late reply: an answer that arrives after the
    // operation has given up is caught here if it calls back again.
    await vi.advanceTimersByTimeAsync(100_000);
    expect(done).toHaveBeenCalledOnce();
  });
});
