import { defineConfig } from 'vitest/config';
import { textsPlugin } from './tools/texts.ts';

const shared = { plugins: [textsPlugin()], envDir: false as const, envPrefix: 'APP_' };

// The tests need what they check, whatever this computer is set to.
process.env.NODE_ENV = 'test';
/** Newer versions of Node have a storage of their own, which would hide the page's. */
const NO_STORAGE = '--no-experimental-webstorage';
const execArgv = process.allowedNodeEnvironmentFlags.has(NO_STORAGE) ? [NO_STORAGE] : [];

/** Tests run side by side, also on a slow computer: Vitest's one second is too short. `vi.waitFor` has it from test-setup.ts. */
const PATIENT = { poll: { timeout: 10_000 } };

export default defineConfig({
  test: {
    // Each test begins anew, whatever ran before it. A change is judged by the same order each time: `SEED=7` draws others.
    sequence: { shuffle: { files: false, tests: true }, seed: Number(process.env.SEED ?? 1) },
    projects: [
      {
        ...shared,
        test: {
          name: 'unit',
          environment: 'jsdom',
          execArgv,
          setupFiles: ['tools/test-setup.ts', 'tools/unit-setup.ts'],
          expect: PATIENT,
          testTimeout: 60_000,
          include: ['www/**/*.test.ts'],
        },
      },
      {
        ...shared,
        test: {
          name: 'node',
          environment: 'node',
          execArgv,
          setupFiles: ['tools/test-setup.ts'],
          expect: PATIENT,
          testTimeout: 60_000,
          include: ['{shell,simulator,tools}/**/*.test.ts'],
        },
      },
      {
        ...shared,
        test: {
          name: 'e2e',
          environment: 'node',
          execArgv,
          expect: PATIENT,
          include: ['e2e/**/*.test.ts'],
          globalSetup: 'e2e/global-setup.ts',
          testTimeout: 60_000,
          hookTimeout: 120_000,
        },
      },
    ],
  },
});
