/** What notes without a title are called. Nothing of this is stored. */
import { useEffect, useRef, useState } from 'react';
import {
  isImage,
  mimeClassification,
  type NamedNote,
  nameAbovePreview,
  nameOf,
  ResourceClassification,
} from '../../qdml';
import { textsOf } from '../i18n';
import { type Answered, gql, useSubscription } from './client';
import { HANDWRITING_KEY, noteFilesQuery, noteNameQuery, SCAN_KEY } from './documents';

export { nameAbovePreview, nameOf };

const text = textsOf('MainNavigation');

/** Lists know the stored title before the note, which may have a better name. */
export const nameBefore = (label: string | undefined): string =>
  !label || label === textsOf('NoteEditor')('untitledNoteLabel') ? '' : label;

const isWordless = (note: NamedNote | undefined): boolean => !!note?.isUntitled && note.snippet === '';

type File = Answered<typeof noteFilesQuery>[number];
type Kind = 'audio' | 'sketch' | 'scan' | 'image';
const kinds: readonly (readonly [Kind, isOfKind: (file: File) => boolean])[] = [
  ['audio', ({ mime }) => mimeClassification(mime) === ResourceClassification.Audio],
  ['sketch', ({ applicationDataKeys }) => applicationDataKeys.includes(HANDWRITING_KEY)],
  ['scan', ({ applicationDataKeys }) => applicationDataKeys.includes(SCAN_KEY)],
  ['image', ({ mime }) => isImage(mime)],
];
/** A note without words is called after its files: what all of them are, or else the first name that one of them has. */
function describeFiles(files: readonly File[] = []): { kind?: Kind | undefined; name?: string | undefined } {
  const kind = files.length ? kinds.find(([, isOfKind]) => files.every(isOfKind))?.[0] : undefined;
  if (!kind) return { name: files.find(({ filename }) => filename)?.filename };
  return { kind, name: kind === 'image' ? textsOf('NoteEditor')('noteEditorImageClip') : text(kind) };
}

/** The name of a note in messages about it. */
export const listedNameQuery = gql(
  `query ListedName($id: String!) {
  Note(id: $id) { label isUntitled snippet attachments { mime filename applicationDataKeys } }
}`,
  (note) => (isWordless(note) && describeFiles(note.attachments).name) || nameOf(note).title,
);

export function useWordlessFiles(id: string, note: NamedNote | undefined) {
  const skip = !isWordless(note);
  const { data: files } = useSubscription(noteFilesQuery, { id }, { skip, isOneOfMany: true });
  return describeFiles(skip ? undefined : files);
}

/** The list's own label is of use until the note is there. */
export function useNoteName(
  id: string,
  note: NamedNote | undefined,
  label: string | undefined,
  called = nameOf,
): string {
  const { name } = useWordlessFiles(id, note);
  if (name) return name;
  return note ? called(note).title : nameBefore(label);
}

/** There may be thousands: the list isn't drawn anew for each. */
const NAMES_TOGETHER_MS = 50;
/** By the ids of those in a list that have no title, so that a search finds them by what the list shows. */
export function useNamesOfUntitled(
  notes: readonly { id: string; label?: string }[] | undefined,
): ReadonlyMap<string, string> {
  const [names, setNames] = useState<ReadonlyMap<string, string>>(new Map());
  const found = useRef(new Map<string, string>());
  const ids = notes?.flatMap(({ id, label }) => (nameBefore(label) ? [] : id)).join('\n') ?? '';
  useEffect(() => {
    let timer: ReturnType<typeof setTimeout> | undefined;
    const show = () => {
      timer = undefined;
      setNames(new Map(found.current));
    };
    const find = async (id: string) => {
      found.current.set(id, await listedNameQuery.execute({ id }));
      timer ??= setTimeout(show, NAMES_TOGETHER_MS);
    };
    // One that has gone keeps the name that the list has for it.
    for (const id of ids ? ids.split('\n') : []) find(id).catch(() => {});
    return () => clearTimeout(timer);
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
