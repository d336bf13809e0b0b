/**
 * The note that takes over. When a note is gone, or closed to the user, what they have still written for it goes into a
 * note of their own, its heir. That has the same id on every device and for every change, and an heir that was deleted for
 * good has an heir, too. The first change that needs it makes it, and takes along the files and tasks that the text shows;
 * later ones find it by `standInFor`.
 */
import { NotFoundError } from '../../core/errors';
import { md5 } from '../../core/md5';
import type { Trace } from '../../core/trace';
import { heirID, heirSeed, seededNoteID } from '../../protocol/ids';
import { taskGroupBlock, taskGroupsIn } from '../../qdml';
import { PERSONAL_USER_CONTEXT } from '../contracts/constants';
import type {
  ExecutionResult,
  GraphChangeOp,
  MutatorContext,
  NodeRecord,
  PendingMutation,
} from '../contracts/graph';
import { isGuidConflict, isPlaceClosed } from '../engine/mutations/outcomes';
import { takeShownAlong } from './belongings';
import { getContainerForCreate } from './containers';
import { ref } from './mutators/common';
import { genNoteCreate, isOfOthers, type NoteCreationParams } from './newNote';

/** The text of a note that was created just for a file, before the text that shows the file arrives. */
export const BLANK = '<qd-note></qd-note>';
/** The same for new tasks. They stay in sight if no other text follows. */
export const onlyTasks = (...groups: string[]): string =>
  `<qd-note>${groups.map(taskGroupBlock).join('')}</qd-note>`;
/** Whether the note with that text was created just for what `text` shows. */
export function isPlaceholder(hash: string | null | undefined, text: string): boolean {
  const groups = taskGroupsIn(text);
  const texts = [BLANK, onlyTasks(...groups), ...groups.map((group) => onlyTasks(group))];
  return texts.some((each) => md5(each) === hash);
}

/** The title for the heir of a note. If that has none, the heir will be named after its text, too. */
export const titleFrom = (note: NodeRecord): string => (note.NodeFields.isUntitled ? '' : note.label);

/** Where notes are looked up: in what a run of a mutator sees, or in what the screens show. */
export interface NoteLookup {
  /** The accounts in which the user's own notes may be, the personal one first. */
  owners: readonly number[];
  find(noteID: string): NodeRecord | null | Promise<NodeRecord | null>;
  /** The notebook to which the words belong, if that isn't a private one. */
  place?: string | undefined;
}
export const notesOfRun = (trc: Trace, ctx: MutatorContext): NoteLookup => ({
  owners: ctx.vaultUserID === null ? [ctx.userID] : [ctx.userID, ctx.vaultUserID],
  find: (noteID) => ctx.fetchEntity(trc, ref('Note', noteID)),
});
/**
 * Whether there is a note with this id. With `isOutsideTrash`, one in the trash only counts if the user can't have moved it to
 * another account, since they have a single one and the note is in that: what is written later brings it back from the trash.
 */
export async function isThere(
  { owners, find }: NoteLookup,
  noteID: string,
  isOutsideTrash = false,
): Promise<boolean> {
  const note = await find(noteID);
  const canHaveMoved = owners.length > 1 || !note?.syncContexts.includes(PERSONAL_USER_CONTEXT);
  return note !== null && !(isOutsideTrash && canHaveMoved && note.NodeFields.deleted);
}
/** The id of a note's heir in an account. If a guest has made a note with that, the next one takes over. */
async function heirIn({ owners, find, place }: NoteLookup, noteID: string, owner: number): Promise<string> {
  let id = heirID(noteID, owner);
  while (isOfOthers(await find(id), owners[0]!, place)) id = heirID(id, owner);
  return id;
}

/** Parameters of a change that can't be made in its note any more. */
export const apart = {
  /** The title of the heir, if it is still to be made. */
  ownTitle: 'string',
  /** How many heirs were deleted for good before they could get the change. */
  lostHeirs: 'number',
} as const;
export interface Apart {
  ownTitle?: string;
  lostHeirs?: number;
}
/** Beyond the known losses, others may have gone on in the heir of an heir. */
const GENERATIONS = 2;

/** Finds the note that a change concerns: the wanted one, else its heir, else the heir's heir. Null if all are gone. */
export async function standInFor(
  notes: NoteLookup,
  noteID: string,
  { ownTitle, lostHeirs = 0 }: Apart = {},
): Promise<string | null> {
  if (ownTitle === undefined && (await isThere(notes, noteID))) return noteID;
  for (const owner of notes.owners)
    for (let id = noteID, i = 0; i < lostHeirs + GENERATIONS; i++) {
      id = await heirIn(notes, id, owner);
      if (await isThere(notes, id)) return id;
    }
  return null;
}

