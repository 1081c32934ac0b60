/*
 * Makes backups of simulated gateways, restores them and compares what the gateways hold before
 * and after. The handler reaches a gateway by way of the test host, while the tests look straight
 * into its records, so a report of success is checked against what is really there. Most cases
 * furnish a gateway, generate a backup, put something in the way of the requests and then restore.
 * Home and host are new for each test, and the clock is faked while a restore runs.
 */
import { setImmediate } from 'node:timers';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import type { HttpReply } from '../../../../shell/network';
import { homeConfig } from '../../../../simulator/config';
import type { SimulatedGateway } from '../../../../simulator/gateway/gateway';
import { forgetAll } from '../../../../simulator/gateway/restoring';
import { createHome, type Home } from '../../../../simulator/home';
import { installTestHost, type TestHost } from '../../../../simulator/test-host';
import { json, reply } from '../../../../simulator/web';
import { SystemData } from '../../../modules/systemdata';
import { BASE64 } from '../../core/base64';
import { CFG } from '../../core/config';
import type { GatewayError } from '../../core/gateway';
import { MRemoteHandler } from '../../core/modes';
import { fittingStorage } from '../../core/storage';
import { type Backup, isBackup, MGatewayBackupHandler } from '.';

let home: Home;
let host: TestHost;
const handler = new MGatewayBackupHandler();

beforeEach(() => {
  home = createHome({ patience: 20, isFurnished: true });
  host = installTestHost(home);
  SystemData.save(homeConfig());
});
afterEach(() => {
  // A test that fails in the middle of a restore, or fakes the timers itself, would otherwise
  // leave the faked clock to the next one.
  vi.useRealTimers();
  host.close();
});

const record = (name: string) => SystemData.getGateways((gateway) => gateway.name === name)[0]!;
/**
 * The error is dropped: a backup that could not be made shows as undefined, which is what the
 * tests look for.
 */
const generate = (name: string): Promise<Backup | undefined> =>
  new Promise((resolve) => handler.generate(record(name), (_error, backup) => resolve(backup)));

/**
 * The first part is a list of what could not be restored when the restore ran to its end, and a
 * single error when it broke off. The last part tells whether the gateway may have been emptied,
 * which can be so even if nothing was restored.
 */
type Outcome = [failed: unknown[] | GatewayError, done: unknown[], isEmptied: boolean];

/** The pauses of a restore pass at once; requests take the time that they take. */
async function restore(name: string, backup: Backup, progress = (_step: string): void => {}): Promise<Outcome> {
  // setImmediate stays real, as the loop below needs it to let requests go on.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'Date'] });
  const completed = vi.fn();
  const result = handler.restore(record(name), backup, progress, completed);
  let isRunning = true;
  void result.then(() => {
    isRunning = false;
  });
  // Each round passes 100 ms of faked time and then one turn of the real event loop, in which
  // replies can arrive. A gateway that is away for four minutes takes some 2400 rounds.
  while (isRunning) {
    await vi.advanceTimersByTimeAsync(100);
    await new Promise((resolve) => setImmediate(resolve));
  }
  vi.useRealTimers();
  // The loop has waited for the promise, not for the callback: by now the callback must have come
  // too, and not twice.
  expect(completed).toHaveBeenCalledOnce();
  return completed.mock.calls[0] as Outcome;
}

/** All that a backup is there for. */
function contentOf({ devices, records, tasks, files, radios, settings, homematicKey }: SimulatedGateway) {
  // Remote controls aren't the gateway's devices: their codes are among its records.
  const own = devices.filter(({ about }) => about.type !== 'CODE');
  // Compared by type, address, cloud id and states, and sorted, because a restore may bring
  // devices back in another order.
  const byAddress = own
    .map(({ about, states }) => `${about.type} ${about.address} ${about.sid} ${about.data} ${JSON.stringify(states)}`)
    .sort();
  // The lists are maps by id. As plain objects they compare by id and content, whatever the order
  // in which they were written.
  const lists = Object.fromEntries(Object.entries(records).map(([kind, list]) => [kind, Object.fromEntries(list)]));
  // A file that is missing or empty reads as null, so "none before and none after" counts as
  // equal.
  const stored = ['systems', 'macros'].map((name) => JSON.parse(files.get(`config/nubra/${name}.json`) || 'null'));
  const { TZ, LAT, LONG } = settings;
  // A copy, as the gateway goes on changing its own objects and would change the picture taken
  // before.
  return structuredClone({ byAddress, lists, tasks, stored, radios, homematicKey, TZ, LAT, LONG });
}

