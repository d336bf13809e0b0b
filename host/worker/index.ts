import { addressResolver } from '../browser/addresses';
import { privateFiles } from '../browser/files';
import { browserHttp, eventStream } from '../browser/http';
import { browserNetwork } from '../browser/network';
import { fileResourceCache, type ResourceCacheOptions } from '../browser/resourceCache';
import { encryptedStore } from '../browser/secureStore';
import type { WorkerHost } from '../types';
import { persistentSql } from './sqlite';

export interface WorkerHostOptions extends Pick<ResourceCacheOptions, 'headersFor' | 'upload'> {
  deployment: { serviceHost: string; mount: string };
}

/** What the browser gives a worker. */
export async function browserWorkerHost({
  deployment,
  headersFor,
  upload,
}: WorkerHostOptions): Promise<WorkerHost> {
  const resolveAddress = addressResolver(self.location.origin, deployment);
  const network = browserNetwork();
  const http = browserHttp(resolveAddress, network);
  const files = privateFiles();
  const secureStore = encryptedStore();
  return {
    os: 'android',
    // The name of the program's file has a hash of what is in it.
    build: self.location.pathname,
    sql: await persistentSql(),
    http,
    files,
    secureStore,
    resourceCache: fileResourceCache({ files, http, secureStore, headersFor, upload }),
    network,
    newEventSource: (url, headers) => eventStream(resolveAddress(url), headers),
    resolveAddress,
    getSystemLocale: () => navigator.language,
    now: Date.now,
  };
}
