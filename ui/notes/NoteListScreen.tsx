/*
 * Shows either all notes or the trash, as the query in the navigation says. One paginated
 * subscription feeds the list and the counts in the bar and the large title, so these agree. The
 * same data goes to the split view's effect, which can show a first note beside the list through
 * onShow, while a press by the user goes through onOpen.
 */
import { StyleSheet, View } from 'react-native';
import { useShowFirstItemInSplitViewDetailEffect } from '../app/split/SplitView';
import { notesQuery } from '../data/documents';
import { NoteListQueryType } from '../data/NoteListQuery';
import { I18NTable, textsOf, translate } from '../i18n';
import {
  EmptyStateContent,
  HeaderLarge,
  useNavigation,
  useSafeAreaInsets,
  useTheme,
  useTraitCollection,
} from '../kit';
import {
  queryInNavigation,
  useNoteListQueryFilters,
  useNoteListQuerySorts,
  useRefreshQuery,
  useTrashNoteListQuerySorts,
} from './listQuery';
import { NoteList } from './NoteList';
import { NoteListBar } from './NoteListBar';
import { isLoaded, usePaginatedNoteListSubscription } from './usePaginatedNoteListSubscription';

interface Props {
  onOpen(noteID: string): void;
  /** Shows a note that nobody has asked for, to be read. */
  onShow(noteID: string): void;
  /** The note stands beside the list. */
  isSplitMounted?: boolean;
}

const text = textsOf('NoteList');

/**
 * The picture comes from the theme at each render, so it follows a change of theme.
 */
function AllNotesEmptyState() {
  const { emptyStateAssets } = useTheme();
  return (
    <EmptyStateContent
      image={emptyStateAssets.emptyNotesSrc()}
      imageAccessibilityLabel={text('emptyNoteListImageAccessibilityLabel')}
      mainText={text('emptyNoteListTitle')}
      secondaryText={text('emptyNoteListSubTitle')}
    />
  );
}
function TrashEmptyState() {
  const { emptyStateAssets } = useTheme();
  return (
    <EmptyStateContent
      image={emptyStateAssets.emptyTrashSrc()}
      imageAccessibilityLabel={text('emptyTrashListImageAccessibilityLabel')}
      mainText={text('emptyTrashListTitle')}
      secondaryText={text('emptyTrashListSubTitle')}
    />
  );
}

/** All notes or those in the trash, in the user's order for each. */
export function NoteListScreen({ onOpen, onShow, isSplitMounted }: Props) {
  const theme = useTheme();
  const insets = useSafeAreaInsets();
  const { isVerticalSizeCompact } = useTraitCollection();
  useRefreshQuery();
  const navigation = useNavigation();
  // Decides the sorts, filters, title and empty state together; a further kind of list would need
  // its own choice in each of these places.
  const isTrash = queryInNavigation(navigation).type === NoteListQueryType.Trash;
  // Both hooks run at every render, whichever list is shown, because React needs the same hooks in
  // the same order. The choice between their results comes after.
  const sorts = useNoteListQuerySorts();
  const trashSorts = useTrashNoteListQuerySorts();
  const noteSubscription = usePaginatedNoteListSubscription(
    notesQuery,
    isTrash ? trashSorts : sorts,
    useNoteListQueryFilters(isTrash),
  );
  // The data can hold entries whose note isn't loaded yet, and isLoaded keeps those from reaching
  // onShow. The last argument says what is already open: a note, or else a new one being made.
  // When NoteListRow deletes the open note it sets noteID to null, and ?? then falls through to
  // newNoteParams.
  useShowFirstItemInSplitViewDetailEffect(
    noteSubscription.data,
    (note) => isLoaded(note) && onShow(note.id),
    navigation.getParam('noteID') ?? navigation.getParam('newNoteParams'),
  );
  // The top inset is applied here, once, above the bar, so it stays right when the large title is
  // dropped in a low window. Until the data arrives the counts are undefined, not 0.
  return (
    <View
      style={[styles.screen, { backgroundColor: theme.notelist.backgroundColor, paddingTop: insets.top }]}
    >
      <NoteListBar noteCount={noteSubscription.data?.length} />
      <NoteList
        noteSubscription={noteSubscription}
        onOpen={onOpen}
        isSplitMounted={isSplitMounted}
        ListHeader={
          // A low window has no room to spare.
          isVerticalSizeCompact ? null : (
            <HeaderLarge
              title={translate(I18NTable.Collections, isTrash ? 'trash' : 'allNotes')}
              itemCount={noteSubscription.data?.length}
              style={styles.title}
            />
          )
        }
        EmptyState={isTrash ? <TrashEmptyState /> : <AllNotesEmptyState />}
      />
    </View>
  );
}

/**
 * The title's margin of 16 equals highlightExtendedMargin in the rows, so the title lines up with
 * their text. Change both together.
 */
const styles = StyleSheet.create({
  screen: { flex: 1 },
  title: { marginHorizontal: 16, paddingTop: 12, paddingBottom: 8 },
});
