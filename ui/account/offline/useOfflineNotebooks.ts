import { useMemo } from 'react';
import { Priority } from '../../../core/priority';
import { gql, useDelay, useSubscription } from '../../data';

/** The first screens come first. */
const START_DELAY_MS = 5000;

const notebookIdsQuery = gql('{ Notebooks(pageInfo: { pageSize: 2147483647 }) { list { id } } }');
const markedForOfflineNotebooksQuery = gql(
  '{ NotebooksMarkedForOffline(pageInfo: { pageSize: 2147483647 }) { list { id contentDownloaded childrenCount } } }',
);

export interface OfflineNotebookEntry {
  id: string;
  /** The data layer keeps the notebook on the device. */
  markedForOffline: boolean;
  childrenCount: number;
  contentDownloaded?: boolean | null;
}

/** Every notebook of the account and whether it is kept offline; nothing until that is known. */
export function useOfflineNotebooks(): readonly OfflineNotebookEntry[] | undefined {
  const options = { priority: Priority.LOW, skip: !useDelay(START_DELAY_MS) };
  const { data: notebooks } = useSubscription(notebookIdsQuery, undefined, options);
  const { data: marked } = useSubscription(markedForOfflineNotebooksQuery, undefined, options);
  return useMemo(() => {
    if (!notebooks || !marked) return undefined;
    const markedById = new Map(marked.map((entry) => [entry.id, entry]));
    return notebooks.map(({ id }) => {
      const entry = markedById.get(id);
      return entry ? { ...entry, markedForOffline: true } : { id, childrenCount: 0, markedForOffline: false };
    });
  }, [notebooks, marked]);
}