function furnish({ records, tasks, files }: SimulatedGateway): void {
  for (const id of ['1', '2', '9997']) records.rle.set(id, { name: `Rule ${id}`, type: 'rule', active: '1' });
  records.grp.set('3', { name: 'Lights', devices: [] });
  // Lists 4 and 5 begin with the same step: whoever compares actions must look at the whole list
  // to tell them apart.
  records.act.set('4', [{ delay: 500 }, { delay: 1000 }]);
  records.act.set('5', [{ delay: 500 }]);
  records.dev.set('7', { name: 'Remote', sys: 'CODE', codes: { on: 'A1' } });
  tasks.push({ sys: 'EVENT', id: '1' }, { sys: 'SEVENT', id: '2', adr: 'X' }, { sys: 'GROUP', id: '5', active: '1' });
  // The umlaut shows whether the text of a file survives the way there and back.
  files.set('config/nubra/systems.json', '{"rooms":[{"name":"Küche"}]}');
}

it('gives back every record, as often as it is restored', async () => {
  const gateway = home.gateways.home;
  furnish(gateway);
  const before = contentOf(gateway);
  const backup = (await generate('Home'))!;
  // The same backup is used for both rounds, so a restore that changed it would spoil the second.
  // This copy proves that it doesn't.
  const kept = structuredClone(backup);

  for (let round = 0; round < 2; round++) {
    const steps: string[] = [];
    const [failed, done] = await restore('Home', backup, (step) => steps.push(step));
    expect(failed).toEqual([]);
    expect(done).toContainEqual({ rle: { id: '9997', data: expect.anything() } });
    expect(contentOf(gateway)).toEqual(before);
    // The order matters: the reset erases what is there and must come before anything is written.
    expect(steps.slice(0, 3)).toEqual(['resetting', 'sid', 'localconfig']);
    expect(backup).toEqual(kept);
  }
});

it('brings the older alarm back disarmed and with the factory PIN, so that it can be ended', async () => {
  const { cellar, upstairs } = home.gateways;
  cellar.tasks.push({ sys: 'GROUP', id: 'FF', active: '1', triggerids: '', actionids: '3' });
  cellar.alarm.pin = '1234';
  // The backup of one gateway goes to another here, so what Upstairs has afterwards can only come
  // from the backup or from the reset.
  const [failed] = await restore('Upstairs', (await generate('Cellar'))!);
  // The same task, but with active '0' where the cellar had '1'. The PIN 1234 isn't brought over
  // either.
  expect([failed, upstairs.tasks]).toEqual([[], [{ ...cellar.tasks[0], active: '0' }]]);
  expect(upstairs.alarm.pin).toBe(CFG.alarm.defaultPin);
});

it('ends with an error and tells what it has restored when the gateway goes away', async () => {
  furnish(home.gateways.home);
  const backup = (await generate('Home'))!;
  const [error, done] = await restore('Home', backup, (step) => {
    // From this step on the gateway is silent, so the rules are the first thing to get lost.
    if (step === 'gatewayrules') home.gateways.home.isSilent = true;
  });
  expect(error).toMatchObject({ code: 'FFFFFF' });
  // Two action lists and one group from furnish() are through; none of its three rules is. Actions
  // and groups are written before rules.
  expect(done).toEqual([
    'sid',
    'config',
    { act: expect.anything() },
    { act: expect.anything() },
    { grp: expect.anything() },
  ]);
});

