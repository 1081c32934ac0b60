/*
 * Drives the alarm settings through their real screens against a simulated home. Each test saves a
 * home configuration, opens a route, taps and fills in fields, and then compares the notices, the
 * page stack and the state of the simulated gateways. Because screens load on their own time,
 * expectations sit in `settled`, and the order of waits and taps matters. Several tests lose an
 * answer on purpose, to show that a change which did arrive counts as done.
 */
import { beforeEach, expect, it, vi } from 'vitest';
import { gatewayIndex, homeConfig } from '../../../../../simulator/config';
import type { GatewayKey } from '../../../../../simulator/household';
import { button, field, loseAnswer, notice, settled, tapOn, useHome } from '../../../../../simulator/test-road';
import { SystemData } from '../../../../modules/systemdata';
import type { GatewayRecord } from '../../../core/records';
import { press } from '../../../devices/testing';
import { MPageHandler } from '../../../ui/pages';
import { addRoutes, openScreen } from '../../../ui/routes';
import '..';

const simulated = useHome();
/**
 * Looked up anew at each call, so that it reads the configuration saved last and not an older
 * record.
 */
const record = (key: GatewayKey): GatewayRecord =>
  SystemData.getGateways(({ index }) => index === gatewayIndex(key))[0]!;

// Starts with two UXA gateways, of which the first knows the second through a `gtw` record with
// its MAC. Tests that need other gateways save another configuration over this one.
beforeEach(() => {
  SystemData.save(homeConfig(['home', 'upstairs']));
  const { mac } = simulated.home.gateways.upstairs.about;
  simulated.home.gateways.home.records.gtw.set('2', { type: 'uxa', mac });
});

it('gateways that still take the factory PIN get another first, one at each visit', async () => {
  const opened = vi.fn();
  // The PIN screen is replaced by a spy, so the test sees which record it is opened with and no
  // page is added for it.
  addRoutes({ 'alarm-pin-settings': opened });
  for (const key of ['home', 'upstairs'] as const) {
    openScreen('alarm-settings', { gateway: record('home'), kind: 'alarm2' });
    await settled(() => expect(opened).toHaveBeenLastCalledWith(record(key)));
    // The settings page has closed itself before the PIN screen is opened; only the page below is
    // left.
    expect(MPageHandler.list()).toEqual(['below']);
    // Stands for the user's change of the PIN. In the next round 'home' no longer takes the
    // factory PIN, so the search must come to 'upstairs'.
    simulated.home.gateways[key].pin = '1234';
    await settled(() => expect(document.querySelectorAll('.page')).toHaveLength(1));
  }
  // On the third visit both PINs are changed: the settings stay open, and the spy keeps its two
  // calls.
  openScreen('alarm-settings', { gateway: record('home'), kind: 'alarm2' });
  await settled(() => expect(button('presence mode')).toBeDefined());
  expect(opened).toHaveBeenCalledTimes(2);
});

it('the switch for the cloud is on only where all gateways have it on, and writes to all', async () => {
  const { home, upstairs } = simulated.home.gateways;
  Object.assign(home.settings, { rcs: 1 });
  // One gateway on and one off: the switch must show off.
  Object.assign(upstairs.settings, { rcs: 0 });
  openScreen('alarm-cloud-activation-settings', record('home'));
  const isOn = (): string | null | undefined => document.querySelector('[role=switch]')?.ariaChecked;
  await settled(() => expect(isOn()).toBe('false'));
  const turn = async (told: string): Promise<void> => {
    // Waits until the screen is no longer busy before the press, as the switch may still be
    // covered or not yet ready.
    await settled(() => expect(document.querySelector('.waiting')).toBeNull());
    press(document.querySelector('[role=switch]'));
    await settled(() => expect(notice()).toContain(told));
  };
  // The write arrives but its answer doesn't. The screen has to find out by asking again, and
  // still tell success.
  loseAnswer(simulated.home, '/config');
  await turn('successfully saved');
  expect([home.settings.rcs, upstairs.settings.rcs, record('home').info._rcs]).toEqual([1, 1, 1]);
  // Now the second gateway refuses. The first has been written by then and holds 0, while the
  // stored `_rcs` keeps the 1 of the last complete change.
  upstairs.isLocked = true;
  await turn('locked');
  expect([isOn(), home.settings.rcs, record('home').info._rcs]).toEqual(['false', 0, 1]);
});

