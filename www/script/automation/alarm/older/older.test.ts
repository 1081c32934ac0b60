/*
 * Takes the older alarm through its screens, with a simulated `cellar` gateway that it guards and
 * a `home` gateway that can hold the rules of the new one. Each test starts armed, opens a screen,
 * types PINs and taps buttons as a user would. It then compares the notice on the screen with the
 * state of the simulated gateways. Since the requests run in the background, each result is
 * awaited with `settled` before the next step.
 */
import { beforeEach, expect, it, vi } from 'vitest';
import { gatewayIndex, homeConfig } from '../../../../../simulator/config';
import type { GatewayKey } from '../../../../../simulator/household';
import { button, field, loseAnswer, notice, settled, tapOn, useHome } from '../../../../../simulator/test-road';
import { SystemData } from '../../../../modules/systemdata';
import type { GatewayRecord } from '../../../core/records';
import { isArmed, MAlarmWatch } from '../../../services/alarm';
import { MPageHandler } from '../../../ui/pages';
import { openScreen } from '../../../ui/routes';
import '..';

const simulated = useHome();
const record = (key: GatewayKey): GatewayRecord =>
  SystemData.getGateways(({ index }) => index === gatewayIndex(key))[0]!;
/**
 * The group through which the older alarm is armed: `active` is '1' while it is and '0' after
 * disarming. Gives undefined once the group is deleted.
 */
const older = () => simulated.home.gateways.cellar.tasks.find(({ id }) => id === 'FF');

/** A K3 has come into a home whose older gateway guards it, and which is armed. */
beforeEach(() => {
  const { cellar, home } = simulated.home.gateways;
  SystemData.save(homeConfig(['home', 'cellar']));
  cellar.alarm = { pin: '1111' };
  cellar.tasks.push({ sys: 'GROUP', id: 'FF', active: '1', triggerids: '01', actionids: '01' });
  // Differs from the alarm's PIN 1111 on purpose, so that a mix-up of the two would show.
  for (const gateway of [home, cellar]) gateway.pin = '1234';
});

const typed = async (pin: string, ...buttons: string[]): Promise<void> => {
  await settled(() => expect(document.querySelector('input[type=password], .dialog input')).not.toBeNull());
  // Fills each input on the page, so it suits only screens where they all want the same PIN.
  for (const input of document.querySelectorAll('input')) input.value = pin;
  await tapOn(...buttons);
};

it('the older alarm goes only once the new one has its rules', async () => {
  const { home } = simulated.home.gateways;
  // While `home` is locked the conversion must fail before it touches the older alarm, whose task
  // is still armed below.
  home.isLocked = true;
  openScreen('older-alarm-settings', record('cellar'));
  await tapOn('activate');
  await settled(() => expect(field('pin')).not.toBeNull());
  await typed('1111', 'activate');
  await settled(() => expect(notice()).toContain('Error converting'));
  expect(older()).toMatchObject({ active: '1' });

  home.isLocked = false;
  const asked = vi.spyOn(simulated.home.gateways.cellar, 'carryOut');
  // `convert` reads the tasks again at the end and goes by what is left, so a lost answer to the
  // deletion must not count as a failure.
  loseAnswer(simulated.home, 'DelGroup');
  await typed('1111', 'activate');
  // Leaves the form and also the settings screen under it, so that only the page below both
  // remains.
  await settled(() => expect(MPageHandler.list()).toEqual(['below']));
  expect([older(), [...home.records.rle.keys()]]).toEqual([undefined, ['9996', '9997', '9998', '9999']]);
  expect(asked.mock.calls.map(([, , values]) => values?.XC_FNC)).toContain('disableAlarmTask');
});

it('an armed one is disarmed with its PIN, and the dialog waits for the right one', async () => {
  openScreen('older-alarm-settings', record('cellar'));
  await tapOn('deactivate alarm');
  await typed('2222', 'ok');
  await settled(() => expect(notice()).toContain('PIN is invalid'));
  // A refused PIN changes nothing and leaves the dialog open, so the next try below types into the
  // same one.
  expect([older()?.active, button('ok')]).toEqual(['1', expect.anything()]);
  await typed('1111', 'ok');
  await settled(() => expect(notice()).toContain('deactivated'));
  expect(older()?.active).toBe('0');
});

it('has its new PIN when only the answer got lost', async () => {
  // The first request changes 1111 to 2222, but its answer is lost. `savePin` then asks for a
  // change from 2222 to 2222, which succeeds only if the new PIN is already in force, and so
  // reports success.
  loseAnswer(simulated.home, 'SetSV');
  openScreen('older-alarm-settings', record('cellar'));
  await settled(() => expect(field('pin_new')).not.toBeNull());
  for (const name of ['pin_curr', 'pin_new', 'pin_confirm']) field(name)!.value = name === 'pin_curr' ? '1111' : '2222';
  await tapOn('save pin');
  await settled(() => expect(notice()).toContain('PIN successfully changed'));
  expect(simulated.home.gateways.cellar.alarm.pin).toBe('2222');
});

it('one that is still armed shows beside the new alarm, and is disarmed there', async () => {
  // Only the older alarm is armed here, which counts as 'part' of the whole.
  await settled(async () => expect(isArmed(await MAlarmWatch.ask())).toBe('part'));
  openScreen('alarm-selection', record('home'));
  await tapOn(`${record('cellar').name}: deactivate alarm`);
  await typed('1111', 'ok');
  await settled(async () => expect(isArmed(await MAlarmWatch.ask())).toBe('disarmed'));
  // Without its first letter the word matches in upper and lower case alike.
  await settled(() => expect(document.querySelector('#alarm-selection')?.textContent).not.toContain('eactivate'));
});
