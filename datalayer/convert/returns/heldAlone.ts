/**
 * Things whose newest state is only on this device, because the service was put back to a backup. Such a note stays as it
 * is, whatever the service sends, until `sendAgain` has settled it.
 */
import { withoutNulls } from '../../../core/immutable';
import { firstStashEntry } from '../../../core/stash';
import type { Trace } from '../../../core/trace';
import type { TSyncState } from '../../../protocol/service';
import { CoreEntityTypes, PERSONAL_USER_CONTEXT } from '../../contracts/constants';
import type { GraphTransaction, NodeRecord, NodeRef } from '../../contracts/graph';
import { GUEST_CHANGES, HELD_ALONE } from '../../engine/graph/layout';
import { PrecedingChange } from '../../engine/mutations/outcomes';
import { filesOf, type ShownFile, shownIn } from '../../model/belongings';
import { contentOf } from '../../model/blobs';
import { attributesOf } from '../../model/newNote';
import { type Connection, connectAsUser } from '../contexts';
import { ErrorWithCleanup } from '../errorWithCleanup';
import { missingOnService, profileRef, syncedUpTo, textOf } from '../shared';
import type { ConverterParams } from '../types';

/** A notebook, tag, saved search or the list of shortcuts, with the last version that the service is known to have. */
export interface HeldPlace {
  type: string;
  version: number;
  /** The name that it gets at the service for now, because something else needs its old one there. See `makeRoom.ts`. */
  nameMeanwhile?: string;
  /** The service has given it that name. */
  isAside?: true;
}
/** `version` is the last one that the service is known to have. If it sends a higher one, that is a new change. */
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

/**
 * Call it before a note is changed at the service. If it has lost the newest state, its answer would overwrite that here.
 */
export async function settleFirst(trc: Trace, tx: GraphTransaction, id: string): Promise<void> {
  if (await isHeldAlone(trc, tx, id))
    // Keep what has been found out about the service.
    throw new ErrorWithCleanup(new PrecedingChange('sendAgain', { id }, {}));
}
/**
 * Call it before one of the user's own notebooks, tags or saved searches is changed at the service. If it has lost an
 * earlier change, its answer would look as if others had undone that.
 */
export async function settlePlaceFirst(
  trc: Trace,
  params: ConverterParams,
  place: NodeRecord,
): Promise<void> {
  // Those of a business have separate versions.
  if (!place.syncContexts.includes(PERSONAL_USER_CONTEXT)) return;
  const connection = { ...connectAsUser(params), syncContext: PERSONAL_USER_CONTEXT };
  await settleIfLost(trc, params.graphTransaction, connection, place);
}
/** Asks the service whether it has lost the newest state. If so, that is sent first. */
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
/**
 * Call it when the service has refused a change. If it has lost what the change needs, such as a notebook, that is sent
 * first.
 */
export async function settleMissing(trc: Trace, params: ConverterParams, error: Error): Promise<void> {
  const missing = missingOnService(error);
  const { Notebook, SavedSearch, Tag } = CoreEntityTypes;
  const type = [Notebook, SavedSearch, Tag].find((one) => missing?.what === `${one}.guid`);
  const lost =
    missing && type && (await params.graphTransaction.getNode(trc, null, { id: missing.key, type }));
  if (lost) await settlePlaceFirst(trc, params, lost);
}

export type Runs = NonNullable<TSyncState['runs']>;
/** The newest change in both histories. If the service was put back to a backup, they differ from there on. */
export const lastCommon = (ours: Runs, theirs: Runs): number =>
  Object.entries(ours).reduce((newest, [run, end]) => Math.max(newest, Math.min(end, theirs[run] ?? 0)), 0);

/**
 * The runs of the service that this device knows. They are read separately: the other values beside them change all the
 * time, and a change has to run again if something that it has read is outdated.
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
 * If the service has lost changes of the user's own account, returns the last one that it still has. Synchronization may not
 * have noticed that yet.
 */
export async function lostAfter(trc: Trace, params: ConverterParams): Promise<number | null> {
  const { noteStore, token } = connectAsUser(params);
  const { runs } = await noteStore.getSyncState(trc, token);
  const ours = await runsHere(trc, params.graphTransaction, PERSONAL_USER_CONTEXT);
  // Read this only if necessary, since it changes with each visit.
  if (!ours || !runs || Object.keys(runs).every((run) => run in ours)) return null;
  const common = lastCommon(ours, runs);
  return common < (await syncedUpTo(trc, params, PERSONAL_USER_CONTEXT)) ? common : null;
}

