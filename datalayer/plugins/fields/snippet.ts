/** The first words of a note, for the rows of lists. */
import { createLogger } from '../../../core/logger';
import { isStashEmpty } from '../../../core/stash';
import { qdmlToSnippet, SNIPPET_LENGTH } from '../../../qdml';
import { CoreEntityTypes } from '../../contracts/constants';
import type { NodeRecord } from '../../contracts/graph';
import type { ResolverContext, ResolverEntry } from '../../contracts/plugins';
import { storeOf, validateDB } from '../../engine/surface/requestContext';
import { schemaToGraphQLArgs, schemaToGraphQLType } from '../../engine/surface/types';
import { snippetOfTasks } from '../../model/belongings';
import { readerOver } from '../../model/containers';
import { decodeAuthData } from '../../service/auth/authData';
import { fetchAndCacheSnippets } from '../../sync/chunks';

const logger = createLogger('vellora:snippets');
/** Rows appear together, so their snippets are fetched together. */
const GATHERING_MS = 30;

interface Batch {
  ids: Set<string>;
  done: Promise<Map<string, string>>;
}
const batches = new Map<string, Batch>();

function fetchSnippet(
  context: ResolverContext,
  id: string,
  syncContext: string,
): Promise<Map<string, string>> {
  const { trc, thriftComm } = context;
  const db = validateDB(context);
  let batch = batches.get(syncContext);
  if (!batch) {
    const ids = new Set<string>();
    const done = new Promise<void>((go) => setTimeout(go, GATHERING_MS)).then(async () => {
      batches.delete(syncContext);
      const metadata = await db.getSyncContextMetadataWithoutGraphQLContext(trc, syncContext);
      if (!metadata?.authToken) return new Map<string, string>();
      const auth = decodeAuthData(metadata.authToken);
      return fetchAndCacheSnippets(trc, thriftComm, auth, [...ids], (t, name, body) =>
        db.transactSyncedStorage(t, name, body),
      );
    });
    batches.set(syncContext, (batch = { ids, done }));
  }
  batch.ids.add(id);
  return batch.done;
}

/**
 * The snippet comes from the text if that is on the device, else from the service. Until it is known, the row shows a
 * placeholder. If the text has no words, the note's tasks stand for them.
 */
export const SnippetResolver = (): Record<string, ResolverEntry> => ({
  'Note.snippet': {
    type: schemaToGraphQLType('string?'),
    args: schemaToGraphQLArgs({ around: 'string[]?' }),
    async resolve(note: NodeRecord, { around }: { around?: string[] | null }, context) {
      const db = validateDB(context);
      const { id } = note;
      const ref = { id, type: CoreEntityTypes.Note };
      const text = await db.getNodeCachedField(context, ref, 'content.content');
      const content = text?.isStale ? null : text?.values['content.content'];
      const ofTasks = () =>
        // Most notes have none.
        isStashEmpty(note.outputs.tasks)
          ? ''
          : snippetOfTasks(context.trc, readerOver(storeOf(context).combined, context.watcher), note);
      if (typeof content === 'string')
        return qdmlToSnippet(content, SNIPPET_LENGTH, around ?? []) || ofTasks();
      try {
        const cached = await db.getNodeCachedField(
          context,
          ref,
          'snippet',
          async ({ version }, syncContext) => {
            // Notes that the service doesn't know yet have their text here.
            if (!version) return '';
            return (await fetchSnippet(context, id, syncContext)).get(id) ?? '';
          },
        );
        const snippet = cached?.values.snippet ?? null;
        return snippet === '' ? await ofTasks() : snippet;
      } catch (error) {
        logger.info(`No snippet of ${id} for now`, error);
        return null;
      }
    },
  },
});
