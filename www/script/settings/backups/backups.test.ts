/** What a restore tells, and how the new gateway takes the place of the old one. */
import { setTimeout as realPause } from 'node:timers/promises';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { gatewayIndex, homeConfig } from '../../../../simulator/config';
import { GATEWAYS } from '../../../../simulator/household';
import { remembered } from '../../../../simulator/memory';
import { button, field, loseAnswer, notice, settled, tapOn, useHome } from '../../../../simulator/test-road';
import { json } from '../../../../simulator/web';
import { CODES } from '../../../modules/gateway';
import { accessHash } from '../../../modules/gateway/hash';
import { type Configuration, SystemData } from '../../../modules/systemdata';
import { keepRule } from '../../automation/model/rule-keeper';
import type { Rule } from '../../automation/model/rules';
import { promised } from '../../core/async';
import { CFG } from '../../core/config';
import { gatewayError, NO_ANSWER } from '../../core/gateway';
import { Scope } from '../../core/scope';
import { runStorage } from '../../core/storage';
import { press } from '../../devices/testing';
import { type Backup, MGatewayBackupHandler } from '../../services/backup';
import { tellUnfinished } from '../../services/backup/unfinished';
import { MGateway } from '../../services/gateway';
import { GatewayIds } from '../../services/gateway-ids';
import { fetchToken } from '../../services/refresh';
import { registerAgain } from '../../services/registration';
import { pass } from '../../services/testing';
import { MEvents } from '../../ui/events';
import { MNoty } from '../../ui/noty';
import { MPageHandler } from '../../ui/pages';
import { openScreen } from '../../ui/routes';
import { hasFactoryPin } from '../gateways/pin';
import '.';
import { passOnCloudId, replaceGateway } from './replacement';
import { failureReport, restoreReport } from './report';
import { chooseNewPassword } from './target';

/**
 * Tests the backup and restore of a gateway against a simulated home: the reports, the record that
 * a new gateway takes over, the ids of secondaries at the primary, and the whole road through the
 * pages. useHome gives the home whose gateways, hosts and accounts the tests change and look into.
 * The tests of a whole restore store a backup first and then let restoreBy press the buttons by
 * their words, in order. Decrypting needs real time while the app's pauses run on a faked clock,
 * so that helper moves both on.
 */
const road = useHome();
/**
 * Looks the record up anew at each call, so that a test sees what a replacement or a save has put
 * there in the meantime.
 */
const home = () => SystemData.getGateways(({ index }) => index === gatewayIndex('home'))[0]!;

beforeEach(() => runStorage.setItem('accountAuth', `Basic ${btoa('home@example.com:home')}`));
// One test sets this to false to reach the other service; without the reset the tests after it
// would run against that one too.
afterEach(() => {
  CFG.defaults.hasLegacyWebserviceApi = true;
});

/** Dialogs that fade out can't be answered any more. */
const inDialog = (words: string): HTMLElement | undefined =>
  [...document.querySelectorAll<HTMLElement>('.btn')].findLast(
    (one) => one.textContent === words && !one.closest('[inert]'),
  );

describe('the report', () => {
  const linesOf = (report: HTMLElement) => [...report.children].map(({ textContent }) => textContent);

  it('names each record under its own kind only', () => {
    // The bare string 'sid' belongs to no kind of record and lands under Miscellaneous. The
    // unclosed tag in a name has to come out as it was typed, which shows that names aren't read
    // as markup.
    const done = [{ gtw: { id: 1, data: { name: 'Attic' } } }, { rle: { id: 2, data: { name: '<b>Rain' } } }, 'sid'];
    expect(linesOf(restoreReport(done))).toEqual([
      'Restored IP gateways',
      'Attic',
      'Restored gateway tasks',
      '<b>Rain',
      'Miscellaneous',
      'System ID restored',
    ]);
    expect(linesOf(restoreReport([]))).toEqual(['No summary entries']);
  });

  it('has a sentence for every failure, also of a whole step', () => {
    // These five entries and the step 'getall' give five sentences, not six: the two equal
    // firmware entries are told once. A sensor event and an action are both told as a task, each
    // with its own id.
    const failed = [
      { addsensors: { adr: 'A1' } },
      { requireFw: 'ENOCEAN', fw: '1.14.2' },
      { requireFw: 'ENOCEAN', fw: '1.14.2' },
      { addsensorevent: { id: 4 } },
      { addaction: { id: 7 } },
    ];
    const report = failureReport([...failed, 'getall']);
    expect([...report.querySelectorAll('li')].map(({ textContent }) => textContent)).toEqual([
      'The device with the address A1 could not be restored.',
      'ENOCEAN devices could not be restored. The gateway needs firmware version 1.14.2 or higher for them.',
      'Task with ID 4 could not be restored.',
      'Task with ID 7 could not be restored.',
      'Tasks: The restore failed',
    ]);
  });
});

