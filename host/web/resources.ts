/*
 * Gives the page access to cached resources and to files of its own, by address. Reading a cache
 * address looks into the files first and asks the worker to download only what is missing; other
 * addresses are opened directly. Which downloads are under way is known only from the cache's
 * events, so that answer follows what was announced, not what was asked for here.
 */
import { cachePath, isInCache, parseCacheUrl } from '../browser/resourceCache';
import {
  type CachedResources,
  type Events,
  type Files,
  PDFArrivedEvent,
  type ResourceCacheEvent,
  ResourceCacheEventNotification,
} from '../types';
import { openFile, saveFile, takeIn } from './localFiles';
import type { PlatformPort } from './worker';

/**
 * Decides between the two ways of reading: the cache with its downloads, or `openFile`.
 */
const isCacheUrl = (url: string): boolean => url.startsWith('qd-cache://');

interface Options {
  files: Files;
  events: Events;
  /** The connection to the worker, which downloads missing files. Null until the data layer has started. */
  platform(): PlatformPort | null;
}
export function cachedResources({ files, events, platform }: Options): CachedResources {
  const downloading = new Set<string>();
  events.on(ResourceCacheEventNotification, ({ type, url }: ResourceCacheEvent) => {
    if (type === 'downloading') downloading.add(url);
    else downloading.delete(url);
  });
  // Ask for each PDF, since an earlier try to fetch the program may have failed.
  events.on(PDFArrivedEvent, () => {
    // Sends the request once a service worker is ready. Where the browser has no service workers,
    // nothing happens.
    void navigator.serviceWorker?.ready.then(({ active }) => active?.postMessage({ soonUsed: 'pdf' }));
  });
  const fetchResource = async (url: string): Promise<void> => {
    // Asked for at each call, because the worker may have started since the last one.
    const port = platform();
    if (!port) throw new Error('The data layer is not there yet');
    await port.call('fetchResource', url);
  };

  const resources: CachedResources = {
    async getBlob(url) {
      if (!isCacheUrl(url)) return openFile(files, url);
      // Waits for the worker to finish, since the file is read from the cache path right after. A
      // failed download rejects here, before anything is read.
      if (!(await isInCache(files, url))) await fetchResource(url);
      return files.getFile(cachePath(url));
    },
    // The object URL keeps its blob in memory until the caller calls `release`.
    async getCachedResourceForUrl(url) {
      const uri = URL.createObjectURL(await resources.getBlob(url));
      return { uri, release: () => URL.revokeObjectURL(uri) };
    },
    isItemCachedForURL: (url) => isInCache(files, url),
    isDownloadingURL: async (url) => downloading.has(url),
    downloadAndCacheURL(url) {
      // The worker reports failures itself. Without a worker, it is done here.
      if (platform()) fetchResource(url).catch(() => {});
      else events.emit(ResourceCacheEventNotification, { type: 'download-error', url });
    },
    // An empty address is returned as it is, without being parsed.
    resolvedPathForURL: async (url) => url && cachePath(url),
    async getNameFromUri(uri) {
      return isCacheUrl(uri) ? parseCacheUrl(uri).name : (await openFile(files, uri)).name;
    },
    moveFileToDirectory: (uri) => takeIn(files, uri),
    async saveResourceToLocalStorage(url, name, mime) {
      // Wrapping the blob gives it the caller's type in place of its own.
      saveFile(new Blob([await resources.getBlob(url)], { type: mime }), name);
      return true;
    },
  };
  return resources;
}
