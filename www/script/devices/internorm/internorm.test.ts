/** A device that was found gets an address that is free, whatever its gateway lists, refuses or loses. */
import { expect, it, vi } from 'vitest';
import { fail } from '../../../../simulator/gateway/refusal';
import { field, notice, settled, tapOn, taughtIn, useHome } from '../../../../simulator/test-road';
import { IN } from '../../../modules/gateway/systems/internorm';
import { CODES } from '../../../modules/gateway/wire';
import { SystemData } from '../../../modules/systemdata';
import { openScreen } from '../../ui/routes';
import '../index';

const road = useHome();

it('a blind is found among odd entries, and gets an address that is one', { timeout: 30_000 }, async () => {
  // Only the third entry has both an id and a kind as words. The other two must neither break the
  // list nor hide the blind.
  const found = [null, { id: 7 }, { id: '11C0A4', data: 'blind' }];
  vi.spyOn(IN, 'search').mockImplementation((_gateway, _parameters, done) => done(null, found));
  // The dash is no number and has to be passed over, so 5 is the first free address. It is stored
  // as two hexadecimal digits, `05`.
  vi.spyOn(IN, 'getFreeAddresses').mockImplementation((_gateway, _taken, done) => done(null, { devices: ['-', 5] }));
  const device = await taughtIn('Blind', 'Internorm', 'Search', 'Internorm Blind 11C0A4');
  expect(device.info.address).toBe('05');
});

it('no blind is stored at an address that the gateway refuses: another one may have it', {
  timeout: 30_000,
}, async () => {
  const { home } = road.home.gateways;
  // Bound before the method is replaced, so that requests other than the login still reach the
  // real one.
  const carryOut = home.carryOut.bind(home);
  home.carryOut = async (...request) =>
    request[2]?.XC_FNC === 'inLogin' ? fail(CODES.invalid, 'address 03 already exists') : carryOut(...request);
  const known = SystemData.getDevices().length;
  openScreen('add-device', 2);
  await tapOn('Blind', 'Internorm', 'Search', 'Internorm Blind 11C0A4');
  await settled(() => expect(notice()).toContain('Error while learning'));
  expect(SystemData.getDevices()).toHaveLength(known);
});

it('an address that a silent blind may have got is not given to the next one', { timeout: 30_000 }, async () => {
  const { home } = road.home.gateways;
  const answer = home.answer.bind(home);
  const logins: string[] = [];
  home.answer = async (request) => {
    // A login is the id of six characters, then two digits of the address and two of the group. A
    // bare id is too short to match these ten.
    const [, login] = /(11C0\w{6})/.exec(JSON.stringify([request.body, request.query])) ?? [];
    if (login) logins.push(login);
    // The login is noted first and lost afterwards, so from the app's side the blind may or may
    // not have its address.
    if (login?.startsWith('11C0B7')) throw new Error('lost');
    return answer(request);
  };
  const found = ['11C0B7', '11C0C2'].map((id) => ({ id, data: 'blind' }));
  vi.spyOn(IN, 'search').mockImplementation((_gateway, _parameters, done) => done(null, found));
  openScreen('add-device', 2);
  await tapOn('Blind', 'Internorm', 'Search', 'Internorm Blind 11C0B7');
  await settled(() => expect(notice()).toContain('Error while learning'));
  await tapOn('Internorm Blind 11C0C2');
  await settled(() => expect(field('name')).not.toBeNull());
  // The first blind keeps 03 in reserve, so the second gets 04. Had 03 been released, both logins
  // would end in `0365`.
  expect(logins).toEqual(['11C0B70365', '11C0C20465']);
});
