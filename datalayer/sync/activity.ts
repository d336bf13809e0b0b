/** Synchronization consists of activities: typed jobs that run one at a time, in order, and survive a restart. */
import { RetryError, toError } from '../../core/errors';
import { sleep } from '../../core/promises';
import { steadyNow } from '../../core/time';
import type { Trace } from '../../core/trace';
import { PERSONAL_USER_CONTEXT, VAULT_USER_CONTEXT } from '../contracts/constants';
import { asksForRest } from '../service/calls/mapFailure';
import type {
  SyncActivityContext,
  SyncActivityPriority,
  SyncActivityType,
  SyncEngineAccess,
  SyncEngineDI,
  SyncParams,
} from './types';

/** Thrown when a run is cancelled. */
export class CancelActivityError extends Error {
  constructor(message = 'The activity was cancelled') {
    super(message);
    this.name = 'CancelActivityError';
  }
}
/** The message of a run that was stopped and goes on later. */
export const ACTIVITY_STOPPED = 'The activity was stopped';
/** The error that an activity throws in order to run again after `delay`. */
export const again = (delay: number): RetryError => new RetryError('continue', delay);

/** Does nothing while the service rests, if it has asked for that at the last try. */
export async function unlessResting(
  { rests }: Pick<SyncEngineAccess, 'rests'>,
  what: string,
  work: () => Promise<void>,
): Promise<void> {
  if ((rests.get(what) ?? 0) > steadyNow()) return;
  try {
    await work();
  } catch (error) {
    if (asksForRest(error)) rests.set(what, steadyNow() + error.timeout);
    throw error;
  }
}

export interface SyncActivityParams {
  activityType: SyncActivityType;
  priority: SyncActivityPriority;
  /** Lower runs first. */
  subpriority: number;
  runAfter: number;
  dontPersist?: boolean;
}
/** Plain data: they are stored and compared. */
export interface SyncActivityOptions {
  syncProgressTableName: string | null;
  [more: string]: unknown;
}
export interface DehydratedSyncActivity {
  type: SyncActivityType;
  subpriority: number;
  options: SyncActivityOptions;
}
export interface SyncProgressRecord {
  startTime: number;
  endTime: number;
  percentComplete: number;
  totalSize: number;
  actualSizeToSync?: number;
}

type Hydrator = (
  di: SyncEngineDI,
  context: SyncActivityContext,
  stored: DehydratedSyncActivity,
  delay?: number,
) => SyncActivity;
const hydrators = new Map<string, Hydrator>();
export const registerSyncActivityType = (type: SyncActivityType, hydrator: Hydrator): void => {
  hydrators.set(type, hydrator);
};
export function hydrateActivity(
  di: SyncEngineDI,
  context: SyncActivityContext,
  stored: DehydratedSyncActivity,
  delay?: number,
): SyncActivity {
  const hydrator = hydrators.get(stored.type);
  if (!hydrator) throw new Error(`No hydrator found for SyncActivity type ${stored.type}`);
  return hydrator(di, context, stored, delay);
}

const turns: (() => void)[] = [];
const channel = new MessageChannel();
channel.port1.onmessage = () => turns.shift()?.();
const port1 = channel.port1 as { unref?(): void };
/** Lets the worker handle other messages and queries first. Awaiting a resolved promise wouldn't do that. */
export function nextTurn(): Promise<void> {
  return new Promise((resolve) => {
    turns.push(() => {
      // In Node an open channel would keep the process from ending.
      if (turns.length === 0) port1.unref?.();
      resolve();
    });
    (channel.port1 as { ref?(): void }).ref?.();
    channel.port2.postMessage(null);
  });
}
port1.unref?.();

const BASE_BUCKET_SIZE = 1000;

export abstract class SyncActivity {
  readonly di: SyncEngineDI;
  readonly context: SyncActivityContext;
  readonly params: SyncActivityParams;
  readonly options: SyncActivityOptions;
  readonly completionPromise: Promise<void>;
  /**
   * The result of the run, null until it ends. The manager replaces the failure by what is left of it once it has been
   * handled.
   */
  outcome: { failure?: Error } | null = null;
  private complete!: () => void;
  private running: Promise<Error | undefined> | null = null;
  private aborted: Error | null = null;
  private readonly aborting = new AbortController();
  private suppressedUntil = 0;

  constructor(
    di: SyncEngineDI,
    context: SyncActivityContext,
    params: SyncActivityParams,
    options: SyncActivityOptions,
  ) {
    this.di = di;
    this.context = context;
    this.params = params;
    this.options = options;
    this.completionPromise = new Promise((resolve) => {
      this.complete = resolve;
    });
  }

  protected abstract runSyncImpl(trc: Trace): Promise<void>;

  /** The activity's weight in its progress table. */
  get progressBucketSize(): number {
    return BASE_BUCKET_SIZE;
  }
  get progressBucketName(): string {
    return this.params.activityType;
  }
  async getInitialProgressPercent(_trc: Trace): Promise<number> {
    return 0;
  }

