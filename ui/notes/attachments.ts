import { gql } from '../data/client';
import { host } from '../kit';

export const noteEditorAllAttachmentsQuery = gql(
  'query NoteAttachments($id: String!) { Note(id: $id) { attachments { data { url } } } }',
);

/** The addresses of the note's files that aren't on the device yet. */
export async function missingAttachments(noteID: string): Promise<string[]> {
  const attachments = (await noteEditorAllAttachmentsQuery.execute({ id: noteID })) ?? [];
  const missing: string[] = [];
  for (const { data } of attachments)
    if (data.url && !(await host().resourceCache.isItemCachedForURL(data.url))) missing.push(data.url);
  return missing;
}
/** Ends when all of them are on the device, or with the first failure when none is on its way any more. */
export async function fetchFiles(urls: readonly string[]): Promise<void> {
  const fetched = await Promise.allSettled(urls.map((url) => host().resourceCache.getBlob(url)));
  const failed = fetched.find((result) => result.status === 'rejected');
  if (failed) throw failed.reason;
}