it('waits for a gateway that is away for a moment, and loses nothing', async () => {
  furnish(home.gateways.home);
  const backup = (await generate('Home'))!;
  const [failed] = await restore('Home', backup, (step) => {
    // Unlike silence, a rest ends by itself. The restore must try again until the gateway is back,
    // so all three rules arrive.
    if (step === 'gatewayrules') void home.gateways.home.rest();
  });
  expect(failed).toEqual([]);
  expect(home.gateways.home.records.rle.size).toBe(3);
});

it.each([
  ['that it has it', false],
  ['that it is busy', true],
])('counts a device as restored whose answer was lost, when the gateway says next %s', async (_words, isBusy) => {
  const { home: gateway } = home.gateways;
  const answer = gateway.answer.bind(gateway);
  let isLost = false;
  home.addHost(gateway.ip, async (request) => {
    const isDevice = request.body.includes('"addSensor"');
    // Once the first answer is lost, further attempts to add the device are turned away before
    // they reach the gateway. That the device is there must then be learned in another way than
    // from the answer to addSensor.
    if (isLost && isBusy && isDevice) return json({ XC_ERR: { code: '000001', msg: 'busy' } });
    // The gateway does its work first; only then is the answer withheld. So the device exists
    // although the app has heard nothing.
    const answered = await answer(request);
    if (isLost || !isDevice) return answered;
    isLost = true;
    return new Promise(() => {});
  });
  const backup = { getstates: [{ type: 'IT', adr: '1234567.8' }] } as unknown as Backup;
  expect(await restore('Home', backup)).toEqual([[], [{ addSensor: { type: 'IT', adr: '1234567.8' } }], true]);
});

it('goes straight to the gateway in remote mode too: the cloud may not know it after its reset', async () => {
  vi.spyOn(MRemoteHandler, 'isRemote').mockReturnValue(true);
  // With the cloud out of reach, a request that took this way would fail, and the setting would
  // not be among what is done.
  home.removeHost('remote.cloud.sim');
  expect(await restore('Home', { getsi: { TZ: '21' } })).toEqual([[], ['setTZ'], true]);
  vi.restoreAllMocks();
});

it.each<[string, (gateway: SimulatedGateway) => void, string]>([
  ['wants its password', (gateway) => (gateway.password = 'secret-8'), '000007'],
  ['is locked', (gateway) => (gateway.isLocked = true), '01000C'],
])('changes nothing on a gateway that %s', async (_case, prepare, code) => {
  const gateway = home.gateways.upstairs;
  // Made before the gateway is locked or wants a password, since it would be refused afterwards.
  const backup = (await generate('Upstairs'))!;
  prepare(gateway);
  // The false at the end says that the refusal came before the reset, so the user need not fear
  // for the content.
  expect(await restore('Upstairs', backup)).toEqual([expect.objectContaining({ code }), [], false]);
  expect(gateway.devices.length).toBeGreaterThan(0);
});

it('takes a backup apart by generation, and none with a hole in it', async () => {
  expect(Object.keys((await generate('Cellar'))!)).not.toContain('hmipkey');
  // An older generation keeps its tasks and has no "getall": an empty list of tasks is a fine
  // answer and stays in the backup.
  const older = (await generate('Workshop'))!;
  expect([older.gettask, 'getall' in older]).toEqual([[], false]);
  // A gateway without stored scenes answers with this error. It is kept as the answer and doesn't
  // prevent the backup.
  expect(older.localscenes).toEqual({ XC_ERR: { code: '000101', msg: expect.stringContaining('failed to open') } });

  const { upstairs } = home.gateways;
  const answer = upstairs.answer.bind(upstairs);
  home.addHost(upstairs.ip, (request) => (request.path === '/api/rules' ? reply('', 'text/plain') : answer(request)));
  // One empty reply is enough to have no backup at all, rather than one that lacks the rules
  // without saying so.
  expect(await generate('Upstairs')).toBeUndefined();
  upstairs.isSilent = true;
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  const backup = generate('Upstairs');
  // A silent gateway must be given up within 31 seconds. The timers turn real again in afterEach.
  await vi.advanceTimersByTimeAsync(31_000);
  expect(await backup).toBeUndefined();
});

