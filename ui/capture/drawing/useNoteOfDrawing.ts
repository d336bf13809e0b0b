import { useRef, useState } from 'react';
import { toError } from '../../../core/errors';
import { logAndDiscardError } from '../../../core/logger';
import type { CommonEditorResource } from '../../../pages/editor/protocol';
import { DEFAULT_NOTE_CONTENT } from '../../../qdml';
import { useShowNoteEditor } from '../../app/shell/accessors';
import { noteDeleteMutation } from '../../data';
import { noteHeadQuery } from '../../editor/documents';
import { isNotFoundError } from '../../editor/session/failureKinds';
import { useNoteEditorManager } from '../../editor/session/NoteEditorManager';
import { newSessionID } from '../../editor/session/session';
import { textsOf } from '../../i18n';

const text = textsOf('NoteEditor');

async function isThere(id: string): Promise<boolean> {
  try {
    await noteHeadQuery.execute({ id });
    return true;
  } catch (error) {
    if (isNotFoundError(toError(error))) return false;
    throw error;
  }
}

/** The note that a drawing goes into: the wanted one, or a new one when there is none, or none any more. */
export function useNoteOfDrawing(
  place: { container?: string | undefined; tags?: string[] | undefined } = {},
) {
  const manager = useNoteEditorManager();
  const showNoteEditor = useShowNoteEditor();
  /** By it a second try goes on with the note that the first one has made. */
  const [session] = useState(newSessionID);
  const made = useRef<string>(undefined);
  return {
    async find(wanted?: string): Promise<{ noteID: string; isNew: boolean }> {
      if (wanted && (await isThere(wanted))) return { noteID: wanted, isNew: false };
      made.current = await manager.createNote({
        ...(place.container && { container: place.container }),
        ...(place.tags && { tags: place.tags }),
        noteContent: DEFAULT_NOTE_CONTENT,
        untitledNoteLabel: text('untitledNoteLabel'),
        session,
      });
      return { noteID: made.current, isNew: true };
    },
    /** Shows the drawing in its new note, and answers how to go there. */
    async fill(noteID: string, drawing: CommonEditorResource): Promise<() => void> {
      await manager.showFiles(noteID, [drawing]);
      return () => void showNoteEditor(noteID);
    },
    /** For a drawing that is given up after all. */
    dropEmpty(): void {
      const noteID = made.current;
      if (noteID) void logAndDiscardError(noteDeleteMutation.execute({ noteID }), 'An empty note stays');
    },
  };
}