describe('the new gateway', () => {
  const target = {
    name: 'New',
    info: { sys: 'uxa', ip: '10.23.42.77', mac: 'FF-01', hwv: 'C3', password: 'newsecret' },
  };

  it('is reached at its own address, with the password that opened it', () => {
    // Both values belong to the old gateway. The new password must replace the one, and the hash
    // has to be gone, or it would still stand for the old password; the name stays that of the old
    // record.
    Object.assign(home().info, { password: 'old', at: 'OLDHASH' });
    expect(replaceGateway(home(), target, null)).toBeNull();
    const { info, name } = home();
    expect([name, info.ip, info.mac, info.hwv, info.password, info.at]).toEqual([
      'Home',
      '10.23.42.77',
      'FF-01',
      'C3',
      'newsecret',
      undefined,
    ]);
  });

  it.each([false, true])(
    'that the app knows already changes no record (with a configuration: %s)',
    async (isLoaded) => {
      const system = homeConfig(['home', 'upstairs']) as Configuration;
      // The clone keeps the stored records apart from those of the loaded configuration, so a
      // change to one can't show up in the other.
      SystemData.save(structuredClone(system));
      const records = isLoaded ? system.gateways : SystemData.getGateways();
      const [first, second] = records;
      const { mac, ip } = first!.info;
      // The MAC is that of the second record, which makes the target a gateway that the app knows.
      // Its own sid must survive passOnCloudId, and the first record must keep its MAC and IP.
      const known = { ...target, info: { ...target.info, sid: 'own', mac: second!.info.mac } };
      const loaded = isLoaded ? { system } : null;
      passOnCloudId(first!, known, loaded);
      expect(known.info.sid).toBe('own');
      const told = replaceGateway(first!, known, loaded);
      expect(String(told)).toContain('There is already a gateway');
      expect(home().info).toMatchObject({ mac, ip });
      // Its role is looked after in the background.
      await realPause(200);
    },
  );
});

it('a main gateway that was replaced and comes back is no more the main one', () => {
  // The record now has the new MAC and remembers the old one in _replaces. An entry with the old
  // MAC therefore resolves to this record at first; once a record with that very MAC exists, the
  // direct match wins, and id 5 moves over to it.
  Object.assign(home().info, { mac: GATEWAYS.new.mac, _replaces: GATEWAYS.home.mac, _primary: true });
  const secondary = { id: '5', type: 'uxa', mac: GATEWAYS.home.mac };
  const ids = new GatewayIds(home(), [secondary]);
  expect(ids.indexOf('5')).toBe(home().index);
  const { index } = SystemData.addGateway('Old', { sys: 'uxa', mac: GATEWAYS.home.mac });
  expect([ids.indexOf('5'), ids.idOf(index)]).toEqual([index, '5']);
});

