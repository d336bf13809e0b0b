/**
 * What is newer here than at the service, because that was put back to a backup. Each note stays as it is, whatever the service
 * says of it, until `sendAgain` has settled it.
 */
import { firstStashEntry } from '../../../core/stash';
import type { Trace } from '../../../core/trace';
import type { TSyncState } from '../../../protocol/service';
import { CoreEntityTypes, PERSONAL_USER_CONTEXT } from '../../contracts/constants';
import type { GraphTransaction, NodeRecord, NodeRef } from '../../contracts/graph';
import { GUEST_CHANGES, HELD_ALONE } from '../../engine/graph/layout';
import { PrecedingChange } from '../../engine/mutations/outcomes';
import { filesOf, type ShownFile, shownIn } from '../../model/belongings';
import { contentOf } from '../../model/blobs';
import { type Connection, connectAsUser } from '../contexts';
import { ErrorWithCleanup } from '../errorWithCleanup';
import { missingOnService, profileRef, syncedUpTo, textOf } from '../shared';
import type { ConverterParams } from '../types';

/** A notebook, tag, saved search or the list of shortcuts, with the last version that the service is known to have. */
export interface HeldPlace {
  type: string;
  version: number;
  /** Its name at the service while something else needs the one that it had there. See `makeRoom.ts`. */
  nameMeanwhile?: string;
  /** It has got that name. */
  isAside?: true;
}
/** `version` is the last one that the service is known to have. Whatever it has changed since is newer. */
export async function holdAlone(
  trc: Trace,
  tx: GraphTransaction,
  syncContext: string,
  node: NodeRecord,
  version: number,
): Promise<void> {
  await tx.updateNode(trc, syncContext, node, { version });
  const { type, NodeFields } = node;
  const { Note, Notebook, SavedSearch, Tag } = CoreEntityTypes;
  const isPlace =
    type === Tag || type === SavedSearch || (type === Notebook && !NodeFields.isPartialNotebook);
  const isOwnPlace = isPlace && syncContext === PERSONAL_USER_CONTEXT;
  const held = isOwnPlace ? ({ type, version } satisfies HeldPlace) : type === Note && !NodeFields.isMetadata;
  if (held) await tx.replaceCustomSyncState(trc, HELD_ALONE, node.id, held);
}
export const isHeldAlone = (trc: Trace, tx: GraphTransaction, id: string): Promise<boolean> =>
  tx.hasCustomSyncStateKey(trc, null, HELD_ALONE, id);

export async function allHeld<T>(trc: Trace, tx: GraphTransaction): Promise<Map<string, Partial<T> | true>> {
  const ids = await tx.getCustomSyncStateKeys(trc, null, HELD_ALONE);
  return tx.batchGetCustomSyncState(trc, null, HELD_ALONE, ids);
}

/** Call it before a note is changed at the service: the answer would bring an earlier state of all the rest. */
export async function settleFirst(trc: Trace, tx: GraphTransaction, id: string): Promise<void> {
  if (await isHeldAlone(trc, tx, id))
    // What is known by now about the service must stay known.
    throw new ErrorWithCleanup(new PrecedingChange('sendAgain', { id }, {}));
}
/**
 * Call it before a notebook, tag or saved search of the user's own is changed at the service. It may have lost an earlier change,
 * which would then seem to be undone by others.
 */
export async function settlePlaceFirst(
  trc: Trace,
  params: ConverterParams,
  place: NodeRecord,
): Promise<void> {
  // Those of a business have versions of their own.
  if (!place.syncContexts.includes(PERSONAL_USER_CONTEXT)) return;
  const connection = { ...connectAsUser(params), syncContext: PERSONAL_USER_CONTEXT };
  await settleIfLost(trc, params.graphTransaction, connection, place);
}
/** Asks the service whether it has lost the newest state of something, which then comes first. */
export async function settleIfLost(
  trc: Trace,
  tx: GraphTransaction,
  { noteStore, token, syncContext }: Pick<Connection, 'noteStore' | 'token'> & { syncContext: string },
  ref: NodeRef,
): Promise<void> {
  const { runs } = await noteStore.getSyncState(trc, token);
  await holdIfLost(trc, tx, syncContext, ref, runs);
  await settleFirst(trc, tx, ref.id);
}
/** Call it when the service has refused a change. If it has lost what this needs, such as a notebook, that comes first. */
export async function settleMissing(trc: Trace, params: ConverterParams, error: Error): Promise<void> {
  const missing = missingOnService(error);
  const { Notebook, SavedSearch, Tag } = CoreEntityTypes;
  const type = [Notebook, SavedSearch, Tag].find((one) => missing?.what === `${one}.guid`);
  const lost =
    missing && type && (await params.graphTransaction.getNode(trc, null, { id: missing.key, type }));
  if (lost) await settlePlaceFirst(trc, params, lost);
}

