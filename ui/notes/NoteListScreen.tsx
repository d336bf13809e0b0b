import { useCallback, useMemo } from 'react';
import { StyleSheet, View } from 'react-native';
import { I18NTable, translate } from '../i18n';
import {
  EmptyStateContent,
  HeaderLarge,
  NoteIcon,
  useFontScale,
  usePullToRefresh,
  useSafeAreaInsets,
  useTheme,
  VirtualList,
} from '../kit';
import { notesQuery } from './documents';
import { noteRowSmallHeight, scaledHeight } from './heights';
import { NoteListRow, PlaceholderRow } from './NoteListRow';
import {
  isLoaded,
  type ListItem,
  usePaginatedNoteListSubscription,
} from './usePaginatedNoteListSubscription';

const newestFirst = [{ field: 'updated', order: 'DESC' }] as const;
const notInTrash = [{ field: 'inTrash', match: { boolean: false } }] as const;

interface Props {
  onOpen(noteID: string): void;
}

/** All notes, newest first. */
export function NoteListScreen({ onOpen }: Props) {
  const theme = useTheme();
  const insets = useSafeAreaInsets();
  const fontScale = useFontScale();
  const refresh = usePullToRefresh();
  const { data, loading, onVisibleRange } = usePaginatedNoteListSubscription(
    notesQuery,
    newestFirst,
    notInTrash,
  );
  const height = scaledHeight(noteRowSmallHeight(true), fontScale);
  const renderItem = useCallback(
    (item: ListItem) =>
      isLoaded(item) ? (
        <NoteListRow note={item} height={height} onPress={onOpen} />
      ) : (
        <PlaceholderRow height={height} />
      ),
    [height, onOpen],
  );
  const empty = useMemo(
    () =>
      loading ? null : (
        <EmptyStateContent
          image={<NoteIcon size={72} color={theme.iconTintColorLight} />}
          imageAccessibilityLabel={translate(I18NTable.NoteList, 'emptyNoteListImageAccessibilityLabel')}
          mainText={translate(I18NTable.NoteList, 'emptyNoteListTitle')}
          secondaryText={translate(I18NTable.NoteList, 'emptyNoteListSubTitle')}
        />
      ),
    [loading, theme.iconTintColorLight],
  );
  return (
    <View
      style={[styles.screen, { backgroundColor: theme.notelist.backgroundColor, paddingTop: insets.top }]}
    >
      <VirtualList
        testID="note-list"
        data={data ?? []}
        keyOf={(item, index) => item.id ?? `${index}`}
        rowHeight={height}
        renderItem={renderItem}
        header={
          <HeaderLarge
            title={translate(I18NTable.Collections, 'allNotes')}
            itemCount={data?.length ?? 0}
            style={styles.title}
          />
        }
        empty={empty}
        refresh={refresh}
        onVisibleRange={onVisibleRange}
        contentContainerStyle={{ paddingBottom: 40 }}
      />
    </View>
  );
}

const styles = StyleSheet.create({
  screen: { flex: 1 },
  title: { paddingTop: 12, paddingBottom: 8 },
});