/**
 * Call it before taking over a single node from the service. Synchronization may not have noticed yet that the service was
 * put back to a backup. `theirs` are the runs that it knows now.
 */
export async function holdIfLost(
  trc: Trace,
  tx: GraphTransaction,
  syncContext: string,
  ref: NodeRef,
  theirs: TSyncState['runs'],
  /** The highest version that the service can have of it. */
  most = Number.POSITIVE_INFINITY,
): Promise<void> {
  const common = await commonWith(trc, tx, syncContext, theirs);
  const node = await tx.getNode(trc, null, ref);
  const version = node && [common, most].find((one) => node.version > one);
  if (version != null) await holdAlone(trc, tx, syncContext, node!, version);
}

/**
 * A guest's changes also count in the guest's own account. There the devices notice that they were lost, even if the share
 * has ended since. Call this before the account's state is updated to `remote`, and before a share is removed.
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
/** Call it before `present` replaces a note. Returns whether the note must stay as it is. */
export async function staysAlone(trc: Trace, tx: GraphTransaction, present: NodeRecord): Promise<boolean> {
  if (!(await isHeldAlone(trc, tx, present.id))) return false;
  const note = await tx.getNode(trc, null, present);
  const stateOf = (of: NodeRecord) => {
    const { container, tags } = placeOf(of);
    return [of.label, contentOf(of).hash, Boolean(of.NodeFields.deleted), container, ...tags.sort()].join();
  };
  // The note was removed with its share, and is now back. What was kept of it is still to be sent.
  if (!note) return false;
  // An old version isn't enough, even if these values are equal: it may differ in others, such as a reminder.
  if (present.version <= note.version || stateOf(note) !== stateOf(present)) return true;
  // Another device has already sent the same state.
  await tx.deleteCustomSyncState(trc, HELD_ALONE, present.id);
  return false;
}

/** The parameters of a new note that says the same of itself. */
export function paramsOf(note: NodeRecord, place: Place = placeOf(note)): Record<string, unknown> {
  const { isUntitled, updated, Attributes } = note.NodeFields;
  const { Reminder } = Attributes as { Reminder?: Record<string, unknown> };
  const title = { [isUntitled ? 'untitledNoteLabel' : 'label']: note.label };
  return withoutNulls({ ...title, updated, ...attributesOf(note), ...Reminder, ...place });
}
/**
 * What is needed to create a note again that the service has lost. It is stored if the note is gone from this device, too.
 */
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
  place?: Place,
): Promise<NoteAgain> {
  const attachments = Object.values(note.outputs.attachments ?? {}).map(({ dstID, dstType }) =>
    tx.getNode(trc, null, { id: dstID, type: dstType }),
  );
  return {
    ...paramsOf(note, place),
    noteContent,
    isTrashed: Boolean(note.NodeFields.deleted),
    noteFiles: shownIn(noteContent, filesOf(note.id, await Promise.all(attachments))),
  };
}

/**
 * Whether this device has to save the text elsewhere if it can't stay in the note. The text of others is saved by their own
 * devices.
 */
export async function isOwnText(trc: Trace, tx: GraphTransaction, note: NodeRecord): Promise<boolean> {
  const user = await tx.getSyncContextMetadata(trc, null, PERSONAL_USER_CONTEXT);
  const editor = firstStashEntry(note.outputs.lastEditor)?.dstID;
  return note.syncContexts.includes(PERSONAL_USER_CONTEXT) || editor === profileRef(user?.userID ?? 0).id;
}
/** Call it before a note leaves a sync context. If the service has lost its newest state, nobody else has that. */
export async function keepLost(trc: Trace, tx: GraphTransaction, note: NodeRecord): Promise<void> {
  // The note is still in another sync context.
  if (note.syncContexts.length > 1) return;
  await tx.deleteCustomSyncState(trc, GUEST_CHANGES, note.id);
  if (!(await isHeldAlone(trc, tx, note.id))) return;
  // A note in the trash was meant to go. Maybe the service was only restarted, and has lost nothing.
  const isToStay = !note.NodeFields.deleted && (await isOwnText(trc, tx, note));
  const text = isToStay ? await textOf(trc, tx, note) : null;
  if (text === null) return tx.deleteCustomSyncState(trc, HELD_ALONE, note.id);
  // The new note isn't created in the old notebook, from which others have deleted it.
  await tx.replaceCustomSyncState(trc, HELD_ALONE, note.id, await noteAgain(trc, tx, note, text, {}));
}
