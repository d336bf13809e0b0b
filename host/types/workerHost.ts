import type { PageEvent } from './events';
import type { Files } from './files';
import type { EventSourceClient, PatientHttp } from './http';
import type { Listeners } from './listeners';
import type { Network } from './network';
import type { NotificationScheduler } from './notifications';
import type { ResourceCache } from './resourceCache';
import type { NativeSearchEngine } from './search';
import type { SqlProvider } from './sql';
import type { SecureStore } from './storage';

/** What the data layer's worker gets. */
export interface WorkerHost {
  readonly os: 'android' | 'ios';
  /** Different for each build of the program. */
  readonly build: string;
  readonly sql: SqlProvider;
  readonly http: PatientHttp;
  readonly files: Files;
  readonly secureStore: SecureStore;
  readonly resourceCache: ResourceCache;
  readonly network: Network;
  readonly notifications: NotificationScheduler;
  readonly search: NativeSearchEngine;
  /** The page's end of the connection passes them on. */
  onPageEvent: Listeners<PageEvent>;
  newEventSource(url: string, headers: Record<string, string>): EventSourceClient;
  /** Converts an address of the deployment ("https://" + its host) to one that can be called from here. */
  resolveAddress(url: string): string;
  getSystemLocale(): string;
  now(): number;
}
