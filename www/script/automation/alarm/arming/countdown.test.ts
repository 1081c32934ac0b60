/*
 * Checks with a faked clock that a countdown isn't thrown off by changes of the phone's time.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { loadTexts } from '../../../texts';
import { Countdown } from './countdown';

beforeEach(async () => {
  await loadTexts('en');
  vi.useFakeTimers();
});
afterEach(() => vi.useRealTimers());

// After 4 s the clock jumps back an hour, so the next tick counts one second: 30 - 5 = 25. Then
// 601 s pass at once: 30 - 606 = -576, shown as 0 and told as 576 late.
it('counts no more than its seconds when the clock is set back, and tells by how much it ends late', () => {
  const place = document.createElement('div');
  const ended = vi.fn();
  new Countdown(30, 30, ended).render(place);
  const left = (): string | null | undefined => place.querySelector('strong')?.textContent;
  vi.advanceTimersByTime(4000);
  vi.setSystemTime(Date.now() - 3_600_000);
  vi.advanceTimersByTime(1000);
  expect(left()).toBe('25');
  vi.setSystemTime(Date.now() + 600_000);
  vi.advanceTimersByTime(1000);
  expect([left(), ended.mock.calls]).toEqual(['0', [[576]]]);
});
