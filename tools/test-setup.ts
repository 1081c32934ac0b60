/** Gives `vi.waitFor` the patience that vitest.config.ts gives `expect.poll`, which has a setting for it. */
import { vi } from 'vitest';

const { waitFor } = vi;
vi.waitFor = (check, options) =>
  waitFor(check, { timeout: 10_000, ...(typeof options === 'number' ? { timeout: options } : options) });
