/** Remembers how far the last connection has come, so that the next one asks only for what came after it. */
import type { Trace } from '../../../core/trace';
import type { GraphTransaction } from '../../contracts/graph';
import type { VantleGraphAccess } from '../types';

export const CONNECTION_PATH = ['VantleEventManager'] as const;

export interface ConnectionInfo {
  connectionID: string;
  /** The time of the newest change that has been applied, 0 for none. */
  lastConnection: number;
  /** The node types that the stream was asked for up to then. */
  lastFilter: readonly string[];
  /** The earliest time for the next connection. */
  backoff: number;
  /** Failures in a row. */
  attempts: number;
  /** 200 after a success, else the status of the failure, 0 for none. */
  lastAttempt: number;
}

/** Reads the stored record, but not its pause: after a start, the first connection may open at once. */
export async function readConnection(
  trc: Trace,
  storage: VantleGraphAccess,
  newID: () => string,
): Promise<ConnectionInfo> {
  const stored = await storage.getSyncState<Partial<ConnectionInfo>>(trc, null, CONNECTION_PATH);
  return {
    connectionID: stored?.connectionID ?? newID(),
    lastConnection: stored?.lastConnection ?? 0,
    lastFilter: stored?.lastFilter ?? [],
    backoff: 0,
    attempts: 0,
    lastAttempt: 0,
  };
}
export const writeConnection = (trc: Trace, tx: GraphTransaction, info: ConnectionInfo): Promise<void> =>
  tx.replaceSyncState(trc, CONNECTION_PATH, info);

const LONGEST_DELAY_MS = 60_000;
const FIRST_DELAY_MS = 5000;
/**
 * How long to wait after `count` earlier failures. Partly random (jitter), or all devices would come back at the same moment.
 */
export function delayAfterFailures(count: number): number {
  const delay = Math.min(LONGEST_DELAY_MS, FIRST_DELAY_MS * 2 ** count - FIRST_DELAY_MS);
  return delay + Math.max(FIRST_DELAY_MS, 0.4 * delay) * Math.random();
}

/** The time in an event's id, which is "connection::time". 0 if there is none. */
export function timeOfEvent(id: string): number {
  const [connection, time] = id.split('::');
  if (!connection) return 0;
  const digits = /^\d+/.exec(time ?? '')?.[0];
  return digits ? Number(digits) : 0;
}
