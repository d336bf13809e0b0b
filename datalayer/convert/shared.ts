/** Functions that several converters need. */
import { InvalidOperationError, ServiceError, toError } from '../../core/errors';
import { toHex } from '../../core/hex';
import { logger } from '../../core/logger';
import { md5 } from '../../core/md5';
import type { Trace } from '../../core/trace';
import {
  QDRS_CONNECTED_IDENTITY_REQUEST_MAX,
  QDRS_NOTEBOOK_NAME_LEN_MAX,
  TContactType,
  type TSyncChunk,
  type TSyncChunkFilter,
  type TUpdateNoteOptions,
} from '../../protocol/service';
import { cut } from '../../protocol/service/values';
import { CoreEntityTypes } from '../contracts/constants';
import type {
  EdgeEntry,
  GraphChangeOp,
  GraphTransaction,
  NodeChange,
  NodeRecord,
  NodeRef,
  Ports,
} from '../contracts/graph';
import { isGuidConflict, outcomeOf } from '../engine/mutations/outcomes';
import { PROFILE_SOURCE } from '../model/types/people';
import { type Connection, connect, connectAsUser, EXTERNAL_CONTEXT_REGEX } from './contexts';
import { convertProfileGuidFromService, convertProfileGuidToService } from './profileIds';
import type { ConverterParams } from './types';

export { isGuidConflict } from '../engine/mutations/outcomes';
export { link as edge } from '../model/mutators/common';

/** A node record as it comes from the service; the graph store fills in its sync contexts. */
export function nodeFromService(
  ref: NodeRef,
  values: { version?: number | null; label?: string | null; owner?: number; NodeFields?: object },
  inputs: Ports = {},
  outputs: Ports = {},
): NodeRecord {
  return {
    id: ref.id,
    type: ref.type,
    version: values.version ?? 0,
    label: values.label ?? '',
    localChangeTimestamp: 0,
    owner: values.owner ?? 0,
    syncContexts: [],
    NodeFields: (values.NodeFields ?? {}) as Record<string, unknown>,
    inputs,
    outputs,
  };
}
/** The edges of one port. */
export const port = (...edges: EdgeEntry[]): Record<string, EdgeEntry> =>
  Object.fromEntries(edges.map((edge, i) => [i, edge]));
export const profileRef = (userID: number | string, source: string = PROFILE_SOURCE.User) => ({
  id: convertProfileGuidFromService(source, userID),
  type: CoreEntityTypes.Profile,
});

/** Converts bytes to the hex text that the graph keeps. Text stays as it is. */
export function convertHashFromService(value: unknown): string | null {
  if (typeof value === 'string') return value;
  if (value instanceof Uint8Array) return toHex(value);
  if (Array.isArray(value)) return toHex(Uint8Array.from(value as number[]));
  if (typeof value === 'object' && value !== null) {
    const bytes = value as Record<string, number>;
    const places = Object.keys(bytes).sort((a, b) => Number(a) - Number(b));
    return toHex(Uint8Array.from(places.map((place) => bytes[place]!)));
  }
  return null;
}

export const stripUndefined = <T>(value: T | undefined): T | null => (value === undefined ? null : value);

/** A node that was first seen in a share stays external when another context brings it, too. */
export async function ensureIsExternal(
  trc: Trace,
  { graphTransaction }: ConverterParams,
  syncContext: string,
  node: NodeRecord,
): Promise<void> {
  if (node.NodeFields.isExternal) return;
  const stored = await graphTransaction.getNode(trc, null, node);
  if (!stored || stored.syncContexts.includes(syncContext)) return;
  if (EXTERNAL_CONTEXT_REGEX.test(stored.syncContexts[0] ?? '')) node.NodeFields.isExternal = true;
}

export async function checkUserConnection(
  trc: Trace,
  params: ConverterParams,
  contact: { type?: number | null; id?: string | null },
): Promise<boolean> {
  if (contact.type !== TContactType.QUILLDEX)
    throw new InvalidOperationError(`${contact.id}: Contact must be an Quilldex User`);
  if (!contact.id) throw new InvalidOperationError('Contact must have User ID');
  const profile = await params.graphTransaction.getNode(trc, null, profileRef(contact.id));
  if (!profile) throw new InvalidOperationError(`Profile does not exist for user id ${contact.id}`);
  if (profile.NodeFields.isSameBusiness) return true;
  const ids = Object.values(profile.outputs.relatedIdentities ?? {}).map((e) =>
    Number(convertProfileGuidToService(e.dstID)),
  );
  for (let i = 0; i < ids.length; i += QDRS_CONNECTED_IDENTITY_REQUEST_MAX) {
    const { userStore, token } = connectAsUser(params);
    const chunk = ids.slice(i, i + QDRS_CONNECTED_IDENTITY_REQUEST_MAX);
    if (Object.keys(await userStore.getConnectedIdentities(trc, token, chunk)).length > 0) return true;
  }
  return false;
}

/** Stores what the service has confirmed, unless it repeats an old answer and something newer is known here. */
export async function storeUpdate(
  trc: Trace,
  { graphTransaction }: ConverterParams,
  syncContext: string,
  node: NodeRecord,
  change: NodeChange,
): Promise<void> {
  if ((change.version ?? 0) > node.version) await graphTransaction.updateNode(trc, syncContext, node, change);
}

/** Whether the service refuses something for good. */
export const isRefusal = (error: unknown): boolean => outcomeOf(toError(error)) === 'refused';
/** Whether the user has another one of that type with the same name. */
export const isNameTaken = (error: unknown, type: string): boolean =>
  error instanceof ServiceError && error.errorType === 'DATA_CONFLICT' && error.errorKey === `${type}.name`;
