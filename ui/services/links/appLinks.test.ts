/*
 * Checks which addresses are taken for a note and which guid is read from them, for the app's own
 * scheme and for web pages. A row with undefined must be refused.
 */
import { expect, test } from 'vitest';
import { isAppLink, noteLinkOf } from './appLinks';

test.each([
  ['quilldex:///view/123/s1/abc', 'abc'],
  ['quilldex:///view/123/s1/abc/notebook?x=1', 'abc'],
  ['https://www.quilldex.example/shard/s1/nl/123/abc?title=Plan', 'abc'],
  ['https://eu.www.quilldex.example/shard/s1/nl/123/abc/', 'abc'],
  // A stranger's page that only looks like the service's.
  ['https://www.quilldex.example.evil.example/shard/s1/nl/123/abc', undefined],
  ['https://other.example/shard/s1/nl/123/abc', undefined],
  ['quilldex:///view/123/s1', undefined],
  ['no address', undefined],
])('%s leads to the note %s', (address, guid) => {
  expect(noteLinkOf(address)?.guid).toBe(guid);
  // This equality holds because no row is a space, shared or shortened link, which isAppLink
  // accepts too.
  expect(isAppLink(address)).toBe(guid !== undefined);
});
