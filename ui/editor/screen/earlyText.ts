import { logAndDiscardError } from '../../../core/logger';
import { linesOf } from '../../../qdml';
import { keepAddition, newAdditionID } from '../../data/additions';
import type { Typed } from '../../kit';
import { addedNote } from '../attachments/chosenFiles';
import { editorPaste } from './clipboard/clipboard';
import type { Editor } from './Editor';

/** What a new note was given before there was a text to take it. */
export function insertEarly(editor: Editor, { letters, files }: Typed): void {
  insertEarlyText(editor, letters);
  if (files.length) void editorPaste(editor, { files });
}

/** What was typed before the page could take a key. Like any letter, it is in the page at once. */
export function insertEarlyText({ session, manager }: Editor, typed: string): void {
  if (!session || !typed) return;
  const addition = newAdditionID();
  const note = session.noteID ?? addedNote(session.beginning);
  const kept = keepAddition(addition, { note, markup: linesOf(typed) }, manager.owner);
  const given = session.give(addition, 'insertFirst', typed);
  void logAndDiscardError(Promise.all([kept, given]), 'The first letters wait for the next start');
}
