/** Rehau's window sensor joins and leaves the alarm; its ventilation unit follows the sensors that it is linked with. */
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { homeConfig } from '../../../../../simulator/config';
import { notice, settled, tapOn, taughtIn, useHome } from '../../../../../simulator/test-road';
import { json } from '../../../../../simulator/web';
import { CommandHandler } from '../../../../modules/commandhandler';
import { SystemData } from '../../../../modules/systemdata';
import type { DeviceInfo, DeviceRecord } from '../../../core/records';
import { MKxAlarmHandler2 } from '../../../services/alarm';
import { MGateway } from '../../../services/gateway';
import { MPageHandler } from '../../../ui/pages';
import { MViewPage } from '../../../ui/viewpage';
import { press } from '../../testing';
import '../../index';
import { addToAlarm, leaveAlarm } from './alarm';
import { MInnoventDetailView } from './innovent-detail';
import { saveLink } from './links';
import { MSmartGuardSettingsView } from './settings';
import { levelFor } from './thresholds';

/**
 * The app talks to this simulated home. Tests read and change the gateway's records directly to
 * play another phone or to see what was really stored.
 */
const simulated = useHome();
// Every test starts without devices, with fresh alarm rules and with rule 3 as the key that arms
// 9999 only. Several tests below rely on number 3 being taken by a rule that is not a link.
beforeEach(() => {
  SystemData.deleteDevices(() => true);
  const { rle } = simulated.home.gateways.home.records;
  for (const id of MKxAlarmHandler2.alarmIds) rle.set(String(id), MKxAlarmHandler2.alarmSkeleton('Alarm'));
  const actions = [{ rule: 9999, command: 'activate' }];
  rle.set('3', { ...MKxAlarmHandler2.alarmActivationRuleSkeleton(), actions });
});

// biome-ignore lint/suspicious/noExplicitAny: rules of several kinds.
const rule = (id: number): any => simulated.home.gateways.home.records.rle.get(String(id));
/**
 * A function, because a test may save another home first; the gateway has to be looked up after
 * that.
 */
const gateway = () => MGateway.getUXA(SystemData.getGateways()[0])!;
/** Known to the app and to its gateway. */
async function known(data: string, fields: Partial<DeviceInfo> = {}): Promise<DeviceRecord> {
  // The count of stored devices makes the address unique: the first gets 05000000, the second
  // 05000001. This holds as long as no device is deleted between two calls.
  const address = `05${String(SystemData.getDevices().length).padStart(6, '0')}`;
  const values = { XC_FNC: 'addSensor', type: 'ENOCEAN', adr: address, data, vendor: 'rehau' };
  // The sensor is added at the gateway first, because rules name it by the `sid` that the gateway
  // gives out.
  const { sid } = (await simulated.home.gateways.home.carryOut('/cmd', 'POST', values, undefined)) as { sid: string };
  const info = { sys: 'uxa', type: 'ENOCEAN', vendor: 'rehau', data, address, sid, gateway: 1, ...fields };
  return SystemData.addDevice({ name: data, room: 1, info }) as DeviceRecord;
}

