import { expect, it, vi } from 'vitest';
import type { HostObject } from './host';

it.each([
  [false, 'https://account.example/'],
  [true, 'https://account.sim/'],
])('has the services that the build is set to, but in the simulated home its own: %s', async (isSimulated, address) => {
  vi.stubEnv('APP_WEBSERVICE', 'https://account.example/');
  vi.stubGlobal('XCHost', { getType: () => 'QT', isSimulated } satisfies HostObject);
  vi.resetModules();
  const { buildSettings } = await import('./settings');
  expect(buildSettings.links.webservice).toBe(address);
});
