/**
 * Shows which of the user's changes the service doesn't have yet, and lets the user decide about those that it has
 * refused.
 */
import { GraphQLBoolean, GraphQLList } from 'graphql';
import type { Trace } from '../../core/trace';
import type { Plugin, ResolverContext, ResolverEntry } from '../contracts/plugins';
import type { GraphStore } from '../engine/graph/store';
import { validateDB } from '../engine/surface/requestContext';
import { GenericMutationResult } from '../engine/surface/results';
import { always, schemaToGraphQLArgs, schemaToGraphQLType } from '../engine/surface/types';

const UnsentChanges: ResolverEntry = {
  type: new GraphQLList(
    schemaToGraphQLType(
      { mutationID: 'string', mutationName: 'string', nodes: 'ID[]', isSetAside: 'boolean' },
      'UnsentChange',
    ),
  ),
  ...always,
  args: {},
  resolve: (_parent, _args, context) => context.db?.unsentChanges(context.watcher) ?? [],
  description: 'Those that are set aside have failed several times and are tried again now and then.',
};

const IsAnythingUnsent: ResolverEntry = {
  type: GraphQLBoolean,
  ...always,
  args: {},
  resolve: (_parent, _args, context) => (validateDB(context).storage as GraphStore).isUnsent,
  description: 'Whether the user has made anything that is on this device alone, finished or not.',
};

type Decide = (db: ReturnType<typeof validateDB>, trc: Trace, mutationID: string) => Promise<void> | void;
const decision = (decide: Decide): ResolverEntry => ({
  type: GenericMutationResult,
  args: schemaToGraphQLArgs({ mutationID: 'string' }),
  async resolve(_parent, { mutationID }: { mutationID: string }, context: ResolverContext) {
    await decide(validateDB(context), context.trc, mutationID);
    return { success: true };
  },
});

export const unsentChangesPlugin: Plugin = {
  name: 'UnsentChanges',
  defineQueries: () => ({ UnsentChanges, IsAnythingUnsent }),
  defineMutators: () => ({
    /** Things may have changed since the service refused it. */
    refusedMutationRetry: decision((db, _trc, id) => db.retryRefused(id)),
    refusedMutationDiscard: decision((db, _trc, id) => db.discardRefused(id)),
  }),
};