describe('a secondary', () => {
  const { new: other, upstairs } = GATEWAYS;
  const entries = () => Object.fromEntries(road.home.gateways.home.records.gtw);
  const entry = { type: 'uxa', address: upstairs.ip, legacy: false, mac: upstairs.mac };
  beforeEach(() => {
    SystemData.save(homeConfig(['home', 'upstairs']));
    // The primary knows the secondary under id 7. The tests below check that this id stays while
    // the address, the MAC or the access hash of the entry changes.
    road.home.gateways.home.records.gtw.set('7', entry);
    road.home.gateways.new.isAccessPoint = false;
  });

  it('that is replaced goes on at the primary under the id that its rules name, also when that was away', async () => {
    const { ip, mac, hwv } = other;
    // The primary answers 503 while the replacement is made, so it can't take in the new address
    // yet. Its entry is brought up to date by registerAgain, after the host has come back.
    road.home.addHost(GATEWAYS.home.ip, () => json('restarting', 503));
    const [, replaced] = SystemData.getGateways();
    expect(replaceGateway(replaced!, { name: 'New', info: { sys: 'uxa', ip, mac, hwv } }, null)).toBeNull();
    await settled(() => expect(road.home.gateways.new.files.get('config/nubra/config.json')).toContain('secondary'));
    await realPause(200);
    road.home.addHost(GATEWAYS.home.ip, (request) => road.home.gateways.home.answer(request));
    expect(new GatewayIds(home(), [{ ...entry, id: '7' }]).idOf(replaced!.index)).toBe('7');
    expect(await registerAgain(SystemData.getGateways()[1]!)).toBe(true);
    expect(entries()).toEqual({ 7: { ...entry, address: ip, mac } });
  });

  it.each([true, false])(
    'is reached with its new password when the restore ends there (known here: %s)',
    async (isKnown) => {
      if (!isKnown) SystemData.deleteGateways(({ info }) => info.mac === upstairs.mac);
      const { ip, mac, hwv } = upstairs;
      const target = { name: 'Upstairs', info: { sys: 'uxa', ip, mac, hwv } };
      // Not awaited at once: the promise waits for the dialog, which is filled in and confirmed
      // only further down.
      const given = chooseNewPassword(new Scope(), target);
      await settled(() => expect(document.querySelector('.dialog input')).not.toBeNull());
      document.querySelector<HTMLInputElement>('.dialog input')!.value = 'new_pass1';
      await tapOn('OK');
      expect(await given).toBe(true);
      await settled(() => expect(entries()).toEqual({ 7: { ...entry, at: accessHash('new_pass1') } }));
      // The primary is told one thing after another: it has to answer before its home goes.
      expect(await registerAgain({ index: 0, ...target })).toBe(true);
    },
  );
});

it.each([
  ['4861', true],
  ['1234', false],
])('whoever has restored a gateway with the PIN %s hears that it is the factory one: %s', async (pin, isFactoryPin) => {
  road.home.gateways.home.pin = pin;
  expect(await hasFactoryPin(home())).toBe(isFactoryPin);
});

it('a gateway that answers the factory PIN with something else has one of its own', async () => {
  // The call succeeds, but with an answer of another kind; success alone must not count as proof
  // of the factory PIN.
  vi.spyOn(road.home.gateways.home, 'carryOut').mockResolvedValue({ mac: home().info.mac });
  expect(await hasFactoryPin(home())).toBe(false);
});

it('a backup whose answer got lost is stored once', async () => {
  const added = vi.fn();
  const handle = MEvents.on(MEvents.BACKUP_ADDED, added);
  openScreen('gateway-backup');
  await settled(() => expect(field('name-input')).not.toBeNull());
  field('name-input')!.value = 'Winter';
  field('pw-input')!.value = 'secret';
  // The backup gets stored but the answer to it doesn't come back; the app has to find that out
  // and still report just one added backup.
  loseAnswer(road.home, 'savebackup');
  await tapOn('Start backup');
  await settled(() => expect(added).toHaveBeenCalledOnce());
  handle.off();
  await tapOn('OK');
});

