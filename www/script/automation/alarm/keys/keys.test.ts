/*
 * Checks how the keys of an alarm mode are read from its two rules, one that arms and one that
 * disarms, and how they are written back. The cases build raw rules with `rule` and `trigger`,
 * mostly form a pair by pairIn, change it through withKey or withLocks, and compare the triggers
 * and actions that come out. The simulator's home is saved and its gateway ids are built anew
 * before each case, so a case can rely on the same devices and ids whatever ran before it.
 */
import { beforeAll, beforeEach, expect, it } from 'vitest';
import { homeConfig } from '../../../../../simulator/config';
import { SystemData } from '../../../../modules/systemdata';
import type { GatewayRecord } from '../../../core/records';
import type { AlarmRule } from '../../../services/alarm';
import { GatewayIds } from '../../../services/gateway-ids';
import { loadTexts } from '../../../texts';
import { pressName } from '../../model/texts';
import { keysIn, pairIn, withKey, withLocks } from './pair';
import { getTriggerSkeleton, keyDevices } from './presses';

// The last case compares an English press name, so the texts must be loaded first.
beforeAll(() => loadTexts('en'));
let home: GatewayRecord;
let ids: GatewayIds;
beforeEach(() => {
  SystemData.save(homeConfig(['home', 'upstairs']));
  const [primary, upstairs] = SystemData.getGateways();
  home = primary!;
  // One of them only another phone knows.
  ids = new GatewayIds(home, [
    { id: '7', mac: upstairs!.info.mac },
    { id: '8', mac: 'FF-FF' },
  ]);
});

const trigger = (id: string, press: string, gateway?: string) => ({
  state: { devices: [{ device: { id, ...(gateway && { gateway }) } }], data: [{ value: press, states: ['true'] }] },
});
/**
 * The alarm's number is a text here, while new rules get it as a number. pairIn compares by
 * Number, so '9999' and 9999 name the same alarm.
 */
const rule = (command: string, ...triggers: object[]): AlarmRule =>
  ({ type: 'alarmactivation', actions: [{ rule: '9999', command }], trigger: triggers }) as AlarmRule;

it('both presses of a key are found by its device, wherever they stand', () => {
  // Rule 5 switches another alarm, 9997, so key 9 must not appear. As the last entry that arms, it
  // would win over rule 3 if the alarm weren't compared.
  const pair = pairIn(
    {
      3: rule('activate', trigger('1', 'a'), trigger('2', 'b'), trigger('2', 'c', '7')),
      4: rule('deactivate', trigger('2', 'B'), trigger('2', 'C', '7')),
      5: { ...rule('activate', trigger('9', 'x')), actions: [{ rule: 9997, command: 'activate' }] },
    },
    'absence',
  );
  // Id 2 stands for two keys, one without a gateway and one behind gateway 7, so three keys come
  // out.
  const keys = keysIn(pair, ids);
  expect(keys.map(({ arming, disarming }) => [arming?.status, disarming?.status])).toEqual([
    ['a', undefined],
    ['b', 'B'],
    ['c', 'C'],
  ]);
  // A null key takes the device out of both rules, though it stands at place 1 in the arming rule
  // and at place 0 in the other.
  const left = withKey(pair, keys[1]!.device, null, ids);
  expect(left.arming.rule.trigger).toEqual([trigger('1', 'a'), trigger('2', 'c', '7')]);
  expect(left.disarming.rule.trigger).toEqual([trigger('2', 'C', '7')]);
  expect([left.arming.id, left.disarming.id]).toEqual(['3', '4']);
});

it('keys that another writer has left odd hide no others, and stay', () => {
  const odd = [{ state: { devices: [{ device: { id: '3' } }], data: [{ value: 'x', states: null }] } }, { state: 5 }];
  const pair = pairIn({ 3: rule('activate', ...odd, trigger('1', 'a')) }, 'absence');
  // Three triggers make two keys: both odd ones fall together into one with an empty status.
  const keys = keysIn(pair, ids);
  expect(keys.map(({ arming }) => arming?.status)).toEqual(['', 'a']);
  expect(withKey(pair, keys[1]!.device, null, ids).arming.rule.trigger).toEqual(odd);
});

it('a rule that the gateway lacks is made, and no press goes into the other one', () => {
  const [device] = keyDevices(ids);
  const key = getTriggerSkeleton(device!, ids);
  const pair = withKey(pairIn({ 3: rule('activate') }, 'absence'), null, key, ids);
  expect([pair.arming.id, pair.disarming.id]).toEqual(['3', null]);
  // A button of four arms with its second key.
  expect(pair.arming.rule.trigger).toEqual([trigger(device!.info.sid!, 'btn2pressShort')]);
  // The missing rule starts with a null id and gets the disarming press alone.
  expect(pair.disarming.rule.trigger).toEqual([trigger(device!.info.sid!, 'btn1pressShort')]);
  expect(pair.disarming.rule.actions).toEqual([{ rule: 9999, command: 'deactivate' }]);
});

it('a key that arms locks each gateway once, however often it is saved', () => {
  // Id 8 is known but belongs to no gateway here, so its lock stays. Id 2 is unknown and its lock
  // goes. The lock without a gateway is taken out and added again, which is why a second run
  // doubles nothing.
  const old = ['8', '2', undefined].map((gateway) => ({ command: '/lock', ...(gateway && { gateway }) }));
  const before = { ...rule('activate'), actions: [{ rule: 9999, command: 'activate' }, ...old] } as AlarmRule;
  const after = withLocks(withLocks(before, ids), ids);
  expect(after.actions).toEqual([
    { rule: 9999, command: 'activate' },
    { command: '/lock', gateway: '8' },
    { command: '/lock' },
    { command: '/lock', gateway: '7' },
  ]);
  expect(withLocks(rule('deactivate'), ids)).toEqual(rule('deactivate'));
});

it('a key behind another gateway names it by a number, and its presses are called as they are printed', () => {
  const press = { status: 'btn2pressShort', value: 'true' };
  const key = { device: { device: { id: '5', gateway: '7' } }, arming: press };
  // The key is added twice without a `before`, as after a lost answer. The second time finds the
  // device and replaces its trigger, although the gateway is by then the number 7 and no longer a
  // text.
  const { arming } = withKey(withKey(pairIn({}, 'absence'), null, key, ids), null, key, ids);
  expect(arming.rule.trigger![0]!.state!.devices).toEqual([{ device: { id: '5', gateway: 7 } }]);
  expect(keysIn({ arming, disarming: arming }, ids)).toHaveLength(1);
  expect(pressName(press.status, { type: 'HM', address: 'HMIP-KRC4:1' })).toBe('Button 1 short press');
});
