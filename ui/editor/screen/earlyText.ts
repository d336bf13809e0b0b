import { logAndDiscardError } from '../../../core/logger';
import { DEFAULT_NOTE_CONTENT, linesOf } from '../../../qdml';
import { type Addition, finishAddition, latestAddition, newAdditionID } from '../../data/additions';
import { textsOf } from '../../i18n';
import { claimTyping, type Typed } from '../../kit';
import { addedNote } from '../attachments/chosenFiles';
import { editorPaste } from './clipboard/clipboard';
import type { Editor } from './Editor';

const text = textsOf('NoteEditor');

/** Letters that are on the disk, or on their way there, before a page has them. */
interface KeptLetters {
  addition: string;
  keep(addition: () => Addition): Promise<void>;
  forget(): Promise<void>;
}
/** What a new note was given before there was a text to take it. */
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
/** No note comes of it. */
const nothing: Addition = { note: '', maker: 'typing' };

/**
 * What is typed for a new note from now on, until it is fetched with the returned function. A cheap phone takes seconds for
 * the page that shows it, so each letter is on the disk at once. `session` is that of the page which is to have it: whatever
 * is left when the app ends becomes one note.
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

/** A page has a new note now. */
export function insertEarly(editor: Editor): void {
  if (!editor.session) return;
  const { letters = '', files = [], kept } = editor.takeTyped?.() ?? {};
  insertEarlyText(editor, letters, kept);
  if (files.length) void editorPaste(editor, { files });
}

/** What was typed before the page could take a key. Like any letter, it is in the page at once. */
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

/** For a note that no page shows. */
export async function bringEarlyText({ manager }: Editor, noteID: string, early: Early): Promise<void> {
  const { addition, keep } = early.kept;
  await manager.inTurnOf(noteID, async () => {
    await keep(() => additionOf(noteID, early.letters, false));
    await finishAddition(addition);
  });
}