it('a backup takes the place of another only with the consent of the user, and stays in its folder', async () => {
  CFG.defaults.hasLegacyWebserviceApi = false;
  const files = road.home.services.accounts[0]!.files;
  // The name ../config is stored as ..%2Fconfig, so its slash can't lead out of the backup folder.
  // This earlier file has the same key and brings up the question whether to replace it.
  files.set('backup/..%2Fconfig', 'earlier');
  const added = vi.fn();
  const handle = MEvents.on(MEvents.BACKUP_ADDED, added);
  openScreen('gateway-backup');
  await settled(() => expect(field('name-input')).not.toBeNull());
  field('name-input')!.value = '      ';
  field('pw-input')!.value = '       ';
  await tapOn('Start backup');
  expect(notice()).toMatch(/name for the configuration.*Password required/s);
  field('name-input')!.value = '../config';
  field('pw-input')!.value = 'secret';
  await tapOn('Start backup', 'No');
  expect(files.get('backup/..%2Fconfig')).toBe('earlier');
  // The dialog of the first attempt has to be gone, or the next Yes could go to its button while
  // that is still fading out.
  await settled(() => expect(button('Yes')).toBeUndefined());
  await tapOn('Start backup', 'Yes');
  await settled(() => expect(added).toHaveBeenCalledOnce());
  expect([...files.keys()].filter((name) => name.startsWith('backup/'))).toEqual(['backup/..%2Fconfig']);
  expect(files.get('backup/..%2Fconfig')).toContain('encryptedData');
  handle.off();
  // The reminder of the other kind of backup.
  await tapOn('OK');
});

async function backUpHome(): Promise<void> {
  const handler = new MGatewayBackupHandler();
  const backup = await promised<Backup>((done) => handler.generate(home(), done));
  await promised((done) => void handler.save(home(), 'Winter', 'secret', backup, done));
}

/** To the questions before a restore. */
const BEGIN = ['Restore backup', 'yes', 'no', 'no', 'OK', 'yes'];
/** Restores the backup onto the only gateway that is found. */
const restoreWith = (...answers: string[]): Promise<void> => restoreBy(...BEGIN, 'OK', ...answers);
async function restoreBy(...answers: string[]): Promise<void> {
  openScreen('gateway-backup-restore', road.home.services.accounts[0]!.backups[0]!);
  await settled(() => expect(field('pw-input')).not.toBeNull());
  field('pw-input')!.value = 'secret';
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'Date'] });
  for (const answer of answers) {
    // Up to 3,000 turns of 50 faked milliseconds give each answer 150 seconds of the app's time to
    // show up, with a short real pause in every turn. After that expect.fail ends the test and
    // names the awaited button and the last notice.
    for (let turn = 0; !inDialog(answer) && turn < 3_000; turn++) {
      await pass(50);
      // Decrypting takes real time.
      await realPause(1);
    }
    press(inDialog(answer) ?? expect.fail(`no "${answer}": ${notice()}`));
    await pass(300);
  }
  await pass(6_000);
  vi.useRealTimers();
}

it('a gateway has its role again when the user ends the restore at something that has failed', async () => {
  const { home: gateway, upstairs } = road.home.gateways;
  await backUpHome();
  upstairs.isSilent = true;
  const refusal = { XC_ERR: { code: '000001', msg: 'invalid request' } };
  // Refuses just the requests with setTZ, so that one step fails while the others reach the
  // gateway as usual; the last answer, "no", then ends the restore at the question about it.
  road.home.addHost(gateway.ip, (request) =>
    request.body.includes('"setTZ"') ? json(refusal) : gateway.answer(request),
  );
  await restoreWith('no');
  expect(gateway.files.get('config/nubra/config.json')).toContain('primary');
}, 60_000);

it('a configuration that was stored as a backup empties no gateway', async () => {
  const { home: gateway, upstairs } = road.home.gateways;
  upstairs.isSilent = true;
  const [handler, count] = [new MGatewayBackupHandler(), gateway.devices.length];
  // A whole configuration in place of a backup: the cast gets it past the type, so the restore
  // itself has to notice before it touches a device.
  const configuration = { system: SystemData.load(), scenes: {} } as unknown as Backup;
  await promised((done) => void handler.save(home(), 'Config', 'secret', configuration, done));
  const told = vi.spyOn(MNoty, 'warning');
  await restoreBy('Restore backup', 'yes');
  // Decrypting takes real time.
  await settled(() => expect(String(told.mock.calls[0]?.[0])).toBe('The data could not be read'));
  expect(gateway.devices).toHaveLength(count);
});

