/*
 * Checks what resetting a gateway's alarm keeps, clears and reports, on a simulated home with two
 * gateways. Before each test the alarm is prepared and marked with old settings: a delay on the
 * stored record and a delayed action in a rule of the gateway. `reset` then starts the real reset
 * and confirms it, and the test waits for the notice before it looks at the record and the rule.
 * The marks show whether the old settings were kept or replaced.
 */
import { beforeEach, expect, it } from 'vitest';
import { gatewayIndex, homeConfig } from '../../../../simulator/config';
import { loseAnswer, notice, settled, tapOn, useHome } from '../../../../simulator/test-road';
import { json } from '../../../../simulator/web';
import { SystemData } from '../../../modules/systemdata';
import type { GatewayRecord } from '../../core/records';
import { Scope } from '../../core/scope';
import { prepareAlarm } from '../../services/alarm';
import { askToResetAlarm } from './alarm-reset';

const simulated = useHome();
const record = (key: 'home' | 'upstairs'): GatewayRecord & { _delay?: object } =>
  SystemData.getGateways(({ index }) => index === gatewayIndex(key))[0]!;
const rules = () => simulated.home.gateways.home.records.rle;

const reset = async (): Promise<void> => {
  const page = { record: record('home'), scope: new Scope(), isInUse: true, info: {} };
  // Not awaited, because it asks the user first and the answer comes only with the tap on the next
  // line. Awaiting it here would block the test.
  void askToResetAlarm({ ...page, wait: (work) => work() });
  await tapOn('yes');
};
beforeEach(async () => {
  SystemData.save(homeConfig(['home', 'upstairs']));
  await prepareAlarm(record('home'));
  // The marks are set after `prepareAlarm`, since the rule they change has to exist by then. The
  // rest of the rule is copied and only its actions are replaced.
  record('home')._delay = { absence: '30' };
  rules().set('9999', { ...(rules().get('9999') as object), actions: [{ delay: 1000 }] });
});

it('a gateway that another phone has locked meanwhile keeps its alarm, and the time to leave', async () => {
  simulated.home.gateways.home.isLocked = true;
  await reset();
  await settled(() => expect(notice()).toContain('locked'));
  expect([record('home')._delay, rules().get('9999')]).toMatchObject([
    { absence: '30' },
    { actions: [{ delay: 1000 }] },
  ]);
});

it('a window that is no longer guarded is named', async () => {
  // Without its number the gateway can't be told of it.
  const info = { sys: 'uxa', type: 'ENOCEAN', data: 'SmartGuard2', address: 'A', gateway: gatewayIndex('home') };
  // The device has no `sid`, unlike the one in the next test, so the new rule ends up without
  // actions and the notice has to name the window.
  SystemData.addDevice({ name: 'Attic window', info });
  await reset();
  await settled(() => expect(notice()).toContain('Attic window'));
  expect([record('home')._delay, rules().get('9999')]).toMatchObject([undefined, { actions: [] }]);
});

it.each([
  ['/data/rle/9996', 'error'],
  ['/api/gateways', 'successfully'],
])('goes on past %s, once refused, and gives the new rules their sensors', async (path, told) => {
  const info = { sys: 'uxa', type: 'ENOCEAN', data: 'SmartGuard2', address: 'A', sid: '77' };
  SystemData.addDevice({ name: 'Attic window', info: { ...info, gateway: gatewayIndex('home') } });
  const { home: gateway } = simulated.home.gateways;
  // Only the first request without a body to this path is refused; the rest go to the real
  // simulated gateway. Whichever notice follows, the rule must contain the sensor "77" afterwards.
  let isRefused = false;
  simulated.home.addHost(gateway.ip, (request) => {
    if (isRefused || request.path !== path || request.body) return gateway.answer(request);
    isRefused = true;
    return json({ XC_ERR: { code: '000001' } });
  });
  await reset();
  await settled(() => expect(notice()).toContain(told));
  expect(JSON.stringify(rules().get('9999'))).toContain('"77"');
});

it('has succeeded when only the answer to a new rule got lost', async () => {
  // The gateway has carried out the request although its answer is lost, so the reset must not
  // report a failure.
  loseAnswer(simulated.home, 'onactivation');
  await reset();
  await settled(() => expect(notice()).toContain('successfully'));
});
