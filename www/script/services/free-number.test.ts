import { expect, it } from 'vitest';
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
