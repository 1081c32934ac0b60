/*
 * Checks how the replaced `fetch` shares out requests: addresses that start with "http" reach the
 * mocked `request`, others the page's own function. Each queued reply or error serves one call, so
 * they have to be queued in the order of the calls.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { switchToNativeAJAX } from './ajax';
import { request } from './web';

vi.mock('./web', () => ({ request: vi.fn() }));

const page = vi.fn(async () => new Response('page'));
// Has to come before the switch, which keeps whatever `window.fetch` is at that moment.
window.fetch = page;
const back = switchToNativeAJAX();
afterEach(back);

test('the web is asked through the host, the rest by the page, and every request has one outcome', async () => {
  vi.mocked(request).mockResolvedValueOnce({ status: 201, text: '{"id":1}', headers: {} });
  const created = await fetch('https://cloud.sim/a', { method: 'POST', body: 'name=A' });
  expect([created.ok, await created.json()]).toEqual([true, { id: 1 }]);
  expect(vi.mocked(request).mock.calls[0]?.[0]).toMatchObject({
    url: 'https://cloud.sim/a',
    method: 'POST',
    body: 'name=A',
  });
  vi.mocked(request).mockResolvedValueOnce({ status: 204, text: '', headers: {} });
  expect((await fetch('https://cloud.sim/b')).ok).toBe(true);
  vi.mocked(request).mockRejectedValueOnce(new Error('timeout'));
  await expect(fetch('https://cloud.sim/c')).rejects.toThrow('timeout');
  expect(page).not.toHaveBeenCalled();
  expect(await (await fetch('./about/de/about.html')).text()).toBe('page');
});
