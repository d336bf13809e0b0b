import { useMemo } from 'react';
import { Priority } from '../../../core/priority';
import { gql, useDelay, useSubscription } from '../../data';

/** The first screens come first. */
const START_DELAY_MS = 5000;

const notebookIdsQuery = gql('{ Notebooks(pageInfo: { pageSize: 2147483647 }) { list { id } } }');
const markedForOfflineNotebooksQuery = gql(
  '{ NotebooksMarkedForOffline(pageInfo: { pageSize: 2147483647 }) { list { id contentDownloaded childrenCount } } }',
);
const keepsAllQuery = gql('{ KeepsAllNotebooksOffline }');

export interface OfflineNotebookEntry {
  id: string;
  /** The data layer keeps the notebook on the device. */
  markedForOffline: boolean;
  childrenCount: number;
  contentDownloaded?: boolean | null;
}

export interface OfflineNotebooks {
  /** Every notebook of the account. */
  list: readonly OfflineNotebookEntry[];
  /** As the last run of the app has left it. */
  keptAll: boolean;
}

/** What is kept on the device; nothing until that is known. */
export function useOfflineNotebooks(): OfflineNotebooks | undefined {
  const options = { priority: Priority.LOW, skip: !useDelay(START_DELAY_MS) };
  const { data: notebooks } = useSubscription(notebookIdsQuery, undefined, options);
  const { data: marked } = useSubscription(markedForOfflineNotebooksQuery, undefined, options);
  const { data: keptAll } = useSubscription(keepsAllQuery, undefined, options);
  return useMemo(() => {
    if (!notebooks || !marked || keptAll === undefined) return undefined;
    const markedById = new Map(marked.map((entry) => [entry.id, entry]));
    const list = notebooks.map(({ id }) => {
      const entry = markedById.get(id);
      return entry ? { ...entry, markedForOffline: true } : { id, childrenCount: 0, markedForOffline: false };
    });
    return { list, keptAll };
  }, [notebooks, marked, keptAll]);
}
