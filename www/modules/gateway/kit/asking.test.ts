import { expect, it, vi } from 'vitest';
import { type Done, type GatewayObject, gatewayError, type Reply } from '../../../script/core/gateway';
import { Systems } from '..';
import { asked } from './asking';

/** Whoever asks one device after another waits for each answer. */
it.each<[string, Parameters<Done>, unknown[]]>([
  ['the state', [null, [{ type: 'FS' }, { type: 'HU', state: 'on' }] as unknown as Reply], [null, 'on']],
  ['a refusal', [gatewayError('000007', 'access denied'), { code: '000007' }], ['000007', undefined]],
  ['anything else', [null, { msg: 'busy' }], [null, undefined]],
])('tells %s', (_case, answer, expected) => {
  const gateway = { _executeRequest: (_target, _params, _options, done) => done(...answer) } as Partial<GatewayObject>;
  const done = vi.fn();
  asked._getCurrentState(gateway as GatewayObject, { sys: 'uxa', type: 'HU', address: '1' }, done);
  const [error, told] = done.mock.calls[0]!;
  expect([error?.code ?? null, told?.state]).toEqual(expected);
});

it.each(['DY2', 'ER', 'IN', 'CL', 'BL'])('is how the devices of %s are asked after a pause', (type) => {
  expect(Systems[type]?._getCurrentState).toBe(asked._getCurrentState);
});
