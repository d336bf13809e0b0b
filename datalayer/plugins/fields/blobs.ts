/** Large contents of notes and files. They are fetched on first use, and kept until they change. */
import type { GraphQLOutputType, GraphQLResolveInfo } from 'graphql';
import { AuthError, InvalidOperationError, NotFoundError, NoUserError } from '../../../core/errors';
import type { Schema } from '../../../core/fieldTypes';
import { keyStringForUserID } from '../../../core/ids';
import { createLogger } from '../../../core/logger';
import { CoreEntityTypes } from '../../contracts/constants';
import type { NodeRecord } from '../../contracts/graph';
import type { ResolverContext, ResolverEntry } from '../../contracts/plugins';
import { fetchAndCacheNoteContentData } from '../../convert/noteContent';
import { fetchAndCacheAttachmentData } from '../../convert/resource';
import { validateDB } from '../../engine/surface/requestContext';
import { selectionOf } from '../../engine/surface/requests';
import { getUnboundedQuery } from '../../engine/surface/schema';
import { always, schemaToGraphQLType } from '../../engine/surface/types';
import { decodeAuthData } from '../../service/auth/authData';

const logger = createLogger('vellora:content');
const { Note, Attachment } = CoreEntityTypes;

/** Makes an address that the device's resource cache serves. */
export type UrlMaker = (
  owner: string,
  hash: string | null,
  url: string,
  userKey: string,
  host?: string,
) => string | Promise<string>;

const base: Schema = { localChangeTimestamp: 'timestamp', hash: 'string', size: 'number' };
/**
 * The base fields come first, so each blob type has the timestamp, hash and size besides its own
 * fields.
 */
const type = (name: string, more: Schema): GraphQLOutputType =>
  schemaToGraphQLType({ ...base, ...more }, name, false);
/**
 * Has an address but no content field. A query on this type can't select text, so the resolver's
 * text branch isn't taken for it.
 */
const Blob = type('Blob', { url: 'url?' });
const BlobWithContent = type('BlobWithContent', { content: 'string?' });
const NoteContentBlob = type('NoteContentBlob', { content: 'string?', editSequenceNumber: 'int' });

/**
 * Runs from resolveContent when the cached field has to be filled. It picks the fetcher by node
 * type and blob name, and uses the token of the sync context that the cache passes in.
 */
async function fetchContent(
  context: ResolverContext,
  node: NodeRecord,
  syncContext: string,
  blobName: string,
): Promise<string | null> {
  const db = validateDB(context);
  const metadata = await db.getSyncContextMetadataWithoutGraphQLContext(context.trc, syncContext);
  if (!metadata?.authToken) throw new InvalidOperationError('not authorized');
  const auth = decodeAuthData(metadata.authToken);
  const { trc, thriftComm, localSettings, offlineContentStrategy } = context;
  if (node.type === Note && blobName === 'content')
    return fetchAndCacheNoteContentData(
      trc,
      thriftComm,
      auth,
      node.id,
      syncContext,
      db.storage,
      localSettings,
      offlineContentStrategy,
    );
  if (node.type === Attachment && (blobName === 'recognition' || blobName === 'alternateData')) {
    const blob = node.NodeFields[blobName] as { size?: number } | null;
    // With a local change pending, or with no size recorded, the answer is null and the service
    // isn't asked. A size of 0 counts as none.
    if (node.localChangeTimestamp || !blob?.size) return null;
    return fetchAndCacheAttachmentData(
      trc,
      thriftComm,
      auth,
      node.id,
      syncContext,
      blobName,
      db.storage,
      localSettings,
      offlineContentStrategy,
    );
  }
  // Reached for every other pair, such as the data of an attachment, which is served by address
  // instead.
  throw new InvalidOperationError(`No fetcher defined for Blob ${node.type}.${blobName}`);
}

/**
 * Returns the text through the node's cached field, with fetchContent as the way to fill it. Null
 * means either that there is no text or that fetching failed.
 */
export async function resolveContent(
  context: ResolverContext,
  info: GraphQLResolveInfo | undefined,
  node: NodeRecord,
  blobName: string,
): Promise<string | null> {
  // Stands outside the try block on purpose: inside it, the refusal would be logged and returned
  // as null instead of reaching the caller. Without paging, a list could start one fetch for each
  // of its nodes.
  const list = getUnboundedQuery(context, info);
  if (list)
    throw new InvalidOperationError(
      `Content fetch for ${blobName} not allowed in a ${list} query without paging`,
    );
  // The blob's name is part of the path, as in recognition.content, so the texts of one node are
  // cached apart.
  const path = `${blobName}.content`;
  try {
    const cached = await validateDB(context).getNodeCachedField(context, node, path, (stored, syncContext) =>
      fetchContent(context, stored, syncContext, blobName),
    );
    return (cached?.values[path] as string | null) ?? null;
  } catch (error) {
    // Authorization errors must reach the caller. Other failures are logged and become null, so
    // the blob's remaining fields can still be returned.
    if (error instanceof AuthError) throw error;
    logger.warn('Failed to fetch content into cache', { blob: blobName, node: node.id }, error);
    return null;
  }
}