it.each<[string, (gateway: SimulatedGateway) => boolean, string]>([
  ['takes it', () => true, 'cloud-1'],
  ['refuses it', () => false, 'old'],
])('gives the cloud id to a gateway that tells nothing about itself and %s', async (_case, accepts, sid) => {
  const gateway = home.gateways.upstairs;
  gateway.sid = 'old';
  const answer = gateway.answer.bind(gateway);
  home.addHost(gateway.ip, (request) => {
    // "/info" is refused in both cases, so the restore can't compare the id with the present one.
    // The second case refuses the new id as well.
    if (request.path === '/info' || (request.body.includes('restoreSID') && !accepts(gateway)))
      return json({ XC_ERR: { code: '000001', msg: 'invalid request' } });
    return answer(request);
  });
  const [failed, done] = await restore('Upstairs', { info: { sid: 'cloud-1' } });
  // Report and gateway must agree: either "sid" is done and the gateway has cloud-1, or it has
  // failed and the old id stays.
  expect([[failed, done], gateway.sid]).toEqual([accepts(gateway) ? [[], ['sid']] : [['sid'], []], sid]);
});

it('tells of every record that the gateway has not kept, whatever it has answered, and goes on past odd ones', async () => {
  const gateway = home.gateways.upstairs;
  const answer = gateway.answer.bind(gateway);
  home.addHost(gateway.ip, async (request) => {
    // Rule 2 and the device EMPTY.1 don't get through to the gateway.
    const isKept = request.path !== '/data/rle/2' && !request.body.includes('"adr":"EMPTY.1"');
    const told = isKept && (await answer(request));
    // Rule 1 is kept by the gateway and gets the same null for an answer as rule 2, which isn't.
    // Only reading the records back can tell the two apart.
    return told && request.path !== '/data/rle/1' ? told : json({ XC_SUC: null });
  });
  // Rule 3 and the first state are null, and one address is a number: such entries must neither
  // stop the restore nor be named as failed.
  const backup = {
    gatewayrules: { 1: { name: 'A' }, 2: { name: 'B' }, 3: null },
    info: { sid: 'A', server: 5 },
    getstates: [
      null,
      { type: 'IT', adr: 'EMPTY.1' },
      { type: 'HMFHT', adr: 12345678 },
      { type: 'IT', adr: '1234567.8' },
    ],
  };
  const [failed, done] = await restore('Upstairs', backup as unknown as Backup);
  expect(failed).toEqual([
    'sid',
    { rle: { id: '2', data: { name: 'B' } } },
    { addsensors: { type: 'IT', adr: 'EMPTY.1' } },
  ]);
  expect(done).toHaveLength(3);
});

/** Where a request is answered otherwise than by the gateway, or not at all. */
function meddle(
  gateway: SimulatedGateway,
  name: string,
  answer: (real: () => Promise<HttpReply>) => Promise<HttpReply>,
) {
  // Counts the requests that match. The test gets a function, because the number is of use only
  // after the restore.
  let count = 0;
  home.addHost(gateway.ip, (request) => {
    // Path and body are searched together, so a name can be a path such as "/api/rules" or a
    // command such as "GetSI". All other requests go to the gateway unchanged.
    if (!`${request.path} ${request.body}`.includes(name)) return gateway.answer(request);
    count++;
    return answer(() => gateway.answer(request));
  });
  return () => count;
}
/**
 * The gateway carries the request out, but nobody hears of it. To the app this looks the same as a
 * request that never arrived.
 */
const lost = async (real: () => Promise<HttpReply>): Promise<HttpReply> => {
  await real();
  return new Promise(() => {});
};

