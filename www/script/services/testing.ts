/** Time for the tests that ask simulated gateways: the clock is theirs, but the answers take real turns. */
import { setImmediate } from 'node:timers';
import { vi } from 'vitest';

const STEP = 50;

export async function pass(milliseconds = 300): Promise<void> {
  for (let time = 0; time < milliseconds; time += STEP) {
    await vi.advanceTimersByTimeAsync(STEP);
    await new Promise((resolve) => setImmediate(resolve));
  }
}
