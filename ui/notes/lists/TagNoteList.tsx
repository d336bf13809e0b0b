import { useMemo } from 'react';
import { notesInTagQuery, tagLabelQuery, useSubscription } from '../../data';
import { TagIcon } from '../../kit';
import { sortNotes, useNoteListQuerySorts } from '../listQuery';
import { type ContainerListProps, NoteListFrame, NoteListTitle } from './NoteListFrame';
import { useScreenParam } from './reminderTabs';

/** The notes that carry a tag, in the order that the user has chosen for all notes. */
export function TagNoteList({ containerId: id, ...list }: ContainerListProps) {
  const { data: notes, ...subscription } = useSubscription(notesInTagQuery, { id });
  const sorts = useNoteListQuerySorts();
  const data = useMemo(() => notes && sortNotes(notes, sorts), [notes, sorts]);
  const tag = useSubscription(tagLabelQuery, { id });
  useScreenParam('tagLabel', tag.data);
  return (
    <NoteListFrame
      {...list}
      container={tag}
      noteSubscription={{ ...subscription, data }}
      ListHeader={<NoteListTitle title={tag.data} count={data?.length} icon={TagIcon} />}
    />
  );
}
