import { createContext, type ReactNode, useContext, useEffect, useMemo } from 'react';
import { Priority, useSubscription } from '../data/client';
import { unsentChangesQuery } from '../data/documents';
import { SyncStatus, SyncStatusIndicator, useLatest } from '../kit';
import { NoteListRowsCommonContext } from './RowsCommon';

/** Each thing with changes that the service doesn't have yet; true when these have failed several times. */
const UnsentContext = createContext<ReadonlyMap<string, boolean>>(new Map());

/** Follows for all rows of a list together what is still on its way. */
export function UnsentChangesProvider({ children }: { children: ReactNode }) {
  const { data } = useSubscription(unsentChangesQuery, {}, { priority: Priority.LOW });
  const unsent = useMemo(() => {
    const found = new Map<string, boolean>();
    for (const { nodes, isSetAside } of data ?? [])
      for (const id of nodes) found.set(id, found.get(id) || isSetAside);
    return found;
  }, [data]);
  return <UnsentContext.Provider value={unsent}>{children}</UnsentContext.Provider>;
}

/** Marks in the corner of its row a note that the service doesn't have as it is here. `onSent` hears of the end of that. */
export function UnsentFlag({ id, onSent }: { id: string; onSent?: () => void }) {
  const isSetAside = useContext(UnsentContext).get(id);
  const isUnsent = isSetAside !== undefined;
  const latestOnSent = useLatest(onSent);
  useEffect(() => {
    if (isUnsent) return () => latestOnSent.current?.();
  }, [isUnsent, latestOnSent]);
  const { isInternetReachable } = useContext(NoteListRowsCommonContext);
  if (isSetAside === undefined) return null;
  const status = !isInternetReachable ? 'Offline' : isSetAside ? 'Error' : 'Syncing';
  return <SyncStatusIndicator status={SyncStatus[status]} />;
}
