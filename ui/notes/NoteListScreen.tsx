import { Pressable, StyleSheet, View } from 'react-native';
import { notesQuery } from '../data/documents';
import { NoteListQueryType } from '../data/NoteListQuery';
import { I18NTable, translate } from '../i18n';
import {
  EmptyStateContent,
  fonts,
  HalcyonText,
  HeaderLarge,
  PlusIcon,
  useNavigation,
  useSafeAreaInsets,
  useTheme,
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
import { usePaginatedNoteListSubscription } from './usePaginatedNoteListSubscription';

interface Props {
  onOpen(noteID: string): void;
  /** The note stands beside the list. */
  isSplitMounted?: boolean;
  /** Shows the button for it; absent where the app has one of its own. */
  onNewNote?(): void;
}

const text = (key: string) => translate(I18NTable.NoteList, key);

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
export function NoteListScreen({ onOpen, isSplitMounted, onNewNote }: Props) {
  const theme = useTheme();
  const insets = useSafeAreaInsets();
  useRefreshQuery();
  const isTrash = queryInNavigation(useNavigation()).type === NoteListQueryType.Trash;
  const sorts = useNoteListQuerySorts();
  const trashSorts = useTrashNoteListQuerySorts();
  const noteSubscription = usePaginatedNoteListSubscription(
    notesQuery,
    isTrash ? trashSorts : sorts,
    useNoteListQueryFilters(isTrash),
  );
  const { newNoteButton } = theme;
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
          <HeaderLarge
            title={translate(I18NTable.Collections, isTrash ? 'trash' : 'allNotes')}
            itemCount={noteSubscription.data?.length}
            style={styles.title}
          />
        }
        EmptyState={isTrash ? <TrashEmptyState /> : <AllNotesEmptyState />}
      />
      {onNewNote && (
        <Pressable
          role="button"
          onPress={onNewNote}
          style={({ pressed }) => [
            styles.create,
            {
              bottom: 20 + insets.bottom,
              backgroundColor: pressed ? newNoteButton.pressedColor : newNoteButton.backgroundColor,
            },
          ]}
        >
          <PlusIcon size={22} color={newNoteButton.titleColor} />
          <HalcyonText style={[fonts.main.semiBold, styles.createText, { color: newNoteButton.titleColor }]}>
            {translate(I18NTable.MainNavigation, 'newNoteButtonTitle')}
          </HalcyonText>
        </Pressable>
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  screen: { flex: 1 },
  title: { marginHorizontal: 16, paddingTop: 12, paddingBottom: 8 },
  create: {
    position: 'absolute',
    alignSelf: 'center',
    height: 52,
    borderRadius: 26,
    paddingHorizontal: 22,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 8,
    elevation: 6,
  },
  createText: { fontSize: 17 },
});
