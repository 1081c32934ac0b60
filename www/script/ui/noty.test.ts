import { beforeEach, expect, test, vi } from 'vitest';
import { MNoty } from './noty';
import { busy } from './overlay';
import { MPageHandler } from './pages';

const touch = (): void => void document.body.dispatchEvent(new Event('touchstart', { bubbles: true }));
const shown = async (): Promise<string[]> => {
  await vi.advanceTimersByTimeAsync(300);
  return [...document.querySelectorAll('.noty-text')].map(({ textContent }) => textContent ?? '');
};

beforeEach(() => {
  vi.useFakeTimers();
  document.body.innerHTML = '<div id="main"></div>';
  MPageHandler.add('root', {}, true);
  MPageHandler.add('form', {});
});

test.each<[name: string, goOn: () => unknown]>([
  ['the page is left', () => MPageHandler.back()],
  ['another page opens', () => MPageHandler.add(`page ${MPageHandler.list().length}`, {})],
  ['a new request begins', () => void busy(null, async () => {})],
])('a notice goes with what it spoke of when %s', async (_name, goOn) => {
  MNoty.error('Wrong password');
  touch();
  goOn();
  expect(await shown()).toEqual([]);

  // Nobody touched anything since: it tells why the screen changes.
  MNoty.success('Saved');
  goOn();
  expect(await shown()).toEqual(['Saved']);
});

test('a notice that waits for its tap stays', async () => {
  MNoty.warning('Restart the gateway', false);
  touch();
  MPageHandler.back();
  void busy(null, async () => {});
  expect(await shown()).toEqual(['Restart the gateway']);
});

test('a new try on the same page ends even a notice that waits for its tap', async () => {
  MNoty.warning('The PIN is wrong', false);
  void busy(null, async () => {});
  expect(await shown()).toEqual(['The PIN is wrong']);
  touch();
  void busy(null, async () => {});
  expect(await shown()).toEqual([]);
});
