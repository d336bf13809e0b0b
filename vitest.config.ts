import { playwright } from '@vitest/browser-playwright';
import { defineConfig, mergeConfig } from 'vitest/config';
import type { Reporter } from 'vitest/node';
import { chromium } from './tools/chromium.ts';
import vite from './vite.config.ts';

/** The closing line that continuous integration counts. */
const closing: Reporter = {
  onTestRunEnd(modules) {
    const n = { passed: 0, failed: 0, skipped: 0, pending: 0 };
    for (const m of modules) {
      if (m.errors().length) n.failed++;
      for (const t of m.children.allTests()) n[t.result().state]++;
    }
    console.log(`${n.passed} passed, ${n.failed} failed`);
  },
};

const skip = ['**/node_modules/**', '**/dist/**'];

export default defineConfig((env) =>
  mergeConfig(
    vite(env),
    defineConfig({
      test: {
        reporters: ['default', closing],
        projects: [
          {
            extends: true,
            test: {
              name: 'unit',
              sequence: { groupOrder: 1 },
              environment: 'node',
              // Long enough for a machine that has other things to do as well.
              testTimeout: 60_000,
              expect: { poll: { timeout: 20_000 } },
              hookTimeout: 60_000,
              include: ['**/*.test.ts'],
              exclude: [...skip, '**/*.e2e.test.ts'],
            },
          },
          {
            extends: true,
            test: {
              name: 'ui',
              // Neither the clock of the controls nor that of the whole app has to share the machine with other kinds.
              sequence: { groupOrder: 2 },
              testTimeout: 60_000,
              expect: { poll: { timeout: 20_000 } },
              hookTimeout: 60_000,
              include: ['**/*.test.tsx'],
              exclude: skip,
              // On a busy machine a key may come before the frame that it is meant for; a fault fails again.
              retry: 1,
              browser: {
                enabled: true,
                headless: true,
                screenshotFailures: false,
                viewport: { width: 390, height: 844 },
                provider: playwright({ launchOptions: chromium }),
                instances: [{ browser: 'chromium' }],
              },
            },
          },
          {
            extends: true,
            test: {
              name: 'e2e',
              sequence: { groupOrder: 3 },
              // Each has browsers of its own, which need the processor too.
              maxWorkers: 4,
              environment: 'node',
              include: ['test/**/*.e2e.test.ts'],
              retry: 1,
              // Each step has a limit of its own; this one is for a slow machine that runs several browsers at once.
              testTimeout: 180_000,
              expect: { poll: { timeout: 20_000 } },
              hookTimeout: 60_000,
            },
          },
        ],
      },
    }),
  ),
);
