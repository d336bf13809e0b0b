/*
 * Offers a list to choose a note from: while the search text is blank it holds the stacks,
 * notebooks and spaces that contain notes, otherwise the notes whose title matches. Three
 * subscriptions feed the places and a fourth feeds the notes, and both kinds are brought into one
 * row shape for `LocationList`. Only the typed text lives here. The chosen note and the open
 * places belong to the caller: they come in as props, and changes go back through
 * `setSelectedNote` and `resetSelectedItem`.
 */
import { useMemo, useState } from 'react';
import { ActivityIndicator, Keyboard, Pressable, StyleSheet, View } from 'react-native';
import { useShowNewNoteEditor } from '../../app/shell/accessors';
import {
  IndexOrderType,
  includeCompare,
  NoteCreateType,
  NoteFilterField,
  NoteSortField,
  notesQueryNoPagination,
  useNamesOfUntitled,
  usePullToRefreshControl,
  useSubscription,
} from '../../data';
import { I18NTable, textsOf, translate } from '../../i18n';
import {
  EmptyStateContent,
  HalcyonText,
  HeaderLarge,
  type Location,
  LocationList,
  NewNoteIcon,
  SearchInput,
  space,
  useNavigation,
  useScrollUpdatingNavigationHeaderCallback,
  useTheme,
  useTraitCollection,
} from '../../kit';
import { looseNotebooksQuery, spacesWithNotebooksQuery, stacksWithNotebooksQuery } from './documents';

const text = textsOf('Home');
/**
 * Kept outside the component, so that each render passes the same object as query variables.
 * Search hits keep this order by label, because the later steps only map and filter.
 */
const notesByTitle = {
  sorts: [{ field: NoteSortField.Label, order: IndexOrderType.Asc }],
  filters: [{ field: NoteFilterField.InTrash, match: { boolean: false } }],
};

interface SearchProps {
  noteName: string;
  onChangeText(text: string): void;
  autoFocus?: boolean;
}
const SelectNoteSearchInput = ({ noteName, onChangeText, autoFocus }: SearchProps) => (
  <SearchInput
    searchRequest={noteName}
    onChangeText={onChangeText}
    placeholder={text('selectPinnedSearchPlaceholder')}
    maxLength={50}
    autoFocus={autoFocus}
    showMagnifyingGlass
    showCancelButton={noteName !== ''}
    onCancel={() => {
      Keyboard.dismiss();
      // Goes through the same callback as typing, so clearing the field also drops a choice made
      // among the hits.
      onChangeText('');
    }}
    onSubmitEditing={() => Keyboard.dismiss()}
  />
);

function NewNoteButton({ onPressNewNote }: { onPressNewNote?: () => void }) {
  const { primaryColor } = useTheme();
  const showNewNoteEditor = useShowNewNoteEditor();
  // Reaches the editor only when the caller gave no `onPressNewNote`; a handler from the caller
  // replaces the editor call altogether.
  const event = { category: 'note', action: NoteCreateType.CreateText, label: 'main-nav>new-note' };
  return (
    <Pressable
      role="button"
      onPress={onPressNewNote ?? (() => void showNewNoteEditor({ noteViewEvent: event }))}
      style={styles.newNote}
    >
      <NewNoteIcon />
      <HalcyonText look="name" style={{ color: primaryColor }}>
        {translate(I18NTable.MainNavigation, 'newNoteButtonTitle')}
      </HalcyonText>
    </Pressable>
  );
}

interface SelectNoteListProps {
  selectedNoteId?: string;
  setSelectedNote(noteId: string, label: string, notebookId?: string): void;
  resetSelectedItem(): void;
  expandedNotebookId?: string;
  expandedStackId?: string;
  expandedSpaceId?: string;
  pinnedNoteId?: string;
  headerTitle: string;
  disableViewOnlyNotes?: boolean;
  isNewNoteButtonEnabled?: boolean;
  onPressNewNote?: () => void;
}

