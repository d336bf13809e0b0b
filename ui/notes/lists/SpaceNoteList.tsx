/*
 * Shows a space's notes under its label, count and icon. Notes and label come from separate
 * subscriptions, so a new label alone doesn't sort the notes again. The sorting is done here,
 * after the notes have come, and not by the query.
 */
import { useMemo } from 'react';
import { spaceLabelQuery, useSubscription } from '../../data';
import { SpaceIcon } from '../../kit';
import { sortNotes, useIsSpaceInShortcuts, useNoteListQuerySorts } from '../listQuery';
import { notesInSpaceListQuery } from './documents';
import { type ContainerListProps, NoteListFrame, NoteListTitle } from './NoteListFrame';

/** The notes of a space and of its notebooks, in the order that the user has chosen for all notes. */
export function SpaceNoteList({ containerId: id, ...list }: ContainerListProps) {
  const { data: notes, ...subscription } = useSubscription(notesInSpaceListQuery, { id });
  const sorts = useNoteListQuerySorts();
  // Stays undefined until the notes are there, so an unknown list isn't passed on as an empty one.
  const data = useMemo(() => notes && sortNotes(notes, sorts), [notes, sorts]);
  const { data: label } = useSubscription(spaceLabelQuery, { id });
  const isShortcut = useIsSpaceInShortcuts(id);
  return (
    <NoteListFrame
      {...list}
      noteSubscription={{ ...subscription, data }}
      ListHeader={
        <NoteListTitle title={label} count={data?.length} icon={SpaceIcon} isShortcut={isShortcut} />
      }
    />
  );
}
