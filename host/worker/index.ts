/*
 * Builds the one object through which the worker's data layer reaches the browser. A single
 * network, HTTP client, file store and encrypted store are made first and then shared, so that the
 * resource cache works on the same ones as the rest of the host. Whatever is meant for the page
 * takes one way out: it is wrapped as a name and a payload, emitted, and received by those who
 * subscribed through `onPageEvent`.
 */
import { addressResolver } from '../browser/addresses';
import { askingAgain } from '../browser/askingAgain';
import { privateFiles } from '../browser/files';
import { browserHttp, eventStream } from '../browser/http';
import { browserNetwork } from '../browser/network';
import { fileResourceCache, type ResourceCacheOptions } from '../browser/resourceCache';
import { encryptedStore } from '../browser/secureStore';
import { smallPicture } from '../browser/thumbnails';
import { Emitter } from '../events';
import { remoteSearchEngine } from '../search/remoteEngine';
import {
  type NotificationCall,
  NotificationCallEvent,
  type PageEvent,
  PDFArrivedEvent,
  ResourceCacheEventNotification,
  type WorkerHost,
} from '../types';
import { persistentSql } from './sqlite';

interface WorkerHostOptions extends Pick<ResourceCacheOptions, 'headersFor' | 'upload'> {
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
  // The same `network` goes into both layers and into the returned host, so they can't disagree
  // about its state.
  const http = askingAgain(browserHttp(resolveAddress, network), network);
  const files = privateFiles();
  const secureStore = encryptedStore();
  const toPage = new Emitter();
  const tellPage = (name: string, payload: unknown) => {
    const event: PageEvent = { name, payload };
    toPage.emit('event', event);
  };
  const notify = (call: NotificationCall) => tellPage(NotificationCallEvent, call);
  return {
    os: 'android',
    // The name of the program's file has a hash of what is in it.
    build: self.location.pathname,
    sql: persistentSql(),
    http,
    files,
    secureStore,
    resourceCache: fileResourceCache({
      files,
      http,
      secureStore,
      headersFor,
      upload,
      shrink: smallPicture,
      tell: (event) => tellPage(ResourceCacheEventNotification, event),
      tellPDF: () => tellPage(PDFArrivedEvent, null),
    }),
    notifications: {
      // Nothing is displayed here. The method's name and its arguments travel to the page as data.
      displayNotification: (...args) => notify({ method: 'displayNotification', args }),
      removeNotificationById: (...args) => notify({ method: 'removeNotificationById', args }),
    },
    search: remoteSearchEngine(
      () => new Worker(new URL('../search/search.worker.ts', import.meta.url), { type: 'module' }),
    ),
    onPageEvent: (listener) => toPage.on('event', listener),
    network,
    // An event stream doesn't go through `http`, so its address has to be resolved here.
    newEventSource: (url, headers) => eventStream(resolveAddress(url), headers),
    resolveAddress,
    getSystemLocale: () => navigator.language,
    now: Date.now,
  };
}