describe('a gateway that takes four minutes to restart', () => {
  beforeEach(() => {
    // The outer beforeEach has already installed a host with a quick gateway; it must go before
    // another takes its place.
    host.close();
    home = createHome({ patience: 240_000, isFurnished: true });
    host = installTestHost(home);
    home.gateways.new.isAccessPoint = false;
  });

  it.each(['Home', 'New'])('loses nothing, whether it was full or empty ("%s"), and is reset once', async (name) => {
    const [source, target] = [home.gateways.home, name === 'Home' ? home.gateways.home : home.gateways.new];
    furnish(source);
    const before = contentOf(source);
    const backup = (await generate('Home'))!;
    if (name !== 'Home') {
      const { ip, mac, hwv } = target.about;
      // The new gateway is not in the configuration yet. It borrows the record of Upstairs, but
      // its info is built afresh, so no login or cloud id of Upstairs comes along.
      SystemData.saveGateway({ ...record('Upstairs'), name, info: { sys: 'uxa', ip, mac, hwv } });
    }
    // The reset happens and its answer is lost, so the restore has to find out for itself that the
    // gateway was emptied. Sending it once more would erase what has been written, and the count
    // would be 2.
    const resets = meddle(target, 'fEEPReset', lost);
    // With "New", the gateway that the backup was taken from still exists with the same cloud id,
    // and that is the one thing reported.
    expect((await restore(name, backup))[0]).toEqual(name === 'Home' ? [] : ['duplicate_sid']);
    expect(contentOf(target)).toEqual(before);
    expect(resets()).toBe(1);
  });
});

it('empties no gateway when the phone has slept since the tap', async () => {
  const backup = (await generate('Home'))!;
  const before = contentOf(home.gateways.home);
  // Sets the clock eight hours ahead at the first step, without firing the timers between. The
  // user's consent is then too old, and the restore must break off before the reset.
  const [error] = await restore('Home', backup, () => vi.setSystemTime(Date.now() + 8 * 3_600_000));
  expect(error).toMatchObject({ message: 'too late' });
  expect(contentOf(home.gateways.home)).toEqual(before);
});

it('names what has gone after the gateway had taken it', async () => {
  furnish(home.gateways.home);
  const backup = (await generate('Home'))!;
  const [failed, done] = await restore('Home', backup, (step) => {
    // "location" comes after the rules and devices are written, so what is deleted here had been
    // accepted before. It takes a last look at the gateway to notice.
    if (step !== 'location') return;
    home.gateways.home.records.rle.delete('2');
    const { devices } = home.gateways.home;
    devices.splice(
      devices.findIndex(({ about }) => about.type === 'IT'),
      1,
    );
  });
  expect(failed).toEqual([{ rle: { id: '2', data: expect.anything() } }, { addsensors: expect.anything() }]);
  expect(done).toContainEqual({ rle: { id: '1', data: expect.anything() } });
});

it('names only what has gone when the gateway gives new numbers', async () => {
  const gateway = home.gateways.home;
  furnish(gateway);
  // With the lists of furnish() there are now two pairs, 1 and 7 as well as 4 and 5, in which the
  // shorter list is the beginning of the longer.
  gateway.records.act.set('1', [{ delay: 700 }]);
  gateway.records.act.set('7', [{ delay: 700 }, { delay: 800 }]);
  const backup = (await generate('Home'))!;
  home.addHost(gateway.ip, (request) => {
    // Claims to have stored rule 2 under number 1, but stores nothing.
    if (request.path === '/data/rle/2') return json({ XC_SUC: { id: '1' } });
    // Cuts the id off, so that "/data/rle/9997" becomes "/data/rle/" and the gateway gives a
    // number of its own.
    const path = request.path.replace(/^(\/data\/(rle|grp|act)\/).+/, '$1');
    return gateway.answer({ ...request, path });
  });
  expect((await restore('Home', backup))[0]).toEqual([{ rle: { id: '2', data: expect.anything() } }]);
  // Two rules are stored, under 1 and 2, although rule 2 is the lost one. A check by number would
  // find something there and miss the loss, so records must be compared by content.
  expect([...gateway.records.rle.keys()]).toEqual(['1', '2']);
});

