import { beforeEach, expect, test, vi } from 'vitest';
import { press } from '../devices/testing';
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

test('what waits for its tap keeps its place, whatever is told after it', async () => {
  MNoty.warning('The alarm is off', false);
  MNoty.success('Saved');
  expect(await shown()).toEqual(['The alarm is off', 'Saved']);
  MNoty.info('Renamed');
  MNoty.warning('The alarm is off', false);
  await vi.advanceTimersByTimeAsync(20_000);
  expect(await shown()).toEqual(['The alarm is off']);
  press(document.querySelector('.noty')!);
  expect(await shown()).toEqual([]);
});

test('what the user is just reading doesn’t come anew, but a second failure does', () => {
  MNoty.warning('No answer');
  const [first] = document.querySelectorAll('.noty');
  MNoty.warning('No answer');
  expect([...document.querySelectorAll('.noty')]).toEqual([first]);
  touch();
  MNoty.warning('No answer');
  expect(document.querySelector('.noty')).not.toBe(first);
});