export type Runs = NonNullable<TSyncState['runs']>;
/** The newest change that is in both histories. What follows it differs if the service was put back to a backup. */
export const lastCommon = (ours: Runs, theirs: Runs): number =>
  Object.entries(ours).reduce((newest, [run, end]) => Math.max(newest, Math.min(end, theirs[run] ?? 0)), 0);

/**
 * What is known here of an account's runs. What stands beside them changes all the time, and a change runs again if what it has
 * read is outdated when its answer comes.
 */
const runsHere = (trc: Trace, tx: GraphTransaction, syncContext: string): Promise<Runs | null> =>
  tx.getSyncState<Runs>(trc, null, [syncContext, 'notestore', 'runs']);
/** `theirs` are the runs that the service knows now. */
export async function commonWith(
  trc: Trace,
  tx: GraphTransaction,
  syncContext: string,
  theirs: TSyncState['runs'],
): Promise<number> {
  const ours = await runsHere(trc, tx, syncContext);
  return ours && theirs ? lastCommon(ours, theirs) : Number.POSITIVE_INFINITY;
}

/**
 * If the service was put back to a backup that is older than what is known here of the user's own account, this is the last
 * change that it still has. Synchronization may not have noticed that yet.
 */
export async function lostAfter(trc: Trace, params: ConverterParams): Promise<number | null> {
  const { noteStore, token } = connectAsUser(params);
  const { runs } = await noteStore.getSyncState(trc, token);
  const ours = await runsHere(trc, params.graphTransaction, PERSONAL_USER_CONTEXT);
  // Only then look at what changes with each visit.
  if (!ours || !runs || Object.keys(runs).every((run) => run in ours)) return null;
  const common = lastCommon(ours, runs);
  return common < (await syncedUpTo(trc, params, PERSONAL_USER_CONTEXT)) ? common : null;
}

/**
 * Call it before what the service says of a single node is taken over, which may happen before synchronization has noticed that
 * the service was put back. `theirs` are the runs that it knows now.
 */
export async function holdIfLost(
  trc: Trace,
  tx: GraphTransaction,
  syncContext: string,
  ref: NodeRef,
  theirs: TSyncState['runs'],
  /** What the service is known to have at most of it. */
  most = Number.POSITIVE_INFINITY,
): Promise<void> {
  const common = await commonWith(trc, tx, syncContext, theirs);
  const node = await tx.getNode(trc, null, ref);
  const version = node && [common, most].find((one) => node.version > one);
  if (version != null) await holdAlone(trc, tx, syncContext, node!, version);
}

/**
 * What a guest changes counts as a change of their own account, too: there their devices see that it was lost, though the share
 * may have ended since. Call this before the state of the account follows `remote`, and before a share goes.
 */
export async function holdGuestsNotes(trc: Trace, tx: GraphTransaction, remote: TSyncState): Promise<void> {
  const common = await commonWith(trc, tx, PERSONAL_USER_CONTEXT, remote.runs);
  for (const note of await tx.getCustomSyncStateKeys(trc, null, GUEST_CHANGES))
    if ((await tx.getCustomSyncState<number>(trc, null, GUEST_CHANGES, note))! > common)
      await tx.replaceCustomSyncState(trc, HELD_ALONE, note, true);
}
export const rememberGuestChange = (
  trc: Trace,
  tx: GraphTransaction,
  note: string,
  count: number | null | undefined,
): Promise<void> =>
  count
    ? tx.replaceCustomSyncState(trc, GUEST_CHANGES, note, count)
    : tx.deleteCustomSyncState(trc, GUEST_CHANGES, note);

