import { runInNewContext } from 'node:vm';
import { expect, test } from 'vitest';
import { earlyWorker } from './earlyWorker';

const { script } = earlyWorker(['assets/vellora-core.worker-1.js']);

test.each([
  ['{"theme":"Dark"}', 'light', 'dark'],
  ['{"theme":"Light"}', 'dark', ''],
  ['{"theme":"Dar', 'dark', 'dark'],
  ['null', 'dark', 'dark'],
  // The browser refuses to store anything.
  [Error, 'dark', 'dark'],
])('the page begins in the chosen theme, or else in the device’s: %s, %s', (stored, device, begun) => {
  const documentElement = { className: '' };
  runInNewContext(script, {
    Worker: Object,
    document: { documentElement },
    matchMedia: () => ({ matches: device === 'dark' }),
    // A getter, so the error comes on access to `localStorage` itself, which the script does
    // inside its `try`.
    get localStorage() {
      if (typeof stored !== 'string') throw new stored();
      return { 'Preferences:::GLOBAL': stored };
    },
  });
  expect(documentElement.className).toBe(begun);
});
