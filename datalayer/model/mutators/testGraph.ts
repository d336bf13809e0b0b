/*
 * Sets up an account graph in memory on which tests run mutators by name and look at what comes of
 * it. One GraphStore is shared by the mutation engine and by all the helpers that testGraph
 * returns. A test typically adds nodes with put, changes them with run and reads them back with
 * get or at. Calling remote then shows the plan or command that a pending mutation would give the
 * service.
 */
import { createTraceContext } from '../../../core/trace';
import { openMemory } from '../../../host/worker/sqlite';
import { ACCOUNT_LIMITS_REF, PERSONAL_USER_CONTEXT, PERSONAL_USER_REF } from '../../contracts/constants';
import type {
  EdgeEntry,
  ExecutionResult,
  NodeRef,
  PendingMutation,
  RemoteCommand,
  RemoteGraphInterface,
} from '../../contracts/graph';
import type { FeatureFlags, Plugin } from '../../contracts/plugins';
import { createEntity } from '../../engine/graph/nodes';
import { GraphStore } from '../../engine/graph/store';
import { MutationEngine } from '../../engine/mutations/mutationEngine';
import { collectContributions } from '../../host/contributions';
import { idSource } from '../../service/executors/ids';
import { link, ref } from './common';

export const USER = 7;
export const VAULT = 8;
/**
 * Used for both executors. As it is never available, a mutation waits until the test calls remote.
 */
const unavailable = { isAvailable: () => false, runMutations: async () => 0 };

/** An account with a default notebook and a mutation engine. Nothing is sent unless the test asks for it. */
export async function testGraph({
  vaultUserID = null as number | null,
  limits = {},
  counts = {},
  plugins = [] as readonly Plugin[],
  featureFlags = {} as FeatureFlags,
} = {}) {
  const trc = () => createTraceContext('test');
  const { types, mutatorDefs, mutationRules } = collectContributions(plugins, {
    featureFlags,
    fileResolver: () => ({}) as never,
  });
  // The types come from the plugins' contributions too, so put can make nodes of a type that a
  // plugin adds.
  const store = new GraphStore(await openMemory(), types);
  const engine = new MutationEngine({
    store,
    mutatorDefs,
    mutationRules,
    ids: idSource,
    bestContext: async (_t, node) => node.syncContexts[0] ?? null,
    executors: { Thrift: unavailable, CommandService: unavailable },
    users: () => ({ userID: USER, vaultUserID }),
    auth: async () => 'auth',
  });

  // Writes straight to the store, past the mutators and their checks. In an edge, from names the
  // other node, its port and then the new node's port, while to names the new node's port first
  // and then the other node and its port.
  const put = (
    type: string,
    id: string,
    fields: Record<string, unknown> = {},
    edges: { from?: [NodeRef, string, string]; to?: [string, NodeRef, string] }[] = [],
    context = PERSONAL_USER_CONTEXT,
  ) =>
    store.transact(trc(), 'set up', async (tx) => {
      const node = createEntity(store.model.types[type], ref(type, id), fields, USER);
      // The node is written before its edges, in the same transaction.
      await tx.replaceNode(trc(), context, node);
      const made: EdgeEntry[] = [];
      for (const { from, to } of edges) {
        if (from) made.push(link(from[0], from[1], node, from[2]));
        if (to) made.push(link(node, to[0], to[1], to[2]));
      }
      if (made.length) await tx.replaceEdges(trc(), [], made);
      return ref(type, id);
    });

  // Made before the home notebook, whose edges start at this user.
  const user = await put('User', PERSONAL_USER_REF.id, { name: 'Ada' });
  // The test's own limits and counts are spread last, so limits of { userTagCountMax: 1 } change
  // that one value and keep the others.
  await put('AccountLimits', ACCOUNT_LIMITS_REF.id, {
    Limits: {
      noteSizeMax: 1000,
      resourceSizeMax: 500,
      uploadLimit: 10_000,
      userNoteCountMax: 100,
      userNotebookCountMax: 100,
      userTagCountMax: 100,
      userSavedSearchesMax: 100,
      userWorkspaceCountMax: 100,
      ...limits,
    },
    Counts: { userUploadedAmount: 0, ...counts },
  });
  const home = await put('Notebook', 'home', { label: 'Home' }, [
    { from: [user, 'defaultNotebook', 'userForDefaultNotebook'] },
    { from: [user, 'userNotebook', 'userForUserNotebook'] },
  ]);

  /** Runs the oldest pending mutation for the service, and returns what the service would get. */
  const remote = async () => {
    // Filled by the two callbacks below: plan if the mutation runs as graph ops, command if it
    // goes to the service as a command.
    const seen: { plan?: ExecutionResult; command?: RemoteCommand } = {};
    const graph: RemoteGraphInterface = {
      async runExecutionPlan(_t, _m, plan) {
        seen.plan = plan;
        // Answers with the plan's own results, as if the service had accepted it unchanged.
        return plan.results;
      },
      async runRemoteCommand(_t, _m, command) {
        seen.command = command;
        return null;
      },
    };
    // The cast hides that this is undefined when nothing is pending, so a test must run a mutator
    // before it calls remote.
    const mutation = engine.pending.at(-1) as PendingMutation;
    const { error } = await engine.runMutation(trc(), graph, false, null, null, mutation);
    // The engine hands the error back as a value. Throwing it here lets a test expect it in the
    // usual way.
    if (error) throw error;
    return seen;
  };
  return {
    store,
    engine,
    put,
    home,
    user,
    remote,
    // The cast to string fits mutators that answer with an id, such as stackCreate.
    run: async (name: string, params: Record<string, unknown>) =>
      (await engine.runMutator(trc(), name, params)).results.result as string,
    get: <T extends string>(type: T, id: string) => store.combined.getNode(trc(), null, ref(type, id)),
    at: async (node: NodeRef, port: string) => {
      const found = await store.combined.getNode(trc(), null, node);
      // A missing node and an empty port both give an empty list, so a test that must tell them
      // apart should use get as well.
      return Object.values(found?.outputs[port] ?? {}).map((edge) => edge.dstID);
    },
  };
}
