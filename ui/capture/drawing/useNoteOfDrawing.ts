import { useRef, useState } from 'react';
import { logAndDiscardError } from '../../../core/logger';
import type { CommonEditorResource } from '../../../pages/editor/protocol';
import { DEFAULT_NOTE_CONTENT } from '../../../qdml';
import { useShowNoteEditor } from '../../app/shell/accessors';
import { noteDeleteMutation } from '../../data';
import { isNoteThere } from '../../editor/documents';
import { useNoteEditorManager } from '../../editor/session/NoteEditorManager';
import { newSessionID } from '../../editor/session/session';
import { textsOf } from '../../i18n';

const text = textsOf('NoteEditor');

/** The note for the drawing: the wanted one, or a new one if there is none, or if it was deleted. */
export function useNoteOfDrawing(
  place: { container?: string | undefined; tags?: string[] | undefined } = {},
) {
  const manager = useNoteEditorManager();
  const showNoteEditor = useShowNoteEditor();
  /** With this id, a second try continues with the note that the first one has created. */
  const [session] = useState(newSessionID);
  const made = useRef<string>(undefined);
  return {
    async find(wanted?: string): Promise<{ noteID: string; isNew: boolean }> {
      if (wanted && (await isNoteThere(wanted))) return { noteID: wanted, isNew: false };
      made.current = await manager.createNote({
        ...(place.container && { container: place.container }),
        ...(place.tags && { tags: place.tags }),
        noteContent: DEFAULT_NOTE_CONTENT,
        untitledNoteLabel: text('untitledNoteLabel'),
        session,
      });
      return { noteID: made.current, isNew: true };
    },
    /** Shows the drawing in its new note. Returns a function that opens the note. */
    async fill(noteID: string, drawing: CommonEditorResource): Promise<() => void> {
      await manager.showFiles(noteID, [drawing]);
      return () => void showNoteEditor(noteID);
    },
    /** Deletes the new note if the drawing was discarded. */
    dropEmpty(): void {
      const noteID = made.current;
      if (noteID) void logAndDiscardError(noteDeleteMutation.execute({ noteID }), 'An empty note stays');
    },
  };
}