it.each<[string, boolean, string[], RegExp]>([
  [NO_ANSWER, false, [], /could not be restored/],
  [NO_ANSWER, true, [], /“Home” is incomplete. Your backup is still there/],
  [CODES.password, true, ['Cancel'], /“Home” is incomplete/],
])(
  'tells what has become of a gateway that was lost with %s (emptied: %s)',
  async (code, isEmptied, further, words) => {
    await backUpHome();
    road.home.gateways.upstairs.isSilent = true;
    // Ends the restore at once with the given error and no failed items. The third argument tells
    // whether the gateway had been emptied: for the same code NO_ANSWER it decides between the two
    // messages.
    vi.spyOn(MGatewayBackupHandler.prototype, 'restore').mockImplementation(async (_target, _backup, _progress, done) =>
      done(gatewayError(code, ''), [], isEmptied),
    );
    await restoreBy(...BEGIN, ...further);
    expect(notice()).toMatch(words);
  },
);

it('a restore that ends with the app is told of at the next start, one that has ended itself is not', async () => {
  await backUpHome();
  road.home.gateways.upstairs.isSilent = true;
  // Taken from the mocked restore so that the test decides when it ends. Until end() runs, the
  // restore counts as unfinished, and tellUnfinished shows its dialog instead of calling next.
  let end = (): void => {};
  vi.spyOn(MGatewayBackupHandler.prototype, 'restore').mockImplementation(async (_target, _backup, _progress, done) => {
    end = () => done([], [], true);
  });
  await restoreBy(...BEGIN);
  const next = vi.fn();
  tellUnfinished(next);
  expect(next).not.toHaveBeenCalled();
  expect(document.querySelector('.dialog')?.textContent).toContain('“Home” is incomplete');
  end();
  await settled(() => expect(button('OK')).toBeDefined());
  tellUnfinished(next);
  expect(next).toHaveBeenCalledOnce();
});

it('a gateway that is broken is replaced by a new one, with its id at the cloud, its role and what the cloud starts', async () => {
  const { gateways } = road.home;
  vi.spyOn(gateways.upstairs, 'isAtCloud', 'get').mockReturnValue(true);
  Object.assign(home().info, { _cloudAccessActive: true, _token: 'token' });
  await fetchToken(home());
  const state = { sys: 'hue', data: { connection: '1', id: 'hue-1', state: 'brightness' } };
  const rule = { type: 'rule', name: 'Evening', trigger: [{ state }], actions: [] } as unknown as Rule;
  await keepRule(MGateway.getUXA(home())!, rule).save(rule);
  await backUpHome();
  // Has to be read before the old gateway's sid is set to an empty string below; the record and
  // the new gateway are compared with it after the restore.
  const { sid } = gateways.home;
  // The cloud finds by the id whoever has it now.
  Object.assign(gateways.home, { isSilent: true, sid: '' });
  Object.assign(home().info, { sid, _primary: true });
  await restoreWith();
  expect(MPageHandler.current()?.name).toBe('below');
  expect(home().info).toMatchObject({ ip: gateways.upstairs.ip, mac: gateways.upstairs.about.mac, sid });
  expect(gateways.upstairs.sid).toBe(sid);
  expect(gateways.upstairs.files.get('config/nubra/config.json')).toContain('primary');
  // The task at the cloud must name the MAC and the token of the new gateway, or it would go on
  // calling the old one. The fallback 'none' keeps two missing tokens from passing as equal.
  expect([...remembered(road.home, 'cloud tasks', () => new Map()).values()]).toEqual([
    expect.objectContaining({
      gateway: gateways.upstairs.about.mac,
      actions: [
        expect.objectContaining({ data: expect.objectContaining({ token: gateways.upstairs.token ?? 'none' }) }),
      ],
    }),
  ]);
}, 60_000);
