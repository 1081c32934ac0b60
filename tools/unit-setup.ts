/** For each file of unit tests: what still fades ends before the page is taken away. */
import { afterAll, vi } from 'vitest';

const LONGEST_FADE = 400;

afterAll(async () => {
  vi.useRealTimers();
  await new Promise((resolve) => setTimeout(resolve, LONGEST_FADE));
});
