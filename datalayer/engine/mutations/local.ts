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
import { type ApplyDeps, applyOps } from './apply';

/** Stands in for the service for changes that concern only this device, and writes them to the confirmed store. */
export class LocalGraph implements RemoteGraphInterface {
  private readonly store: GraphStore;
  private readonly deps: ApplyDeps;

  constructor(store: GraphStore, deps: ApplyDeps) {
    this.store = store;
    // The plan already contains what the rules have added.
    this.deps = { ...deps, rules: [] };
  }
  async runExecutionPlan(
    trc: Trace,
    mutation: PendingMutation,
    plan: ExecutionResult,
  ): Promise<Record<string, unknown>> {
    await this.store.transact(trc, mutation.name, async (tx) => {
      const ctx = { timestamp: mutation.timestamp } as MutatorContext;
      const ops = [...plan.ops, ...(plan.lateOps ?? [])];
      await applyOps(trc, ctx, this.deps, (tx as Transaction).layer, ops);
      await tx.settleMutation(trc, mutation.mutationID);
    });
    return plan.results;
  }
  async runRemoteCommand(_trc: Trace, mutation: PendingMutation): Promise<unknown> {
    throw new InvalidOperationError(`${mutation.name} has no service to go to`);
  }
}
