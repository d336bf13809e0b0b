/**
 * Notes whose newest state may be on this device alone, because the service was put back to a backup. What others write then
 * takes the place of it, and a copy keeps the text that the service no longer has.
 */
import { firstStashEntry } from '../../core/stash';
import type { Trace } from '../../core/trace';
import type { TNote, TSyncState } from '../../protocol/service';
import { extractResourceHashes, qdmlToPlainText, taskGroupsIn } from '../../qdml';
import { CoreEntityTypes, PERSONAL_USER_CONTEXT } from '../contracts/constants';
import type { GraphTransaction, NodeRecord, NodeRef } from '../contracts/graph';
import { LOST_TEXT_TABLE } from '../engine/graph/keyValue';
import { HELD_ALONE } from '../engine/graph/layout';
import { PrecedingChange } from '../engine/mutations/outcomes';
import { filesOf, type ShownFile, shownIn } from '../model/belongings';
import { ErrorWithCleanup } from './errorWithCleanup';
import { convertHashFromService, profileRef } from './shared';

/** A text that the service has lost, with what `noteKeepCopy` needs. */
export interface LostText {
  syncContext: string;
  copy: {
    note: string;
    noteContent: string;
    textHash: string;
    noteFiles: readonly ShownFile[];
    [parameter: string]: unknown;
  };
}
const hashOf = ({ NodeFields }: NodeRecord): string | undefined =>
  (NodeFields.content as { hash?: string } | undefined)?.hash;

/** `version` is the last one that the service is known to have. Whatever it has changed since is newer. */
export async function holdAlone(
  trc: Trace,
  tx: GraphTransaction,
  syncContext: string,
  node: NodeRecord,
  version: number,
): Promise<void> {
  await tx.updateNode(trc, syncContext, node, { version });
  if (node.type === CoreEntityTypes.Note) await tx.replaceCustomSyncState(trc, HELD_ALONE, node.id, version);
}

export type Runs = NonNullable<TSyncState['runs']>;
/** The newest change that is in both histories. What follows it differs if the service was put back to a backup. */
export const lastCommon = (ours: Runs, theirs: Runs): number =>
  Object.entries(ours).reduce((newest, [run, end]) => Math.max(newest, Math.min(end, theirs[run] ?? 0)), 0);

/**
 * Call it before the present state of a single note is taken over, which may happen before synchronization has noticed that
 * the service was put back. `theirs` are the runs that it knows now.
 */
export async function holdIfLost(
  trc: Trace,
  tx: GraphTransaction,
  syncContext: string,
  present: TNote,
  theirs: TSyncState['runs'],
  /** Whether the service has a lower number than this device, which has been seen just now. */
  isLost = false,
): Promise<void> {
  const known = await tx.getSyncState<{ runs?: Runs }>(trc, null, [syncContext, 'notestore']);
  const isKnown = known?.runs && theirs;
  const common = isKnown ? lastCommon(known.runs!, theirs) : Number.POSITIVE_INFINITY;
  const note = await tx.getNode(trc, null, { id: present.guid ?? '', type: CoreEntityTypes.Note });
  if (!note) return;
  const isHeld = note.version > common || (await isHeldAlone(trc, tx, note.id));
  if (!isHeld && !isLost) return;
  const version = Math.min(note.version, common, present.updateSequenceNum ?? 0);
  // Otherwise nobody can tell an earlier text from what others have written since.
  await holdAlone(trc, tx, syncContext, note, isHeld ? version : version - 1);
}

/**
 * Call it before `present`, which the service has now, takes the place of a note, or before a note goes. Returns false if the
 * note must stay as it is, since nobody has changed it at the service.
 */
