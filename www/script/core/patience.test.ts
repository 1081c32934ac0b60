import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { afterSilence, Patience } from './patience';

beforeEach(() => {
  vi.useFakeTimers();
});
afterEach(() => {
  vi.useRealTimers();
});

/** Timers stand still while a phone sleeps. */
const sleep = (hours: number): void => void vi.setSystemTime(Date.now() + hours * 3_600_000);

it('leaves time to try again after a sleep, and ends all the same', () => {
  const patience = new Patience(60_000);
  vi.advanceTimersByTime(20_000);
  expect(patience.isOver()).toBe(false);
  sleep(8);
  expect(patience.isOver()).toBe(false);
  sleep(-8);
  vi.advanceTimersByTime(5_000);
  expect(patience.isOver()).toBe(false);
  vi.advanceTimersByTime(10_000);
  expect(patience.isOver()).toBe(true);
});

it('takes no sleep for silence', () => {
  const run = vi.fn();
  afterSilence(60_000, run);
  const callOff = afterSilence(60_000, run);
  sleep(1);
  vi.advanceTimersByTime(60_000);
  expect(run).not.toHaveBeenCalled();
  callOff();
  vi.advanceTimersByTime(60_000);
  expect(run).toHaveBeenCalledOnce();
});