  /** Never rejects: resolves with nothing on success, else with the error that ended the run. */
  runSync(trc: Trace): Promise<Error | undefined> {
    this.running ??= (async () => {
      try {
        await this.setRecord(trc, { startTime: Date.now() });
        await this.runSyncImpl(trc);
        // Without a record the table has been cleared, and this progress isn't shown any more.
        if (await this.record(trc)) await this.setProgress(trc, 1);
        return undefined;
      } catch (error) {
        return this.aborted ?? toError(error);
      }
    })()
      .then((failure) => {
        this.outcome = failure ? { failure } : {};
        return failure;
      })
      .finally(() => {
        this.running = null;
        this.complete();
      });
    return this.running;
  }
  isRunning(): boolean {
    return this.running !== null;
  }
  async abort(isCancelled = false): Promise<void> {
    if (!this.running) return;
    if (!this.aborted || isCancelled)
      this.aborted = isCancelled ? new CancelActivityError() : new RetryError(ACTIVITY_STOPPED, 0);
    this.aborting.abort();
    await this.running;
  }
  suppress(milliseconds: number): void {
    this.suppressedUntil = steadyNow() + milliseconds;
  }
  isSuppressed(): boolean {
    return this.suppressedUntil > steadyNow();
  }
  get yieldCheck(): Promise<void> {
    return this.check();
  }
  get signal(): AbortSignal {
    return this.aborting.signal;
  }
  private async check(): Promise<void> {
    await nextTurn();
    while (!this.aborted && this.isSuppressed())
      await sleep(Math.min(50, this.suppressedUntil - steadyNow()));
    if (this.aborted)
      throw this.aborted instanceof CancelActivityError ? this.aborted : new CancelActivityError();
  }

  dehydrate(): DehydratedSyncActivity {
    const { activityType, subpriority } = this.params;
    return { type: activityType, subpriority, options: { ...this.options } };
  }

  // -------------------------------------------------------------------------------------------- progress

  private async record(trc: Trace): Promise<SyncProgressRecord | null> {
    const table = this.options.syncProgressTableName;
    if (!table) return null;
    return this.context.syncEngine.ephemeralState.getValue(trc, null, table, this.progressBucketName);
  }
  private async setRecord(trc: Trace, change: Partial<SyncProgressRecord>): Promise<void> {
    const table = this.options.syncProgressTableName;
    if (!table) return;
    const { syncEngine } = this.context;
    const name = this.progressBucketName;
    const stored = await this.record(trc);
    const blank = { startTime: 0, endTime: 0, percentComplete: 0, totalSize: this.progressBucketSize };
    const record = { ...(stored ?? blank), ...change };
    await syncEngine.transactEphemeral(trc, 'setSyncProgress', (tx) => tx.setValue(trc, table, name, record));
  }
  setProgress(trc: Trace, fraction: number): Promise<void> {
    const percentComplete = Math.min(1, Math.max(0, fraction));
    return this.setRecord(trc, { percentComplete, ...(percentComplete === 1 && { endTime: Date.now() }) });
  }
  async setBucketSize(trc: Trace): Promise<void> {
    const table = this.options.syncProgressTableName;
    if (!table) return;
    const percentComplete = await this.getInitialProgressPercent(trc);
    await this.setRecord(trc, { totalSize: this.progressBucketSize, percentComplete });
  }

  // -------------------------------------------------------------------------------------------- for the steps

  /** One for each note store with notes of the user: members of a business have two. */
  noteStoreParams(leaf: string | null, chunkTimebox: number): SyncParams[] {
    const hasVault = this.context.syncManager.getAuth()?.vaultAuth !== undefined;
    const kinds = hasVault ? (['vault', 'personal'] as const) : (['personal'] as const);
    const share = 1 / kinds.length;
    return kinds.map((kind, i) => this.initParams(kind, leaf, chunkTimebox, share, i * share));
  }
  /** "best" is the user's business if there is one, else the personal account. */
  initParams(
    kind: 'best' | 'personal' | 'vault',
    leaf: string | null,
    chunkTimebox: number,
    subBucketSize = 1,
    offset = 0,
  ): SyncParams {
    const { thriftComm, syncEngine, syncManager } = this.context;
    const personalAuth = syncManager.getAuth();
    if (!personalAuth) throw new Error('Cannot downsync without auth');
    const isVault = kind === 'vault' || (kind === 'best' && personalAuth.vaultAuth !== undefined);
    const auth = isVault ? personalAuth.vaultAuth : personalAuth;
    if (!auth) throw new CancelActivityError('The account has no business');
    const syncContext = isVault ? VAULT_USER_CONTEXT : PERSONAL_USER_CONTEXT;
    const activity = this;
    return {
      thriftComm,
      syncEngine,
      auth,
      personalAuth,
      isVault,
      syncContext,
      ...(leaf !== null && { syncStatePath: [syncContext, leaf] }),
      personalUserID: syncEngine.userId,
      vaultUserID: syncEngine.vaultUserId,
      chunkTimebox,
      get yieldCheck() {
        return activity.yieldCheck;
      },
      signal: activity.signal,
      localSettings: syncEngine.localSettings,
      offlineContentStrategy: syncEngine.offlineContentStrategy,
      setProgress: (trc, fraction) => activity.setProgress(trc, offset + fraction * subBucketSize),
    };
  }
}
