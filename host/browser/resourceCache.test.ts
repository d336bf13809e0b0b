/*
 * Checks when a cached file is fetched again and in which form it is stored, using files in memory
 * and a request that answers at once. The tests build an address from the content's digest, fetch
 * it and read what then lies at its cache path.
 */
import { expect, test } from 'vitest';
import { md5 } from '../../core/md5';
import { memoryFiles } from '../fake/files';
import { memorySecureStore } from '../fake/worker';
import type { Http } from '../types';
import { cachePath, fileResourceCache, type ResourceCacheOptions } from './resourceCache';

/**
 * Empty content is answered with 404, which makes a fetch fail, so the empty case passes only if
 * nothing is requested.
 */
function cacheOf(content: string, more: Partial<ResourceCacheOptions> = {}) {
  const files = memoryFiles();
  const body = new TextEncoder().encode(content);
  const request = async () => ({ status: content ? 200 : 404, headers: {}, body });
  const cache = fileResourceCache({
    files,
    http: { request } as unknown as Http,
    secureStore: memorySecureStore(),
    headersFor: async () => ({}),
    upload: async () => ({}),
    ...more,
  });
  return { files, cache };
}
const addressOf = (place: string, hash: string) =>
  `qd-cache://tokenKey%3D%22me%22+a.png+${hash}+https://a.example/${place}/1`;

test.each([
  ['that was being written when the app ended is fetched again', 'picture'],
  ['that is empty on purpose is there', ''],
])('a file %s', async (_, content) => {
  const { files, cache } = cacheOf(content);
  const url = addressOf('res', md5(content));
  // With the digest of `picture` in the address, an empty file counts as missing; with the digest
  // of nothing, as complete.
  await files.write(cachePath(url), '');
  await cache.fetchResource(url, false);
  expect(await files.readText(cachePath(url))).toBe(content);
});

test('thumbnails are kept small, files as they are', async () => {
  const { files, cache } = cacheOf('picture', { shrink: async (picture) => picture.subarray(0, 3) });
  for (const [place, kept] of [
    ['thm/note', 'pic'],
    ['res', 'picture'],
  ] as const) {
    // The digest is that of the whole picture, as it is compared before shrinking. Only then does
    // `/thm/` in the address reduce `picture` to `pic`.
    const url = addressOf(place, md5('picture'));
    await cache.fetchResource(url, false);
    expect(await files.readText(cachePath(url))).toBe(kept);
  }
});
