/** A worker's host in memory, whose network and clock tests steer. */

import { addressResolver } from '../browser/addresses';
import { askingAgain } from '../browser/askingAgain';
import { eventStream } from '../browser/http';
import { fileResourceCache, type ResourceCacheOptions } from '../browser/resourceCache';
import { Signal } from '../events';
import {
  type Http,
  type HttpRequest,
  type HttpResponse,
  type Network,
  NetworkFailure,
  type NotificationScheduler,
  type ScheduledNotification,
  type SecureStore,
  type WorkerHost,
} from '../types';
import { type FakeDisk, fakeDisk } from './disk';
import { memoryFiles } from './files';
import { inProcessSearch } from './search';

/**
 * Used when no service is given, and for event streams opened offline. Names under `.invalid` are
 * reserved and never resolve, so a connection fails instead of reaching something real.
 */
const NOWHERE = 'http://nowhere.invalid';

export function memorySecureStore(): SecureStore & { readonly all: Map<string, string> } {
  const all = new Map<string, string>();
  return {
    all,
    // An empty string that was stored comes back as such; null means that the key is missing.
    get: async (key) => all.get(key) ?? null,
    set: async (key, value) => void all.set(key, value),
    remove: async (key) => void all.delete(key),
  };
}

/** Remembers what is scheduled, and all calls in order. */
export interface FakeNotifications extends NotificationScheduler {
  /** By id. */
  readonly scheduled: Map<string, ScheduledNotification>;
  readonly calls: string[];
}
function fakeNotifications(): FakeNotifications {
  const scheduled: FakeNotifications['scheduled'] = new Map();
  const calls: string[] = [];
  return {
    scheduled,
    calls,
    displayNotification(id, payload, message, type, sendAt) {
      calls.push(`display ${message}`);
      // The same id replaces the earlier entry here, while `calls` keeps both.
      scheduled.set(id, { payload, message, type, sendAt });
    },
    removeNotificationById(id) {
      // The message has to be read before the entry goes. An id that isn't scheduled is logged as
      // "remove undefined".
      calls.push(`remove ${scheduled.get(id)?.message}`);
      scheduled.delete(id);
    },
  };
}

export interface FakeWorkerHostOptions extends Partial<Pick<ResourceCacheOptions, 'headersFor' | 'upload'>> {
  /** The address of the service under test. Without it, every request fails as it does without a network. */
  serviceUrl?: string;
  serviceHost?: string;
  /** The cookies of the browser's own session, for requests that ask for them. */
  cookies?: string;
}
export interface FakeWorkerHost extends WorkerHost {
  readonly sql: FakeDisk;
  readonly files: ReturnType<typeof memoryFiles>;
  readonly secureStore: ReturnType<typeof memorySecureStore>;
  readonly notifications: FakeNotifications;
  setOnline(isOnline: boolean): void;
  advance(milliseconds: number): void;
}

export function fakeWorkerHost({
  serviceUrl,
  serviceHost = 'www.quilldex.example',
  cookies,
  headersFor = async () => ({}),
  upload = async () => ({ err: { masterType: 'Error', message: 'No upload' } }),
}: FakeWorkerHostOptions = {}): FakeWorkerHost {
  let isOnline = serviceUrl !== undefined;
  // Milliseconds added to the real clock. Only `now` sees them; timers go on in real time.
  let ahead = 0;
  /** Functions that break the open streams of events. */
  const streams = new Set<() => void>();
  const reachable = new Signal<boolean | null>(null);
  const resolveAddress = addressResolver(serviceUrl ?? NOWHERE, { serviceHost, mount: '' });
  const files = memoryFiles();
  const secureStore = memorySecureStore();
  const network: Network = {
    // A getter, since being offline has to win over whatever was reported last.
    get isInternetReachable() {
      return isOnline ? reachable.current : false;
    },
    get type() {
      return isOnline ? 'wifi' : 'none';
    },
    onChange: reachable.onChange,
    report: (value) => reachable.set(value),
  };
  const transport: Http = {
    async request({
      method,
      url,
      headers,
      body,
      withCredentials,
      signal,
    }: HttpRequest): Promise<HttpResponse> {
      // Asked once, at the start: `setOnline(false)` doesn't cut off a request that is already
      // under way.
      if (!isOnline) {
        reachable.set(false);
        throw new NetworkFailure('offline', url);
      }
      try {
        const response = await fetch(resolveAddress(url), {
          method,
          headers: { ...headers, ...(withCredentials && cookies && { cookie: cookies }) },
          ...(body !== undefined && { body: body as string | Uint8Array<ArrayBuffer> }),
          ...(signal && { signal }),
        });
        // Read inside the `try`, so that a connection lost halfway through the body is a network
        // failure too. A status such as 500 is none: it is returned as a response, and the service
        // counts as reachable.
        const data = new Uint8Array(await response.arrayBuffer());
        reachable.set(true);
        return {
          status: response.status,
          statusText: response.statusText,
          headers: Object.fromEntries(response.headers),
          body: data,
          text: () => new TextDecoder().decode(data),
        };
      } catch (error) {
        // An abort through `signal` ends here as well, and `reachable` keeps its value. The cause
        // is added because the message of `fetch` alone says little.
        const { cause, message } = error as Error;
        throw new NetworkFailure(`${message} ${cause ?? ''}`, url);
      }
    },
  };
  const http = askingAgain(transport, network);
  return {
    os: 'android',
    build: 'test',
    sql: fakeDisk(),
    http,
    files,
    secureStore,
    resourceCache: fileResourceCache({ files, http, secureStore, headersFor, upload }),
    network,
    notifications: fakeNotifications(),
    search: inProcessSearch(files),
    onPageEvent: () => () => {},
    newEventSource(url, headers) {
      const stream = eventStream(isOnline ? resolveAddress(url) : NOWHERE, headers);
      // Kept beside the stream's own listener, so that `disconnect` can report a failure that the
      // stream itself never had. A later listener takes the place of this one.
      let fail: Parameters<typeof stream.onError>[0] = () => {};
      const close = () => {
        streams.delete(disconnect);
        stream.close();
      };
      // Closes before it tells the listener, so one that connects again at once finds the old
      // stream gone.
      const disconnect = () => {
        close();
        fail({ message: 'network error' });
      };
      streams.add(disconnect);
      return {
        on: stream.on,
        close,
        onError(listener) {
          fail = listener;
          stream.onError(listener);
        },
      };
    },
    resolveAddress,
    getSystemLocale: () => 'en',
    now: () => Date.now() + ahead,
    setOnline(value) {
      isOnline = value;
      // Loops over a copy: a listener may open a new stream at once, and the set would hand that
      // to the same loop. As `isOnline` has changed already, such a stream leads nowhere.
      if (!isOnline) for (const disconnect of [...streams]) disconnect();
      // Null rather than true: being online doesn't prove that the service answers. The next
      // response does.
      reachable.set(value ? null : false);
    },
    advance(milliseconds) {
      ahead += milliseconds;
    },
  };
}