// The same 30 seconds end up in two forms: as the hexadecimal text '1E' (16 + 14) in the stored
// record of the cellar, and as the number 30 in the alarm of the workshop.
it.each([
  ['cellar', '1E', '00'],
  ['workshop', 30, '1111'],
] as const)('the older alarm of the %s gets its delay in its own form', async (key, delay, pin) => {
  SystemData.save(homeConfig(['home', 'cellar', 'workshop']));
  const gateway = simulated.home.gateways[key];
  gateway.pin = '1111';
  gateway.tasks.push({ sys: 'GROUP', id: 'FF', active: '0' });
  openScreen('alarm-settings', { gateway: record(key), kind: 'alarm' });
  await settled(() => expect(field('delay-select')).not.toBeNull());
  press(field('delay-select')!.closest('.select'));
  await tapOn('30 seconds');
  // The PIN field isn't there in each case, so it is filled only where it is found.
  if (field('pin')) field('pin')!.value = pin;
  await tapOn('save');
  await settled(() => expect(notice()).toContain('delay'));
  expect(key === 'cellar' ? record(key).info._alarmDelay : gateway.alarm.delay).toBe(delay);
});

it('the older alarm goes for the new one only with its PIN', async () => {
  const { home } = simulated.home.gateways;
  SystemData.save(homeConfig(['home']));
  // Without `_primary`, and with an older alarm and its task 'FF', the gateway is one that can
  // still move to the new alarm.
  delete record('home').info._primary;
  home.alarm = { pin: '1111', active: false };
  home.tasks.push({ sys: 'GROUP', id: 'FF', active: '0', triggerids: '01', actionids: '01' });
  openScreen('alarm-settings', { gateway: record('home'), kind: 'alarm' });
  await tapOn('activate');
  // The wrong PIN leaves the old task in place (1 left); the right one removes it (0 left) and
  // closes the pages down to the one below.
  for (const [pin, left] of [
    ['2222', 1],
    ['1111', 0],
  ] as const) {
    await settled(() => expect(field('pin')).not.toBeNull());
    field('pin')!.value = pin;
    await tapOn('activate');
    await settled(() => expect(pin === '2222' ? notice() : MPageHandler.list().join()).toMatch(/Wrong pin|^below$/));
    expect(home.tasks.filter(({ id }) => id === 'FF')).toHaveLength(left);
  }
  // Four rules have been made, which fits two modes with two kinds each.
  expect([...home.records.rle.keys()]).toEqual(['9996', '9997', '9998', '9999']);
});

it('tasks of a K2+ join its alarm with the PIN, also when the answer gets lost', async () => {
  const { workshop } = simulated.home.gateways;
  SystemData.save(homeConfig(['workshop']));
  workshop.pin = '1111';
  // Some gateways write their flags like this.
  workshop.tasks.push({ id: '5', name: 'Ring', isAlarmTask: '0' });
  openScreen('alarm-settings', { gateway: record('workshop'), kind: 'alarm' });
  await tapOn('alarm tasks', 'ring');
  await settled(() => expect(document.querySelector('.dialog input')).not.toBeNull());
  document.querySelector<HTMLInputElement>('.dialog input')!.value = '1111';
  // The assignment reaches the gateway, but its answer is lost; the notice and the changed flag
  // must come all the same.
  loseAnswer(simulated.home, 'SelectAlarmTask');
  await tapOn('ok');
  await settled(() => expect(notice()).toContain('Task-assignment'));
  // The flag began as the text '0' and is now a real `true`. A '0' taken as it stands would be
  // truthy in JavaScript and pass for a task that already belongs to the alarm.
  expect(workshop.tasks.at(-1)).toMatchObject({ id: '5', isAlarmTask: true });
});
