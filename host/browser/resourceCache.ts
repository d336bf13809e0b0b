/**
 * Attachment files in the origin's private files, named by the digest of their cache address. Both threads read them; the
 * worker alone fetches what is missing.
 */

import { toHex } from '../../core/hex';
import { Md5, md5 } from '../../core/md5';
import {
  FileRefusal,
  type Files,
  type Http,
  NetworkFailure,
  type ResourceCache,
  type ResourceCacheEvent,
  type SecureStore,
} from '../types';

export const cachePath = (cacheUrl: string): string => `resources/${userOf(cacheUrl)}/${md5(cacheUrl)}`;

const PDF_START = new TextEncoder().encode('%PDF-');
const HASH_OF_NOTHING = md5('');

/** Whether the file is there and not empty. A file that was being written when the app ended is empty. */
export const isInCache = async (files: Files, cacheUrl: string): Promise<boolean> => {
  const path = cachePath(cacheUrl);
  if (!(await files.exists(path))) return false;
  return parseCacheUrl(cacheUrl).hash === HASH_OF_NOTHING || (await files.size(path)) > 0;
};

/** "qd-cache://" + tokenKey="KEY" + name + hash + address, joined by "+". Only the address may contain a plus. */
interface CacheAddress {
  tokenKey: string;
  name: string;
  hash: string;
  url: string;
}
export function parseCacheUrl(cacheUrl: string): CacheAddress {
  const [key = '', name = '', hash = '', ...rest] = cacheUrl.replace(/^qd-cache:\/\//, '').split('+');
  return {
    tokenKey: /^tokenKey="(.*)"$/.exec(decodeURIComponent(key))?.[1] ?? '',
    name: decodeURIComponent(name),
    hash,
    url: decodeURI(rest.join('+')),
  };
}
const isThumbnail = (url: string): boolean => url.includes('/thm/');
const PROGRESS_INTERVAL_MS = 100;

const userOf = (cacheUrl: string): string => md5(parseCacheUrl(cacheUrl).tokenKey).slice(0, 12);

export interface ResourceCacheOptions {
  files: Files;
  http: Http;
  secureStore: SecureStore;
  /** Called for each step of a download. */
  tell?(event: ResourceCacheEvent): void;
  /** Called for each PDF that has arrived. */
  tellPDF?(): void;
  /** The headers with which the account behind the key may read the file. */
  headersFor(tokenKey: string): Promise<Record<string, string>>;
  upload(
    request: Record<string, unknown>,
    file: Uint8Array,
  ): Promise<{ data?: unknown; err?: Record<string, unknown> }>;
  /** Makes a note's thumbnail as small as lists need it. */
  shrink?(picture: Uint8Array): Promise<Uint8Array>;
}

export function fileResourceCache({
  files,
  http,
  headersFor,
  upload,
  tell,
  tellPDF,
  shrink = async (picture) => picture,
}: ResourceCacheOptions): ResourceCache {
  const fetching = new Map<string, Promise<void>>();
  const download = async (cacheUrl: string): Promise<void> => {
    const path = cachePath(cacheUrl);
    if (await isInCache(files, cacheUrl)) return;
    const { tokenKey, url, hash } = parseCacheUrl(cacheUrl);
    const headers = await headersFor(tokenKey);
    // An account that was signed in by the browser's own session has only its cookies.
    const withCredentials = headers['x-mono-authn-token'] === '';
    let told = 0;
    const onProgress = (downloaded: number, total: number) => {
      if (Date.now() - told < PROGRESS_INTERVAL_MS) return;
      told = Date.now();
      tell?.({ type: 'downloading', url: cacheUrl, downloaded, total });
    };
    const response = await http.request({ method: 'GET', url, headers, withCredentials, onProgress });
    if (response.status !== 200) throw new FileRefusal(response.status);
    // If the file's hash isn't known, the cache address contains a hash of the source's address.
    const isDigest = /^[0-9a-f]{32}$/.test(hash) && hash !== md5(url);
    // This happens when a public network answers with its own sign-in page.
    if (isDigest && md5(response.body) !== hash) throw new NetworkFailure('The file arrived damaged', url);
    await files.write(path, isThumbnail(url) ? await shrink(response.body) : response.body);
    if (PDF_START.every((byte, i) => response.body[i] === byte)) tellPDF?.();
  };
  return {
    async persistResource(cacheUrl, path) {
      await files.copy(path, cachePath(cacheUrl));
    },
    async depersistResource(cacheUrl, remove) {
      // A file that was sent stays in the cache. Only one that isn't wanted any more is deleted.
      if (remove && (await files.exists(cachePath(cacheUrl)))) await files.unlink(cachePath(cacheUrl));
    },
    resolvedPathForURL: async (cacheUrl) => cachePath(cacheUrl),
    persistentPathForURL: async (cacheUrl) => cachePath(cacheUrl),
    async makeThumbnail(fromPath, toPath) {
      await files.write(toPath, await shrink(await files.readBytes(fromPath)));
    },
    copyResource: (from, to) => files.copy(from, to),
    fetchResource(cacheUrl) {
      let pending = fetching.get(cacheUrl);
      if (!pending) {
        tell?.({ type: 'downloading', url: cacheUrl });
        pending = download(cacheUrl).finally(() => fetching.delete(cacheUrl));
        fetching.set(cacheUrl, pending);
        pending.then(
          () => tell?.({ type: 'finished-downloading', url: cacheUrl }),
          () => tell?.({ type: 'download-error', url: cacheUrl }),
        );
      }
      return pending;
    },
    getInfo: async (path) => ({ size: await files.size(path) }),
    getHash: async (path) => toHex(new Md5().update(await files.readBytes(path)).digest()),
    uploadResource: async (request) => upload(request, await files.readBytes(String(request.path))),
    async deleteForUser(userKey) {
      const folder = `resources/${md5(userKey).slice(0, 12)}`;
      await files.unlink(folder).catch(() => {});
    },
  };
}
