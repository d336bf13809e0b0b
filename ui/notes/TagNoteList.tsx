/*
 * Shows one tag's notes as a list with a title, icon and count above it. Two subscriptions supply
 * the notes and the tag's label; the notes are sorted here by the shared sort setting and passed
 * on together with the rest of their subscription.
 */
import { useMemo } from 'react';
import { StyleSheet, View } from 'react-native';
import { notesInTagQuery, tagLabelQuery, useSubscription } from '../data';
import { HeaderLarge, space, TagIcon, useTheme, useTraitCollection } from '../kit';
import { sortNotes, useNoteListQuerySorts } from './listQuery';
import { NoteList } from './NoteList';
import { NoteListBar } from './NoteListBar';

interface Props {
  tagID: string;
  onOpen(noteID: string): void;
  isSplitMounted?: boolean;
}
/** The notes that carry a tag, in the order that the user has chosen for all notes. */
export function TagNoteList({ tagID, ...list }: Props) {
  const { notelist } = useTheme();
  const { isVerticalSizeCompact } = useTraitCollection();
  const { data: notes, ...subscription } = useSubscription(notesInTagQuery, { id: tagID });
  const sorts = useNoteListQuerySorts();
  // Stays undefined until the notes arrive. The data key is then left out of noteSubscription and
  // the title gets no count, so loading isn't mistaken for an empty list.
  const sorted = useMemo(() => notes && sortNotes(notes, sorts), [notes, sorts]);
  const { data: label = '' } = useSubscription(tagLabelQuery, { id: tagID });
  return (
    <View style={{ flex: 1, backgroundColor: notelist.backgroundColor }}>
      <NoteListBar />
      <NoteList
        {...list}
        noteSubscription={{ ...subscription, ...(sorted && { data: sorted }) }}
        ListHeader={
          isVerticalSizeCompact ? null : (
            <HeaderLarge title={label} icon={TagIcon} itemCount={sorted?.length} style={styles.title} />
          )
        }
      />
    </View>
  );
}

const styles = StyleSheet.create({
  title: { marginHorizontal: space.lg, paddingTop: space.xs, paddingBottom: space.sm },
});
