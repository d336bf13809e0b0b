/*
 * Shows the account's notebooks and stacks with a search field and a count. Preferences choose the
 * sort order of the query and whether notebooks inside spaces are left out; notebookRows then
 * turns the result into rows for the search text and the open stacks. A press on a row ends any
 * search before it navigates, to the notebook itself or to the notes of the stack. Until the data
 * is there the list is empty and the count is missing.
 */
import { useMemo, useState } from 'react';
import type { Screen } from '../../../app/navigation/routes';
import { useShowNotebook, useShowNoteList } from '../../../app/shell/accessors';
import { useBar } from '../../../app/shell/useBar';
import {
  NoteListQuery,
  notebookOrderOf,
  notebooksListWorkSpacesQuery,
  StackedNotebookListQuery,
  UserPreferenceKeys,
  useNotebookListOrderPreference,
  useNotebookListSortPreference,
  usePreference,
  useSubscription,
} from '../../../data';
import { I18NTable, textsOf, translate } from '../../../i18n';
import {
  ListSectionHeader,
  SearchInputBar,
  useExpandedIds,
  useNavigation,
  usePlaceRowHeight,
} from '../../../kit';
import { recordNotebookViewEvent } from '../../lists/viewEvent';
import { TitledList } from '../../TitledList';
import { NotebookListNavigationButtons } from './NotebookListNavigationButtons';
import { NotebookListRow, type PressedNotebookItem } from './NotebookListRow';
import { notebookRows } from './notebookRows';
import { recordStackViewEvent } from './stackViewEvent';

const text = textsOf('Notebooks');

/** As the user has sorted them, with those of spaces only if he wants them. */
function useNotebooks() {
  const { field: sortField } = notebookOrderOf(useNotebookListSortPreference());
  const sortOrder = useNotebookListOrderPreference();
  const areAllShown = usePreference(UserPreferenceKeys.NotebooksInsideSpacesShown, Boolean);
  const { data, error } = useSubscription(StackedNotebookListQuery, { sortField, sortOrder });
  // The places serve only to filter out notebooks in spaces, so the query is skipped when those
  // are shown.
  const { data: places } = useSubscription(notebooksListWorkSpacesQuery, undefined, { skip: areAllShown });
  const notebooks = useMemo(() => {
    // This must come before places is used: with the query skipped, places may never arrive, and
    // the list would wait for it.
    if (areAllShown) return data;
    const inSpaces = new Set(places?.flatMap(({ id, inWorkspace }) => (inWorkspace ? [id] : [])));
    // Undefined until both results are there, so that notebooks in spaces don't appear briefly and
    // vanish again.
    return places && data?.filter(({ id }) => !inSpaces.has(id));
  }, [data, places, areAllShown]);
  // With data at hand, an error leaves the list on screen.
  return { notebooks, hasFailed: !!error && !data };
}

export const NotebookList: Screen = () => {
  const navigation = useNavigation<'NotebookList'>();
  useBar({
    title: translate(I18NTable.Collections, 'notebooks'),
    hasLargeTitle: true,
    buttons: <NotebookListNavigationButtons />,
  });
  const showNotebook = useShowNotebook();
  const showNoteList = useShowNoteList();
  const height = usePlaceRowHeight();
  const [search, setSearch] = useState('');
  // Starts without ids, so stacks are folded until the user opens them.
  const { isExpanded, toggleExpanded } = useExpandedIds();
  const { notebooks, hasFailed } = useNotebooks();
  const rows = useMemo(
    () => notebooks && notebookRows(notebooks, { search, isExpanded }),
    [notebooks, search, isExpanded],
  );

  // Kept in the route's parameters, not in state, so it can be set while no text has been typed.
  const isSearching = navigation.getParam('isSearchBarFocus', false);
  const open = ({ id, type, isPartialNotebook }: PressedNotebookItem) => {
    // Either is enough: the search bar may have the focus with nothing typed, or text may remain
    // after the focus is gone.
    if (isSearching || search) {
      setSearch('');
      navigation.setParams({ isSearchBarFocus: false });
    }
    if (type === 'Notebook') {
      // The row adds isPartialNotebook from its own query, because the list's items don't carry
      // it.
      showNotebook(id, isPartialNotebook);
      recordNotebookViewEvent('notebook-list>notebook', id);
    } else {
      showNoteList(NoteListQuery.notesInStackQuery(id));
      recordStackViewEvent('notebooks-kingdom>stack');
    }
  };

  // Without a search the count is taken from the notebooks, not the rows, because a folded stack
  // hides its contents: Home with Garden inside, and Travel, give 2 although Garden isn't drawn.
  // Stacks themselves don't count. In a search, the notebooks among the rows are counted.
  const count = (search ? rows : notebooks)?.filter(({ type }) => type === 'Notebook').length;
  return (
    <TitledList
      title={translate(I18NTable.Collections, 'notebooks')}
      header={
        <>
          <SearchInputBar
            elementLabel={search}
            placeholder={text('notebookSearchPlaceholder')}
            shouldRenderSearchBarMockTouchable
            onChangeText={setSearch}
          />
          {count !== undefined && <ListSectionHeader title={text('notebooksCount', { N: count })} />}
        </>
      }
      data={rows ?? []}
      keyOf={({ id }) => id}
      rowHeight={height}
      renderItem={(item, index) => (
        <NotebookListRow
          item={item}
          isLast={index + 1 === rows?.length}
          onPress={open}
          onExpand={({ id }) => toggleExpanded(id)}
        />
      )}
      hasFailed={hasFailed}
    />
  );
};
