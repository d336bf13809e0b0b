import { useMemo, useState } from 'react';
import { includeCompare, notesQueryNoPagination, standardCompare, useSubscription } from '../../data';
import { I18NTable, translate } from '../../i18n';
import { SearchInputBar, useNavigation } from '../../kit';
import { useNoteListQueryFilters, useTrashNoteListQuerySorts } from '../listQuery';
import { useKeptData } from '../useKeptData';
import { TrashEmptyState } from './EmptyNotes';
import { type ContainerListProps, NoteListFrame, NoteListTitle } from './NoteListFrame';

/** By title, whatever the order of the trash is. */
const findByTitle = <T extends { label?: string }>(notes: readonly T[], words: string): T[] =>
  notes
    .filter(({ label }) => includeCompare(label ?? '', words))
    .sort((a, b) => standardCompare(a.label ?? '', b.label ?? ''));

export function TrashNoteList(list: Omit<ContainerListProps, 'containerId'>) {
  const variables = { sorts: useTrashNoteListQuerySorts(), filters: useNoteListQueryFilters(true) };
  const { data, ...subscription } = useKeptData(useSubscription(notesQueryNoPagination, variables));
  const all = data?.list;
  const [words, setWords] = useState('');
  const found = useMemo(() => (all && words ? findByTitle(all, words) : all), [all, words]);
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
