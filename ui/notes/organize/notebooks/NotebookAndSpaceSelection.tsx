/*
 * Joins two live queries, one for spaces with their notebooks and one for stacks and notebooks by
 * label, into a single picker. Once both have answered, placesOf splits the results into spaces
 * and other places, and rowsOf turns each group into rows for the current search text, chosen id
 * and open places. The search text and two separate sets of toggled ids are state here; the screen
 * reports typing, presses and toggles back.
 */
import { useMemo, useState } from 'react';
import {
  IndexOrderType,
  StackedNotebookListQuery,
  StackedNotebookSortField,
  useSubscription,
} from '../../../data';
import { useExpandedIds } from '../../../kit';
import { FailedList } from '../../lists/RowsToCome';
import { type ContainerItem, placesOf, rowsOf, spaceSectionKey } from './containerSections';
import { spacesWithNotebooksQuery } from './documents';
import { NotebookAndSpaceSelectionScreen } from './NotebookAndSpaceSelectionScreen';

/**
 * Lives outside the component, so the subscription gets the same object on each render.
 */
const byLabel = { sortField: StackedNotebookSortField.Label, sortOrder: IndexOrderType.Asc };

interface Props {
  selectedOptionID?: string;
  onPressRow(id: string, label: string, kind: 'notebook' | 'space'): void;
  /** Disables places where the user may not add notes. */
  allowDisable?: boolean;
  initialExpandedContainers?: Iterable<string>;
  createNewNotebookItem?: ContainerItem;
  createNewSpaceItem?: ContainerItem;
}
/** One notebook or space of the account, found by its name or by where it is. */
export function NotebookAndSpaceSelection({
  selectedOptionID: selectedID,
  onPressRow,
  allowDisable = false,
  initialExpandedContainers,
  createNewNotebookItem,
  createNewSpaceItem,
}: Props) {
  const { data: spaces, error: spacesError } = useSubscription(spacesWithNotebooksQuery);
  const { data: stackedNotebooks, error } = useSubscription(StackedNotebookListQuery, byLabel);
  const places = useMemo(
    () => spaces && stackedNotebooks && placesOf({ spaces, stackedNotebooks }),
    [spaces, stackedNotebooks],
  );
  const [searchText, setSearchText] = useState('');
  const browsing = useExpandedIds(initialExpandedContainers);
  /**
   * While searching, places with a match start open. This holds those that the user has opened or closed since, for each
   * search text.
   */
  const turned = useExpandedIds();
  // The text is part of the key, so a stack closed under "rec" starts open again under "reci".
  const inSearch = (id: string) => `${searchText}\n${id}`;
  // An error matters only while there is nothing to show; with both results at hand the list
  // stays.
  if (!places && (spacesError || error)) return <FailedList />;

  // In a search, an id in turned reverses the start: a stack with a match starts true, one toggle
  // makes it true !== true, and it closes. Without a search startsOpen is ignored.
  const isExpanded = (id: string, startsOpen: boolean) =>
    searchText ? startsOpen !== turned.isExpanded(inSearch(id)) : browsing.isExpanded(id);
  const shown = { searchText, selectedID, isExpanded };
  // The rows that make a new place go first and bypass rowsOf, so a search doesn't filter them
  // out.
  const sections = [
    { key: spaceSectionKey, first: createNewSpaceItem, places: places?.spaces },
    { key: 'notebookSection', first: createNewNotebookItem, places: places?.others },
  ].map(({ key, first, places = [] }) => ({
    key,
    data: [...(first ? [first] : []), ...rowsOf(places, shown)],
  }));
  return (
    <NotebookAndSpaceSelectionScreen
      sections={places ? sections : []}
      searchText={searchText}
      allowDisable={allowDisable}
      onSearchTextChange={setSearchText}
      onToggleExpand={(id) =>
        searchText ? turned.toggleExpanded(inSearch(id)) : browsing.toggleExpanded(id)
      }
      onPressRow={onPressRow}
    />
  );
}
