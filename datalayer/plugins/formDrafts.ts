/**
 * What people write into fields outside of notes, such as a message or a new task, until it is sent, saved or given up.
 * Each change is on the disk within a moment.
 */
import { GraphQLList } from 'graphql';
import type { Plugin } from '../contracts/plugins';
import { FORM_DRAFT_TABLE } from '../engine/graph/keyValue';
import { storeOf } from '../engine/surface/requestContext';
import { GenericMutationResult } from '../engine/surface/results';
import { always, operation, schemaToGraphQLType } from '../engine/surface/types';
import { checkOwner } from './drafts';

export const formDraftsPlugin: Plugin = {
  name: 'FormDrafts',
  defineQueries: () => ({
    FormDrafts: {
      type: new GraphQLList(schemaToGraphQLType({ key: 'string', draft: 'unknown' }, 'FormDraft', false)),
      ...always,
      args: {},
      async resolve(_parent, _args, context) {
        const { trc } = context;
        const drafts = await storeOf(context).keyValues.transact(trc, 'readFormDrafts', async (tx) =>
          tx.batchGetValues(trc, null, FORM_DRAFT_TABLE, await tx.getKeys(trc, null, FORM_DRAFT_TABLE)),
        );
        return [...drafts].map(([key, draft]) => ({ key, draft }));
      },
    },
  }),
  defineMutators: () => ({
    /** Without a draft, there is nothing left to keep. */
    formDraftKeep: operation(
      GenericMutationResult,
      { key: 'string', owner: 'number?', draft: 'unknown?' },
      async ({ key, owner, draft }, context) => {
        const { trc } = context;
        const store = storeOf(context);
        await checkOwner(trc, store, owner);
        await store.keyValues.transact(trc, 'keepFormDraft', (tx) =>
          draft == null
            ? tx.removeValue(trc, FORM_DRAFT_TABLE, key)
            : tx.setValue(trc, FORM_DRAFT_TABLE, key, draft),
        );
        return { success: true };
      },
    ),
  }),
};
