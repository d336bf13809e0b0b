import { causeOf, NotFoundError, toError } from '../../../core/errors';
import { escapeText, QDMLUtil } from '../../../qdml';
import { gql, mobileNoteSource, sanitizeNoteLabel, widgetResolveConflictMutation } from '../../data';
import { I18NTable, textsOf, translate } from '../../i18n';
import { tellOf } from '../../notes/options/tellOf';
import { homeLogger } from '../widgets';

const text = textsOf('Home');

const makeNoteMutation = gql(
  `mutation NoteOfWords($label: String!, $noteContent: String!, $untitledNoteLabel: String!, $seed: String, $isPrivate: Boolean) {
  noteCreate(label: $label, noteContent: $noteContent, untitledNoteLabel: $untitledNoteLabel, noteSeed: $seed, isPrivate: $isPrivate, source: "${mobileNoteSource}") { result }
}`,
);

/**
 * Creates a note and returns its title: the first line that isn't empty. If the app creates the note by itself, it passes a
 * `seed`. Then every device creates the same note, and never in a notebook of colleagues.
 */
export async function makeNoteOf(words: string, seed?: string): Promise<string> {
  const untitledNoteLabel = translate(I18NTable.NoteEditor, 'untitledNoteLabel');
  const label = sanitizeNoteLabel(words.trim().split('\n')[0] ?? '', untitledNoteLabel);
  const noteContent = QDMLUtil.plainTextQdmlWithLines(escapeText(words));
  const isPrivate = seed !== undefined;
  const given = { label, noteContent, untitledNoteLabel, seed: seed ?? null, isPrivate };
  const id = await makeNoteMutation.execute(given);
  if (!id) throw new Error('No note was made');
  return label;
}

interface ReplacedText {
  id: string;
  content: { content: string; hash: string };
}
const underway = new Set<string>();
/** Saves a text that was replaced by another device as a note. */
export async function keepAsNote({ id, content: { content, hash } }: ReplacedText): Promise<void> {
  if (underway.has(id)) return;
  underway.add(id);
  try {
    const title = await makeNoteOf(content, id);
    await widgetResolveConflictMutation.execute({ conflict: id, conflictHash: hash });
    tellOf(title, (NOTE_TITLE) => text('scratchPadKeptAsNote', { NOTE_TITLE }));
  } catch (error) {
    // Another device has already created the same note.
    if (causeOf(toError(error)) instanceof NotFoundError) return;
    homeLogger.error('Keeping words of the scratch pad failed:', error);
    // The text stays where it is until Home is opened again.
    underway.delete(id);
  }
}
