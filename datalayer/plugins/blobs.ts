/**
 * Texts and files of notes on request. The graph keeps their digests and sizes; a text is fetched when somebody first asks
 * for it, and kept for as long as its digest stays the same.
 */
import type { GraphQLResolveInfo } from 'graphql';
import { AuthError, NotFoundError, NoUserError } from '../../core/errors';
import { keyStringForUserID } from '../../core/ids';
import { createLogger } from '../../core/logger';
import { fetchAndCacheNoteContentData } from '../convert/noteContent';
import { fetchAndCacheAttachmentData } from '../convert/resource';
import { schemaToGraphQLType } from '../engine/surface/types';
import type { NodeRecord } from '../engine/types';
import { CoreEntityTypes } from '../model/constants';
import { BlobBaseSchema, BlobSchema } from '../model/types/blob';
import { decodeAuthData } from '../service/auth/authData';
import { getUnboundedQuery, requestedFields, validateDB } from './requestContext';
import type { ResolverContext, ResolverEntry } from './types';

/**
 * Builds the resolvers for the blob fields of notes and attachments. Each entry loads its node,
 * copies the stored hash, size and address, and adds a text, a device address or the edit counter
 * only if the query asks for it. Texts go from resolveContent to the node's cached field, with
 * fetchContent as the loader that calls the service. Addresses go through resolveUrl to the
 * UrlMaker that was handed to BlobResolver.
 */
const logger = createLogger('vellora:blobs');

interface StoredBlob {
  hash: string;
  size: number;
  url?: string | null;
}
/**
 * A node without this field gives an empty object, so hash, size and url may each be undefined.
 * The cast checks nothing at run time.
 */
const blobOf = (node: NodeRecord, name: string) => (node.NodeFields[name] ?? {}) as Partial<StoredBlob>;

// They may be null: a text that can't be had now must not take the note's title with it.
const Blob = schemaToGraphQLType(BlobSchema, 'Blob');
const BlobWithContent = schemaToGraphQLType({ ...BlobBaseSchema, content: 'string?' }, 'BlobWithContent');
/**
 * Unlike content, the edit counter has no question mark here, which is why the resolver falls back
 * to 0 for it.
 */
const NoteContentBlob = schemaToGraphQLType(
  { ...BlobBaseSchema, content: 'string?', editSequenceNumber: 'int' },
  'NoteContentBlob',
);

/**
 * Picks the fetcher by node type and field name: content of a note, recognition or alternateData
 * of an attachment. Other pairs throw. It runs as the loader inside resolveContent, which turns
 * its errors into null, except an AuthError.
 */
async function fetchContent(
  context: ResolverContext,
  node: NodeRecord,
  syncContext: string,
  name: string,
): Promise<string | null> {
  const { trc, thriftComm, localSettings, offlineContentStrategy } = context;
  const { storage } = validateDB(context);
  const metadata = await storage.getSyncContextMetadata(trc, null, syncContext);
  // A plain Error, not an AuthError, so resolveContent logs it and answers null.
  if (!metadata?.authToken) throw new Error('not authorized');
  const auth = decodeAuthData(metadata.authToken);
  // Notes return here, before the check on local changes and size further down. That check holds
  // for attachments only.
  if (node.type === CoreEntityTypes.Note && name === 'content')
    return fetchAndCacheNoteContentData(
      trc,
      thriftComm,
      auth,
      node.id,
      syncContext,
      storage,
      localSettings,
      offlineContentStrategy,
    );
  if (node.type !== CoreEntityTypes.Attachment || (name !== 'recognition' && name !== 'alternateData'))
    throw new Error(`No fetcher defined for Blob ${node.type}.${name}`);
  // What the service hasn't seen yet, or has nothing for, needs no call.
  if (node.localChangeTimestamp || !blobOf(node, name).size) return null;
  return fetchAndCacheAttachmentData(
    trc,
    thriftComm,
    auth,
    node.id,
    syncContext,
    name,
    storage,
    localSettings,
    offlineContentStrategy,
  );
}

