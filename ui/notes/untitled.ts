/** A note without a title goes by what it holds. Nothing of this is stored. */
import { gql, useSubscription } from '../data/client';
import { HANDWRITING_KEY, noteFilesQuery, noteNameQuery } from '../data/documents';
import { textsOf } from '../i18n';

const text = textsOf('MainNavigation');

interface Note {
  label: string;
  isUntitled: boolean;
  snippet: string | null;
}
/** Lists know the stored title before the note, which may have a better name. */
export const nameBefore = (label: string | undefined): string =>
  !label || label === textsOf('NoteEditor')('untitledNoteLabel') ? '' : label;

const LONGEST_NAME = 60;

/** Its first line, which then isn't shown again below the name. */
export function nameOf({ label, isUntitled, snippet }: Note): { title: string; snippet: string } {
  if (!isUntitled || !snippet) return { title: label, snippet: snippet ?? '' };
  const [first = '', ...others] = snippet.split(' · ');
  return first.length > LONGEST_NAME
    ? { title: `${first.slice(0, LONGEST_NAME).replace(/\s+\S*$/, '')} …`, snippet }
    : { title: first, snippet: others.join(' · ') };
}

/** The name of a note in messages about it. */
export const listedNameQuery = gql(
  'query ListedName($id: String!) { Note(id: $id) { label isUntitled snippet } }',
  (note) => nameOf(note).title,
);

/** What a note without words is, if it is a recording or a sketch. */
export function useWordlessName(id: string, note: Note | undefined): string | undefined {
  const isWordless = !!note?.isUntitled && note.snippet === '';
  const { data: files } = useSubscription(noteFilesQuery, { id }, { skip: !isWordless, isOneOfMany: true });
  if (!isWordless || !files?.length) return undefined;
  if (files.every(({ mime }) => mime?.startsWith('audio/'))) return text('audio');
  if (files.every(({ applicationDataKeys }) => applicationDataKeys?.includes(HANDWRITING_KEY)))
    return text('sketch');
  return undefined;
}

/** The list's own label is of use until the note is there. */
export function useNoteName(id: string, note: Note | undefined, label: string | undefined): string {
  const wordlessName = useWordlessName(id, note);
  return wordlessName ?? (note ? nameOf(note).title : nameBefore(label));
}

/** For whoever knows no more of a note than its stored title. Empty until a better name is found. */
export function useListedName({ id, label }: { id: string; label: string }): string {
  const skip = nameBefore(label) !== '';
  const { data: note } = useSubscription(noteNameQuery, { id }, { skip, isOneOfMany: true });
  return useNoteName(id, note, label);
}
