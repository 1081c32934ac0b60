import { defineConfig } from 'vitest/config';
import { textsPlugin } from './tools/texts';

const shared = { plugins: [textsPlugin()], envPrefix: 'APP_' };

export default defineConfig({
  test: {
    projects: [
      {
        ...shared,
        test: {
          name: 'unit',
          environment: 'jsdom',
          setupFiles: ['tools/unit-setup.ts'],
          testTimeout: 20_000,
          include: ['www/**/*.test.ts'],
        },
      },
      {
        ...shared,
        test: {
          name: 'node',
          environment: 'node',
          testTimeout: 20_000,
          include: ['{shell,simulator,tools}/**/*.test.ts'],
        },
      },
      {
        ...shared,
        test: {
          name: 'e2e',
          environment: 'node',
          include: ['e2e/**/*.test.ts'],
          testTimeout: 60_000,
          hookTimeout: 120_000,
        },
      },
    ],
  },
});