describe('a SmartGuard', () => {
  it('is taught in as a part of the alarm, once', async () => {
    // The spy has no implementation of its own, so requests still reach the gateway and are merely
    // recorded.
    const asked = vi.spyOn(simulated.home.gateways.home, 'carryOut');
    const device = await taughtIn('Window', 'REHAU', 'SmartGuard', 'CONTINUE');
    const { sid } = device.info;
    // The 1 is the place of 'smartguard_advanced_gateway' in the `MODES` of learn-mode.ts.
    expect(asked.mock.calls.map(([, , values]) => values)).toContainEqual({
      XC_FNC: 'LearnSC',
      type: 'ENOCEAN',
      data: 'd2-06-10',
      vendor: 'rehau',
      saLearnMode: 1,
    });
    // What `triggerOf` should make of the template: `check` comes from the template, while the
    // awaited state and both commands depend on the role of the rule. 'preAlarm' gives preAlarmOn
    // and preAlarmOff.
    const triggers = (own: string, state: string) => [
      {
        state: {
          devices: [{ device: { id: sid } }],
          data: [{ value: state, states: ['true'] }],
          check: [{ value: 'window', states: ['closed'] }],
          onactivate: { command: `${own}On` },
          ondeactivate: { command: `${own}Off` },
        },
      },
    ];
    for (const id of [9996, 9998]) expect(rule(id).trigger).toEqual(triggers('preAlarm', 'pre_alarm'));
    for (const id of [9997, 9999]) expect(rule(id).trigger).toEqual(triggers('alert', 'alarm'));
    // Teaching in the sensor also extends the key's rule: it now arms the pre-alarm 9998 along
    // with 9999.
    expect(rule(3).actions).toEqual([
      { rule: 9998, command: 'activate' },
      { rule: 9999, command: 'activate' },
    ]);
    // Joining again must write nothing. `joinAlarm` finds the sensor in each rule and returns
    // before it saves, so no request to a record's path may appear.
    asked.mockClear();
    await addToAlarm(device, gateway());
    expect(asked.mock.calls.filter(([path]) => path.startsWith('/data/'))).toEqual([]);
  });

  it('joins an alarm in which another writer has left something odd', async () => {
    // A device that is null, and a text where a list belongs. The search for the sensor has to get
    // past both, and both must still be there, in front of the new trigger.
    const odd = [{ state: { devices: [null] } }, { state: { devices: 'all' } }];
    rule(9999).trigger = odd;
    await addToAlarm(await known('d2-06-10'), gateway());
    expect(rule(9999).trigger).toEqual([...odd, expect.anything()]);
  });

  it('joins an alarm that somebody arms meanwhile, and leaves it armed', async () => {
    const device = await known('d2-06-10');
    const { home } = simulated.home.gateways;
    // Bound before the spy replaces the method; the mock would call itself otherwise.
    const carryOut = home.carryOut.bind(home);
    vi.spyOn(home, 'carryOut').mockImplementation(async (path, ...request) => {
      // Rule 9999 is armed while 9996 is being handled, that is after the first reading of all
      // rules and before its own turn. Writing back the copy from that first reading would disarm
      // it.
      if (path === '/data/rle/9996') home.automation.switchRule('9999', true);
      return carryOut(path, ...request);
    });
    await addToAlarm(device, gateway());
    expect(rule(9999)).toMatchObject({ active: '1', trigger: [expect.anything()] });
  });

  // The app counts the upstairs gateway as 2, but the primary keeps it as record 7. A rule at the
  // primary must name the sensor by that 7, and the same reference has to be found again when the
  // sensor is deleted.
  it('belongs to the alarm of the primary when another gateway hears it', async () => {
    SystemData.save({ ...homeConfig(['home', 'upstairs']), devices: [] });
    const { home, upstairs } = simulated.home.gateways;
    // The matching `mac` ties this record to the upstairs gateway.
    home.records.gtw.set('7', { type: 'uxa', mac: upstairs.about.mac });
    const device = await taughtIn('Upstairs', 'Window', 'REHAU', 'SmartGuard', 'CONTINUE');
    const own = { device: { id: device.info.sid, gateway: '7' } };
    expect(device.info.gateway).toBe(2);
    expect(rule(9999).trigger).toMatchObject([{ state: { devices: [own] } }]);
    new MViewPage({ id: 'settings', view: new MSmartGuardSettingsView(device) });
    await tapOn('Delete');
    await settled(() => expect(document.querySelector('#settings')?.textContent).toContain('three times'));
    await tapOn('Delete', 'Yes', 'Done');
    await settled(() => expect(rule(9999).trigger).toEqual([]));
  });

  it('leaves the alarm when it is deleted; the last one takes the pre-alarm along', async () => {
    const [one, other] = [await known('d2-06-10'), await known('SmartGuard2')];
    for (const device of [one, other]) await addToAlarm(device, gateway());
    // `addToAlarm` changes the alarm rules only. This call brings the pre-alarm into the key's
    // rule as well, so that there is something to take away later.
    await new Promise((done) => void MKxAlarmHandler2.updateAlarmRules(gateway(), true, done));
    // The order matters: `leaveAlarm` asks whether the app still has devices with a pre-alarm, so
    // the sensor must be gone from the app by then.
    const forget = async (device: DeviceRecord): Promise<void> => {
      SystemData.deleteDevices(({ index }) => index === device.index);
      await leaveAlarm(device, gateway());
    };
    await forget(one);
    // One sensor is left, so the key goes on arming both rules. Only when the second leaves does
    // the action for 9998 disappear.
    expect(rule(9999).trigger).toHaveLength(1);
    expect(rule(3).actions).toHaveLength(2);
    await forget(other);
    expect(rule(9999).trigger).toEqual([]);
    expect(rule(3).actions).toEqual([{ rule: 9999, command: 'activate' }]);
  });

  it('is kept when its gateway doesn’t forget it and the user says no', async () => {
    const device = await known('d2-06-10');
    // The gateway no longer knows the device, so its deletion there fails and the user is asked
    // what to do.
    simulated.home.gateways.home.devices.length = 0;
    new MViewPage({ id: 'settings', view: new MSmartGuardSettingsView(device) });
    await tapOn('Delete');
    await settled(() => expect(document.querySelector('#settings')?.textContent).toContain('three times'));
    await tapOn('Delete', 'Yes');
    await settled(() => expect(document.querySelector('.dialog')?.textContent).toContain('An error occurred'));
    await tapOn('No');
    // After "No" the settings page is closed without a notice, and the device is still stored.
    await settled(() => expect(MPageHandler.list()).toEqual(['below']));
    expect(notice()).toBe('');
    expect(SystemData.getDevices()).toHaveLength(1);
  });
});