it('names everything that a reset has erased after it was written', async () => {
  const gateway = home.gateways.home;
  furnish(gateway);
  const backup = (await generate('Home'))!;
  const [failed, done] = await restore('Home', backup, (step) => {
    // Everything written so far is erased at a late step, as by a second reset.
    if (step === 'location') forgetAll(gateway);
  });
  // An entry is either a plain string, which names a setting, or an object whose first key is its
  // kind. The set keeps the order of first appearance, so the order is checked too.
  const kindsIn = (entries: unknown): unknown[] => [
    ...new Set((entries as object[]).map((entry) => (typeof entry === 'string' ? 'setting' : Object.keys(entry)[0]))),
  ];
  expect(kindsIn(failed)).toEqual('act grp rle dev gtw addgroup addsensorevent addevent addsensors hmipdev'.split(' '));
  expect(kindsIn(done)).toEqual(['setting', 'setConfig', 'restoreAdr']);
});

it('loses nothing on a gateway that refuses requests for a while after its reset', async () => {
  const gateway = home.gateways.home;
  furnish(gateway);
  const before = contentOf(gateway);
  const backup = (await generate('Home'))!;
  let ready = 0;
  home.addHost(gateway.ip, (request) => {
    // The reset itself is let through and starts 30 seconds of refusals on the faked clock. Before
    // it, `ready` is 0 and nothing is refused.
    if (request.body.includes('fEEPReset')) ready = Date.now() + 30_000;
    else if (Date.now() < ready) return json({ XC_ERR: { code: '010002', msg: 'busy' } });
    return gateway.answer(request);
  });
  expect((await restore('Home', backup))[0]).toEqual([]);
  expect(contentOf(gateway)).toEqual(before);
});

it('changes the EnOcean address once, and not to what it is', async () => {
  const { upstairs } = home.gateways;
  const backup = (await generate('Upstairs'))!;
  meddle(upstairs, '"restoreAdr"', lost);
  expect((await restore('Upstairs', backup))[0]).toEqual([]);
  // Changes of this address are limited and can't be had back. The lost answer must not lead to a
  // second change, which would leave fewer than nine.
  expect(upstairs.remainingBaseAdrChanges).toBe(9);
});

it('gives a gateway that tells nothing of its radios their addresses', async () => {
  const { upstairs } = home.gateways;
  const backup = (await generate('Upstairs'))!;
  const radios = structuredClone(upstairs.radios);
  // Without this answer the restore can't see which addresses the radios have now, so it must
  // write them rather than take them for right.
  meddle(upstairs, '"GetSI"', async () => json({ XC_ERR: { code: '000001', msg: 'invalid request' } }));
  expect((await restore('Upstairs', backup))[0]).toEqual([]);
  expect(upstairs.radios).toEqual(radios);
});

it('says that the gateway may be empty, whatever has become of the reset', async () => {
  const { upstairs } = home.gateways;
  // Here the gateway isn't even reached, unlike with `lost`, but the app can't know the
  // difference.
  const resets = meddle(upstairs, 'fEEPReset', () => new Promise(() => {}));
  const [error, done, isEmptied] = await restore('Upstairs', {});
  // Nothing is restored and nothing is erased, yet the last part is true: a reset without an
  // answer may have happened.
  expect([error, done, isEmptied]).toEqual([expect.objectContaining({ message: 'no reset' }), [], true]);
  expect(resets()).toBe(5);
});

it('a gateway that has only learned remote controls can be backed up', async () => {
  forgetAll(home.gateways.upstairs);
  const { index } = record('Upstairs');
  // The app must know of no other devices there: an empty list from a gateway that should have
  // some is taken for no backup, as a later test shows.
  SystemData.deleteDevices(({ info }) => info.gateway === index);
  SystemData.addDevice({ name: 'TV', info: { sys: 'uxa', type: 'CODE', id: '7', gateway: index } });
  expect(await generate('Upstairs')).toBeDefined();
});

