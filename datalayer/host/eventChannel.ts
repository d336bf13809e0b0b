/** Starts the real-time channel's event manager, with a watcher that tells whether the channel's service is up. */
import { createLogger } from '../../core/logger';
import type { Trace } from '../../core/trace';
import type { SyncEngineDI, SyncEventManager, VantleGraphAccess } from '../sync/types';

const logger = createLogger('vellora-core');
const AVAILABILITY = ['SyncManager', 'EventSyncAvailable'] as const;

type SwitchEventSync = (trc: Trace, isDisabled: boolean) => Promise<void>;

export interface ServiceAvailabilityOptions<Http> {
  httpProvider: Http;
  host: string;
  /** Asked in place of the host's own address. */
  url: string | null;
  onChange(isAvailable: boolean): Promise<void>;
  getLastAvailability(): Promise<boolean | null>;
  saveLastAvailability(trc: Trace, isAvailable: boolean): Promise<void>;
}
export interface VantleEventManager<Watcher, Helpers> extends SyncEventManager {
  init(
    trc: Trace,
    host: string,
    token: string,
    jwt: string,
    storage: VantleGraphAccess,
    clientID: string,
    dataHelpers: Helpers,
    isFreshConnection: boolean,
    switchEventSync: SwitchEventSync,
    availability: Watcher,
  ): Promise<void>;
}
export interface EventChannelParts<Http, Watcher, Helpers> {
  httpProvider: Http;
  serviceAvailabilityOverrideUrl?: string;
  dataHelpers: Helpers;
  newEventManager(): VantleEventManager<Watcher, Helpers>;
  newServiceAvailability(options: ServiceAvailabilityOptions<Http>): Watcher;
}

export function eventChannelStarter<Http, Watcher, Helpers>(
  parts: EventChannelParts<Http, Watcher, Helpers>,
): NonNullable<SyncEngineDI['initSyncEventManager']> {
  return async (trc, host, token, jwt, clientID, storage, isFreshConnection, switchEventSync) => {
    const availability = parts.newServiceAvailability({
      httpProvider: parts.httpProvider,
      host,
      url: parts.serviceAvailabilityOverrideUrl ?? null,
      async onChange(isAvailable) {
        try {
          await switchEventSync(trc, !isAvailable);
        } catch (error) {
          // The next change of availability tries again.
          logger.error('Event sync could not be switched', error);
        }
      },
      getLastAvailability: () => storage.getSyncState<boolean>(trc, null, AVAILABILITY),
      saveLastAvailability: (t, isAvailable) =>
        storage.transact(t, 'saveLastAvailability', (tx) =>
          tx.replaceSyncState(t, AVAILABILITY, isAvailable),
        ),
    });
    const manager = parts.newEventManager();
    await manager.init(
      trc,
      host,
      token,
      jwt,
      storage,
      clientID,
      parts.dataHelpers,
      isFreshConnection,
      switchEventSync,
      availability,
    );
    return manager;
  };
}