/** The stacks, notebooks and spaces that hold notes, or those notes whose title is searched for. */
export function SelectNoteList({
  selectedNoteId,
  setSelectedNote,
  resetSelectedItem,
  expandedNotebookId,
  expandedStackId,
  expandedSpaceId,
  pinnedNoteId,
  headerTitle,
  disableViewOnlyNotes = false,
  isNewNoteButtonEnabled = false,
  onPressNewNote,
}: SelectNoteListProps) {
  const { emptyStateAssets, list, primaryColor } = useTheme();
  const { isVerticalSizeCompact } = useTraitCollection();
  const stacks = useSubscription(stacksWithNotebooksQuery);
  const notebooks = useSubscription(looseNotebooksQuery);
  const spaces = useSubscription(spacesWithNotebooksQuery);
  // The raw text, blanks included, goes back into the field; only the trimmed `search` decides
  // what is queried and matched.
  const [typed, setTyped] = useState('');
  // A blank at the end is the beginning of another word.
  const search = typed.trim();
  // The text itself is not part of the query. Notes are fetched without pages and matched below,
  // so another letter changes no variables, and a blank search fetches nothing.
  const notes = useSubscription(notesQueryNoPagination, notesByTitle, { skip: !search });
  const names = useNamesOfUntitled(notes.data?.list);
  const loading = stacks.loading || notebooks.loading || spaces.loading;

  const places = useMemo(() => {
    // A missing count is taken as zero, which leaves the place out. A stack whose notebooks count
    // 0 and 0 is dropped, one with 0 and 2 stays. A space also stays for a single loose note.
    // Notebooks in a stack or space are skipped, since they would otherwise appear a second time
    // beside their parent.
    const hasNotes = (each: { childrenCount?: number }) => (each.childrenCount ?? 0) > 0;
    return [
      ...(stacks.data ?? []).filter((stack) => stack.notebooks.some(hasNotes)),
      ...(notebooks.data ?? []).filter((each) => !each.stack && !each.inWorkspace && hasNotes(each)),
      ...(spaces.data ?? []).filter(({ children }) =>
        children.some((child) => child.type === 'Note' || hasNotes(child)),
      ),
    ];
  }, [stacks.data, notebooks.data, spaces.data]);
  const locations = useMemo((): Location[] => {
    // A name from `names` wins over the stored label before the match is made, so a note is found
    // by the name under which it is listed.
    const all = notes.data?.list.map(({ id, label = '' }) => ({
      id,
      label: names.get(id) ?? label,
      type: 'Note',
    }));
    // Until the notes have arrived `all` is undefined and the list is empty, not filled with
    // places, so places never pass for search hits.
    const shown = search ? (all?.filter(({ label }) => includeCompare(label, search)) ?? []) : places;
    // Ids of all three kinds share one array; an entry that is undefined opens nothing, because
    // each row has an id.
    const open = [expandedStackId, expandedNotebookId, expandedSpaceId];
    // Each row but the last gets a divider: of three rows, those at 0 and 1.
    return shown.map(({ id, label, type }, at) => ({
      id,
      label,
      type: type as Location['type'],
      showDivider: at < shown.length - 1,
      canExpand: true,
      isExpanded: open.includes(id),
      expandedNotebookId,
    }));
  }, [search, notes.data, names, places, expandedStackId, expandedNotebookId, expandedSpaceId]);

  const follow = useScrollUpdatingNavigationHeaderCallback(useNavigation<'SelectNoteStack'>());
  const refresh = usePullToRefreshControl();
  // The field is left out while no place holds notes. It takes the focus on mounting only if text
  // is already in it, so opening the screen does not bring up the keyboard.
  const header = (
    <View style={{ paddingBottom: space.sm }}>
      {!isVerticalSizeCompact && <HeaderLarge title={headerTitle} />}
      {places.length > 0 && (
        <View style={styles.search}>
          <SelectNoteSearchInput
            noteName={typed}
            autoFocus={typed !== ''}
            onChangeText={(next) => {
              // Compares trimmed texts: going from "trip" to "trip " keeps the choice, going on to
              // "trips" clears it, as the chosen note may no longer be listed. `typed` is updated
              // in both cases.
              if (next.trim() !== search) resetSelectedItem();
              setTyped(next);
            }}
          />
        </View>
      )}
      {!loading && isNewNoteButtonEnabled && <NewNoteButton onPressNewNote={onPressNewNote} />}
    </View>
  );
  // The order of the cases in `empty` matters. The spinner stands for the three place queries
  // only. During a search the message about no results waits for `notes.data`, so it does not
  // flash up while notes are still on their way. The last two cases mean that there is truly
  // nothing to list.
  return (
    <LocationList
      testID="homeSelectPinnedNoteList"
      locations={locations}
      selectedNoteId={selectedNoteId}
      pinnedNoteId={pinnedNoteId}
      disableViewOnlyNotes={disableViewOnlyNotes}
      noteSearchStr={search}
      onSelectNote={setSelectedNote}
      header={header}
      refresh={refresh}
      onScroll={follow}
      contentContainerStyle={styles.content}
      empty={
        loading ? (
          <ActivityIndicator size="large" color={primaryColor} />
        ) : search ? (
          notes.data && (
            <HalcyonText look="body" style={[styles.nothingFound, { color: list.subtitleColor }]}>
              {translate(I18NTable.Search, 'searchNoResultsFound')}
            </HalcyonText>
          )
        ) : isNewNoteButtonEnabled ? (
          <EmptyStateContent
            image={emptyStateAssets.emptyNotesSrc()}
            mainText={translate(I18NTable.NoteList, 'emptyNoteListTitle')}
          />
        ) : (
          <EmptyStateContent
            image={emptyStateAssets.emptyPinnedWidgetSrc()}
            imageAccessibilityLabel={text('selectPinnedEmptyText')}
            mainText={text('selectPinnedEmptyText')}
          />
        )
      }
    />
  );
}

const styles = StyleSheet.create({
  /** The button that clears the field is higher. */
  search: { height: 40, marginTop: space.md, paddingHorizontal: space.lg },
  newNote: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.md,
    minHeight: 50,
    paddingHorizontal: space.lg,
  },
  content: { paddingBottom: space.xxxl },
  nothingFound: { alignSelf: 'center', paddingHorizontal: space.lg },
});
