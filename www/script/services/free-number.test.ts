import { expect, it, vi } from 'vitest';
import { useHome } from '../../../simulator/test-road';
import { SystemData } from '../../modules/systemdata';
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

  rle.set('1', { type: 'rule', actions: [{ rule: 9999, command: 'activate' }, { delay: 1000 }] });
  expect(await numbers()).toEqual([null, null, null]);

  const met = [{ action: 1 }, { rule: '2', command: 'deactivate' }];
  // biome-ignore lint/suspicious/noThenProperty: so the record calls it.
  rle.set('1', { type: 'rule', actions: [{ if: { and: [] }, then: met, else: [{ group: 1, command: 'on' }] }] });
  expect(await numbers()).toEqual(['3', '2', '2']);
  expect(await keepScene<object>(gateway, null, []).save([{ delay: 1000 }])).toBe('2');
  expect(await listShelf(gateway, 'grp').write(null, { type: 'switch' })).toBe('2');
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
  const answer = home.answer.bind(home);
  let asked = 0;
  vi.spyOn(home, 'answer').mockImplementation(async (request) => {
    if (!request.path.startsWith('/data/act')) return answer(request);
    asked++;
    return { ...(await answer(request)), status: 200, body: new TextEncoder().encode(JSON.stringify(told)) };
  });
  expect(await freeNumber(gateway, 'act').catch(() => null)).toBe(expected);
  expect(asked).toBeLessThan(10);
});
