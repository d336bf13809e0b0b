/**
 * Leaves out objects that this version of the app can't read, and records them so that a later version can ask again.
 */
import { AuthError, RetryError, StorageError } from '../../core/errors';
import { logger } from '../../core/logger';
import type { Trace } from '../../core/trace';
import type { GraphTransaction } from '../contracts/graph';
import type { GraphStore } from '../engine/graph/store';

const TABLE = 'unreadableObjects';
const ASKED_AGAIN = 'unreadableAskedAgain';
const failedOnce = new Map<string, number>();

interface Noted {
  time: number;
  /** Absent in the oldest records, which are all about the account itself. */
  syncContext?: string;
}
export interface Unreadable {
  key: string;
  usn: number;
}

/**
 * Runs `work`, which reads one object. If it fails a second time, the object is left out and recorded, so that it
 * doesn't hold up all others.
 */
export async function orSkip(
  trc: Trace,
  tx: GraphTransaction,
  { syncContext, type, object }: { syncContext: string; type: string; object: unknown },
  work: () => Promise<unknown>,
): Promise<void> {
  try {
    await work();
  } catch (error) {
    const { guid, updateSequenceNum } = (object ?? {}) as { guid?: string; updateSequenceNum?: number };
    const isPassing =
      error instanceof RetryError ||
      error instanceof AuthError ||
      error instanceof StorageError ||
      // Without a token, the sign-in is only half done or has just ended, and nothing could be read.
      !(await tx.getSyncContextMetadata(trc, null, syncContext))?.authToken;
    if (!guid || isPassing) throw error;
    const key = `${type}/${guid}/${updateSequenceNum}`;
    const failures = (failedOnce.get(key) ?? 0) + 1;
    failedOnce.set(key, failures);
    if (failures < 2) throw error;
    logger.error(`Leaving out ${key}, which can't be read`, error);
    const noted: Noted = { time: Date.now(), syncContext };
    await tx.replaceCustomSyncState(trc, TABLE, key, noted);
  }
}

/**
 * The objects that earlier builds of the app couldn't read in this context. Null if this build has already asked for
 * them.
 */
export async function unreadableBefore(
  trc: Trace,
  store: GraphStore,
  syncContext: string,
  build: string,
): Promise<Unreadable[] | null> {
  if ((await store.getSyncState(trc, null, [ASKED_AGAIN, syncContext])) === build) return null;
  const keys = await store.getCustomSyncStateKeys(trc, null, TABLE);
  const noted = await store.batchGetCustomSyncState<Noted>(trc, null, TABLE, keys);
  return keys
    .filter((key) => (noted.get(key)?.syncContext ?? syncContext) === syncContext)
    .map((key) => ({ key, usn: Number(key.slice(key.lastIndexOf('/') + 1)) }))
    .filter(({ usn }) => usn > 0);
}

/** Records that these objects have been asked for. Those that failed again have a newer record by now, which stays. */
export async function settleUnreadable(
  trc: Trace,
  tx: GraphTransaction,
  asked: readonly Unreadable[],
  { syncContext, build, since }: { syncContext: string; build: string; since: number },
): Promise<void> {
  for (const { key } of asked) {
    const noted = await tx.getCustomSyncState<Noted>(trc, null, TABLE, key);
    if (noted && noted.time < since) await tx.deleteCustomSyncState(trc, TABLE, key);
  }
  await tx.replaceSyncState(trc, [ASKED_AGAIN, syncContext], build);
}
