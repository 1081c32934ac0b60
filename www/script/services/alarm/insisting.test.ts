/*
 * Checks that insist and carryThrough send nothing again once the clock has leapt far past their
 * time limit, using fake timers and a send that reports a loss after ten seconds.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { gatewayError, NO_ANSWER } from '../../core/gateway';
import { carryThrough, insist } from './insisting';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

it('a phone that sleeps over a lost "disarm" doesn’t disarm in the morning', async () => {
  const send = vi.fn(() => new Promise<string>((resolve) => setTimeout(resolve, 10_000, 'lost')));
  const answer = insist(send, (told) => told === 'lost');
  // Moves the clock without firing timers, so the retry due after 3 seconds finds 8 hours gone,
  // over the limit of 9 seconds, and sends nothing.
  vi.setSystemTime(Date.now() + 8 * 3_600_000);
  await vi.advanceTimersByTimeAsync(20_000);
  expect([await answer, send.mock.calls.length]).toEqual(['lost', 1]);
});

it.each([true, false])(
  'a phone that sleeps over the answer looks whether the gateway is locked: %s',
  async (isLocked) => {
    const lost = gatewayError(NO_ANSWER, 'timeout');
    const send = vi.fn(() => new Promise<typeof lost>((resolve) => setTimeout(resolve, 10_000, lost)));
    const answer = carryThrough(send, async () => isLocked);
    vi.setSystemTime(Date.now() + 8 * 3_600_000);
    await vi.advanceTimersByTimeAsync(20_000);
    // A confirmed state turns the lost answer into null, which means success.
    expect([await answer, send.mock.calls.length]).toEqual([isLocked ? null : lost, 1]);
  },
);
