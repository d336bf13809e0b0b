import { expect, test } from 'vitest';
import { md5 } from '../../core/md5';
import { memoryFiles } from '../fake/files';
import { memorySecureStore } from '../fake/worker';
import type { Http } from '../types';
import { cachePath, fileResourceCache } from './resourceCache';

test.each([
  ['that was being written when the app ended is fetched again', 'picture'],
  ['that is empty on purpose is there', ''],
])('a file %s', async (_, content) => {
  const files = memoryFiles();
  const picture = new TextEncoder().encode(content);
  const request = async () => ({ status: content ? 200 : 404, headers: {}, body: picture });
  const cache = fileResourceCache({
    files,
    http: { request } as unknown as Http,
    secureStore: memorySecureStore(),
    headersFor: async () => ({}),
    upload: async () => ({}),
  });
  const url = `qd-cache://tokenKey%3D%22me%22+a.png+${md5(picture)}+https://a.example/res/1`;
  await files.write(cachePath(url), '');
  await cache.fetchResource(url, false);
  expect(await files.readText(cachePath(url))).toBe(content);
});