interface Place {
  container?: string;
  tags?: readonly string[];
}
export const placeOf = ({ inputs, outputs }: NodeRecord) => ({
  container: firstStashEntry(inputs.parent)?.srcID,
  tags: Object.values(outputs.tags ?? {}).map(({ dstID }) => dstID),
});
/** Call it before `present` takes the place of a note. Returns whether the note must stay as it is. */
export async function staysAlone(trc: Trace, tx: GraphTransaction, present: NodeRecord): Promise<boolean> {
  if (!(await isHeldAlone(trc, tx, present.id))) return false;
  const note = await tx.getNode(trc, null, present);
  const stateOf = (of: NodeRecord) => {
    const { container, tags } = placeOf(of);
    return [of.label, contentOf(of).hash, Boolean(of.NodeFields.deleted), container, ...tags.sort()].join();
  };
  // It has gone with its share and comes again. What was kept of it is still to be sent.
  if (!note) return false;
  // The older state that the backup had may differ in something else, such as a reminder.
  if (present.version <= note.version || stateOf(note) !== stateOf(present)) return true;
  // Another device has sent the same again.
  await tx.deleteCustomSyncState(trc, HELD_ALONE, present.id);
  return false;
}

/** What makes a new note of one that the service doesn't have. It takes the place of a held note that is gone here, too. */
export interface NoteAgain {
  noteContent: string;
  noteFiles: readonly ShownFile[];
  isTrashed: boolean;
  [parameter: string]: unknown;
}
export async function noteAgain(
  trc: Trace,
  tx: GraphTransaction,
  note: NodeRecord,
  noteContent: string,
  place: Place = placeOf(note),
): Promise<NoteAgain> {
  const attachments = Object.values(note.outputs.attachments ?? {}).map(({ dstID, dstType }) =>
    tx.getNode(trc, null, { id: dstID, type: dstType }),
  );
  const { isUntitled, created, updated, deleted, Attributes } = note.NodeFields;
  const { Location, Reminder, Editor, Source, subjectDate, contentClass } = Attributes as Record<
    string,
    Record<string, unknown> | null | undefined
  >;
  const params = {
    [isUntitled ? 'untitledNoteLabel' : 'label']: note.label,
    ...{ created, updated, subjectDate, contentClass, ...Location, ...Reminder },
    author: Editor?.author,
    source: Source?.source,
    sourceUrl: Source?.sourceURL,
    sourceApplication: Source?.sourceApplication,
    ...place,
  };
  return {
    ...Object.fromEntries(Object.entries(params).filter(([, value]) => value != null)),
    noteContent,
    isTrashed: Boolean(deleted),
    noteFiles: shownIn(noteContent, filesOf(note.id, await Promise.all(attachments))),
  };
}

/** Whether its text must be kept elsewhere if it can't be in this note. What others have written, their own devices keep. */
export async function isOwnText(trc: Trace, tx: GraphTransaction, note: NodeRecord): Promise<boolean> {
  const user = await tx.getSyncContextMetadata(trc, null, PERSONAL_USER_CONTEXT);
  const editor = firstStashEntry(note.outputs.lastEditor)?.dstID;
  return note.syncContexts.includes(PERSONAL_USER_CONTEXT) || editor === profileRef(user?.userID ?? 0).id;
}
/** Call it before a note leaves a sync context. What the service has lost of it is nowhere else. */
export async function keepLost(trc: Trace, tx: GraphTransaction, note: NodeRecord): Promise<void> {
  // It stays in another one.
  if (note.syncContexts.length > 1) return;
  await tx.deleteCustomSyncState(trc, GUEST_CHANGES, note.id);
  if (!(await isHeldAlone(trc, tx, note.id))) return;
  const text = (await isOwnText(trc, tx, note)) ? await textOf(trc, tx, note) : null;
  if (text === null) return tx.deleteCustomSyncState(trc, HELD_ALONE, note.id);
  // It goes on apart from the notebook in which others have deleted it.
  await tx.replaceCustomSyncState(trc, HELD_ALONE, note.id, await noteAgain(trc, tx, note, text, {}));
}