/** Appends some digits; a clash is possible but very unlikely. Another try gives the same name. */
export const renamed = ({ id, label }: Pick<NodeRecord, 'id' | 'label'>): string => {
  const digits = Number.parseInt(md5(`${id} ${label}`).slice(0, 8), 16) % 1_000_000;
  const end = ` (${String(digits).padStart(6, '0')})`;
  return cut(label, QDRS_NOTEBOOK_NAME_LEN_MAX - end.length).trimEnd() + end;
};
/** The same change under another name, if the service has refused the one that it has. */
export function withFreeName(error: Error, type: string, op: GraphChangeOp): GraphChangeOp | null {
  if (!isNameTaken(error, type)) return null;
  if (op.changeType === 'Node:CREATE') return { ...op, node: { ...op.node, label: renamed(op.node) } };
  return op.changeType === 'Node:UPDATE' && op.node.label
    ? { ...op, node: { ...op.node, label: renamed({ id: op.nodeRef.id, label: op.node.label }) } }
    : null;
}
/** What a change needs and the service doesn't have. */
export function missingOnService(error: unknown): { what: string; key: string } | null {
  if (!(error instanceof ServiceError) || error.errorType !== 'QDRSNotFoundException') return null;
  return { what: error.errorKey, key: /(?:^| )key=(\S+)/.exec(error.message)?.[1] ?? '' };
}
export const isGone = (error: unknown): boolean => missingOnService(error) !== null;
/** The changes that synchronization hasn't fetched yet, including the notes of spaces. */
export async function* chunksAhead(
  trc: Trace,
  params: ConverterParams,
  syncContext: string,
  filter: TSyncChunkFilter,
): AsyncGenerator<TSyncChunk> {
  const connection = await connect(trc, params, syncContext);
  const at = await syncedUpTo(trc, params, syncContext);
  if (at > 0) yield* chunksAfter(trc, connection, at, { ...filter, includeWorkspacesContent: true });
}
export async function* chunksAfter(
  trc: Trace,
  { noteStore, token }: Pick<Connection, 'noteStore' | 'token'>,
  after: number,
  filter: TSyncChunkFilter,
): AsyncGenerator<TSyncChunk> {
  for (let at = after, isMore = true; isMore; ) {
    const chunk = await noteStore.getFilteredSyncChunk(trc, token, at, 500, filter);
    yield chunk;
    const next = chunk.chunkHighUSN ?? 0;
    isMore = next > at && next < (chunk.updateCount ?? 0);
    at = next;
  }
}
export const syncedUpTo = async (
  trc: Trace,
  { graphTransaction }: ConverterParams,
  syncContext: string,
): Promise<number> => {
  const path = [syncContext, 'notestore'];
  const state = await graphTransaction.getSyncState<{ lastUpdateCount?: number }>(trc, null, path);
  return state?.lastUpdateCount ?? 0;
};
/** Whether what an earlier try had created has been deleted since. The service only repeats its answer of that time. */
export async function isGoneSince(
  trc: Trace,
  params: ConverterParams,
  syncContext: string,
  ref: NodeRef,
  version: number | null | undefined,
): Promise<boolean> {
  const isNew = !version || version > (await syncedUpTo(trc, params, syncContext));
  if (isNew || (await params.graphTransaction.getNode(trc, null, ref))) return false;
  // Synchronization has passed this change without bringing the node, which may have been changed since.
  const filter = { includeNotes: true, includeNotebooks: true, includeTags: true, includeSearches: true };
  for await (const { notes, notebooks, tags, searches } of chunksAhead(trc, params, syncContext, filter))
    if ([notes, notebooks, tags, searches].some((list) => list?.some(({ guid }) => guid === ref.id)))
      return false;
  if (params.fates) params.fates.of(ref.id).isGone = true;
  return true;
}
/** What an earlier try has created, unless it is here already. The service's own record comes with the next sync. */
export async function createdBefore(
  trc: Trace,
  params: ConverterParams,
  syncContext: string,
  { id: guid, type, label: name }: NodeRecord,
  error: unknown,
): Promise<{ guid: string; name: string; updateSequenceNum: number } | null> {
  if (!isGuidConflict(error, type)) throw error;
  if (await params.graphTransaction.getNode(trc, null, { id: guid, type })) return null;
  return { guid, name, updateSequenceNum: (await syncedUpTo(trc, params, syncContext)) + 1 };
}

/**
 * Reads the state after a command. If there is no answer, the command has worked all the same, and must not be reported
 * as failed, or people would invite or publish again. The next sync brings the state.
 */
export const readOutcome = <T>(answer: Promise<T>): Promise<T | null> =>
  answer.catch((error) => {
    logger.info('What a command has led to could not be read yet', error);
    return null;
  });

/** Tells the service which files a new text shows. */
export const hashDiffToResourceUpdate = (diff: ReadonlyMap<string, boolean>): TUpdateNoteOptions => ({
  activateResourcesWithBodyHashes: [...diff].flatMap(([hash, isActive]) => (isActive ? [hash] : [])),
  deactivateResourcesWithBodyHashes: [...diff].flatMap(([hash, isActive]) => (isActive ? [] : [hash])),
});

/** Null if this device hasn't the newest text that it knows of. */
export async function textOf(trc: Trace, tx: GraphTransaction, note: NodeRecord): Promise<string | null> {
  const cached = await tx.getNodeCachedField(trc, null, note, 'content.content');
  return (cached?.values['content.content'] as string | null | undefined) ?? null;
}
