/** The imports from screen to record: a PCT14 list out of the account, and the devices of a ZireRidi. */
import { beforeEach, expect, it, vi } from 'vitest';
import { prepareTrouble } from '../../../../../simulator/gateway/trouble';
import { field, loseAnswer, notice, settled, tapOn, useHome } from '../../../../../simulator/test-road';
import { GatewayConnection } from '../../../../modules/gateway/connection';
import { SystemData } from '../../../../modules/systemdata';
import { BASE64 } from '../../../core/base64';
import { fittingStorage } from '../../../core/storage';
import { MOverlay } from '../../../ui/overlay';
import { MPageHandler } from '../../../ui/pages';
import { openScreen } from '../../../ui/routes';
import '../../index';

const simulated = useHome();
/**
 * Pairs each device's name with the name of the room whose index it holds; the second value is
 * undefined where no room has that index.
 */
const stored = () =>
  SystemData.getDevices().map(({ name, room }) => [name, SystemData.getRooms(({ index }) => index === room)[0]?.name]);

beforeEach(() => {
  const { mail, password } = simulated.home.services.accounts[0]!;
  // The screens find the first simulated account's credentials here, as "Basic" and the Base64
  // form of mail and password.
  fittingStorage.setItem('accountAuth', `Basic ${BASE64.encode(`${mail}:${password}`)}`, false);
});

it('a PCT14 list is imported; a device that fails is named, and the others go on', { timeout: 30_000 }, async () => {
  const [account] = simulated.home.services.accounts;
  openScreen('pct14_import_export');
  await tapOn('Import devices');
  await settled(() => expect(MPageHandler.has('import-selection')).toBe(true));
  // Set only once the selection is open, so that the trouble meets the teach-in and not the
  // loading of the list.
  prepareTrouble(simulated.home.gateways.home, 'no device answers');
  // Taught in all the same.
  loseAnswer(simulated.home, 'FF8A7E06');
  await tapOn('Import', 'No');
  await settled(() =>
    expect(notice()).toContain('These devices could not be imported completely: Ground floor lights 1'),
  );
  // The comparison is exact in order and number: the device that failed may have no record in this
  // room, and one whose answer was lost may not be recorded twice.
  expect(stored().filter(([, room]) => room === 'PCT14 devices')).toEqual([
    ['South', 'PCT14 devices'],
    ['West', 'PCT14 devices'],
    ['Bathroom', 'PCT14 devices'],
    ['Hall', 'PCT14 devices'],
  ]);
  await settled(() => expect(MPageHandler.has('import-selection')).toBe(false));
  await tapOn('Export devices');
  // The export is awaited in the account's files, since it ends there and not on the screen.
  await settled(() => expect(account!.files.get('pct14/0/config_out.xml')).toContain('<entry_id>'));
});

it('a PCT14 import survives an odd reply, and names the device', { timeout: 30_000 }, async () => {
  openScreen('pct14_import_export');
  await tapOn('Import devices');
  await settled(() => expect(MPageHandler.has('import-selection')).toBe(true));
  // Kept before the spy replaces it, because the mock still hands every other request to the real
  // method, with the connection as its this.
  const request = GatewayConnection.prototype._executeRequest;
  let isFirst = true;
  vi.spyOn(GatewayConnection.prototype, '_executeRequest').mockImplementation(function (
    this: GatewayConnection,
    ...[name, parameters, options, done]
  ) {
    if (name !== 'addSensor' || !isFirst) return request.call(this, name, parameters, options, done);
    isFirst = false;
    // A number instead of a text: 12 is truthy and so gets past the check for a missing address,
    // but it has no includes method, which _addToConfig calls on it.
    done(null, { address: 12 });
  });
  await tapOn('Import', 'No');
  // Without a comma after the colon, just one name can stand there, so the remaining devices went
  // through.
  await settled(() => expect(notice()).toMatch(/could not be imported completely: [^,]+$/));
  expect(MOverlay.isSetted()).toBe(false);
});

it('the devices of a ZireRidi move to a gateway with its password, and into their rooms', {
  timeout: 30_000,
}, async () => {
  const { home } = simulated;
  // With a password set, the wizard's first question to the gateway is refused, and page 4 has to
  // open the dialog.
  home.gateways.home.password = 'secret';
  openScreen('migrate_eltako_zireridi');
  await tapOn('Next', 'Next');
  await settled(() => expect(notice()).toBe('IP required.'));
  field('ip')!.value = '10.23.42.58';
  // These lead from page 2 to 3, from 3 to 4, and from 4 to the question for the password.
  await tapOn('Next', 'Next', 'Next');
  for (const password of ['wrong', 'secret']) {
    const input = await settled(
      () => document.querySelector<HTMLInputElement>('.dialog input') ?? expect.fail('no question'),
    );
    input.value = password;
    await tapOn('OK');
    if (password === 'wrong') await settled(() => expect(notice()).toContain('correct password'));
  }
  prepareTrouble(home.gateways.home, 'the gateway is full');
  loseAnswer(home, 'restoreAdr');
  await tapOn('CONTINUE', 'Yes');
  await settled(() => expect(notice()).toMatch(/error occurred .*: Porch light$/));
  await tapOn('CONTINUE', 'Yes');
  // Both count, although the first try had already moved one of them: the importer lists it again.
  await settled(() => expect(notice()).toBe('2 devices successfully migrated'));
  expect(stored().slice(-2)).toEqual([
    ['Attic light', 'Roomless devices'],
    ['Porch light', 'Hall'],
  ]);
  // The devices obey the address of their former controller, and a radio takes it over once.
  expect(home.gateways.home).toMatchObject({
    radios: { ENOCEAN: { baseAdr: 'FF8A7E80' } },
    remainingBaseAdrChanges: 9,
  });
  expect(MPageHandler.list()).toEqual(['below']);
});
