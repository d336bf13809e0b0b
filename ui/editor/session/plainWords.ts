import { addAtEnd, escapeText, qdmlToPlainText } from '../../../qdml';
import type { NoteEditorManager } from './NoteEditorManager';

/** Plain words as lines of a note. */
export const linesOf = (words: string): string =>
  words &&
  `<div>${words
    .split('\n')
    .map((line) => escapeText(line) || '<br/>')
    .join('</div><div>')}</div>`;

const lettersOf = (qdml: string): string => qdmlToPlainText(qdml).replace(/\s+/g, '');
/** Whether one text holds the letters of the other, however either is laid out. */
export const hasLettersOf = (qdml: string, other: string): boolean =>
  lettersOf(qdml).includes(lettersOf(other));

/** Words come to the end of a note that no page shows. If they `mayBeThere`, only unless the note has their letters. */
export async function addWords(
  manager: NoteEditorManager,
  noteID: string,
  words: string,
  mayBeThere = true,
): Promise<void> {
  const lines = linesOf(words.trim().replace(/\r\n?/g, '\n'));
  await manager.changeText(noteID, (qdml) =>
    mayBeThere && hasLettersOf(qdml, lines) ? qdml : addAtEnd(qdml, lines),
  );
}
