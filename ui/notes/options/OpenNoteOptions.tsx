import { useEffect } from 'react';
import type { NotePermissions, NoteRow } from '../../data';
import { useLatest } from '../../kit';
import { useCurrentPinnedNote } from './pinning';
import { OriginOverflowType, useShowOptionsForNote } from './useShowOptionsForNote';

interface Props {
  id: string;
  note: Pick<NoteRow, 'label' | 'inTrash' | 'Attributes'>;
  rights: NotePermissions;
  onOpened(): void;
}
/** Opens the options of a note in a list. Drawn only then, so that the list's many rows don't carry all that they need. */
export function OpenNoteOptions({ id, note, rights, onOpened }: Props): null {
  const { showOptionsForNoteWithID } = useShowOptionsForNote(
    id,
    note.label,
    note.Attributes.Reminder,
    note.inTrash,
    rights,
    OriginOverflowType.NoteList,
  );
  const isReady = useCurrentPinnedNote() !== undefined;
  const open = useLatest(() => {
    showOptionsForNoteWithID();
    onOpened();
  });
  useEffect(() => {
    if (isReady) open.current();
  }, [isReady, open]);
  return null;
}