// A limit belongs to the lower level: 1000 gives '2' and 1001 gives '3'. Fractions between two
// levels stay with the lower one, as 70.4 does. A reading of 100 000 and an unknown one both give
// '1'.
it.each([
  ['co2', 1000, '2'],
  ['co2', 1001, '3'],
  ['co2', 600.5, '1'],
  ['co2', 100_000, '1'],
  ['humidity', 70.4, '3'],
  ['humidity', 71, '4'],
  ['humidity', '?', '1'],
] as const)('at %s %s the fan begins at level %s', (air, measured, level) => {
  expect(levelFor(air, measured)).toBe(level);
});

it('a ventilation unit follows the sensor of its link', async () => {
  const unit = await known('d2-20-00');
  const sensor = await known('a5-09-09');
  const link = { device: { device: { id: sensor.info.sid } }, values: [{ value: 'co2', command: 'level' }] };
  // The unit is second in the list, so the link must be recognised by any of its devices, not just
  // the first.
  const devices = [{ device: { id: 'another' } }, { device: { id: unit.info.sid } }];
  simulated.home.gateways.home.records.rle.set('5', { type: 'link', devices, link });
  CommandHandler.setState(`${sensor.index}:co2`, 1200);
  const sent = vi.spyOn(CommandHandler, 'execute').mockImplementation((_index, _command, _flag, done) => done?.(null));
  new MViewPage({ id: 'detail', view: new MInnoventDetailView(unit) });
  // The link is remembered once the gateway has answered. The buttons can't be tested before that.
  await settled(() => expect(unit.info._co2Link).toBe(true));
  const [humidity, co2] = document.querySelectorAll('img[src*="btn_h2o"], img[src*="btn_co2"]');
  // No sensor is linked for humidity, so its button is disabled and pressing it sends nothing.
  press(humidity?.closest('[role=button], .img-btn'));
  expect(sent).not.toHaveBeenCalled();
  press(co2?.closest('[role=button], .img-btn'));
  expect(sent.mock.calls.map(([, command]) => command)).toEqual([
    { value: 'level', ext: '3' },
    { value: 'mode', ext: 'co2' },
  ]);
});

// Rule 1 still activates a rule 2 that doesn't exist. A link stored as 2 would be set off by it,
// so the new one has to become 3.
it('a new link gets no number that a rule still names', async () => {
  const { rle } = simulated.home.gateways.home.records;
  rle.clear();
  rle.set('1', { type: 'rule', actions: [{ rule: 2, command: 'activate' }] });
  expect(await saveLink(await known('d2-20-00'), gateway(), 'co2', null, '7')).toMatchObject([null, { id: '3' }]);
});

describe('the link of a ventilation unit', () => {
  // A link by which sensor '7' drives the unit, and other units after it if their ids are given.
  const linkOf = (unit: DeviceRecord, ...others: string[]) => ({
    type: 'link' as const,
    devices: [unit.info.sid, ...others].map((id) => ({ device: { id } })),
    link: { device: { device: { id: '7' } }, values: [{ value: 'co2' }] },
  });

  it('that another phone has deleted takes no rule along that has its number now', async () => {
    const unit = await known('d2-20-00');
    // The app still believes its link to be rule 3, where the key's rule is now. `readAgain` looks
    // at record 3, sees that it is no link of this unit and reports none.
    const before = { id: '3', rule: linkOf(unit) };
    expect(await saveLink(unit, gateway(), 'co2', before, null)).toEqual([null, null]);
    // With a sensor, a new rule is made under the free number 1 instead of overwriting rule 3.
    expect(await saveLink(unit, gateway(), 'co2', before, '8')).toMatchObject([null, { id: '1' }]);
    expect(rule(3)).toMatchObject({ type: 'alarmactivation' });
  });

  it('leaves a unit to the sensor that another phone has added since, also while the gateway lists half', async () => {
    const unit = await known('d2-20-00');
    const { home } = simulated;
    const { home: own } = home.gateways;
    own.records.rle.set('5', linkOf(unit, 'another'));
    // The list of rules comes back as a success with nothing in it, while all other requests are
    // answered as usual. The link can then be found only by reading record 5 by itself.
    home.addHost(own.ip, (request) => (request.path === '/api/rules' ? json({ XC_SUC: {} }) : own.answer(request)));
    expect(await saveLink(unit, gateway(), 'co2', { id: '5', rule: linkOf(unit) }, null)).toEqual([null, null]);
    // Rule 5 is kept for the other unit, and only this one is taken out of its devices.
    expect(rule(5).devices).toEqual([{ device: { id: 'another' } }]);
  });
});
