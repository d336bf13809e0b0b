/*
 * Queues the mutations of a run as batches, in their order, and writes the outcome of each into
 * the results object that the caller has passed in. The constructor settles at once those that
 * aren't to be sent now. The caller then takes a batch, sends it, and hands the answer back to be
 * turned into results. A taken batch is no longer in the queue, so it has to be answered, marked
 * with an error or put back, or its mutations stay without a result.
 */
import { deserializeError, RetryError } from '../../../core/errors';
import { createLogger } from '../../../core/logger';
import type { Trace } from '../../../core/trace';
import type {
  ChangedInstances,
  CommandAnswerBatch,
  CommandRequest,
  CommandRequestBatch,
} from '../../../protocol/commands';
import type { BatchResults, PendingMutation } from '../../contracts/graph';
import { outcomeOf } from '../../engine/mutations/outcomes';
import { ABORTED, BUFFERED_RETRY_MS, STOPPING, shouldBufferMutation } from './buffering';

const logger = createLogger('MutationBatchBroker');
const NO_ANSWER_RETRY_MS = 500;

export type MutationBatch = Pick<CommandRequestBatch, 'mutations'>;
export interface RunOptions {
  stopConsumer(): boolean;
  isFlush: boolean;
}
/**
 * Finds the versions that the stream must still bring until the graph shows everything that the service has answered.
 */
export type DependencyFinder = (
  trc: Trace,
  changed: ChangedInstances,
) => Promise<Record<string, number> | null>;

/** Divides the mutations of one run into batches, and makes sure that each mutation gets exactly one result. */
export class MutationBatchBroker {
  private mutationBatches: MutationBatch[] = [];
  /**
   * Belongs to the caller and is filled in place. isHalted reads back what was written here.
   */
  private readonly ret: BatchResults;
  private readonly findDependencies: DependencyFinder;

  constructor(
    mutations: readonly PendingMutation[],
    batchSize: number,
    opts: RunOptions,
    ret: BatchResults,
    findDependencies: DependencyFinder,
  ) {
    this.ret = ret;
    this.findDependencies = findDependencies;
    let batch = this.createMutationBatch();
    // Once a mutation is held back, all behind it are too, so that none overtakes it. Of a, b and
    // c with b buffered, a is queued, b gets a retry after 100 ms, and c gets the abort error with
    // no delay.
    let isAborted = false;
    for (const mutation of mutations) {
      if (isAborted || opts.stopConsumer()) {
        this.fail(mutation.mutationID, new RetryError(opts.stopConsumer() ? STOPPING : ABORTED, 0));
        continue;
      }
      if (shouldBufferMutation(mutation, opts.isFlush)) {
        this.fail(mutation.mutationID, new RetryError('buffered mutation', BUFFERED_RETRY_MS));
        isAborted = true;
        continue;
      }
      // A full batch is queued only when another mutation needs room: three mutations with a size
      // of 2 give batches of 2 and 1.
      if (batch.mutations.length === batchSize) {
        this.mutationBatches.push(batch);
        batch = this.createMutationBatch();
      }
      batch.mutations.push(this.mutationToMutationRequest(mutation));
    }
    // Nothing is queued if there were no mutations or none may be sent, so a queued batch is never
    // empty.
    if (batch.mutations.length) this.mutationBatches.push(batch);
  }

  private fail(mutationID: string, error: Error): void {
    this.ret.mutationResults[mutationID] = { timestamp: Date.now(), error };
  }

  createMutationBatch(): MutationBatch {
    return { mutations: [] };
  }
  /**
   * Takes over only the named fields, so local ones such as the buffering times aren't sent.
   */
  mutationToMutationRequest(mutation: PendingMutation): CommandRequest {
    const { mutationID, name, params, timestamp, ids, isLost } = mutation;
    return {
      ...{ mutationID, name, params, timestamp, ids },
      ...(isLost && { isLost }),
    };
  }
  hasNextBatch(): boolean {
    return this.mutationBatches.length > 0;
  }
  getNextBatch(): MutationBatch | undefined {
    return this.mutationBatches.shift();
  }
  reinsertBatchAtHead(batch: MutationBatch): void {
    this.mutationBatches.unshift(batch);
  }

  /** Whether one of the batch's mutations will have to be sent again. */
  isHalted({ mutations }: MutationBatch): boolean {
    // A mutation without a result or with a success doesn't halt the run, and neither does a
    // refused one, since sending it again wouldn't help.
    return mutations.some(({ mutationID }) => {
      const error = this.ret.mutationResults[mutationID]?.error;
      return error !== undefined && outcomeOf(error) !== 'refused';
    });
  }
  markRemainingMutationsForRetry(delay = 0, message = 'retry'): void {
    this.markRemainingMutationsWithError(new RetryError(message, delay));
  }
  /**
   * Reaches only queued batches, and empties the queue, which ends a loop over hasNextBatch.
   */
  markRemainingMutationsWithError(error: Error): void {
    for (const batch of this.mutationBatches) this.markBatchWithError(batch, error);
    this.mutationBatches = [];
  }
  markBatchWithError({ mutations }: MutationBatch, error: Error): void {
    for (const { mutationID } of mutations) this.fail(mutationID, error);
  }

  async processMutationResponseBatchErrors(
    trc: Trace,
    { mutations }: MutationBatch,
    { results }: CommandAnswerBatch,
    timestamp: number,
  ): Promise<void> {
    for (const { mutationID, name } of mutations) {
      // Matched by id, so the order of the answers doesn't matter. Without a list of results, each
      // mutation of the batch counts as unanswered.
      const answer = results?.find((one) => one.mutationID === mutationID);
      if (!answer) {
        logger.warn('No answer to a mutation', name);
        this.fail(mutationID, new RetryError('No answer', NO_ANSWER_RETRY_MS));
      } else if (answer.error) this.fail(mutationID, deserializeError(answer.error));
      else {
        const dependencies = await this.findDependencies(trc, answer);
        // The timestamp is the one passed in, whereas a failure gets the time at which it is
        // noted.
        this.ret.mutationResults[mutationID] = {
          timestamp,
          results: answer.result ?? {},
          ...(dependencies && { dependencies }),
        };
      }
    }
  }
}
