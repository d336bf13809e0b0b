/** Migrations of data that older versions of the app have stored. */
import { AuthError, RetryError, SchemaMigrationError, StorageError, toError } from '../../core/errors';
import { logger } from '../../core/logger';
import { recordException } from '../../core/telemetry';
import type { Trace } from '../../core/trace';
import type { GraphStorage } from '../contracts/graph';
import { CancelActivityError, type SyncActivity } from './activity';
import { leaveSyncProgressType, updateSyncProgressType } from './state';
import { step } from './step';
import { SyncActivityType, type SyncParams } from './types';

type FixUp = (trc: Trace, params: SyncParams) => Promise<void>;
const fixUps = new Map<string, FixUp>();
const quiet = new Set<string>();
/**
 * During a quiet migration people go on using the app, but their changes aren't sent before it is done. So it must work
 * without the service.
 */
export const registerMigration = (name: string, fixUp: FixUp, isQuiet = false): void => {
  fixUps.set(name, fixUp);
  if (isQuiet) quiet.add(name);
};
export const getAllMigrations = (): string[] => [...fixUps.keys()];
export const getFixUpFunction = (name: string): FixUp => {
  const fixUp = fixUps.get(name);
  if (!fixUp) throw new Error(`Unknown migration ${name}`);
  return fixUp;
};

/** Errors that say nothing about the data: the migration is tried again. */
const isPassing = (error: unknown): boolean =>
  error instanceof RetryError ||
  error instanceof CancelActivityError ||
  error instanceof AuthError ||
  (error instanceof StorageError && error.reason !== 'damaged');

const APPLIED = ['schemaMigrations'] as const;
const MOST_AT_ONCE = 30;

export async function mustChangesWait(trc: Trace, storage: GraphStorage): Promise<boolean> {
  const applied = await storage.getSyncState<Record<string, number>>(trc, null, APPLIED);
  // Without a record, nothing has been downloaded yet.
  return applied !== null && [...quiet].some((name) => !(name in applied));
}

async function processSchemaMigrations(activity: SyncActivity, trc: Trace): Promise<void> {
  const { syncEngine } = activity.context;
  const applied = {
    ...(await syncEngine.graphStorage.getSyncState<Record<string, number>>(trc, null, APPLIED)),
  };
  const missing = getAllMigrations().filter((name) => !(name in applied));
  if (missing.length > MOST_AT_ONCE) {
    logger.warn('number of pending mutations exceed limit, perform full resync');
    throw new SchemaMigrationError('pending mutations exceed limit');
  }
  for (const [i, name] of missing.entries())
    try {
      const share = 1 / missing.length;
      const params = activity.initParams('best', null, 0, share, i * share);
      await getFixUpFunction(name)(trc, params);
      applied[name] = Date.now();
      await syncEngine.transact(trc, `SchemaMigration: ${name}`, (tx) =>
        tx.replaceSyncState(trc, APPLIED, { ...applied }),
      );
      await params.setProgress?.(trc, 1);
    } catch (error) {
      if (isPassing(error)) throw error;
      logger.error(`fail to migrate schema: ${name}`, error);
      void recordException(toError(error));
      throw new SchemaMigrationError(`fail to migrate schema: ${name}`);
    }
}

/**
 * Accounts with a migration that waits for the service. They show no progress, which would keep people from their
 * notes.
 */
const waiting = new WeakSet<object>();

export const SchemaMigrationActivity = step(
  { type: SyncActivityType.SchemaMigrationActivity, size: (subpriority) => (subpriority > 0 ? 5000 : 1000) },
  async (activity, trc) => {
    const { syncEngine } = activity.context;
    const applied = await syncEngine.graphStorage.getSyncState<Record<string, number>>(trc, null, APPLIED);
    // With nothing to do, no progress is shown.
    const isNeeded = getAllMigrations().some((name) => !(name in (applied ?? {}) || quiet.has(name)));
    if (isNeeded && activity.params.subpriority === 0 && !waiting.has(syncEngine))
      await updateSyncProgressType(trc, syncEngine, 'DB_MIGRATION');
    try {
      await processSchemaMigrations(activity, trc);
    } catch (error) {
      if (isPassing(error)) {
        waiting.add(syncEngine);
        await leaveSyncProgressType(trc, syncEngine);
      }
      throw error;
    }
    await activity.setProgress(trc, 1);
    if (isNeeded) await leaveSyncProgressType(trc, syncEngine);
  },
);

/** Newly downloaded data needs no migration, so all of them count as applied. */
export const SchemaMigrationCompleteActivity = step(
  { type: SyncActivityType.SchemaMigrationCompleteActivity, table: null, size: 2500 },
  async ({ context }, trc) => {
    const names = getAllMigrations();
    if (names.length === 0) return;
    const now = Date.now();
    const applied = Object.fromEntries(names.map((name) => [name, now]));
    await context.syncEngine.transact(trc, 'initialDownsyncMigration', (tx) =>
      tx.replaceSyncState(trc, APPLIED, applied),
    );
  },
);
