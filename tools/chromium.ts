import { accessSync, constants, readFileSync } from 'node:fs';
import { delimiter, join } from 'node:path';

/** The first one on PATH. */
function findOnPath(names: readonly string[]): string | undefined {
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

const names = JSON.parse(readFileSync('tools/browsers.json', 'utf8')) as Record<
  'common' | 'windowless' | 'firefox',
  string[]
>;
const { common, windowless } = names;
const { CHROMIUM, FIREFOX } = process.env;

/** Start options for Playwright; the flags keep the browser from calling home. */
export const chromium = {
  executablePath: CHROMIUM || findOnPath([...common, ...windowless]),
  args: ['--disable-quic', '--disable-background-networking', '--disable-component-update', '--disable-sync'],
};

/** The build without windows spends half as much on each start. */
export const lightChromium = CHROMIUM || findOnPath([...windowless, ...common]);

/** Undefined if there is none. Then the tests that need it are left out. */
export const firefox = FIREFOX || findOnPath(names.firefox);
