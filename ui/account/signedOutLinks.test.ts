/*
 * Checks which addresses the signed-out router takes: `i` and `openapp` must be whole parts split
 * at slashes, so `openapp?from=mail` doesn't count.
 */
import { expect, test } from 'vitest';
import { useOpenAppRouter } from './signedOutLinks';

test.each([
  ['https://www.quilldex.example/i/openapp', true],
  ['https://www.quilldex.example/openapp/from/i/mail?x=1', true],
  ['https://www.quilldex.example/i/openapp?from=mail', false],
  ['https://www.quilldex.example/shard/s1/nl/1/abc', false],
  ['no address', false],
])('signed out, %s is taken: %s', (url, isTaken) => {
  expect(useOpenAppRouter().canRoute(url)).toBe(isTaken);
});
