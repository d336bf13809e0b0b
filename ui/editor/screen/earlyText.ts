import { logAndDiscardError } from '../../../core/logger';
import { linesOf } from '../../../qdml';
import { keepAddition, newAdditionID } from '../../data/additions';
import { addedNote } from '../attachments/chosenFiles';
import type { Editor } from './Editor';

/** What was typed before the page could take a key. Like any letter, it is in the page at once. */
export function insertEarlyText({ session, manager }: Editor, typed: string): void {
  if (!session || !typed) return;
  const addition = newAdditionID();
  const note = session.noteID ?? addedNote(session.beginning);
  const kept = keepAddition(addition, { note, markup: linesOf(typed) }, manager.owner);
  const given = session.give(addition, 'insertFirst', typed);
  void logAndDiscardError(Promise.all([kept, given]), 'The first letters wait for the next start');
}
