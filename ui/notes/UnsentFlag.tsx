import { createContext, type ReactNode, useContext, useMemo } from 'react';
import { gql, Priority, useSubscription } from '../data/client';
import { SyncStatus, SyncStatusIndicator } from '../kit';
import { NoteListRowsCommonContext } from './RowsCommon';

const unsentChangesQuery = gql('{ UnsentChanges { nodes isSetAside } }');

/** Each thing with changes that the service doesn't have yet; true when these have failed several times. */
const UnsentContext = createContext<ReadonlyMap<string, boolean>>(new Map());

/** Follows for all rows of a list together what is still on its way. */
export function UnsentChangesProvider({ children }: { children: ReactNode }) {
  const { data } = useSubscription(unsentChangesQuery, {}, Priority.LOW);
  const unsent = useMemo(() => {
    const found = new Map<string, boolean>();
    for (const { nodes, isSetAside } of data ?? [])
      for (const id of nodes) found.set(id, found.get(id) || isSetAside);
    return found;
  }, [data]);
  return <UnsentContext.Provider value={unsent}>{children}</UnsentContext.Provider>;
}

/** Marks in the corner of its row a note that the service doesn't have as it is here. */
export function UnsentFlag({ id }: { id: string }) {
  const isSetAside = useContext(UnsentContext).get(id);
  const { isInternetReachable } = useContext(NoteListRowsCommonContext);
  if (isSetAside === undefined) return null;
  const status = !isInternetReachable ? 'Offline' : isSetAside ? 'Error' : 'Syncing';
  return <SyncStatusIndicator status={SyncStatus[status]} />;
}
