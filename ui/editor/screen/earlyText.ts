import { logAndDiscardError } from '../../../core/logger';
import { DEFAULT_NOTE_CONTENT, linesOf } from '../../../qdml';
import { type Addition, finishAddition, latestAddition, newAdditionID } from '../../data/additions';
import { textsOf } from '../../i18n';
import { claimTyping, type Typed } from '../../kit';
import { addedNote } from '../attachments/chosenFiles';
import { editorPaste } from './clipboard/clipboard';
import type { Editor } from './Editor';

const text = textsOf('NoteEditor');

/** Letters that are stored on the disk before a page has them. */
interface KeptLetters {
  addition: string;
  keep(addition: () => Addition): Promise<void>;
  forget(): Promise<void>;
}
/** What a new note got before its page was loaded. */
export interface Early extends Typed {
  kept: KeptLetters;
}

function lettersOf(owner: number | undefined): KeptLetters {
  const addition = newAdditionID();
  return { addition, ...latestAddition(owner, addition) };
}
const additionOf = (note: Addition['note'], letters: string, isFirst: boolean): Addition => ({
  note,
  markup: linesOf(letters),
  isFirst,
});
/** Doesn't create a note. */
const nothing: Addition = { note: '', maker: 'typing' };

/**
 * Collects what is typed for a new note, until it is fetched with the returned function. On a cheap phone, its page takes
 * seconds to load, so each letter is stored at once. `session` is the id of the future page's session. If the app ends
 * before that, the letters become a note.
 */
export function claimEarly({ manager, beginning }: Editor, session: string): () => Early {
  const kept = lettersOf(manager.owner);
  const untitledNoteLabel = text('untitledNoteLabel');
  const note = addedNote({ noteContent: DEFAULT_NOTE_CONTENT, untitledNoteLabel, ...beginning, session });
  let isKept = false;
  const fetch = claimTyping((letters) => {
    isKept ||= letters !== '';
    if (isKept) void kept.keep(() => (letters ? additionOf(note, letters, !beginning.noteContent) : nothing));
  });
  return () => {
    const typed = fetch();
    if (isKept && !typed.letters) void kept.forget();
    isKept = false;
    return { ...typed, kept };
  };
}

/** Call it when a page has the new note. */
export function insertEarly(editor: Editor): void {
  if (!editor.session) return;
  const { letters = '', files = [], kept } = editor.takeTyped?.() ?? {};
  insertEarlyText(editor, letters, kept);
  if (files.length) void editorPaste(editor, { files });
}

/** Inserts letters that were typed before the page could accept keys. */
export function insertEarlyText(
  { session, manager, beginning }: Editor,
  typed: string,
  first?: KeptLetters,
): void {
  if (!session || !typed) return;
  const { addition, keep } = first ?? lettersOf(manager.owner);
  const note = session.noteID ?? addedNote(session.beginning);
  const kept = keep(() => additionOf(note, typed, first !== undefined && !beginning.noteContent));
  const given = session.give(addition, 'insertFirst', typed);
  void logAndDiscardError(Promise.all([kept, given]), 'The first letters wait for the next start');
}

/** Adds the letters to a note that isn't open. */
export async function bringEarlyText({ manager }: Editor, noteID: string, early: Early): Promise<void> {
  const { addition, keep } = early.kept;
  await manager.inTurnOf(noteID, async () => {
    await keep(() => additionOf(noteID, early.letters, false));
    await finishAddition(addition);
  });
}
