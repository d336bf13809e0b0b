import { Priority } from '../../../core/priority';
import { gql, useSubscription } from '../../data';

const notebookNotesDownloadedQuery = gql(
  'query NotesInNotebook($id: String!) { Notebook(id: $id) { children { ... on Note { contentDownloaded } } } }',
);

/**
 * How much of a notebook that is kept on the device has arrived, in percent; -100 while it has no notes. Undefined for
 * any other notebook.
 */
export function useNotebookDownloadProgress(
  notebookId: string,
  markedForOffline: boolean | null | undefined,
): number | undefined {
  const { data: notes = [] } = useSubscription(
    notebookNotesDownloadedQuery,
    { id: notebookId },
    { priority: Priority.LOW, skip: markedForOffline !== true },
  );
  if (!markedForOffline) return undefined;
  return notes.length ? (100 * notes.filter((note) => note.contentDownloaded).length) / notes.length : -100;
}
