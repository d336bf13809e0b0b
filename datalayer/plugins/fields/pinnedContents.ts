/** What is pinned to the top of a space. The service keeps the list. */
import { GraphQLList, GraphQLNonNull, GraphQLObjectType } from 'graphql';
import { NotFoundError } from '../../../core/errors';
import { MILLIS_IN_ONE_SECOND } from '../../../core/time';
import { CoreEntityTypes } from '../../contracts/constants';
import type { ResolverContext, ResolverEntry } from '../../contracts/plugins';
import {
  cachePinnedContentsDataFromThrift,
  PINNED_CONTENTS_FIELD_NAME,
  type PinnedContent,
} from '../../convert/spacePreferences';
import { LazyNode } from '../../engine/surface/lazyNode';
import { validateDB } from '../../engine/surface/requestContext';
import type { RequestContext } from '../../engine/surface/schema';
import { GraphNode, markOf, schemaToGraphQLType } from '../../engine/surface/types';
import { pinnedContentDef } from '../../model/types/containers';
import { decodeAuthData } from '../../service/auth/authData';

/** The service doesn't announce other people's pins, so an open screen asks again. */
const REFRESH_INTERVAL_MS = 15 * MILLIS_IN_ONE_SECOND;

/**
 * The fields follow pinnedContentDef, so a field added to that definition also appears in the
 * GraphQL type. Only `entity` is replaced: a pin holds a mere reference, which has to be turned
 * into a graph node when it is asked for. The other fields have no resolver, so GraphQL reads the
 * property of the same name from the pin.
 */
const PinnedContentType = new GraphQLObjectType<PinnedContent, RequestContext>({
  name: 'PinnedContent',
  fields: Object.fromEntries(
    Object.entries(pinnedContentDef).map(([name, schema]) => [
      name,
      name === 'entity'
        ? {
            type: GraphNode,
            // Gives null if the pin has no entity, the context has no store, or the node is absent
            // or deleted. The pin itself stays in the list, so clients must expect entries whose
            // `entity` is null.
            resolve({ entity }, _args, { store, watcher }) {
              const node = entity && store && new LazyNode(store.combined, watcher, entity);
              // A note in the trash keeps its pin, in case that it comes back.
              return node?.exists && !node.NodeFields.deleted ? node : null;
            },
          }
        : { type: schemaToGraphQLType(schema), ...markOf(schema) },
    ]),
  ),
});

/**
 * Reads the list through the node's field cache and passes a callback that can load it from the
 * service. The timer is set before the first await, so the watcher is also told to ask again if
 * loading fails later.
 */
async function pinnedContents({ id }: { id: string }, _args: never, context: ResolverContext) {
  const { trc, watcher, thriftComm } = context;
  const db = validateDB(context);
  watcher?.triggerAfterTime(REFRESH_INTERVAL_MS);
  const space = { id, type: CoreEntityTypes.Workspace };
  const storage: Parameters<typeof cachePinnedContentsDataFromThrift>[3] = {
    setNodeCachedField: (...field) =>
      db.transactSyncedStorage(trc, 'WorkspacePinnedContentsResolver', (tx) =>
        tx.setNodeCachedField(...field),
      ),
  };
  // The callback needs the sync metadata for two things: its auth data names the utility store to
  // ask, and cachePinnedContentsDataFromThrift takes it to do the loading. Without metadata it
  // throws instead of passing for a space with no pins.
  const cached = await db.getNodeCachedField(context, space, PINNED_CONTENTS_FIELD_NAME, async (_, own) => {
    const metadata = await db.getSyncContextMetadataWithoutGraphQLContext(trc, own);
    if (!metadata) throw new NotFoundError(id, 'Not found sync information for current workspace');
    const { utilityUrl } = decodeAuthData(metadata.authToken ?? null).urls;
    return cachePinnedContentsDataFromThrift(trc, space, metadata, storage, (token, guid) =>
      thriftComm.getUtilityStore(utilityUrl).listPinnedContent(trc, token, guid),
    );
  });
  // The field is declared non-null below, so a missing value must become an empty list. A null
  // here would make GraphQL report an error for the field.
  return cached?.values[PINNED_CONTENTS_FIELD_NAME] ?? [];
}

export const WorkspacePinnedContentsResolver = (): Record<string, ResolverEntry> => ({
  'Workspace.pinnedContents': {
    type: new GraphQLNonNull(new GraphQLList(new GraphQLNonNull(PinnedContentType))),
    args: {},
    resolve: pinnedContents,
  },
});
