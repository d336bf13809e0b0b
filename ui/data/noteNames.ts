/** What notes without a title are called. Nothing of this is stored. */
import { useEffect, useState } from 'react';
import { type NamedNote, nameOf } from '../../qdml';
import { textsOf } from '../i18n';
import { type Answered, gql, useSubscription } from './client';
import { HANDWRITING_KEY, noteFilesQuery, noteNameQuery, SCAN_KEY } from './documents';

export { nameOf };

const text = textsOf('MainNavigation');

/** Lists know the stored title before the note, which may have a better name. */
export const nameBefore = (label: string | undefined): string =>
  !label || label === textsOf('NoteEditor')('untitledNoteLabel') ? '' : label;

const isWordless = (note: NamedNote | undefined): boolean => !!note?.isUntitled && note.snippet === '';

type File = Answered<typeof noteFilesQuery>[number];
type Kind = 'audio' | 'sketch' | 'scan';
const kinds: readonly (readonly [Kind, isOfKind: (file: File) => boolean])[] = [
  ['audio', ({ mime }) => mime.startsWith('audio/')],
  ['sketch', ({ applicationDataKeys }) => applicationDataKeys.includes(HANDWRITING_KEY)],
  ['scan', ({ applicationDataKeys }) => applicationDataKeys.includes(SCAN_KEY)],
];
/** What a note without words is, if all its files are of one kind. */
const kindOf = (files: readonly File[] | undefined): Kind | undefined =>
  files?.length ? kinds.find(([, isOfKind]) => files.every(isOfKind))?.[0] : undefined;
export const nameOfKind = (kind: Kind): string => text(kind);

/** The name of a note in messages about it. */
export const listedNameQuery = gql(
  `query ListedName($id: String!) {
  Note(id: $id) { label isUntitled snippet attachments { mime filename applicationDataKeys } }
}`,
  (note) => {
    const kind = isWordless(note) && kindOf(note.attachments);
    return kind ? nameOfKind(kind) : nameOf(note).title;
  },
);

export function useWordlessKind(id: string, note: NamedNote | undefined): Kind | undefined {
  const skip = !isWordless(note);
  const { data: files } = useSubscription(noteFilesQuery, { id }, { skip, isOneOfMany: true });
  return skip ? undefined : kindOf(files);
}

/** The list's own label is of use until the note is there. */
export function useNoteName(id: string, note: NamedNote | undefined, label: string | undefined): string {
  const kind = useWordlessKind(id, note);
  if (kind) return nameOfKind(kind);
  return note ? nameOf(note).title : nameBefore(label);
}

/** By the ids of those in a list that have no title, so that a search finds them by what the list shows. */
export function useNamesOfUntitled(
  notes: readonly { id: string; label?: string }[] | undefined,
): ReadonlyMap<string, string> {
  const [names, setNames] = useState<ReadonlyMap<string, string>>(new Map());
  const ids = notes?.flatMap(({ id, label }) => (nameBefore(label) ? [] : id)).join('\n') ?? '';
  useEffect(() => {
    let isWanted = true;
    const read = async (id: string): Promise<[string, string]> => [id, await listedNameQuery.execute({ id })];
    void Promise.allSettled(ids ? ids.split('\n').map(read) : []).then((answers) => {
      if (isWanted)
        setNames(new Map(answers.flatMap((answer) => (answer.status === 'fulfilled' ? [answer.value] : []))));
    });
    return () => {
      isWanted = false;
    };
  }, [ids]);
  return names;
}

/** For whoever knows no more of a note than its stored title. Empty until a better name is found. */
export function useListedName({ id, label }: { id: string; label: string }, isNote = true): string {
  const skip = !isNote || nameBefore(label) !== '';
  const { data: note } = useSubscription(noteNameQuery, { id }, { skip, isOneOfMany: true });
  const name = useNoteName(id, note, label);
  return isNote ? name : label;
}
