import { InvalidOperationError } from '../../../core/errors';
import type { Trace } from '../../../core/trace';
import type {
  ExecutionResult,
  MutatorContext,
  PendingMutation,
  RemoteGraphInterface,
} from '../../contracts/graph';
import type { GraphStore } from '../graph/store';
import type { Transaction } from '../graph/transaction';
import { applyOps, type Surroundings } from './apply';

/** The "service" of changes that concern this device alone: the confirmed store itself. */
export class LocalGraph implements RemoteGraphInterface {
  private readonly store: GraphStore;
  private readonly around: Surroundings;

  constructor(store: GraphStore, around: Surroundings) {
    this.store = store;
    // The plan holds what the rules have added already.
    this.around = { ...around, rules: [] };
  }
  async runExecutionPlan(
    trc: Trace,
    mutation: PendingMutation,
    plan: ExecutionResult,
  ): Promise<Record<string, unknown>> {
    await this.store.transact(trc, mutation.name, async (tx) => {
      const ctx = { timestamp: mutation.timestamp } as MutatorContext;
      const ops = [...plan.ops, ...(plan.lateOps ?? [])];
      await applyOps(trc, ctx, this.around, (tx as Transaction).layer, ops);
      await tx.settleMutation(trc, mutation.mutationID);
    });
    return plan.results;
  }
  async runRemoteCommand(_trc: Trace, mutation: PendingMutation): Promise<unknown> {
    throw new InvalidOperationError(`${mutation.name} has no service to go to`);
  }
}
