/** Each maker's device is taught in by the catalog's lists, and becomes the record that its views expect. */
import { expect, it } from 'vitest';
import { prepareTrouble } from '../../../../../simulator/gateway/trouble';
import { notice, settled, tapOn, taughtIn, useHome } from '../../../../../simulator/test-road';
import { SystemData } from '../../../../modules/systemdata';
import type { DeviceInfo } from '../../../core/records';
import { openScreen } from '../../../ui/routes';
import '../../index';

/**
 * One simulated home for the whole file; the second test reaches into it to make its gateway fail.
 */
const simulated = useHome();

// A row holds the taps through the catalog, the name the device must get, and the fields of `info`
// that matter for this maker.
it.each<[steps: string[], name: string, info: Partial<DeviceInfo>]>([
  [
    ['Window', 'Roto', 'ComTec Comfort', 'Next'],
    'ComTec Comfort Window sensor',
    { data: 'a5-14-09', _target: 'window' },
  ],
  [
    ['Window', 'Siegenia', 'Senso Secure (a5-14-0a)'],
    'Senso Secure (a5-14-0a) Window sensor',
    { vendor: 'Siegenia', _target: 'window' },
  ],
  [['Window', 'Schüco', 'SensTrack wireless'], 'Schüco Window sensor', { data: 'schueco_bolt', _target: undefined }],
  [
    ['Door', 'Winkhaus', 'FM.V (A5-14-01)'],
    'Winkhaus Door sensor',
    { data: 'a5-14-01', vendor: 'winkhaus', _target: 'door' },
  ],
  [['Fan', 'Rehau', 'Geneo Innovent'], 'Rehau Geneo Innovent', { data: 'd2-20-00', vendor: 'rehau', _co2Link: false }],
  [['Blind', 'Eltako FRM60'], 'Eltako FRM60 Device', { data: 'elero_R10', vendor: 'elero', _target: 'shutter' }],
])('%j is stored as "%s"', { timeout: 30_000 }, async (steps, name, info) => {
  const device = await taughtIn(...steps, 'CONTINUE');
  // Compares only the fields named here, so a record may hold more. The row's fields come last and
  // would override the common ones.
  expect(device).toMatchObject({
    name,
    room: 2,
    info: { type: 'ENOCEAN', gateway: 1, sid: expect.any(String), ...info },
  });
});

it('a maker without questions tells every failure alike', { timeout: 30_000 }, async () => {
  // Counted beforehand, so that the last line can prove that neither failed attempt stored a
  // device.
  const count = SystemData.getDevices().length;
  openScreen('add-device', 2);
  await tapOn('Window', 'Roto', 'E-Tec Drive');
  // Both rounds use the same open screen, so it must be ready for another attempt after a failure.
  for (const trouble of ['the device is known', 'another teach-in runs']) {
    // Has to come before the tap, which sends the request that runs into the trouble.
    prepareTrouble(simulated.home.gateways.home, trouble);
    await tapOn('Next');
    // The text is the same for both troubles, because `withPlainFailure` keeps the reason but
    // drops the specific message.
    await settled(() => expect(notice()).toContain('Error while learning'));
    // Waits for the overlay to go, so that the next round's tap doesn't meet the old one.
    await settled(() => expect(document.querySelector('.overlay-info')).toBeNull());
  }
  expect(SystemData.getDevices()).toHaveLength(count);
});