export async function letGo(
  trc: Trace,
  tx: GraphTransaction,
  syncContext: string,
  ref: NodeRef,
  present: NodeRecord | null,
): Promise<boolean> {
  if (!(await isHeldAlone(trc, tx, ref.id))) return true;
  const note = await tx.getNode(trc, null, ref);
  if (note && present) {
    if (note.version > present.version) return false;
    const isEarlier = note.version === present.version && hashOf(note) !== hashOf(present);
    if (isEarlier && (await textOf(trc, tx, note))) return false;
  }
  await tx.deleteCustomSyncState(trc, HELD_ALONE, ref.id);
  // Nobody misses what was in the trash here, too.
  if (note && (present ? hashOf(note) !== hashOf(present) : !note.NodeFields.deleted))
    await keepText(trc, tx, syncContext, note, placeOf(note));
  return true;
}
interface Place {
  container?: string;
  tags?: string[];
}
const placeOf = ({ inputs, outputs }: NodeRecord): Place => ({
  container: firstStashEntry(inputs.parent)?.srcID,
  tags: Object.values(outputs.tags ?? {}).map(({ dstID }) => dstID),
});
/** Null if this device hasn't the newest text that it knows of. */
async function textOf(trc: Trace, tx: GraphTransaction, note: NodeRecord): Promise<string | null> {
  const cached = await tx.getNodeCachedField(trc, null, note, 'content.content');
  const text = cached?.values['content.content'];
  return typeof text === 'string' && !cached?.isStale ? text : null;
}
async function keepText(
  trc: Trace,
  tx: GraphTransaction,
  syncContext: string,
  note: NodeRecord,
  place: Place,
): Promise<void> {
  const cached = await tx.getNodeCachedField(trc, null, note, 'content.content');
  const noteContent = cached?.values['content.content'];
  if (typeof noteContent !== 'string') return;
  const { isUntitled, created, updated } = note.NodeFields;
  const lost: LostText = {
    syncContext,
    copy: {
      note: note.id,
      noteContent,
      textHash: hashOf(note) ?? '',
      number: 0,
      [isUntitled ? 'untitledNoteLabel' : 'label']: note.label,
      created,
      updated,
      ...place,
      noteFiles: await filesIn(trc, tx, note, noteContent),
      taskGroups: taskGroupsIn(noteContent),
    },
  };
  await tx.appendValue(trc, LOST_TEXT_TABLE, lost);
}

/** What is known of the account, in which every share that its owner joins counts as a change. */
const ACCOUNT_STATE = [PERSONAL_USER_CONTEXT, 'notestore'];
interface AccountState {
  lastUpdateCount: number;
  runs?: Runs;
  /** Runs of the service of which it has lost something. */
  lostRuns?: string[];
}
/** Call it before the state of the account follows `remote`, and before a share goes. */
export async function rememberLoss(trc: Trace, tx: GraphTransaction, remote: TSyncState): Promise<void> {
  const known = await tx.getSyncState<AccountState>(trc, null, ACCOUNT_STATE);
  const theirs = remote.runs;
  if (!known?.runs || !theirs) return;
  if (Math.min(remote.updateCount ?? 0, lastCommon(known.runs, theirs)) >= known.lastUpdateCount) return;
  const lost = Object.entries(known.runs).flatMap(([run, end]) => (end > (theirs[run] ?? 0) ? run : []));
  const lostRuns = [...new Set([...(known.lostRuns ?? []), ...lost])];
  await tx.updateSyncState(trc, ACCOUNT_STATE, { lostRuns });
}
/** Whether the service may have lost a share, instead of somebody having ended it. */
export async function isShareLost(trc: Trace, tx: GraphTransaction, syncContext: string): Promise<boolean> {
  const account = await tx.getSyncState<AccountState>(trc, null, ACCOUNT_STATE);
  const share = await tx.getSyncState<{ runs?: Runs }>(trc, null, [syncContext, 'notestore']);
  // The present run has no end yet.
  const [last] = Object.entries(share?.runs ?? {}).toSorted(([, a], [, b]) => b - a);
  return last !== undefined && (account?.lostRuns ?? []).includes(last[0]);
}
/** Call it before a note goes with its share. What the user wrote last in a lost one is nowhere else. */
export async function letGoWithShare(
  trc: Trace,
  tx: GraphTransaction,
  syncContext: string,
  note: NodeRecord,
  isLost: boolean,
): Promise<void> {
  if (await isHeldAlone(trc, tx, note.id)) await tx.deleteCustomSyncState(trc, HELD_ALONE, note.id);
  else if (!isLost || !(await isOwnText(trc, tx, note))) return;
  // Its notebook and tags go, too.
  if (!note.NodeFields.deleted) await keepText(trc, tx, syncContext, note, {});
}
async function isOwnText(trc: Trace, tx: GraphTransaction, { outputs }: NodeRecord): Promise<boolean> {
  const user = await tx.getSyncContextMetadata(trc, null, PERSONAL_USER_CONTEXT);
  return firstStashEntry(outputs.lastEditor)?.dstID === profileRef(user?.userID ?? 0).id;
}

