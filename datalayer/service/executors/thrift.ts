/** Sends pending mutations to the service's stores, in order. */
import { AuthError, RetryError, toError } from '../../../core/errors';
import { createLogger } from '../../../core/logger';
import type { Trace } from '../../../core/trace';
import type {
  BatchResults,
  MutationResult,
  PendingMutation,
  RemoteGraphInterface,
  RemoteMutationExecutor,
} from '../../contracts/graph';
import { outcomeOf } from '../../engine/mutations/outcomes';
import { ABORTED, BUFFERED_RETRY_MS, STOPPING, shouldBufferMutation } from './buffering';

const logger = createLogger('vellora:ThriftRemoteMutationExecutor');

/** Runs a mutator again, with the service as its graph. */
interface MutationRunner {
  /**
   * Failures have to arrive as rejections: whatever this resolves with is recorded and counted as
   * a success.
   */
  runMutation(
    trc: Trace,
    graph: RemoteGraphInterface,
    isOptimistic: false,
    first: unknown,
    second: unknown,
    mutation: PendingMutation,
  ): Promise<MutationResult>;
}
interface ThriftExecutorDeps {
  graph: RemoteGraphInterface;
  /**
   * Asked anew for each mutation. If it gives null before a batch, the whole batch is rejected
   * with nothing recorded; if that happens midway, the error is recorded for the mutation in
   * question.
   */
  mutationEngine(): MutationRunner | null;
  /** Renews the credentials that the error names. Returns a retry error if that worked, else the error to report. */
  handleAuthError(trc: Trace, error: Error): Promise<Error>;
}

export class ThriftRemoteMutationExecutor implements RemoteMutationExecutor {
  private readonly deps: ThriftExecutorDeps;
  constructor(deps: ThriftExecutorDeps) {
    this.deps = deps;
  }

  isAvailable(): boolean {
    return true;
  }

  async runMutation(
    trc: Trace,
    first: unknown,
    second: unknown,
    mutation: PendingMutation,
    isFlush: boolean,
  ): Promise<MutationResult> {
    const engine = this.deps.mutationEngine();
    if (!engine) throw new Error('No mutation engine');
    // Thrown and not returned, so that `runMutations` treats it like any other retry and holds
    // back what follows.
    if (shouldBufferMutation(mutation, isFlush)) throw new RetryError('buffered mutation', BUFFERED_RETRY_MS);
    return engine.runMutation(trc, this.deps.graph, false, first, second, mutation);
  }

  /**
   * Turns whatever was thrown into the error to record. Auth errors go through the handler first,
   * whose answer decides whether the batch can go on.
   */
  private async judge(trc: Trace, failure: unknown, name: string): Promise<Error> {
    const error = toError(failure);
    if (!(error instanceof AuthError)) return error;
    logger.info(`Encountered auth error. Need to revalidate auth for mutation ${name}`);
    // If the renewal itself rejects, that failure becomes the outcome, so it doesn't break off the
    // batch.
    const outcome = await this.deps.handleAuthError(trc, error).catch(toError);
    if (outcome instanceof RetryError)
      logger.info(`handleAuthError refreshed auth. retrying mutation ${name}`);
    else logger.info(`handleAuthError auth still valid err ${outcome} ${name}`);
    return outcome;
  }

  /**
   * Fills `results` in place and returns the start time of the last mutation that succeeded, or 0
   * if none did.
   */
  async runMutations(
    trc: Trace,
    _auth: string,
    first: unknown,
    second: unknown,
    mutations: readonly PendingMutation[],
    { stopConsumer, isFlush }: { stopConsumer(): boolean; isFlush: boolean },
    results: BatchResults,
  ): Promise<number> {
    if (!this.deps.mutationEngine()) throw new Error('No mutation engine');
    let lastSuccess = 0;
    let isAborted = false;
    // The message is chosen at the time of the call, and stopping takes precedence over an earlier
    // abort. The delay is 0 because these mutations haven't failed themselves.
    const postponed = () => new RetryError(stopConsumer() ? STOPPING : ABORTED, 0);
    for (const mutation of mutations) {
      const timestamp = Date.now();
      const record = (result: Omit<MutationResult, 'timestamp'>) => {
        results.mutationResults[mutation.mutationID] = { ...result, timestamp };
      };
      // The loop goes on instead of breaking off, so that the mutations left over get an entry
      // too. With a done, b to be retried and c behind it, c is recorded as postponed without
      // being run.
      if (isAborted || stopConsumer()) {
        record({ error: postponed() });
        continue;
      }
      try {
        record(await this.runMutation(trc, first, second, mutation, isFlush));
        lastSuccess = timestamp;
      } catch (failure) {
        const error = await this.judge(trc, failure, mutation.name);
        record({ error });
        // If this one has to be tried again, nothing behind it may overtake it.
        if (outcomeOf(error) !== 'refused') {
          isAborted = true;
          logger.info(`${mutation.name} is sent again later`, error.message);
        } else logger.error('Error response for mutation', mutation.name, error);
      }
    }
    // A retry error that the caller has already set is kept. A stop that comes after the last
    // mutation is reported here as well.
    if (!results.retryError && (isAborted || stopConsumer())) results.retryError = postponed();
    return lastSuccess;
  }
}
