/** Objects of the service that this version can't read: each is left out and noted, for a later version to ask again. */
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
  /** The first versions noted only objects of the account itself. */
  syncContext?: string;
}
export interface Unreadable {
  key: string;
  usn: number;
}

/** One object that can't be read must not keep all others away: the second time it is left out, and noted. */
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
      // A sign-in is only half done, or has just ended: nothing could be read.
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

/** What earlier builds of the program couldn't read in that context; null when this one has asked for it already. */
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

/** Notes that they have been asked for; those that failed once more have been noted anew since. */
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