it('a gateway whose password a reset has taken away can be backed up', async () => {
  // The record still holds a password that the gateway no longer asks for; having one must not get
  // in the way.
  record('Home').info.password = 'before_reset';
  expect(await generate('Home')).toBeDefined();
});

it('takes over from a K2+ its place on earth, and names its tasks', async () => {
  home.gateways.workshop.tasks.push({ sys: 'GROUP', id: '4' });
  const backup = (await generate('Workshop'))!;
  const [failed] = await restore('Upstairs', backup);
  // The task can't be taken over by this gateway, so it is named instead of being dropped
  // silently.
  expect(failed).toContainEqual({ addgroup: { sys: 'GROUP', id: '4' } });
  expect(home.gateways.upstairs.settings).toMatchObject({ LAT: '01F5', LONG: '0057' });
  await restore('Upstairs', { ...backup, getsi: { HWV: 'EA', loc: '0193928366' } });
  // The second restore must replace the place set by the first: 01F5 becomes 81F5, and 0057
  // becomes 8057.
  expect(home.gateways.upstairs.settings).toMatchObject({ LAT: '81F5', LONG: '8057' });
});

it('tells a former secondary nothing of itself, and names the rules that mean its lost devices', async () => {
  const { mac, ip } = home.gateways.upstairs.about;
  const rule = (gateway: string) => ({ name: `To ${gateway}`, actions: [{ device: { gateway, sid: '119' } }] });
  // Number 2 has the MAC of the very gateway that is restored, number 3 that of another one.
  const backup = {
    getstates: [],
    getsi: {},
    gatewaygws: { 2: { type: 'uxa', mac, address: ip }, 3: { type: 'uxa', mac: 'FF-FF', address: '10.23.42.9' } },
    gatewayrules: { 5: rule('2'), 6: rule('3') },
  } as unknown as Backup;
  const [failed] = await restore('Upstairs', backup);
  // Rule 5 points at number 2, which is no longer a gateway beside this one. It is named, while
  // rule 6 still finds its device.
  expect(failed).toEqual([{ namesGone: { id: '5', data: rule('2') } }]);
  const { gtw, rle } = home.gateways.upstairs.records;
  // Number 2 is not written, since a gateway is no secondary of itself. Both rules are, so the
  // user can mend the one that was named.
  expect([[...gtw.keys()], [...rle.keys()].sort()]).toEqual([['3'], ['5', '6']]);
});

it.each<[string, string, unknown]>([
  ['a refusal', 'getStates', { XC_ERR: { code: '010002', msg: 'device not found' } }],
  ['a refusal of a list that may be missing', '/api/rules', { XC_ERR: { code: '010002', msg: 'device not found' } }],
  ['no addresses', 'GetSI', { XC_SUC: {} }],
  ['the list of a gateway that was just emptied', 'getStates', { XC_SUC: [] }],
])('takes %s for no backup', async (_case, request, answer) => {
  // The answer is replaced without asking the gateway, and whichever request is concerned, there
  // must be no backup rather than one with a gap.
  meddle(home.gateways.upstairs, request, async () => json(answer));
  expect(await generate('Upstairs')).toBeUndefined();
});

it('takes no list of Homematic IP devices for no backup where the gateway tells states of some', async () => {
  for (const [name, isTaken] of [
    ['home', false],
    ['upstairs', true],
  ] as const) {
    meddle(home.gateways[name], 'GetSys', async () => json({ XC_SUC: null }));
    // The same null spoils the backup of Home but not of Upstairs. The name stands beside the
    // result so that a failing check tells which gateway it was.
    expect([name, !!(await generate(home.gateways[name].about.name))]).toEqual([name, isTaken]);
  }
});

