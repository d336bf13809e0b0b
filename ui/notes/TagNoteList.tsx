import { StyleSheet, View } from 'react-native';
import { notesInTagQuery, tagLabelQuery, useSubscription } from '../data';
import { HeaderLarge, TagIcon, useTheme, useTraitCollection } from '../kit';
import { NoteList } from './NoteList';
import { NoteListBar } from './NoteListBar';

interface Props {
  tagID: string;
  onOpen(noteID: string): void;
  isSplitMounted?: boolean;
}
/** The notes that carry a tag. */
export function TagNoteList({ tagID, ...list }: Props) {
  const { notelist } = useTheme();
  const { isVerticalSizeCompact } = useTraitCollection();
  const noteSubscription = useSubscription(notesInTagQuery, { id: tagID });
  const { data: label = '' } = useSubscription(tagLabelQuery, { id: tagID });
  return (
    <View style={{ flex: 1, backgroundColor: notelist.backgroundColor }}>
      <NoteListBar />
      <NoteList
        {...list}
        noteSubscription={noteSubscription}
        ListHeader={
          isVerticalSizeCompact ? null : (
            <HeaderLarge
              title={label}
              icon={TagIcon}
              itemCount={noteSubscription.data?.length}
              style={styles.title}
            />
          )
        }
      />
    </View>
  );
}

const styles = StyleSheet.create({ title: { marginHorizontal: 16, paddingTop: 4, paddingBottom: 8 } });
