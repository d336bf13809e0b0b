/** Finds out where a new note goes, and to whom it will belong. */
import { NotFoundError } from '../../../core/errors';
import { md5 } from '../../../core/md5';
import { seededNoteID } from '../../../protocol/ids';
import { CoreEntityTypes } from '../../contracts/constants';
import type { SyncContextMetadata } from '../../contracts/graph';
import type { ResolverContext } from '../../contracts/plugins';
import { validateDB } from '../../engine/surface/requestContext';
import { type ContainerReader, getContainerForCreate } from '../../model/containers';
import { generateID } from '../../service/executors/ids';

/**
 * The metadata is that of syncContext, and its userID becomes the owner of the new note.
 */
export interface Target {
  container: string;
  syncContext: string;
  metadata: SyncContextMetadata;
}

/**
 * Lets getContainerForCreate read through the database with this resolver's context. The trace it
 * passes is dropped, since the context is handed over whole.
 */
const readerOf = (context: ResolverContext): ContainerReader => ({
  fetchEntity: (_trc, ref) => validateDB(context).getNode(context, ref),
  fetchEntities: (_trc, type, ids) => validateDB(context).batchGetNodes(context, type, ids),
  traverseGraph: (_trc, start, path) => validateDB(context).traverseGraph(context, start, path),
  queryGraph: (_trc, type, query, args) => validateDB(context).queryGraph(context, type, query, args),
});

/** Without a wanted container, this is the default notebook. */
export async function findTarget(context: ResolverContext, container?: string | null): Promise<Target> {
  const found = await getContainerForCreate(context.trc, readerOf(context), container);
  // The answer may differ from the wish, and then the note is refused rather than put somewhere
  // unexpected. Wanting 'a' and getting 'b' throws; wanting nothing and getting 'b' takes 'b'.
  if (!found || (container && found.id !== container))
    throw new NotFoundError(container ?? '', 'No such notebook or space');
  const syncContext = await validateDB(context).getBestSyncContextForNode(context.trc, found);
  if (!syncContext) throw new NotFoundError(found.id, 'The container belongs to no account');
  return { container: found.id, syncContext, metadata: await metadataOf(context, syncContext) };
}

/**
 * Throws instead of giving null, so findSource can also use it as a mere check.
 */
export async function metadataOf(
  context: ResolverContext,
  syncContext: string,
): Promise<SyncContextMetadata> {
  const metadata = await validateDB(context).getSyncContextMetadata(context, syncContext);
  if (!metadata) throw new NotFoundError(syncContext, 'SyncContextMetadata not found');
  return metadata;
}

/** Makes the seed, id and owner of a note that will be created there. The same `noteSeed` means the same note. */
export function newNoteID(
  { metadata: { userID } }: Target,
  noteSeed?: string | null,
): [seed: string, id: string, owner: string] {
  // With a seed, the id follows from the seed and the user alone, so that a second try finds the
  // note of the first. Without one, each call makes a new id. A userID of 42 gives the owner '42'.
  const [seed, id] = noteSeed
    ? [md5(noteSeed), seededNoteID(noteSeed, userID)]
    : generateID(userID, CoreEntityTypes.Note);
  return [seed, id, String(userID)];
}
