/*
 * Lists the trash and narrows it while there are words in its search bar. The notes come from one
 * subscription, the names to search by from a second one that is skipped until something is typed.
 * Without words the list keeps the order of its query; with words it is filtered and sorted by
 * name. The title counts the whole trash and not the matches, and is left out while the search bar
 * has the focus.
 */
import { useMemo, useState } from 'react';
import {
  includeCompare,
  namesInTrashQuery,
  notesQueryNoPagination,
  standardCompare,
  useSubscription,
} from '../../data';
import { listedNameOf } from '../../data/noteNames';
import { I18NTable, translate } from '../../i18n';
import { SearchInputBar, useNavigation } from '../../kit';
import { useNoteListQueryFilters, useTrashNoteListQuerySorts } from '../listQuery';
import { useKeptData } from '../useKeptData';
import { TrashEmptyState } from './EmptyNotes';
import { type ContainerListProps, NoteListFrame, NoteListTitle } from './NoteListFrame';

/** Searches and sorts by the names that are shown, whatever the order of the trash is. */
function findByName<T extends { id: string; label?: string }>(
  notes: readonly T[],
  words: string,
  names: ReadonlyMap<string, string>,
): T[] {
  // A note that isn't in `names` goes by its stored label, so the search works before the names
  // have come.
  const nameIn = ({ id, label = '' }: T) => names.get(id) ?? label;
  // `filter` makes a new array, so sorting in place doesn't disturb the list that the subscription
  // holds.
  return notes
    .filter((note) => includeCompare(nameIn(note), words))
    .sort((a, b) => standardCompare(nameIn(a), nameIn(b)));
}

export function TrashNoteList(list: Omit<ContainerListProps, 'containerId'>) {
  const variables = { sorts: useTrashNoteListQuerySorts(), filters: useNoteListQueryFilters(true) };
  const { data, ...subscription } = useKeptData(useSubscription(notesQueryNoPagination, variables));
  const all = data?.list;
  const [words, setWords] = useState('');
  // Until the shown names are loaded, the stored titles are used.
  const { data: named } = useSubscription(namesInTrashQuery, undefined, { skip: !words });
  const names = useMemo(() => new Map(named?.map((note) => [note.id, listedNameOf(note)])), [named]);
  const found = useMemo(() => (all && words ? findByName(all, words, names) : all), [all, words, names]);
  const isSearching = useNavigation<'NoteList'>().getParam('isSearchBarFocus', false);
  return (
    <NoteListFrame
      {...list}
      noteSubscription={{ ...subscription, data: found }}
      EmptyState={<TrashEmptyState />}
      ListHeader={
        isSearching ? null : (
          <NoteListTitle title={translate(I18NTable.Collections, 'trash')} count={all?.length} />
        )
      }
      searchInputBar={() => (
        <SearchInputBar
          placeholder={translate(I18NTable.NoteList, 'trashSearchPlaceholder')}
          elementLabel={words}
          onChangeText={setWords}
          shouldRenderSearchBarMockTouchable
        />
      )}
    />
  );
}