export const isHeldAlone = (trc: Trace, tx: GraphTransaction, note: string): Promise<boolean> =>
  tx.hasCustomSyncStateKey(trc, null, HELD_ALONE, note);

/**
 * Call it before anything but the text of a note is changed. If only this device has its newest text, that is sent first: the
 * answer would bring an earlier one.
 */
export async function sendTextFirst(
  trc: Trace,
  tx: GraphTransaction,
  ref: NodeRef,
  getPresent: () => Promise<TNote | null>,
): Promise<void> {
  const note = (await isHeldAlone(trc, tx, ref.id)) && (await tx.getNode(trc, null, ref));
  const noteContent = note && (await textOf(trc, tx, note));
  const present = noteContent && (await getPresent());
  if (!present) return;
  const [noteHash, prevNoteHash] = [hashOf(note), convertHashFromService(present.contentHash)];
  // What others have written since takes its place.
  if (noteHash === prevNoteHash || (present.updateSequenceNum ?? 0) > note.version) return;
  const text = { note: note.id, noteContent, noteHash, noteSize: noteContent.length };
  // What is known by now about the service must stay known.
  throw new ErrorWithCleanup(new PrecedingChange('noteSetContent', { ...text, prevNoteHash }, {}));
}

/**
 * Call it when the service doesn't know a note that is changed here. If it has lost it, the note goes on as a new one, with the
 * new `title` if there is one. Otherwise returns false.
 */
export async function beginAgain(
  trc: Trace,
  tx: GraphTransaction,
  syncContext: string,
  note: NodeRecord,
  title: string | null | undefined,
  theirs: TSyncState['runs'],
): Promise<boolean> {
  const known = await tx.getSyncState<{ runs?: Runs }>(trc, null, [syncContext, 'notestore']);
  const isLost = known?.runs && theirs && note.version > lastCommon(known.runs, theirs);
  if (!isLost && !(await isHeldAlone(trc, tx, note.id))) return false;
  if (!(await textOf(trc, tx, note))) return false;
  const NodeFields = { ...note.NodeFields, isUntitled: false };
  await keepText(trc, tx, syncContext, title ? { ...note, label: title, NodeFields } : note, placeOf(note));
  await tx.deleteCustomSyncState(trc, HELD_ALONE, note.id);
  for (const context of note.syncContexts) await tx.deleteNode(trc, context, note);
  return true;
}

/** Call it when a new text was written from that of such a note. Whatever the service has can take its place then. */
export async function goOnFrom(
  trc: Trace,
  tx: GraphTransaction,
  syncContext: string,
  note: NodeRecord,
): Promise<void> {
  await tx.deleteCustomSyncState(trc, HELD_ALONE, note.id);
  await tx.updateNode(trc, syncContext, note, { version: 0 });
}

/** The files of a note that a text shows. */
export async function filesIn(
  trc: Trace,
  tx: GraphTransaction,
  note: NodeRecord,
  text: string,
): Promise<ShownFile[]> {
  const attachments = Object.values(note.outputs.attachments ?? {}).map(({ dstID, dstType }) =>
    tx.getNode(trc, null, { id: dstID, type: dstType }),
  );
  return shownIn(text, filesOf(note.id, await Promise.all(attachments)));
}

/** Whether a text has all lines and files of an earlier one, which needs no copy then. */
export function hasAllOf(text: string, earlier: string): boolean {
  const lines = new Set(qdmlToPlainText(text).split('\n'));
  const files = extractResourceHashes(text);
  return (
    qdmlToPlainText(earlier)
      .split('\n')
      .every((line) => lines.has(line)) &&
    [...extractResourceHashes(earlier)].every((hash) => files.has(hash))
  );
}