/** More often hardly any note goes to the other account and back. */
const MOVES = 100;
/**
 * Finds what a note has become that was moved to the other account, where it has the id of an heir, and maybe back. A link also
 * follows what a guest has moved.
 */
export async function movedNoteFor(
  notes: NoteLookup,
  noteID: string,
  { mayBeInTrash = false, isLink = false } = {},
): Promise<string | null> {
  const { owners } = notes;
  for (const first of owners.keys())
    for (let id = noteID, i = first; i < first + MOVES; i++) {
      const owner = owners[i % owners.length]!;
      id = isLink ? heirID(id, owner) : await heirIn(notes, id, owner);
      // Where notes can't be deleted for good, the original is in the trash.
      if (await isThere(notes, id, !mayBeInTrash)) return id;
    }
  return null;
}
/**
 * Finds the note for words, titles and files. They bring it back from the trash, unless it was moved to another account:
 * others would read them in the old note. So they go to the new one, which may be in the trash itself.
 */
export async function noteForWords(notes: NoteLookup, noteID: string, apart?: Apart): Promise<string | null> {
  const found = await standInFor(notes, noteID, apart);
  if (found && (await isThere(notes, found, true))) return found;
  const former = found ?? noteID;
  return (
    (await movedNoteFor(notes, former)) ??
    (await movedNoteFor(notes, former, { mayBeInTrash: true })) ??
    found
  );
}

/** Makes the first heir that may still be there. It gets the files and tasks that the text shows. */
export async function makeHeir(
  trc: Trace,
  ctx: MutatorContext,
  noteID: string,
  {
    lostHeirs = 0,
    ...given
  }: { noteContent: string; label: string | null; noteFiles?: unknown; lostHeirs?: number },
  result: ExecutionResult,
): Promise<{ noteID: string; owner: number }> {
  const container = await getContainerForCreate(trc, ctx, null, true);
  if (!container) throw new NotFoundError(noteID, 'There is no notebook for a new note');
  const owner = await ctx.resolveOwnerRef(trc, container);
  let last = noteID;
  for (let i = 0; i < lostHeirs; i++) last = heirID(last, owner);
  const { label, noteContent } = given;
  const heir = { label, noteContent, noteSeed: heirSeed(last) };
  const made = await genNoteCreate(trc, ctx, heir, result, true);
  await takeShownAlong(trc, ctx, noteID, given, made, result);
  return { noteID: made.noteID, owner };
}
/** Another device may just have made the heir, with its own text. Then both stay. */
export function textOfHeir(
  ctx: MutatorContext,
  noteID: string,
  given: { noteContent: string; prevNoteHash?: string; copies?: string[] },
): GraphChangeOp {
  const { noteContent: content, copies } = given;
  const hash = ctx.md5(content);
  return {
    changeType: 'Blob:REPLACE',
    nodeRef: ref('Note', noteID),
    blob: { name: 'content', content, hash, size: content.length },
    remoteFields: { prevNoteHash: given.prevNoteHash ?? hash, copies, updated: ctx.thriftTimestamp },
  };
}

type Change = { name: string; params: Readonly<Record<string, unknown>> };
/**
 * The change that takes the place of one that the service has refused, so that the user's words reach a note of their own.
 * Null if the refusal has another reason.
 */
export function insteadOf(
  { name, params }: Change & { params: Apart & { noteLabel?: string | null } },
  error: Error,
): Change | null {
  const { noteLabel, ownTitle = noteLabel ?? '', lostHeirs = 0 } = params;
  const isHeirLost = isGuidConflict(error, 'Note');
  if (!isHeirLost && (params.ownTitle !== undefined || !isPlaceClosed(error))) return null;
  return { name, params: { ...params, ownTitle, ...(isHeirLost && { lostHeirs: lostHeirs + 1 }) } };
}
/**
 * The same for a new note, whose notebook may be gone or closed. The note itself may also have been deleted for good
 * before this device knew that it had arrived.
 */
export function insteadOfNew(
  { name, params }: Change & { params: Pick<NoteCreationParams, 'container' | 'noteGenID' | 'noteSeed'> },
  error: Error,
  ids: PendingMutation['ids'],
): Change | null {
  const made = Object.entries(ids).find(([kind]) => kind.startsWith('Note|'))?.[1];
  const { container, noteGenID, noteSeed, ...note } = params;
  const isGone = isGuidConflict(error, 'Note');
  if (!made || !(isGone || (container && isPlaceClosed(error)))) return null;
  const noteID = noteSeed ? seededNoteID(noteSeed, made[2]) : (noteGenID?.[1] ?? made[1]);
  const place = isGone && container ? { container } : {};
  return { name, params: { ...note, ...place, ...(noteGenID && { noteGenID }), noteSeed: heirSeed(noteID) } };
}
