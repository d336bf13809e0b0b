/*
 * Feeds one list frame from two subscriptions that share the stack's id: one for the notes
 * filtered by that stack, one for its label. The whole label subscription goes on as `container`,
 * so the frame gets its state and not only the name.
 */
import { NoteFilterField, stackLabelQuery, useSubscription } from '../../data';
import { StackIcon } from '../../kit';
import { useIsStackInShortcuts, useNotesIn } from '../listQuery';
import { AllNotesEmptyState } from './EmptyNotes';
import { type ContainerListProps, NoteListFrame, NoteListTitle } from './NoteListFrame';
import { useScreenParam } from './reminderTabs';

/** The notes of a stack's notebooks. */
export function StackNoteList({ containerId: id, ...list }: ContainerListProps) {
  const notes = useNotesIn(NoteFilterField.ContainerStack, id);
  const stack = useSubscription(stackLabelQuery, { id });
  const label = stack.data;
  const isShortcut = useIsStackInShortcuts(id);
  // Nothing is written while the label is undefined; a changed label is written again.
  useScreenParam('stackLabel', label);
  return (
    <NoteListFrame
      {...list}
      container={stack}
      noteSubscription={notes}
      EmptyState={<AllNotesEmptyState />}
      ListHeader={
        <NoteListTitle title={label} count={notes.data?.length} icon={StackIcon} isShortcut={isShortcut} />
      }
    />
  );
}
