/** The rows of each section, as they follow the data. */
import { useMemo } from 'react';
import {
  allTagsWithHierarchyQuery,
  collectionListSpacesQuery,
  IndexOrderType,
  isMemberOf,
  notebooksListWorkSpacesQuery,
  Priority,
  StackedNotebookListQuery,
  StackedNotebookSortField,
  shortcutsQuery,
  UserPreferenceKeys,
  useLogErrorOnce,
  usePreference,
  useSubscription,
  WorkspaceSortField,
} from '../../data';
import { type Measurement, useSubscriptionWithMeasurement } from '../../data/measurements';
import { type ExpansionMap, flattenWithExpandedChildren, notebookRows, shortcutRows, tagRows } from './rows';

const order = { sortOrder: IndexOrderType.Asc };
const failed = 'Query failed:';

/**
 * The caller must keep the identity of expanded while it is unchanged, or the rows are rebuilt at
 * every render.
 */
export function useShortcutsSubscription(expanded: ExpansionMap, parentMeasurement?: Measurement) {
  const options = { parentMeasurement, params: ({ count }: { count: number }) => ({ count }) };
  const { data, errors } = useSubscriptionWithMeasurement(options, shortcutsQuery).result;
  useLogErrorOnce(errors, failed);
  // An empty answer counts as known, which sets it apart from no answer yet. An error counts as a
  // failure only without data, so rows that are already there stay.
  return useMemo(() => {
    const rows = shortcutRows(data?.list ?? []);
    return {
      rows: flattenWithExpandedChildren(rows, expanded),
      isKnown: !!data,
      hasFailed: !data && !!errors?.length,
    };
  }, [data, errors, expanded]);
}

export function useNotebooksSubscription(expanded: ExpansionMap) {
  const areAllShown = usePreference(UserPreferenceKeys.NotebooksInsideSpacesShown, Boolean);
  // Which notebooks lie in spaces matters only while not all are shown, so otherwise the query is
  // skipped.
  const { data: places } = useSubscription(notebooksListWorkSpacesQuery, undefined, { skip: areAllShown });
  const { data, errors } = useSubscription(StackedNotebookListQuery, {
    ...order,
    sortField: StackedNotebookSortField.Label,
  });
  useLogErrorOnce(errors, failed);
  const rows = useMemo(() => {
    // Keeps the ids with inWorkspace set: a (true) and b (false) give {a}. Until places arrives
    // the set is empty, and the test below is false for every notebook.
    const inSpaces = new Set(places?.flatMap(({ id, inWorkspace }) => (inWorkspace ? [id] : [])));
    return notebookRows(data ?? [], (id) => !areAllShown && inSpaces.has(id));
  }, [data, places, areAllShown]);
  // Kept apart from the memo above, so that expanding a row flattens the rows again without
  // rebuilding them.
  return useMemo(() => flattenWithExpandedChildren(rows, expanded), [rows, expanded]);
}

/**
 * Unlike the hooks above, this takes the set of ids itself and leaves the expansion to tagRows.
 */
export function useTagsSubscription(expanded: ReadonlySet<string>) {
  const { data, errors } = useSubscription(allTagsWithHierarchyQuery, undefined, { priority: Priority.LOW });
  useLogErrorOnce(errors, failed);
  return useMemo(() => tagRows(data ?? [], expanded), [data, expanded]);
}

export function useSpacesSubscription(isBusiness: boolean) {
  const { data, errors } = useSubscription(
    collectionListSpacesQuery,
    { ...order, sortField: WorkspaceSortField.Label },
    { skip: !isBusiness },
  );
  useLogErrorOnce(errors, failed);
  // Spaces that fail isMemberOf are left out. The rest form a flat list, so there is nothing to
  // expand.
  return useMemo(
    () => (data ?? []).filter(isMemberOf).map(({ id, type }) => ({ id, type, nestingLevel: 0 })),
    [data],
  );
}