export async function resolveContent(
  context: ResolverContext,
  info: GraphQLResolveInfo | undefined,
  node: NodeRecord,
  name: string,
): Promise<string | null> {
  // Stands before the try, so that the refusal reaches the caller instead of becoming null.
  const unbounded = getUnboundedQuery(context, info);
  if (unbounded)
    throw new Error(`Content fetch for ${name} not allowed in a ${unbounded} query without paging`);
  const path = `${name}.content`;
  try {
    // The path, such as recognition.content, names the cached field and is also the key under
    // which the text is found in values.
    const cached = await validateDB(context).getNodeCachedField(context, node, path, (stored, syncContext) =>
      fetchContent(context, stored, syncContext, name),
    );
    return (cached?.values[path] ?? null) as string | null;
  } catch (error) {
    // A problem with the sign-in must reach the caller. Swallowed here, it would look like a text
    // that is missing for now.
    if (error instanceof AuthError) throw error;
    logger.warn('Failed to fetch content into cache', name, node.id, error);
    return null;
  }
}

/** Turns an address of the service into one of the device's cache. */
export type UrlMaker = (
  ownerID: string,
  hash: string | null | undefined,
  url: string,
  userKey: string,
) => Promise<string> | string;

/**
 * Without a stored address the result is null; without a parent note the service's own address is
 * returned unchanged. Otherwise the id of the note, not of the attachment, is passed as the owner.
 */
async function resolveUrl(
  toUrl: UrlMaker,
  context: ResolverContext,
  attachment: NodeRecord,
  { hash, url }: Partial<StoredBlob>,
): Promise<string | null> {
  if (!url) return null;
  const path = [{ edge: ['inputs', 'parent'] as ['inputs', string], type: CoreEntityTypes.Note }];
  const [parent] = await validateDB(context).traverseGraph(context, attachment, path);
  if (!parent) return url;
  const userID = await context.multiUserProvider.getCurrentUserID(context.trc, context.watcher);
  if (userID === null) throw new NoUserError('Missing current userID');
  return toUrl(parent.id, hash, url, keyStringForUserID(userID));
}

const EDIT_COUNTER = 'content.editSequenceNumber';
/**
 * The type decides what resolve adds. It is compared by identity, so callers have to pass the very
 * constants declared above, not an equal type built anew.
 */
function entry(
  nodeType: string,
  name: string,
  type: ResolverEntry['type'],
  toUrl: UrlMaker | null = null,
): ResolverEntry {
  return {
    type,
    args: {},
    async resolve({ id }: { id: string }, _args, context, info) {
      const db = validateDB(context);
      const node = await db.getNode(context, { id, type: nodeType });
      if (!node) throw new NotFoundError(id, 'Blob not found');
      const wanted = requestedFields(info);
      const blob = blobOf(node, name);
      // A copy, because blobOf may return the object inside the node record, and the lines below
      // write to the result.
      const result: Record<string, unknown> = { ...blob };
      if (type !== Blob && wanted.has('content'))
        result.content = await resolveContent(context, info, node, name);
      if (toUrl && wanted.has('url') && blob.url) result.url = await resolveUrl(toUrl, context, node, blob);
      // No loader is passed, so this reads only what is cached already; without a value the
      // counter is 0.
      if (type === NoteContentBlob && wanted.has('editSequenceNumber'))
        result.editSequenceNumber =
          (await db.getNodeCachedField(context, node, EDIT_COUNTER))?.values[EDIT_COUNTER] ?? 0;
      return result;
    },
  };
}
/**
 * Only the data of an attachment gets the UrlMaker. The other three fields keep their stored
 * address as it is.
 */
export const BlobResolver = (toUrl: UrlMaker): Record<string, ResolverEntry> => {
  const { Note, Attachment } = CoreEntityTypes;
  return {
    'Note.content': entry(Note, 'content', NoteContentBlob),
    'Attachment.data': entry(Attachment, 'data', Blob, toUrl),
    'Attachment.recognition': entry(Attachment, 'recognition', BlobWithContent),
    'Attachment.alternateData': entry(Attachment, 'alternateData', BlobWithContent),
  };
};
