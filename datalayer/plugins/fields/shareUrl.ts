/** The public address of a note, as long as the user allows it. */
import { AuthError } from '../../../core/errors';
import { CoreEntityTypes } from '../../contracts/constants';
import type { NodeRecord } from '../../contracts/graph';
import type { ResolverContext, ResolverEntry } from '../../contracts/plugins';
import { validateDB } from '../../engine/surface/requestContext';
import { schemaToGraphQLType } from '../../engine/surface/types';
import { getAuthFromSyncContext } from '../../service/auth/authData';

const FIELD = 'shareUrl';
const publicSince = ({ NodeFields }: NodeRecord): number | null =>
  (NodeFields.Attributes as { Share?: { shareDate?: number | null } } | undefined)?.Share?.shareDate || null;

/** Gets the address by publishing the note, which is the only way. The note is public already. */
async function fetchShareUrl(
  context: ResolverContext,
  note: NodeRecord,
  syncContext: string,
): Promise<string | null> {
  const since = publicSince(note);
  if (!since) return null;
  const { trc, thriftComm } = context;
  const db = validateDB(context);
  const { token, urls } = await getAuthFromSyncContext(trc, db.storage, syncContext);
  const store = thriftComm.getNoteStore(urls.noteStoreUrl);
  // Another device may have made the note private: asking for the address would publish it again.
  const { attributes } = await store.getNoteWithResultSpec(trc, token, note.id, {});
  if (!attributes?.shareDate) return null;
  try {
    const url = await store.publishNoteLink(trc, token, note.id);
    await db.transactSyncedStorage(trc, 'cacheShareUrl', (tx) =>
      tx.setNodeCachedField(trc, note, FIELD, url, { 'Attributes.Share.shareDate': since }),
    );
    return url;
  } catch (error) {
    if (error instanceof AuthError && error.errorCode === 'PERMISSION_DENIED') return null;
    throw error;
  }
}

export const ShareUrlResolver = (): Record<string, ResolverEntry> => ({
  'Note.shareUrl': {
    type: schemaToGraphQLType('string?'),
    args: {},
    async resolve({ id }: { id: string }, _args: never, context) {
      const ref = { id, type: CoreEntityTypes.Note };
      const cached = await validateDB(context).getNodeCachedField(context, ref, FIELD, (note, syncContext) =>
        fetchShareUrl(context, note, syncContext),
      );
      return cached?.values[FIELD] ?? null;
    },
  },
});
