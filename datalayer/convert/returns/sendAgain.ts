/**
 * Sends a note again if the service has lost its newest state. If others have changed the note there since, their text
 * stays, and ours goes into a copy. If the service doesn't have the note at all, it is created again with a new id, as its
 * heir.
 */
import { ConflictError, toError } from '../../../core/errors';
import { md5 } from '../../../core/md5';
import type { Trace } from '../../../core/trace';
import { heirSeed } from '../../../protocol/ids';
import type { TNote } from '../../../protocol/service';
import { extractResourceHashes, qdmlToPlainText, taskGroupsIn } from '../../../qdml';
import { CoreEntityTypes } from '../../contracts/constants';
import type { NodeRecord } from '../../contracts/graph';
import { HELD_ALONE } from '../../engine/graph/layout';
import { PrecedingChange } from '../../engine/mutations/outcomes';
import { standInFor } from '../../model/heir';
import { isShareGone } from '../../service/auth/shares';
import { noteAt } from '../conflict';
import { connectForNode } from '../contexts';
import { ErrorWithCleanup } from '../errorWithCleanup';
import { fillNoteAttributes, type NoteUpdate, parentNotebookGuid, sendNoteUpdate, storedNote } from '../note';
import { convertFromService, forgetPastTexts } from '../noteFromService';
import { convertHashFromService, isRefusal, textOf } from '../shared';
import { moveShortcut, sendShortcutsAgain } from '../shortcut';
import type { ConverterParams } from '../types';
import { deleteAgain } from './deleteAgain';
import { type HeldDeletion, isKeptAlone } from './deletions';
import {
  type HeldPlace,
  holdIfLost,
  isOwnText,
  type NoteAgain,
  noteAgain,
  placeOf,
  settleFirst,
} from './heldAlone';
import { stepAside } from './makeRoom';
import { sendPlaceAgain } from './placeAgain';

/** The parameters of the mutator `sendAgain`. */
export interface SendAgain {
  id: string;
  /** The service has all files that the text shows. */
  hasFiles?: boolean;
  /** The hash of the service's text, if nobody has changed it since the backup. */
  earlierHash?: string;
  /** A copy already has the text. */
  isKept?: boolean;
  isHeirTrashed?: boolean;
}

type Held = boolean | NoteAgain | HeldPlace | HeldDeletion;

