/*
 * Checks that the number of a deleted rule, scene or group isn't given out again while a rule
 * still names it or the app still holds it. The tests fill and clear the records of a simulated
 * gateway directly, then compare what freeNumber says with the number under which a new record is
 * really saved. Null means that the gateway may choose, except in the last test, where it stands
 * for a failure.
 */
import { expect, it, vi } from 'vitest';
import { useHome } from '../../../simulator/test-road';
import { DeviceGroup } from '../../modules/gateway/systems/groups';
import { SystemData } from '../../modules/systemdata';
import { promised } from '../core/async';
import { freeNumber } from './free-number';
import { MGateway } from './gateway';
import { listShelf } from './keeping';
import { keepScene } from './scene-keeper';

const road = useHome();

it('a new scene, rule or group is not what rules still call by the number of a deleted one', async () => {
  const { rle, act, grp } = road.home.gateways.home.records;
  for (const records of [rle, act, grp]) records.clear();
  const gateway = MGateway.getUXA(SystemData.getGateways()[0])!;
  const kinds = ['rle', 'act', 'grp'] as const;
  const numbers = () => Promise.all(kinds.map((kind) => freeNumber(gateway, kind)));

  // Rule 9999 isn't listed, yet it doesn't count as deleted, because freeNumber leaves out alarm
  // rules. So nothing is gone, and all three kinds get null.
  rle.set('1', { type: 'rule', actions: [{ rule: 9999, command: 'activate' }, { delay: 1000 }] });
  expect(await numbers()).toEqual([null, null, null]);

  // The references mix numbers with a string and sit inside a condition: numbersOf searches the
  // replies as JSON text, so neither depth nor quotes may matter.
  const met = [{ action: 1 }, { rule: '2', command: 'deactivate' }];
  // biome-ignore lint/suspicious/noThenProperty: so the record calls it.
  rle.set('1', { type: 'rule', actions: [{ if: { and: [] }, then: met, else: [{ group: 1, command: 'on' }] }] });
  // Rule 1 is listed and 2 is named, so rules go on at 3; no scene or group is listed but 1 is
  // named, so both get 2.
  expect(await numbers()).toEqual(['3', '2', '2']);
  expect(await keepScene<object>(gateway, null, []).save([{ delay: 1000 }])).toBe('2');
  expect(await listShelf(gateway, 'grp').write(null, { type: 'switch' })).toBe('2');
});

it('a new scene, rule or group is not what another phone still shows as the one that was deleted here', async () => {
  const { records } = road.home.gateways.home;
  const record = SystemData.getGateways()[0]!;
  const gateway = MGateway.getUXA(record)!;
  for (const kind of ['rle', 'act', 'grp'] as const) {
    records[kind].clear();
    const shelf = listShelf(gateway, kind);
    const first = await shelf.write(null, { type: 'switch' });
    if (kind === 'grp') await promised((done) => DeviceGroup.delSensor!(gateway, first, done));
    else await shelf.remove(first);
    expect([kind, first, await shelf.write(null, { type: 'switch' })]).toEqual([kind, '1', '2']);
  }
  // Another phone has deleted this one.
  SystemData.updateAction({ id: 3, gateway: record.index, name: 'Party' });
  // The gateway's highest scene is 2, so the search begins at 3, passes over it because the app
  // still holds it, and takes 4.
  expect(await freeNumber(gateway, 'act')).toBe('4');
});

it.each([
  ['says within its answer that there is none', { XC_SUC: { error: 'not found' } }, '2'],
  ['answers with nothing in a list', { XC_SUC: [null] }, '2'],
  ['answers with something for every number', { XC_SUC: { name: 'x' } }, null],
])('a gateway that %s is asked a few times at most', async (_how, told, expected) => {
  const { home } = road.home.gateways;
  home.records.rle.set('1', { type: 'rule', actions: [{ action: 1 }] });
  home.records.act.clear();
  const gateway = MGateway.getUXA(SystemData.getGateways()[0])!;
  // Bound before the spy replaces it, so that the mock can still pass the lists and other requests
  // on to the simulator.
  const answer = home.answer.bind(home);
  let asked = 0;
  vi.spyOn(home, 'answer').mockImplementation(async (request) => {
    if (!request.path.startsWith('/data/act')) return answer(request);
    asked++;
    return { ...(await answer(request)), status: 200, body: new TextEncoder().encode(JSON.stringify(told)) };
  });
  // In the third row every number looks used, so freeNumber gives up after 5 of them and rejects,
  // which the catch turns into null.
  expect(await freeNumber(gateway, 'act').catch(() => null)).toBe(expected);
  expect(asked).toBeLessThan(10);
});