type Fields = Record<string, unknown>;
const TRIES = 3;
/**
 * Returns the text together with its own hash. A fetched text may be newer than the hash that was known before. If the
 * caller used that one as the base of a change, it would overwrite words that nobody here has seen.
 */
async function withText(
  context: ResolverContext,
  info: GraphQLResolveInfo,
  known: NodeRecord,
  blobName: string,
): Promise<Fields> {
  // Copies the record. Spreading null gives an empty object, so a node without this blob has an
  // undefined hash and the comparison below still works.
  const blobOf = ({ NodeFields }: NodeRecord) => ({ ...(NodeFields[blobName] as Fields | null) });
  let node = known;
  for (let tries = 0; tries < TRIES; tries++) {
    const content = await resolveContent(context, info, node, blobName);
    // Read again after the text, since fetching may have changed the stored record. The node may
    // also be gone by now, which is reported as not found.
    const present = await validateDB(context).getNode(context, node);
    if (!present) throw new NotFoundError(node.id, 'Blob not found');
    // Suppose the known hash is A and the first fetch stores B. The hashes differ, so the loop
    // goes round with the new node. If B is still there after the second read, that text is
    // returned with B.
    if (blobOf(present).hash === blobOf(node).hash) return { ...blobOf(present), content };
    node = present;
  }
  // The hash changed on each try. The text is withheld, because no hash is known to belong to it.
  return { ...blobOf(node), content: null };
}

/**
 * The owner passed to makeUrl is the ID of the parent note and not that of the node itself.
 * Without a parent note the stored address is returned as it is, and without an address the result
 * is null.
 */
export async function resolveUrl(
  context: ResolverContext,
  node: NodeRecord,
  { url, hash }: { url?: string | null; hash?: string | null },
  makeUrl: UrlMaker,
): Promise<string | null> {
  if (!url) return null;
  const parents = await validateDB(context).traverseGraph(context, node, [
    { edge: ['inputs', 'parent'], type: Note },
  ]);
  const parent = parents[0];
  if (!parent) return url;
  const userID = await context.multiUserProvider.getCurrentUserID(context.trc, context.watcher);
  // Compared with null and not tested for truth, so an ID of 0 would still count as a user.
  if (userID === null) throw new NoUserError('Missing current userID');
  return makeUrl(parent.id, hash ?? null, url, keyStringForUserID(userID));
}

/**
 * The signature with which GraphQL's default resolver calls a function found on a parent object:
 * arguments, context and info, without the parent.
 */
type Lazy = (args: unknown, context: ResolverContext, info: GraphQLResolveInfo) => unknown;

export function BlobResolver(makeUrl: UrlMaker): Record<string, ResolverEntry> {
  /** Anything beyond the stored record is worked out only if the query selects it. */
  const entry = (
    nodeType: string,
    blobName: string,
    result: GraphQLOutputType,
    more: (node: NodeRecord, blob: Fields) => Record<string, Lazy> = () => ({}),
  ): ResolverEntry => ({
    type: result,
    ...always,
    args: {},
    // Reads the node first, then the text only if it is wanted, and last adds the lazy fields.
    async resolve(parent: { id: string }, _args: never, context, info) {
      const node = await validateDB(context).getNode(context, { id: parent.id, type: nodeType });
      if (!node) throw new NotFoundError(parent.id, 'Blob not found');
      // The query's fragments are passed along, so that content selected through a fragment is
      // found too. Without info there is nothing to inspect, and the text is left out.
      const isTextWanted = info?.fieldNodes.some(
        ({ selectionSet }) =>
          'content' in selectionOf({ definitions: Object.values(info.fragments) }, selectionSet),
      );
      const blob = isTextWanted
        ? await withText(context, info!, node, blobName)
        : { ...(node.NodeFields[blobName] as Fields | null) };
      // The lazy fields come last, so that they replace stored values of the same name. The url
      // function of Attachment.data takes the place of the stored url in this way.
      return { ...blob, ...more(node, blob) };
    },
  });
  return {
    'Note.content': entry(Note, 'content', NoteContentBlob, (node) => ({
      // Read separately from the cached field, and without a fetcher. If no value is there, the
      // answer is 0.
      async editSequenceNumber(_args, context) {
        const path = 'content.editSequenceNumber';
        const cached = await validateDB(context).getNodeCachedField(context, node, path);
        return cached?.values[path] ?? 0;
      },
    })),
    'Attachment.data': entry(Attachment, 'data', Blob, (node, blob) => ({
      // Reads the stored address from blob, which is why the function replaces the field only in
      // the result and not in the record.
      url: (_args, context) => resolveUrl(context, node, blob, makeUrl),
    })),
    'Attachment.recognition': entry(Attachment, 'recognition', BlobWithContent),
    'Attachment.alternateData': entry(Attachment, 'alternateData', BlobWithContent),
  };
}
