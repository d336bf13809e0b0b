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
/** How often a text holds the letters of another, however either is laid out. */
export function timesIn(qdml: string, other: string): number {
  const letters = lettersOf(other);
  return letters ? lettersOf(qdml).split(letters).length - 1 : 0;
}

/** Words on their way into a note, which may hold the same letters anyway. */
export interface ComingWords {
  words: string;
  /** How often the note held their letters before it could get them. Null as long as it surely hasn't got them. */
  heldBefore: number | null;
}
const markupOf = ({ words }: ComingWords) => linesOf(words.trim().replace(/\r\n?/g, '\n'));
export const withCount = <T extends ComingWords>(coming: T, qdml: string) => ({
  ...coming,
  heldBefore: timesIn(qdml, markupOf(coming)),
});

/**
 * Words that haven't arrived come to the end of a note that no page shows. `keep` is told how to recognise them there before
 * they come, for the app may end at any moment.
 */
export async function addWords<T extends ComingWords>(
  manager: NoteEditorManager,
  noteID: string,
  coming: T,
  keep: (coming: T) => Promise<void>,
): Promise<void> {
  const lines = markupOf(coming);
  const heldBefore = coming.heldBefore ?? Number.POSITIVE_INFINITY;
  await manager.changeText(noteID, async (qdml) => {
    const counted = withCount(coming, qdml);
    if (!lines || counted.heldBefore > heldBefore) return qdml;
    await keep(counted);
    return addAtEnd(qdml, lines);
  });
}