it('tells a backup from other texts', async () => {
  const backup = (await generate('Home'))!;
  // The states may still lie in the envelope in which the gateway sent them; such a backup counts
  // and, as the end of this test shows, can be restored.
  const wrapped = { ...backup, getstates: { XC_SUC: backup.getstates } };
  const { getsi, getstates } = backup;
  const cases = [
    backup,
    wrapped,
    { getsi, getstates },
    { system: {}, scenes: {} },
    'text',
    [],
    { ...backup, getall: 'x' },
  ];
  // Two parts are enough for a backup. An app configuration, a text, an empty list and a backup
  // whose "getall" is a string are none.
  expect(cases.map(isBackup)).toEqual([true, true, true, false, false, false, false]);
  const [, done] = await restore('Home', { getsi: {}, getstates: { XC_SUC: [{ type: 'IT', adr: '1234567.8' }] } });
  expect(done).toHaveLength(1);
});

it('leaves EnOcean devices out where the firmware is too old, and writes Homematic addresses as they are taken', async () => {
  const backup: Backup = {
    getstates: [
      { type: 'ENOCEAN', adr: '0189F1A0', state: {} },
      { type: 'HMFHT', adr: 'PPPPPPQQRRRRRRRR', sid: '5' },
      { type: 'HM', adr: 'HM.BidCos-RF.KEQ0012345', sid: '6' },
      { type: 'EVENT', adr: '1' },
    ],
  };
  // One step below the 1.14.2 that the EnOcean device needs.
  home.gateways.upstairs.firmware = '1.14.1';
  const [failed, done] = await restore('Upstairs', backup);
  expect(failed).toEqual([{ requireFw: 'ENOCEAN', fw: '1.14.2' }]);
  // For HMFHT the last eight characters move to the front, the first six follow, QQ is dropped and
  // 01 is added. The HM device comes first although it is listed later, and the EVENT entry is no
  // device, so it is in neither list.
  expect(done).toEqual([
    { addSensor: { type: 'HM', adr: 'HM.BidCos-RF.KEQ0012345', sid: '6' } },
    { addSensor: { type: 'HM', adr: 'RRRRRRRRPPPPPP01', sid: '5' } },
  ]);

  home.gateways.upstairs.firmware = '2.0.0';
  expect((await restore('Upstairs', backup))[0]).toEqual([]);
});

it.each([true, false])('is kept in the account, encrypted (older service: %s)', async (isOlder) => {
  const { hasLegacyWebserviceApi } = CFG.defaults;
  // The setting is shared by all tests of this file, so it is put back in the finally block even
  // when a check fails.
  CFG.defaults.hasLegacyWebserviceApi = isOlder;
  fittingStorage.setItem('accountAuth', `Basic ${BASE64.encode('home@example.com:home')}`, true);
  const wait = <R>(run: (done: (error?: unknown, result?: R) => void) => void): Promise<[unknown, R?]> =>
    new Promise((resolve) => run((...answer) => resolve(answer as [unknown, R?])));
  const list = async (): Promise<unknown[]> => (await wait<unknown>((done) => handler.getList(done)))[1] as unknown[];
  try {
    const backup: Backup = { info: { sid: 'A' }, getstates: [] };
    // The percent sign, the spaces and the umlaut would break a request in which name and comment
    // aren't encoded.
    await wait((done) => handler.save({ ...record('Home'), name: '100 % home' }, 'März', 'secret', backup, done));
    const [entry] = await list();
    // The older service lists records that have an id, the newer one the ids themselves.
    const id = isOlder ? (entry as { id: number }).id : (entry as string);
    const [, text] = await wait<string>((done) => handler.getBackupData(id, done));
    expect(text).not.toContain('getstates');
    // The older service hands out the encrypted text as it is, the newer one wraps it in JSON.
    const encrypted = isOlder ? text! : JSON.parse(text!).encryptedData;
    expect(await handler.decrypt(encrypted, 'wrong')).toBeNull();
    expect(JSON.parse((await handler.decrypt(encrypted, 'secret'))!)).toEqual(backup);
    await wait((done) => handler.delete(id, done));
    expect(await list()).toEqual([]);
    // Without the service, the list must end with an error instead of looking like an empty one.
    home.removeHost('account.sim');
    expect((await wait((done) => handler.getList(done)))[0]).toBe('error');
  } finally {
    CFG.defaults.hasLegacyWebserviceApi = hasLegacyWebserviceApi;
  }
});
