/** A Becker motor gets a key of its own and is taught in with it. */
import { expect, it, vi } from 'vitest';
import { fail } from '../../../../../simulator/gateway/refusal';
import { field, notice, settled, tapOn, useHome } from '../../../../../simulator/test-road';
import { CODES } from '../../../../modules/gateway/wire';
import { SystemData } from '../../../../modules/systemdata';
import { MPageHandler } from '../../../ui/pages';
import { openScreen } from '../../../ui/routes';
import '../../index';

const road = useHome();

it('has its key changed first, and then tells its address', { timeout: 30_000 }, async () => {
  // The spy only listens; the requests still reach the simulated gateway.
  const carryOut = vi.spyOn(road.home.gateways.home, 'carryOut');
  // Holds both the address 05123456 and the old key 0A0B0C0D, which the test expects to meet again
  // below.
  const code = '30S000005123456+1P004000000006+10Z1+14Z0A0B0C0D';
  SystemData.addQrCode({ name: 'Bedroom', vendor: 'becker', code });
  openScreen('add-device', 2);
  await tapOn('Blind', 'Becker EnOcean', 'QR Code Archive', 'Bedroom', 'Initial Start');
  await settled(() => expect(field('oldKey')?.value).toBe('0A0B0C0D'));
  // Empty, nine characters and seven characters: each is refused with a notice of its own, and the
  // field stays open for the next try. The key of eight characters further down is accepted.
  for (const [key, message] of [
    ['', 'enter a new key'],
    ['123456789', 'maximum length'],
    ['1234567', 'only letters'],
  ] as const) {
    field('newKey')!.value = key;
    await tapOn('Save');
    await settled(() => expect(notice()).toContain(message));
  }
  field('newKey')!.value = 'abcdef01';
  await tapOn('Save', 'CONTINUE');
  await settled(() => expect(field('name')?.value).toBe('Becker EnOcean'));

  // Keeps the values of the teach-in requests alone, in the order they were sent. An empty array
  // drops a call, and the check narrows the type as well.
  const asked = carryOut.mock.calls.flatMap(([, , values]) =>
    values?.XC_FNC === 'remoteCommissioningENOCEAN' ? [values] : [],
  );
  const motor = { data: 'becker_motor', vendor: 'becker', adr: '05123456' };
  // Exactly two requests, in this order: the change, which proves itself with the old key and
  // brings the new one, then the teach-in with the new key.
  expect(asked).toEqual([
    expect.objectContaining({ ...motor, key: '0A0B0C0D', code: 'abcdef01', function: 'CodeChange' }),
    expect.objectContaining({ ...motor, code: 'abcdef01' }),
  ]);
  expect(SystemData.getDevices().at(-1)?.info).toMatchObject({ data: 'becker_motor', _target: 'shutter' });
});

// The screen can't know whether the motor changed its key before the answer got lost, so both
// cases must end well.
it.each([
  ['has its new key', true],
  ['has still its old one', false],
])('takes another try when the answer to the first got lost, and %s', { timeout: 30_000 }, async (_what, isChanged) => {
  const { home } = road.home.gateways;
  // Bound and kept, because the method on `home` is replaced below and the other requests still
  // need the real one.
  const carryOut = home.carryOut.bind(home);
  let motorKey = '0A0B0C0D';
  let isHeard = false;
  home.carryOut = async (...request) => {
    const { key, code, function: change } = request[2] ?? {};
    if (change !== 'CodeChange') return carryOut(...request);
    // From the second change on, the motor insists on the key that it has now. In the first case
    // that is already 'abcdef01', so a request with 0A0B0C0D is refused, and this must not end the
    // teach-in.
    if (isHeard && key !== motorKey) return fail(CODES.invalid, 'wrong key');
    // The first request changes the key in the first case only; a later one with the right key
    // does so in both.
    if (isHeard || isChanged) motorKey = String(code);
    if (!isHeard) {
      isHeard = true;
      // Thrown after the key was set, as when the motor has obeyed and just its answer is missing.
      throw new Error('lost');
    }
    return { code };
  };
  SystemData.addQrCode({ name: 'Bedroom', vendor: 'becker', code: '30S000005123456+1P004000000006+10Z1+14Z0A0B0C0D' });
  openScreen('add-device', 2);
  await tapOn('Blind', 'Becker EnOcean', 'QR Code Archive', 'Bedroom', 'Initial Start');
  await settled(() => expect(field('newKey')).not.toBeNull());
  field('newKey')!.value = 'abcdef01';
  await tapOn('Save');
  await settled(() => expect(notice()).toContain('try again'));
  // The new key isn't typed again: the dialog must have kept it after the failure.
  await tapOn('Save', 'CONTINUE');
  expect(motorKey).toBe('abcdef01');
  await settled(() => expect(field('name')?.value).toBe('Becker EnOcean'));
});

it('taught in twice is two devices', { timeout: 30_000 }, async () => {
  const { home } = road.home.gateways;
  const carryOut = home.carryOut.bind(home);
  let entry: unknown;
  home.carryOut = async (...request) => {
    if (request[2]?.XC_FNC !== 'remoteCommissioningENOCEAN') return carryOut(...request);
    // The real gateway is asked once. The second teach-in gets the very same answer, so nothing in
    // it tells the two devices apart.
    entry ??= await carryOut(...request);
    return entry as never;
  };
  // This code lacks the last part, the one with the key. The way therefore leads by 'CONTINUE' to
  // the password field and not by 'Initial Start'.
  SystemData.addQrCode({ name: 'Bedroom', vendor: 'becker', code: '30S000005123456+1P004000000006' });
  for (const count of [1, 2]) {
    openScreen('add-device', 2);
    await tapOn('Blind', 'Becker EnOcean', 'QR Code Archive', 'Bedroom', 'CONTINUE');
    await settled(() => expect(field('password')).not.toBeNull());
    await tapOn('CONTINUE');
    // Counted by address: one device after the first round, two after the second. Were the second
    // to replace the first, the count would stay at one.
    await settled(() => expect(SystemData.getDevices(({ info }) => info.address === '05123456')).toHaveLength(count));
    MPageHandler.back();
    // The screen must be gone before the next round opens it, or the taps could land on the old
    // one.
    await settled(() => expect(document.querySelector('#add-device')).toBeNull());
  }
});
