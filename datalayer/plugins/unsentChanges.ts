/**
 * Shows which of the user's changes the service doesn't have yet, and lets the user decide about those that it has
 * refused.
 */
import { GraphQLBoolean, GraphQLList, GraphQLObjectType, GraphQLString } from 'graphql';
import { causeOf } from '../../core/errors';
import type { Trace } from '../../core/trace';
import type { Plugin, ResolverEntry } from '../contracts/plugins';
import { isDenied, isMissing } from '../engine/mutations/outcomes';
import { storeOf, validateDB } from '../engine/surface/requestContext';
import { GenericMutationResult } from '../engine/surface/results';
import { always, operation, schemaToGraphQLType } from '../engine/surface/types';

const UnsentChanges: ResolverEntry = {
  type: new GraphQLList(
    schemaToGraphQLType(
      { mutationID: 'string', mutationName: 'string', nodes: 'ID[]', isSetAside: 'boolean' },
      'UnsentChange',
    ),
  ),
  ...always,
  args: {},
  // A context without a database gives an empty list here rather than an error, so the question
  // can be asked before anybody has signed in.
  resolve: (_parent, _args, context) => context.db?.unsentChanges(context.watcher) ?? [],
  description: 'Those that are set aside have failed several times and are tried again now and then.',
};

const HasPendingMutations: ResolverEntry = {
  type: schemaToGraphQLType({ result: 'boolean' }, 'HasPendingMutations', false),
  args: {},
  // Counts the same list that UnsentChanges shows, without looking at isSetAside: one fresh change
  // and one set aside give a length of 2, and so true. Refused changes come from another call and
  // aren't considered.
  resolve: (_parent, _args, context) => ({
    result: validateDB(context).unsentChanges(context.watcher).length > 0,
  }),
  description: 'Whether a change is on its way to the service.',
};

const IsAnythingUnsent: ResolverEntry = {
  type: GraphQLBoolean,
  ...always,
  args: {},
  // Read from the store's own flag instead of being derived from the list of changes, so it can be
  // true while UnsentChanges is empty.
  resolve: (_parent, _args, context) => storeOf(context).isUnsent,
  description: 'Whether the user has made anything that is on this device alone, finished or not.',
};

/**
 * Spread into the text fields that a refusal has in any case. The label and the workspace go
 * without it, because firstText may find nothing for them and give null.
 */
const text = { type: GraphQLString, ...always };
/**
 * No field has a resolver, so GraphQL reads the property of the same name from what
 * RefusedMutations returns. A property that is absent there, such as chatMessage for a refused
 * note, reaches the client as null.
 */
const RefusedMutation = new GraphQLObjectType({
  name: 'RefusedMutation',
  fields: {
    mutationID: text,
    mutationName: text,
    mutationJsonArgs: { ...text, description: 'All that it was called with.' },
    errorName: text,
    message: text,
    isKept: { type: GraphQLBoolean, ...always, description: 'It waits until the user decides about it.' },
    label: { type: GraphQLString, description: 'What the user called the thing that it was about.' },
    workspace: { type: GraphQLString, description: 'The id of the space that it was about.' },
    chatMessage: { type: schemaToGraphQLType({ thread: 'ID', content: 'string' }, 'RefusedMessage') },
    noteText: {
      type: schemaToGraphQLType({ note: 'ID', hash: 'string?', hashBefore: 'string?' }, 'RefusedNoteText'),
    },
    noteFile: {
      type: schemaToGraphQLType({ note: 'ID', filename: 'string', stagedBlobID: 'ID' }, 'RefusedNoteFile'),
    },
    fullNotebook: { type: GraphQLString },
    taskWords: {
      type: schemaToGraphQLType(
        { task: 'ID', label: 'string', formerLabel: 'string?', others: 'string' },
        'RefusedTaskWords',
      ),
    },
  },
});
/**
 * Takes the first value that is a string and not empty: '', 7 and 'Trip' give 'Trip'. Without one
 * it gives null.
 */
const firstText = (...values: unknown[]) => values.find((one) => one && typeof one === 'string') ?? null;
const RefusedMutations: ResolverEntry = {
  type: new GraphQLList(RefusedMutation),
  ...always,
  args: {},
  // Splits each refusal: the error, the params and the contents are taken out, and the rest is
  // spread first. Contents therefore win over the rest, and the properties written out below win
  // over both.
  resolve: (_parent, _args, context) =>
    context.db?.refusedMutations(context.watcher).map(({ error, params, contents, ...refused }) => {
      // The name, the message and both tests below use the cause, so an error that wraps another
      // is reported as the inner one.
      const cause = causeOf(error);
      const { name, message } = cause;
      return {
        ...refused,
        ...contents,
        mutationJsonArgs: JSON.stringify(params),
        // The service has names of its own for these.
        errorName: isMissing(cause) ? 'NotFoundError' : isDenied(cause) ? 'PermissionError' : name,
        message,
        label: firstText(params.label, params.name, params.filename, params.fileName, params.noteLabel),
        workspace: firstText(params.workspace),
      };
    }) ?? [],
};

type Decide = (db: ReturnType<typeof validateDB>, trc: Trace, mutationID: string) => Promise<void> | void;
/**
 * Makes a mutator from a decision. Success is reported only when the decision neither throws nor
 * rejects; otherwise the caller gets the error.
 */
const decision = (decide: Decide): ResolverEntry =>
  operation(GenericMutationResult, { mutationID: 'string' }, async ({ mutationID }, context) => {
    // Awaiting covers decisions that return a promise and those that return nothing. Without it, a
    // rejection would come after success had been reported.
    await decide(validateDB(context), context.trc, mutationID);
    return { success: true };
  });

export const unsentChangesPlugin: Plugin = {
  name: 'UnsentChanges',
  // The constants' names become the names of the queries, so renaming one changes what clients
  // have to ask for.
  defineQueries: () => ({ UnsentChanges, HasPendingMutations, IsAnythingUnsent, RefusedMutations }),
  defineMutators: () => ({
    /** Things may have changed since the service refused it. */
    refusedMutationRetry: decision((db, _trc, id) => db.retryRefused(id)),
    refusedMutationDiscard: decision((db, _trc, id) => db.discardRefused(id)),
  }),
};
