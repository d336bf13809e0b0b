/*
 * Shows the notes that carry one tag. The tag's own subscription is used three times: for the
 * title in the header, for the `tagLabel` screen parameter and, whole, as the frame's `container`.
 */
import { NoteFilterField, tagLabelQuery, useSubscription } from '../../data';
import { TagIcon } from '../../kit';
import { useNotesIn } from '../listQuery';
import { type ContainerListProps, NoteListFrame, NoteListTitle } from './NoteListFrame';
import { useScreenParam } from './reminderTabs';

export function TagNoteList({ containerId: id, ...list }: ContainerListProps) {
  const notes = useNotesIn(NoteFilterField.Tags, id);
  const tag = useSubscription(tagLabelQuery, { id });
  useScreenParam('tagLabel', tag.data);
  return (
    <NoteListFrame
      {...list}
      container={tag}
      noteSubscription={notes}
      ListHeader={<NoteListTitle title={tag.data} count={notes.data?.length} icon={TagIcon} />}
    />
  );
}
