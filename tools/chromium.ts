import { accessSync, constants, readFileSync } from 'node:fs';
import { delimiter, join } from 'node:path';

const { windowless, common } = JSON.parse(readFileSync('tools/browsers.json', 'utf8')) as Record<
  'windowless' | 'common',
  string[]
>;

/**
 * `CHROMIUM`, else the first one on PATH. Tests take the build without windows, which spends half as much on each start;
 * measurements, the one that people use.
 */
function findChromium(): string | undefined {
  if (process.env.CHROMIUM) return process.env.CHROMIUM;
  const names = process.env.VITEST ? [...windowless, ...common] : [...common, ...windowless];
  for (const name of names)
    for (const dir of (process.env.PATH ?? '').split(delimiter)) {
      try {
        accessSync(join(dir, name), constants.X_OK);
        return join(dir, name);
      } catch {
        // not here
      }
    }
  return undefined;
}

/** Start options for Playwright. */
export const chromium = {
  executablePath: findChromium(),
  args: [
    // They keep the browser from calling home.
    '--disable-quic',
    '--disable-background-networking',
    '--disable-component-update',
    '--disable-sync',
    // Letters are as wide as on a phone, which the build without windows would round.
    '--font-render-hinting=none',
  ],
};
