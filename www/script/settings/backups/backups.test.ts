/** What a restore tells, and how the new gateway takes the place of the old one. */
import { setTimeout as realPause } from 'node:timers/promises';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { gatewayIndex, homeConfig } from '../../../../simulator/config';
import { GATEWAYS } from '../../../../simulator/household';
import { button, field, notice, settled, tapOn, useHome } from '../../../../simulator/test-road';
import { json } from '../../../../simulator/web';
import { accessHash } from '../../../modules/gateway/hash';
import { type Configuration, SystemData } from '../../../modules/systemdata';
import { promised } from '../../core/async';
import { CFG } from '../../core/config';
import { Scope } from '../../core/scope';
import { runStorage } from '../../core/storage';
import { press } from '../../devices/testing';
import { type Backup, MGatewayBackupHandler } from '../../services/backup';
import { GatewayIds } from '../../services/gateway-ids';
import { registerAgain } from '../../services/registration';
import { pass } from '../../services/testing';
import { MEvents } from '../../ui/events';
import { MPageHandler } from '../../ui/pages';
import { openScreen } from '../../ui/routes';
import '.';
import { passOnCloudId, replaceGateway } from './replacement';
import { failureReport, restoreReport } from './report';
import { givePassword } from './target';

const road = useHome();
const home = () => SystemData.getGateways(({ index }) => index === gatewayIndex('home'))[0]!;

beforeEach(() => runStorage.setItem('accountAuth', `Basic ${btoa('home@example.com:home')}`));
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
    const failed = [
      { addsensors: { adr: 'A1' } },
      { requireFw: 'ENOCEAN', fw: '1.14.2' },
      { addsensorevent: { id: 4 } },
    ];
    const report = failureReport([...failed, 'getall']);
    expect([...report.querySelectorAll('li')].map(({ textContent }) => textContent)).toEqual([
      'The device with the address A1 could not be restored.',
      'ENOCEAN devices could not be restored. The gateway needs firmware version 1.14.2 or higher for them.',
      'Task with ID 4 could not be restored.',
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

  it.each([false, true])('that the app knows already changes no record (with a configuration: %s)', (isLoaded) => {
    const system = homeConfig(['home', 'upstairs']) as Configuration;
    SystemData.save(structuredClone(system));
    const records = isLoaded ? system.gateways : SystemData.getGateways();
    const [first, second] = records;
    const { mac, ip } = first!.info;
    const known = { ...target, info: { ...target.info, sid: 'own', mac: second!.info.mac } };
    const loaded = isLoaded ? { system } : null;
    passOnCloudId(first!, known, loaded);
    expect(known.info.sid).toBe('own');
    const told = replaceGateway(first!, known, loaded);
    expect(String(told)).toContain('There is already a gateway');
    expect(home().info).toMatchObject({ mac, ip });
  });
});

describe('a secondary', () => {
  const { new: other, upstairs } = GATEWAYS;
  const entries = () => Object.fromEntries(road.home.gateways.home.records.gtw);
  const entry = { type: 'uxa', address: upstairs.ip, legacy: false, mac: upstairs.mac };
  beforeEach(() => {
    SystemData.save(homeConfig(['home', 'upstairs']));
    road.home.gateways.home.records.gtw.set('7', entry);
    road.home.gateways.new.isAccessPoint = false;
  });

  it('that is replaced goes on at the primary under the id that its rules name, also when that was away', async () => {
    const { ip, mac, hwv } = other;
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
      const given = givePassword(new Scope(), { name: 'Upstairs', info: { sys: 'uxa', ip, mac, hwv } });
      await settled(() => expect(document.querySelector('.dialog input')).not.toBeNull());
      document.querySelector<HTMLInputElement>('.dialog input')!.value = 'new_pass1';
      await tapOn('OK');
      expect(await given).toBe(true);
      await settled(() => expect(entries()).toEqual({ 7: { ...entry, at: accessHash('new_pass1') } }));
    },
  );
});

it('a backup takes the place of another only with the consent of the user, and stays in its folder', async () => {
  CFG.defaults.hasLegacyWebserviceApi = false;
  const files = road.home.services.accounts[0]!.files;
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
  await settled(() => expect(button('Yes')).toBeUndefined());
  await tapOn('Start backup', 'Yes');
  await settled(() => expect(added).toHaveBeenCalledOnce());
  expect([...files.keys()].filter((name) => name.startsWith('backup/'))).toEqual(['backup/..%2Fconfig']);
  expect(files.get('backup/..%2Fconfig')).toContain('encryptedData');
  handle.off();
  // The reminder of the other kind of backup.
  await tapOn('OK');
});

it('a gateway that is broken is replaced by a new one, with its id at the cloud and its role', async () => {
  const { gateways, services } = road.home;
  const handler = new MGatewayBackupHandler();
  const backup = await promised<Backup>((done) => handler.generate(home(), done));
  await promised((done) => void handler.save(home(), 'Winter', 'secret', backup, done));
  const { sid } = gateways.home;
  gateways.home.isSilent = true;
  Object.assign(home().info, { sid, _primary: true });

  openScreen('gateway-backup-restore', services.accounts[0]!.backups[0]);
  await settled(() => expect(field('pw-input')).not.toBeNull());
  field('pw-input')!.value = 'secret';
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'Date'] });
  // The new gateway is the only one that is found.
  const answers = ['Restore backup', 'yes', 'no', 'no', 'OK', 'yes', 'OK'];
  for (const answer of answers) {
    for (let turn = 0; !inDialog(answer) && turn < 3_000; turn++) {
      await pass(50);
      // Decrypting takes real time.
      await realPause(1);
    }
    press(inDialog(answer) ?? expect.fail(`no "${answer}": ${notice()}`));
    await pass(300);
  }
  await pass(3_000);
  vi.useRealTimers();
  expect(MPageHandler.current()?.name).toBe('below');
  expect(home().info).toMatchObject({ ip: gateways.upstairs.ip, mac: gateways.upstairs.about.mac, sid });
  expect(gateways.upstairs.sid).toBe(sid);
  expect(gateways.upstairs.files.get('config/nubra/config.json')).toContain('primary');
}, 60_000);
