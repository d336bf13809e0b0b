/** Notebooks that other accounts share: listed by name until the user joins them, then synchronized on their own. */
import { InternalError } from '../../core/errors';
import { logger } from '../../core/logger';
import type { Trace } from '../../core/trace';
import { type TLinkedNotebook, type TNotebook, TRecipientStatus } from '../../protocol/service';
import type { AuthData } from '../contracts/auth';
import { CoreEntityTypes } from '../contracts/constants';
import type { GraphTransaction, NodeRecord } from '../contracts/graph';
import type { ThriftComm } from '../contracts/stores';
import { authenticateToSharedNotebook, isShareGone } from '../service/auth/shares';
import { connectAsUser } from './contexts';
import type { ConverterParams } from './types';

/**
 * Holds a LinkedMap, which is written as a whole. SHARED_NOTEBOOKS below has an entry for each
 * notebook that was joined, under its global id.
 */
const LINKED = ['sharing', 'linkedNotebooks'] as const;
export const SHARED_NOTEBOOKS = ['sharing', 'sharedNotebooks'] as const;
const PREFIX = 'lnb:';
/**
 * From the guid of a linked notebook to the share that it points to. Several guids may point to
 * one share, so looking up a share means going through all entries.
 */
export type LinkedMap = Record<string, { sharedNotebookGlobalId: string }>;

export const linkedNotebookSyncContext = (guid: string): string => `LinkedNotebook:${guid}`;
export const convertSharedNbGuidToPartialNbGuid = (globalID: string): string => PREFIX + globalID;
/**
 * Cuts by length and doesn't check the prefix: 'lnb:x1' gives 'x1', but a plain guid would lose
 * its first four characters. Pass ids of partial notebooks and nothing else.
 */
export const convertPartialNbGuidToSharedNbGuid = (guid: string): string => guid.slice(PREFIX.length);

/**
 * Gives a fresh object, empty if nothing is stored. Callers add and delete entries in it and must
 * write it back with replaceSyncState for the change to last.
 */
const linkedMap = async (trc: Trace, tx: GraphTransaction): Promise<LinkedMap> => ({
  ...(await tx.getSyncState<LinkedMap>(trc, null, LINKED)),
});

/**
 * Gives null if one of the four fields needed to join the notebook later is missing. Such a
 * notebook isn't listed at all.
 */
function partialNotebookFrom(linked: TLinkedNotebook): TNotebook | null {
  const { guid, sharedNotebookGlobalId, shardId, noteStoreUrl } = linked;
  if (!guid || !sharedNotebookGlobalId || !shardId || !noteStoreUrl) {
    logger.debug(
      `Ignoring linkedNotebook for partial notebooks because of incomplete information ${JSON.stringify(linked)}`,
    );
    return null;
  }
  return {
    guid: convertSharedNbGuidToPartialNbGuid(sharedNotebookGlobalId),
    isPartialNotebook: true,
    name: linked.shareName ?? null,
    stack: linked.stack ?? null,
    updateSequenceNum: linked.updateSequenceNum ?? null,
    shardId,
    noteStoreUrl,
  };
}

/**
 * Brings the stored map up to date with what the service reports and derives from it which partial
 * notebooks to list and which to take away. The partial notebooks themselves are left to the
 * caller; here just the map is written.
 */
export async function processLinkedNotebooksForPartialNotebooks(
  trc: Trace,
  tx: GraphTransaction,
  businessID: number | null | undefined,
  linked: readonly TLinkedNotebook[] | null | undefined,
  expunged: readonly string[] | null | undefined,
): Promise<{ partialNbsToAdd: TNotebook[]; partialNbsToRemove: string[] }> {
  if (!linked && !expunged) return { partialNbsToAdd: [], partialNbsToRemove: [] };
  const map = await linkedMap(trc, tx);
  const remembered = new Map<string, TLinkedNotebook>();
  for (const notebook of linked ?? []) {
    const { guid, sharedNotebookGlobalId, businessId } = notebook;
    // Notebooks of the user's own business are skipped. Without a `businessID` that test doesn't
    // apply, and other businesses pass.
    if (!guid || !sharedNotebookGlobalId || (businessID && businessId === businessID)) continue;
    map[guid] = { sharedNotebookGlobalId };
    remembered.set(sharedNotebookGlobalId, notebook);
  }
  const removed = new Set<string>();
  for (const guid of expunged ?? []) {
    // Removals are applied after the additions, so a guid in both lists ends up outside the map.
    // Guids that the map doesn't know are ignored.
    if (!map[guid]) continue;
    removed.add(map[guid].sharedNotebookGlobalId);
    delete map[guid];
  }
  await tx.replaceSyncState(trc, LINKED, map);
  const accepted = (await tx.getSyncState<Record<string, unknown>>(trc, null, SHARED_NOTEBOOKS)) ?? {};
  // Computed after the removals. If guids A and B both point to share G and A is expunged, B still
  // holds G, and G stays in the list.
  const stillLinked = new Set(Object.values(map).map((entry) => entry.sharedNotebookGlobalId));
  // Joined notebooks are left out of the additions and their partial entry may go even while the
  // link exists, since the real notebook takes its place.
  return {
    partialNbsToAdd: [...remembered].flatMap(([globalID, notebook]) =>
      accepted[globalID] ? [] : (partialNotebookFrom(notebook) ?? []),
    ),
    partialNbsToRemove: [...removed]
      .filter((globalID) => accepted[globalID] || !stillLinked.has(globalID))
      .map(convertSharedNbGuidToPartialNbGuid),
  };
}

