import { readFileSync } from 'node:fs';
import { availableParallelism } from 'node:os';
import { playwright } from '@vitest/browser-playwright';
import { defineConfig, mergeConfig } from 'vitest/config';
import { BaseSequencer, type Reporter, type TestSpecification } from 'vitest/node';
import { chromium, lightChromium } from './tools/chromium.ts';
import vite from './vite.config.ts';

/** Why tests needed a second or third try, and the closing line that continuous integration counts. */
const closing: Reporter = {
  onTestRunEnd(modules) {
    const n = { passed: 0, failed: 0, skipped: 0, pending: 0 };
    for (const m of modules) {
      if (m.errors().length) n.failed++;
      for (const t of m.children.allTests()) {
        const { state, errors } = t.result();
        n[state]++;
        if (state !== 'passed' || !errors?.length) continue;
        const isThird = t.diagnostic()!.retryCount > 1;
        console.log(`Second try${isThird ? ', and a third' : ''}: ${t.fullName}`);
        for (const { message, stacks } of errors) console.log(`  ${message} (line ${stacks?.[0]?.line})`);
      }
    }
    console.log(`${n.passed} passed, ${n.failed} failed`);
  },
};

/** All wait for whatever begins last, and in a fresh clone nobody knows yet what takes long. */
const longest = [
  'test/firstRun.e2e',
  'test/saving.e2e',
  'test/screens.e2e',
  'test/writing.e2e',
  'test/ground.e2e',
  'test/tasks.e2e',
  'test/start.e2e',
  'test/lists.e2e',
  'editor/keys',
  'editor/page',
  'editor/composition',
  'gallery/gallery',
  'engine/random/random',
  'sync/random/random',
  'host/sharing',
  'sync/losses',
  'host/backup',
  'noteservice/endurance',
  'search/demo',
  'tasks/storm',
  'search/random/random',
  'host/storage',
];
class LongestFirst extends BaseSequencer {
  override async sort(files: TestSpecification[]): Promise<TestSpecification[]> {
    const place = ({ moduleId }: TestSpecification) => {
      const at = longest.findIndex((name) => moduleId.includes(`/${name}.test.`));
      return at < 0 ? longest.length : at;
    };
    return (await super.sort(files)).sort((a, b) => place(a) - place(b));
  }
}

/** Not the watch mode, in which sources change. */
const isOneRun = process.argv.includes('run');
const skip = ['**/node_modules/**', '**/dist/**'];

/** What they register, choose or switch on before they read a module stays for the rest of their process. */
const apart = [
  '{core,host,pages,protocol,qdml,test,tools,ui}/**/*.test.ts',
  'datalayer/sync/download.test.ts',
  'datalayer/sync/losses.test.ts',
  'datalayer/search/demo.test.ts',
  'noteservice/demo/demo.test.ts',
];
const withoutBrowser = {
  sequence: { groupOrder: 1 },
  environment: 'node',
  // A third of their time is waiting for each other's next look at the service.
  ...(isOneRun && { maxWorkers: Math.ceil(availableParallelism() * 1.5) }),
  // Long enough for a machine that has other things to do as well.
  testTimeout: 60_000,
  expect: { poll: { timeout: 20_000 } },
  hookTimeout: 60_000,
  // Whole devices and services talk to each other here, on a machine that may be busy. What needed it is listed at the end.
  retry: 1,
} as const;

export default defineConfig((env) =>
  mergeConfig(
    vite(env),
    defineConfig({
      test: {
        reporters: ['default', closing],
        sequence: { sequencer: LongestFirst },
        projects: [
          {
            extends: true,
            test: {
              ...withoutBrowser,
              name: 'unit',
              // Reading the same modules for each file anew takes as long as all the tests.
              isolate: false,
              include: ['**/*.test.ts'],
              exclude: [...skip, ...apart, '**/*.e2e.test.ts'],
            },
          },
          {
            extends: true,
            test: {
              ...withoutBrowser,
              name: 'apart',
              include: apart,
              exclude: [...skip, '**/*.e2e.test.ts'],
            },
          },
          {
            extends: true,
            // Each file reads hundreds of modules; the browser keeps them, so a test can't put others in their place.
            server: { headers: isOneRun ? { 'Cache-Control': 'max-age=3600' } : {} },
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
                provider: playwright({
                  launchOptions: {
                    // The editor's frame shares the page's process, as on many phones: one for each takes twice the time.
                    executablePath: lightChromium,
                    // As in every other build, letters have their true width.
                    args: [...chromium.args, '--font-render-hinting=none'],
                  },
                }),
                instances: [{ browser: 'chromium' }],
              },
            },
          },
          {
            extends: true,
            test: {
              name: 'e2e',
              // They run what `npm start` shows.
              env: {
                VITE_FEATURES: JSON.parse(readFileSync('tools/finished.json', 'utf8')).join(),
                // Starting browsers is most of their work.
                ...(lightChromium && { CHROMIUM: lightChromium }),
              },
              sequence: { groupOrder: 3 },
              // Each has browsers of its own, which need the processor too.
              maxWorkers: 7,
              environment: 'node',
              include: ['test/**/*.e2e.test.ts'],
              // A fault fails three times, and a machine with too much to do may well fail twice.
              retry: 2,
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
