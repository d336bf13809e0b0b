/**
 * Additions: what is given to a note from outside its text, such as files, pasted words, a recording, scanned pages
 * or something that another app shares.
 *
 * A screen hands one to the data layer (`ui/data/additions.ts`) and forgets it. It is on disk from then on, and comes
 * into its note exactly once, whenever the app ends: what is left of earlier runs is taken in after the start.
 *
 * - `addToNote({ note, files, markup })` does it all at once. Several scanned pages are several `files`, in their order.
 * - Where the note may be open, keep it with `keepAddition`, and let the page bring it in by `EditorSession.give`.
 * - Something that is shared for a new note gives `note` as what it is made with. The text is its `markup`; where a file
 *   belongs in it, write `<qd-media hash="…"/>` with the `placeholder` of that file. Other files come to the end.
 * - Pass an `id` if the same thing may be handed over again, for example because the system repeats it at the next start:
 *   each id is done once.
 * - A screen that is still being worked in keeps what it has with `keepAddition`, under one id, as often as it likes. With
 *   a `maker` it gets that back by `unfinishedAdditions(maker)` after the app has ended; without one, it comes into the note.
 *
 * A note that was deleted meanwhile, or is closed to its writer, is replaced by a new one. Files that can't be taken in keep
 * nothing else away; the user is told of them.
 */
import { addAtEnd, addAtStart, type Contact, changeContact, showAllMedia } from '../qdml';

export interface AddedFile {
  /** A file of the app. What a picker gives must be copied first, since it lasts no longer than the app. */
  path: string;
  mime: string;
  filename: string;
  /** The hash that `markup` names in place of the file's own. */
  placeholder?: string;
  applicationData?: Record<string, string>;
}

/** What a new note is made with. */
export interface AddedNote {
  untitledNoteLabel: string;
  /** The default notebook if absent. */
  container?: string;
  tags?: readonly string[];
  label?: string;
  /** The text above the addition. */
  noteContent?: string;
  source?: string;
  sourceUrl?: string;
  sourceApplication?: string;
  contentClass?: string;
  /** Making the note from the same seed elsewhere makes no second one. */
  noteSeed?: string;
}

export interface Addition {
  /** The id of a note, or a new one. */
  note: string | AddedNote;
  files?: readonly AddedFile[];
  /** Whole blocks for the end of the note. */
  markup?: string;
  /** They are lines that were typed where the text begins, and what it says there was typed after them. */
  isFirst?: boolean;
  /** A contact card. `before` is what it has said until now, `photo` one of the files, or an attachment of the note. */
  contact?: { card: Contact; before?: Contact; photo?: number | Omit<TakenFile, 'id'> };
  maker?: string;
  /** The title of the note, filled in by the data layer in case a new one has to take its place. */
  title?: string;
  /** The time at which the data layer has got it. */
  keptAt?: number;
  /** The time at which the data layer first found it too old to be of use. */
  oldSince?: number;
  /** What only the maker understands. */
  work?: unknown;
}

/** What has become of an addition. */
export interface AdditionResult {
  /** Null if it has to wait, for example because the note's text isn't on the device. */
  note: string | null;
  /** The ids of the new attachments. */
  attachments: readonly string[];
  refused: readonly AddedFile[];
  /** The error key of the limit that a file has reached. */
  limit: string | null;
}

/** A file that is an attachment of the note by now. The id is empty if the note showed it before. */
export interface TakenFile {
  id: string;
  hash: string;
  mime: string;
}
/** The text with what it doesn't have of the addition yet. `taken` has null for each file that was refused. */
export function withAddition(
  text: string,
  { files = [], markup = '', isFirst, contact }: Addition,
  taken: readonly (TakenFile | null)[],
): string {
  let added = markup;
  for (const [i, { placeholder }] of files.entries()) {
    if (!placeholder) continue;
    const place = `hash="${placeholder}"`;
    const file = taken[i];
    // What has no file has no place either.
    if (file) added = added.replaceAll(place, `hash="${file.hash}"`);
    else added = added.replace(/<qd-media\b[^<>]*>/g, (media) => (media.includes(place) ? '' : media));
  }
  let next = text;
  if (added) next = isFirst ? addAtStart(text, added) : addAtEnd(text, added);
  if (contact) {
    const photo = typeof contact.photo === 'number' ? taken[contact.photo] : contact.photo;
    next = changeContact(next, contact.card, contact.before, photo ?? undefined);
  }
  return showAllMedia(
    next,
    taken.filter((file) => file !== null),
  );
}