/** What must not get lost of a text: its lines, and the files, links, tasks and encrypted words that these don't tell. */
const partsOf = (text: string): string[] => [
  ...qdmlToPlainText(text).split('\n').filter(Boolean),
  ...(text.match(/\b(?:hash|href)=(?:"[^"]*|'[^']*)|--qd-id:[^;"]*|<qd-crypt\b[^<>]*>[^<]*/g) ?? []),
];
/** Whether a text contains all parts of an earlier one, each as often. */
function hasAllOf(text: string, earlier: string): boolean {
  const left = new Map<string, number>();
  for (const part of partsOf(text)) left.set(part, (left.get(part) ?? 0) + 1);
  return partsOf(earlier).every((part) => {
    const count = left.get(part) ?? 0;
    left.set(part, count - 1);
    return count > 0;
  });
}

export async function sendAgain(trc: Trace, params: ConverterParams, given: SendAgain): Promise<void> {
  const tx = params.graphTransaction;
  const held = await tx.getCustomSyncState<Held>(trc, null, HELD_ALONE, given.id);
  if (held === null) return;
  if (typeof held === 'object') {
    if ('nameMeanwhile' in held && !held.isAside) return stepAside(trc, params, given.id, held as HeldPlace);
    if ('type' in held && held.type === CoreEntityTypes.Shortcut) return sendShortcutsAgain(trc, params);
    if ('isDeleted' in held) return deleteAgain(trc, params, given.id, held as HeldDeletion);
    return 'noteContent' in held
      ? beginAgain(trc, params, given, held as NoteAgain)
      : sendPlaceAgain(trc, params, given.id, held as HeldPlace);
  }
  const known = await tx.getNode(trc, null, { id: given.id, type: 'Note' });
  if (!known) return tx.deleteCustomSyncState(trc, HELD_ALONE, given.id);
  const { container, tags } = placeOf(known);
  // If the place is to be deleted, that waits for this note.
  for (const place of [container, ...tags])
    if (place && (await isKeptAlone(trc, tx, place))) await settleFirst(trc, tx, place);
  const { noteStore, token, syncContext } = await connectForNode(trc, params, known);
  const unlessGone = (error: unknown) => (isShareGone(error) ? null : Promise.reject(error));
  const spec = { includeContent: true, includeSharedNotes: true };
  const theirs = await noteStore.getNoteWithResultSpec(trc, token, known.id, spec).catch(unlessGone);
  const text = await textOf(trc, tx, known);
  const isOwn = await isOwnText(trc, tx, known);
  const again = text === null ? null : await noteAgain(trc, tx, known, text);
  if (!theirs) return beginAgain(trc, params, given, isOwn ? again : null, known);
  await holdIfLost(trc, tx, syncContext, known, (await noteStore.getSyncState(trc, token)).runs);
  const ours = await storedNote(trc, params, known.id);

  const theirText = theirs.content ?? '';
  const theirHash = convertHashFromService(theirs.contentHash) ?? '';
  const isUnchanged = (theirs.updateSequenceNum ?? 0) <= ours.version || theirHash === given.earlierHash;
  // The service's text may be an earlier state that another device has sent again. At the same time as ours, it is what was there
  // when a device that lacks our text sent the rest of this state.
  const lead = Number(ours.NodeFields.updated) - Number(theirs.updated ?? 0);
  const isEarlier = lead > 0 || (lead === 0 && text !== null && text !== theirText);
  const isOurs =
    !theirs.restrictions?.noUpdateContent &&
    (isUnchanged || (isEarlier && hasAllOf(text ?? theirText, theirText)));
  const copy = isOwn && !given.isKept ? again : null;
  if (copy && !isOurs && !hasAllOf(theirText, copy.noteContent)) throw copyFirst(ours.id, copy);
  if (again && isOurs && !given.hasFiles) {
    const there = new Set(theirs.resources?.map(({ data }) => convertHashFromService(data?.bodyHash)));
    const noteFiles = again.noteFiles.filter(({ hash }) => !there.has(hash));
    const sent = { hasFiles: true, ...(isUnchanged && { earlierHash: theirHash }) };
    if (noteFiles.length) throw new PrecedingChange('noteTakeFiles', { note: ours.id, noteFiles }, sent);
  }

  await tx.deleteCustomSyncState(trc, HELD_ALONE, ours.id);
  await tx.updateNode(trc, syncContext, ours, { version: 0 });
  await convertFromService(trc, params, syncContext, theirs);
  // Unless it comes from the lost texts, joining it with what is written over those would take their words away.
  if (text === null || !(isOurs || hasAllOf(theirText, text))) await forgetPastTexts(trc, tx, ours);
  if (!isOurs) return;
  const words: NoteUpdate = text === null ? {} : { content: text };
  const { notebookGuid, tagGuids, ...said } = await stateOf(trc, params, syncContext, ours);
  const files = text === null ? null : filesFor(text, theirs);
  // If it is refused, send less: the notebook may be closed by now, a tag may be gone, and guests can't change everything.
  for (const update of [{ notebookGuid, tagGuids, ...said, ...words }, { ...said, ...words }, words])
    try {
      return await sendNoteUpdate(trc, params, await storedNote(trc, params, ours.id), update, files);
    } catch (error) {
      // Others have changed the note since it was read above. Nothing of this try may be stored: in it, the service's text has
      // already taken the place of ours.
      if (error instanceof ErrorWithCleanup)
        throw new ConflictError(ours.id, ours.type, 'The note has changed meanwhile');
      if (!isRefusal(toError(error))) throw error;
    }
  if (copy) throw copyFirst(ours.id, copy);
}
function copyFirst(note: string, { isTrashed: _, ...copy }: NoteAgain): PrecedingChange {
  const { noteContent } = copy;
  const name = { note, textHash: md5(noteContent), number: 0, taskGroups: taskGroupsIn(noteContent) };
  return new PrecedingChange('noteKeepCopy', { ...copy, ...name }, { isKept: true });
}
/** Everything about a note except its text. */
async function stateOf(
  trc: Trace,
  params: ConverterParams,
  syncContext: string,
  note: NodeRecord,
): Promise<NoteUpdate> {
  const { created, updated, deleted, isUntitled } = note.NodeFields;
  const metadata = await params.graphTransaction.getSyncContextMetadata(trc, null, syncContext);
  const notebookGuid = await parentNotebookGuid(trc, params, note);
  const state: NoteUpdate = {
    title: note.label,
    created: created as number,
    updated: updated as number,
    active: !deleted,
    ...(Boolean(deleted) && { deleted: deleted as number }),
    ...(notebookGuid && { notebookGuid }),
    tagGuids: placeOf(note).tags,
  };
  fillNoteAttributes(state, {}, Boolean(isUntitled), metadata?.userID ?? 0, note);
  return state;
}
/** Tells which files the text shows, and which it doesn't show any more. */
function filesFor(text: string, { resources }: TNote) {
  const shown = extractResourceHashes(text);
  const present = (resources ?? []).flatMap(({ data }) => convertHashFromService(data?.bodyHash) ?? []);
  return {
    activateResourcesWithBodyHashes: [...shown],
    deactivateResourcesWithBodyHashes: present.filter((hash) => !shown.has(hash)),
  };
}

async function beginAgain(
  trc: Trace,
  params: ConverterParams,
  { id, isKept, isHeirTrashed }: SendAgain,
  again: NoteAgain | null,
  known?: NodeRecord,
): Promise<void> {
  const tx = params.graphTransaction;
  const find = (other: string) => tx.getNode(trc, null, { id: other, type: 'Note' });
  const owners = [params.personalUserId, params.vaultUserId];
  const place = again?.container as string | undefined;
  const heirID = await standInFor({ owners, find, place }, id, { ownTitle: '' });
  const heir = heirID && (await storedNote(trc, params, heirID));
  if (again && !heir && !isKept) {
    const { isTrashed: _, ...note } = again;
    const change = { ...note, noteSeed: heirSeed(id), textOf: id };
    throw new PrecedingChange('noteCreate', change, { isKept: true });
  }
  if (again && heir && !isKept) {
    const present = await noteAt(trc, params, await connectForNode(trc, params, heir), heir.id, true);
    if (!hasAllOf(present?.content ?? '', again.noteContent)) throw copyFirst(id, again);
  }
  if (heir && isKept && again?.isTrashed && !isHeirTrashed)
    throw new PrecedingChange('noteDelete', { note: heir.id }, { isHeirTrashed: true });
  if (heir && known) await moveShortcut(trc, tx, known, heir.id);
  await tx.deleteCustomSyncState(trc, HELD_ALONE, id);
  for (const context of known?.syncContexts ?? []) await tx.deleteNode(trc, context, known!);
}
