/**
 * Data that apps keep with a note or a file, such as the strokes of a drawing. The service stores it as texts by key.
 */
import { NotFoundError } from '../../core/errors';
import { CoreEntityTypes } from '../contracts/constants';
import type { Plugin, ResolverEntry } from '../contracts/plugins';
import type { AsyncNoteStore } from '../contracts/stores';
import { validateDB } from '../engine/surface/requestContext';
import { operation, schemaToGraphQLType } from '../engine/surface/types';
import { decodeAuthData } from '../service/auth/authData';

function entryQuery(
  name: string,
  type: string,
  read: (
    store: AsyncNoteStore,
    ...args: Parameters<AsyncNoteStore['getNoteApplicationDataEntry']>
  ) => Promise<string>,
): ResolverEntry {
  return operation(
    schemaToGraphQLType({ value: 'string?' }, `${name}Result`),
    { id: 'ID', key: 'string' },
    async ({ id, key }, context) => {
      const db = validateDB(context);
      if (!id) throw new NotFoundError(id, 'Missing node id argument');
      const { node, syncContext } = await db.getNodeWithContext(context, { id, type });
      if (!node) throw new NotFoundError(id, 'Node not found');
      // The node's account decides: a file in a shared notebook is read with that notebook's token.
      const metadata = syncContext && (await db.getSyncContextMetadata(context, syncContext));
      if (!metadata) throw new Error('Unable to find metadata for node');
      const { token, urls } = decodeAuthData(metadata.authToken ?? '');
      const noteStore = context.thriftComm.getNoteStore(urls.noteStoreUrl);
      return { value: await read(noteStore, context.trc, token, id, key) };
    },
  );
}

const noteGetApplicationDataEntry = entryQuery(
  'noteGetApplicationDataEntry',
  CoreEntityTypes.Note,
  (noteStore, ...args) => noteStore.getNoteApplicationDataEntry(...args),
);
const attachmentGetApplicationDataEntry = entryQuery(
  'attachmentGetApplicationDataEntry',
  CoreEntityTypes.Attachment,
  (noteStore, ...args) => noteStore.getResourceApplicationDataEntry(...args),
);

export const getApplicationDataPlugin = (): Plugin => ({
  name: 'applicationdata',
  defineQueries: () => ({ noteGetApplicationDataEntry, attachmentGetApplicationDataEntry }),
});
