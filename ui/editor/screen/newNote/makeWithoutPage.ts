import { DEFAULT_NOTE_CONTENT, escapeText } from '../../../../qdml';
import { textsOf } from '../../../i18n';
import { tellFailedInsertion } from '../../attachments/insertFiles';
import { NoteEditorResourceManager } from '../../attachments/NoteEditorResourceManager';
import type { NewNote } from '../../documents';
import { tellOfFullAccount } from '../../session/failures';
import type { NoteEditorManager } from '../../session/NoteEditorManager';
import { newSessionID } from '../../session/session';
import type { NewNoteSteps } from './NewNoteSteps';

const text = textsOf('NoteEditor');

interface Left {
  manager: NoteEditorManager;
  newNote: NewNote;
  steps: NewNoteSteps | undefined;
  /** Typed before there was a page to take it. */
  earlyText: string;
  /** Makes or names the note, if the page had begun with it. */
  make: (() => Promise<string>) | undefined;
}

const withText = (qdml: string, added: string): string => {
  const lines = added.split('\n').map((line) => `<div>${escapeText(line) || '<br/>'}</div>`);
  return qdml.replace(/<qd-note[^>]*>/, (root) => root + lines.join(''));
};

/**
 * For a new note that is left before its page was ready: what the user has given it is in it all the same. Answers its id,
 * or nothing when there was nothing to keep.
 */
export async function makeWithoutPage({
  manager,
  newNote,
  steps,
  earlyText,
  make,
}: Left): Promise<string | undefined> {
  const { text: given, files, hasReminder } = steps?.takeWithoutPage() ?? { text: '', files: [] };
  const added = [earlyText, given].filter(Boolean).join('\n');
  const isTextKept = make !== undefined && !added;
  const hasText = !!(added || newNote.noteContent || newNote.label);
  if ((isTextKept || !hasText) && !files.length && !hasReminder) return undefined;

  const { noteContent = DEFAULT_NOTE_CONTENT } = newNote;
  const create = () =>
    manager.createNote({
      ...newNote,
      noteContent: added ? withText(noteContent, added) : noteContent,
      untitledNoteLabel: text('untitledNoteLabel'),
      session: newSessionID(),
    });
  const noteID = await (make ?? create)();
  if (hasReminder) void steps?.remind(noteID);
  if (!files.length) return noteID;
  try {
    const resources = new NoteEditorResourceManager({
      noteID,
      listenToCache: false,
      reportsLimitErrors: true,
    });
    const taken = await resources.uploadResources(files, newNote.label ?? '');
    await manager.showFiles(noteID, taken.resources);
    if (taken.hasReachedLimit) tellOfFullAccount(noteID);
    else if (taken.resourceIDs.length < files.length) throw new Error(files[0]!.filename);
  } catch (error) {
    tellFailedInsertion(error);
  }
  return noteID;
}