/** The linked notebooks that the user has removed from their list. */
export async function getExpungedLinkedNotebooks(
  trc: Trace,
  tx: GraphTransaction,
  notebooks: readonly TNotebook[] | null | undefined,
): Promise<string[]> {
  // The notebooks name shares by global id, while the result must hold guids of linked notebooks.
  // The ids are collected first and then translated through the map.
  const left = new Set<string>();
  for (const { recipientSettings, sharedNotebooks } of notebooks ?? [])
    if (recipientSettings?.recipientStatus === TRecipientStatus.NOT_IN_MY_LIST)
      for (const { globalId } of sharedNotebooks ?? []) if (globalId) left.add(globalId);
  if (left.size === 0) return [];
  const map = await linkedMap(trc, tx);
  return Object.keys(map).filter((guid) => left.has(map[guid]!.sharedNotebookGlobalId));
}

export async function expungeLinkedNotebooksOnService(
  trc: Trace,
  tx: GraphTransaction,
  thriftComm: ThriftComm,
  auth: AuthData,
  globalID: string,
): Promise<void> {
  // The map loses all guids of the share before the first request, so what is stored no longer
  // mentions them while the service is being asked.
  const map = await linkedMap(trc, tx);
  const guids = Object.keys(map).filter((guid) => map[guid]!.sharedNotebookGlobalId === globalID);
  if (guids.length === 0) return;
  for (const guid of guids) delete map[guid];
  await tx.replaceSyncState(trc, LINKED, map);
  const noteStore = thriftComm.getNoteStore(auth.urls.noteStoreUrl);
  for (const guid of guids)
    await noteStore.expungeLinkedNotebook(trc, auth.token, guid).catch((error) => {
      // A service that was put back to a backup may not have it any more.
      if (!isShareGone(error)) throw error;
    });
}

/**
 * Does nothing if there is no partial notebook for the share, not even on the service. Callers can
 * therefore use it without looking first.
 */
export async function removePartialNotebook(
  trc: Trace,
  params: ConverterParams,
  syncContext: string,
  globalID: string,
  isExpungedOnService: boolean,
): Promise<void> {
  const { graphTransaction: tx, personalAuth, thriftComm } = params;
  const ref = { id: convertSharedNbGuidToPartialNbGuid(globalID), type: CoreEntityTypes.Notebook };
  if (!(await tx.getNode(trc, null, ref))) return;
  await tx.deleteNode(trc, syncContext, ref);
  // The local node is deleted in either case. The service is asked only if the caller wants it and
  // there are a sign-in and a connection to do it with.
  if (isExpungedOnService && personalAuth && thriftComm)
    await expungeLinkedNotebooksOnService(trc, tx, thriftComm, personalAuth, globalID);
}

/**
 * A partial notebook has no notebook of its own to update, so its stack is kept on the linked
 * notebook in the user's account. The result is for the caller to store.
 */
export async function updateStackToServiceForPartialNb(
  trc: Trace,
  params: ConverterParams,
  node: NodeRecord,
  stack: string,
): Promise<TNotebook | null> {
  const where = node.NodeFields.internal_linkedNotebookParams as {
    noteStoreUrl?: string;
    shardId?: string;
  } | null;
  if (!node.NodeFields.isPartialNotebook || !where)
    throw new InternalError(`Incorrect partial notebook. ${JSON.stringify(node)}`);
  const { noteStoreUrl, shardId } = where;
  if (!noteStoreUrl || !shardId)
    throw new InternalError(`Missing linkedNb params in partial Nb. ${JSON.stringify(node)}`);
  const globalID = convertPartialNbGuidToSharedNbGuid(node.id);
  const { noteStore, token, auth } = connectAsUser(params);
  const share = await authenticateToSharedNotebook(trc, params.thriftComm!, auth, globalID, noteStoreUrl);
  // Access may have ended since the notebook was listed. Then nothing is sent, and null tells the
  // caller that there is no new record.
  if (!share) {
    logger.warn('Couldnt authenticate to shared nb. Possibly lost access ', globalID);
    return null;
  }
  // The node id holds the global id of the share, but the update below needs the guid of the
  // linked notebook, which this answer supplies.
  const linked = await noteStore.getOrCreateLinkedNotebook(trc, token, {
    sharedNotebookGlobalId: globalID,
    username: share.username ?? null,
    shareName: node.label,
    shardId,
  });
  // The service leaves fields that aren't named as they are.
  const updateSequenceNum = await noteStore.updateLinkedNotebook(trc, token, { guid: linked.guid, stack });
  // The new stack and number are laid over the answer, which was fetched before the update and
  // still has the old ones.
  return partialNotebookFrom({ ...linked, stack, updateSequenceNum });
}
