/** Sends the changes of one mutation to the service, and writes its answers into the graph. */
import {
  ConflictError,
  InvalidOperationError,
  NotFoundError,
  PermissionError,
  RetryError,
  toError,
} from '../../core/errors';
import { NullUserID } from '../../core/ids';
import { walkObjectPath } from '../../core/immutable';
import { safeStringify } from '../../core/json';
import { md5 } from '../../core/md5';
import type { Trace } from '../../core/trace';
import type { TNote } from '../../protocol/service';
import {
  CoreEntityTypes,
  PERSONAL_USER_CONTEXT,
  VANTLE_CONTEXT,
  VAULT_USER_CONTEXT,
} from '../contracts/constants';
import {
  type EdgeEntry,
  type EdgePattern,
  type ExecutionResult,
  type GraphChangeOp,
  type GraphStorage,
  type GraphTransaction,
  type Hit,
  type LocalSettings,
  type NodeRecord,
  type NodeRef,
  type PendingMutation,
  type QueryEntry,
  type RemoteCommand,
  type RemoteGraphInterface,
  type Step,
  SyncSource,
} from '../contracts/graph';
import type { OfflineContentStrategy } from '../contracts/plugins';
import { isPlaceClosed } from '../engine/mutations/outcomes';
import { contentOf } from '../model/blobs';
import { getAuthFromSyncContext } from '../service/auth/authData';
import { getBestSyncContextForNode } from './contexts';
import { getEdgeConnection, processEdgeModifications } from './edges';
import { ErrorWithCleanup } from './errorWithCleanup';
import { Fates } from './fates';
import { updateNodeTypeCount } from './limits';
import { checkNotMoved, NoteMovedError, takeTrashed } from './moved';
import { NoteConverter } from './note';
import { type ContentUpdate, updateNoteContentToService } from './noteContent';
import { NoteFiles, type NoteFilesConfig } from './noteFiles';
import { makeConverterParams } from './params';
import { getNodeConverter } from './registry';
import { rememberDeletion, settleRefused } from './returns';
import { isGone } from './shared';
import type { AuthCache, ConverterParams, NodeConverter } from './types';

export interface ThriftGraphInterfaceConfig extends Omit<NoteFilesConfig, 'contextOf'> {
  localSettings: LocalSettings;
  offlineContentStrategy: OfflineContentStrategy;
  vaultUserProvider: { getVaultUserID(): number | null };
  /** For commands of the data layer's plugins; called within the transaction that confirms their change. */
  dispatchCustomCommand(
    trc: Trace,
    tx: GraphTransaction,
    commandName: string,
    params: Record<string, unknown>,
    mutation: PendingMutation,
  ): Promise<void>;
}

type Change = GraphChangeOp | RemoteCommand;
const isCommand = (change: Change): change is RemoteCommand => 'command' in change;
/** Whether the note has another text by now than the one that the change was made for. */
async function hasUnseenText(
  trc: Trace,
  tx: GraphTransaction,
  { params }: PendingMutation,
  ref: NodeRef,
): Promise<boolean> {
  const seen = (params.seen as Record<string, string> | null | undefined)?.[ref.id];
  const note = seen ? await tx.getNode(trc, null, ref) : null;
  return note !== null && contentOf(note).hash !== seen;
}
/** Whether the change deletes a note or moves it to the trash. */
const isRemoval = (
  change: Change,
): change is Extract<GraphChangeOp, { changeType: 'Node:DELETE' | 'Node:UPDATE' }> =>
  !isCommand(change) &&
  (change.changeType === 'Node:DELETE' ||
    (change.changeType === 'Node:UPDATE' && Boolean(change.node.NodeFields?.deleted)));
/** How often a converter may replace a failed operation by another one that isn't smaller. */
const REPLACEMENTS = 3;
/** After this many tries, a change can't find what its note has become. Two are normal. */
const TRIES_AFTER_MOVE = 6;
/**
 * The number of nodes or tags in the operation. A smaller replacement doesn't count towards `REPLACEMENTS`, since it can't
 * get smaller for ever.
 */
const sizeOf = (op: GraphChangeOp): number =>
  op.changeType === 'Node:DELETE_MULTI'
    ? op.nodes.length
    : op.changeType === 'Node:CREATE'
      ? ((op.remoteFields?.tagIDs as readonly string[] | undefined)?.length ?? 0)
      : 0;

/** The change without the new nodes that aren't needed any more. Null if nothing is left. */
function whatIsLeft(change: Change, { isLeftOut }: Fates): Change | null {
  if (isCommand(change)) return change;
  if (change.changeType === 'Node:CREATE') return isLeftOut(change.node.id) ? null : change;
  if (change.changeType !== 'Edge:MODIFY') return change;
  const edgesToCreate = change.edgesToCreate?.filter(
    ({ srcID, dstID }) => !isLeftOut(srcID) && !isLeftOut(dstID),
  );
  if (edgesToCreate?.length === change.edgesToCreate?.length) return change;
  return edgesToCreate?.length || change.edgesToDelete?.length ? { ...change, edgesToCreate } : null;
}

/**
 * Gives a change of a node its own name, under which the service carries it out only once. `what` tells it from other
 * changes of the same mutation.
 */
function asOneChange(
  params: ConverterParams,
  { mutationID, isRepeated = false }: PendingMutation,
  ...what: unknown[]
): ConverterParams {
  const { thriftComm } = params;
  if (!thriftComm) return params;
  const name = `${mutationID}:${md5(JSON.stringify(what))}`;
  return { ...params, thriftComm: thriftComm.forChange(name), isRepeated };
}

interface RunOptions {
  /** Whether these are the mutation's last changes, which settle it. */
  isLast: boolean;
  isStale?: ExecutionResult['isStale'];
  /** Whether earlier changes of the mutation have created new notes. */
  hasNewNotes?: boolean;
  fates?: Fates;
  parts?: ExecutionResult['parts'];
}

export class ThriftGraphInterface implements RemoteGraphInterface {
  private readonly config: ThriftGraphInterfaceConfig;
  private readonly files: NoteFiles;
  /**
   * Mutations that were ended because the note for their file has moved, so that their next run sends it to the new one. Not all
   * do that. Without this, they would begin anew for ever.
   */
  private readonly movesTold = new Set<string>();
  /** How often a change has met a note that was moved. */
  private readonly movesMet = new Map<string, number>();

  constructor(config: ThriftGraphInterfaceConfig) {
    this.config = config;
    this.files = new NoteFiles({
      ...config,
      contextOf: (trc, store, owner) => this.getNodeBestSyncContext(trc, store, owner),
    });
  }

  // -------------------------------------------------------------------------------------------- the mutator's view

  get reader(): GraphStorage {
    return this.config.graphStorage;
  }
  replaceSyncState(trc: Trace, name: string, path: readonly string[], value: unknown): Promise<void> {
    return this.reader.transact(trc, name, (tx) => tx.replaceSyncState(trc, path, value));
  }
  fetchEntity<T extends string>(trc: Trace, ref: NodeRef<T>) {
    return this.reader.getNode(trc, null, ref);
  }
  async fetchEntities<T extends string>(trc: Trace, type: T, ids: readonly string[]) {
    return ids.length ? this.reader.batchGetNodes(trc, null, type, ids) : [];
  }
  traverseGraph(trc: Trace, start: NodeRef, path: readonly Step[]): Promise<Hit[]> {
    return this.reader.traverseGraph(trc, null, start, path);
  }
  queryGraph(trc: Trace, type: string, query: string, args: Record<string, unknown>): Promise<QueryEntry[]> {
    return this.reader.queryGraph(trc, null, type, query, args);
  }
  async fetchNodeField(trc: Trace, ref: NodeRef, path: string): Promise<unknown> {
    if (this.reader.config.nodeTypes[ref.type]?.cache?.[path])
      return (await this.reader.getNodeCachedField(trc, null, ref, path))?.values[path] ?? null;
    const node = await this.fetchEntity(trc, ref);
    if (!node) return null;
    if (path === 'label' || path === 'id') return node[path];
    return walkObjectPath(node.NodeFields, path.split('.')) ?? null;
  }
  async resolveOwnerRef(trc: Trace, ref: NodeRef): Promise<number> {
    const context = await this.getNodeBestSyncContext(trc, this.reader, ref);
    if (context === VANTLE_CONTEXT) return (await this.fetchEntity(trc, ref))?.owner || NullUserID;
    const metadata = context ? await this.reader.getSyncContextMetadata(trc, null, context) : null;
    if (!metadata) throw new PermissionError(`No user found for OwnerRef ${safeStringify(ref)}`);
    return metadata.userID;
  }

  async getNodeBestSyncContext(
    trc: Trace,
    store: GraphStorage | GraphTransaction,
    ref: NodeRef | NodeRecord | number | null | undefined,
  ): Promise<string> {
    if (ref == null)
      return (await store.getSyncContextMetadata(trc, null, VAULT_USER_CONTEXT))
        ? VAULT_USER_CONTEXT
        : PERSONAL_USER_CONTEXT;
    if (typeof ref === 'number')
      return ref === this.config.vaultUserProvider.getVaultUserID()
        ? VAULT_USER_CONTEXT
        : PERSONAL_USER_CONTEXT;
    const node = 'syncContexts' in ref ? ref : await store.getNode(trc, null, ref);
    return node ? ((await getBestSyncContextForNode(trc, node, null, store)) ?? '') : '';
  }

  // -------------------------------------------------------------------------------------------- running a plan

  async runExecutionPlan(
    trc: Trace,
    mutation: PendingMutation,
    { results, ops, lateOps, isStale, parts = [] }: ExecutionResult,
  ): Promise<Record<string, unknown>> {
    const isLate = Boolean(lateOps?.length);
    const fates = new Fates();
    await this.runExecutionPlanInternal(trc, mutation, ops, { isLast: !isLate, isStale, fates, parts });
    const newNotes = ops.flatMap((op) =>
      op.changeType === 'Node:CREATE' && op.node.type === 'Note' ? [op.node.id] : [],
    );
    const deleted = newNotes.find((id) => fates.of(id).isGone);
    // Don't go on: `lateOps` may delete what the new note was made from.
    if (isLate && deleted) throw new NotFoundError(deleted, 'Somebody has deleted the new note');
    // A file can only be uploaded to a note that is there.
    if (isLate)
      await this.runExecutionPlanInternal(trc, mutation, lateOps!, { isLast: true, hasNewNotes: true });
    return results;
  }
  async runRemoteCommand(trc: Trace, mutation: PendingMutation, command: RemoteCommand): Promise<unknown> {
    return this.runExecutionPlanInternal(trc, mutation, [command], { isLast: true });
  }

  async runExecutionPlanInternal(
    trc: Trace,
    mutation: PendingMutation,
    changes: readonly Change[],
    { isLast, isStale, hasNewNotes = false, fates = new Fates(), parts = [] }: RunOptions,
  ): Promise<unknown> {
    const { graphStorage, thriftComm, localSettings, offlineContentStrategy } = this.config;
    const authCache: AuthCache = new Map();
    const personalAuth = await getAuthFromSyncContext(trc, graphStorage, PERSONAL_USER_CONTEXT);
    authCache.set(PERSONAL_USER_CONTEXT, personalAuth);
    const vaultUserId = personalAuth.vaultAuth?.userID ?? NullUserID;
    const ops = changes.filter((change): change is GraphChangeOp => !isCommand(change));
    const makeParams = (graphTransaction: GraphTransaction) =>
      makeConverterParams({
        trc,
        graphTransaction,
        authCache,
        personalUserId: personalAuth.userID,
        vaultUserId,
        localSettings,
        offlineContentStrategy,
      });
    const onTrashed = async (note: TNote): Promise<void> => {
      const failure = await graphStorage.transactAside(trc, 'upload:noteIsInTrash', async (tx) => {
        const params = { ...(await makeParams(tx)), personalAuth, thriftComm };
        return takeTrashed(trc, params, note).catch((error) =>
          error instanceof ErrorWithCleanup ? error.actualErr : Promise.reject(error),
        );
      });
      const news = `${mutation.mutationID} ${note.guid}`;
      if (!failure || this.movesTold.has(news)) return;
      this.movesTold.add(news);
      throw failure;
    };
    for (const op of ops) await this.files.upload(trc, authCache, personalAuth, op, fates, onTrashed);
    const filled = hasNewNotes ? await this.files.notesWithFiles(trc, authCache, ops) : [];

    let result: unknown = null;
    let withoutNote: PendingMutation[] = [];
    const run = async (tx: GraphTransaction, isAgain: boolean): Promise<Error | null> => {
      if (isStale?.()) throw new RetryError('The graph has changed meanwhile', 0);
      const isOutdated = async (notes: readonly NodeRef[]): Promise<boolean> => {
        if (!hasNewNotes) return isStale?.(notes) ?? false;
        for (const note of notes) if (await hasUnseenText(trc, tx, mutation, note)) return true;
        return false;
      };
      if (isAgain) mutation.isRepeated = true;
      fates.beginAgain();
      for (const { syncContext, note } of filled) {
        const params = await makeParams(tx);
        await NoteConverter.convertFromService(trc, params, syncContext, note);
      }
      for (const each of changes) {
        const change = whatIsLeft(each, fates);
        if (!change) continue;
        // The new note was created first. If others have gone on writing in the old one meanwhile, keep it.
        if (hasNewNotes && isRemoval(change) && (await hasUnseenText(trc, tx, mutation, change.nodeRef)))
          continue;
        // Create them for each change, since one may depend on what the one before has written.
        const params = await makeParams(tx);
        try {
          const answer = await this.processChangeWithRetry(
            trc,
            mutation,
            { ...params, personalAuth, thriftComm, fates, isOutdated },
            change,
          );
          if (answer != null) result = answer;
        } catch (error) {
          if (error instanceof ErrorWithCleanup) return error.actualErr;
          // If a note was moved, it doesn't matter when the old one can't be deleted any more.
          if (!(hasNewNotes && isRemoval(change) && isPlaceClosed(toError(error)))) throw error;
        }
      }
      // Settle the mutation together with the service's answer, so that the old state never shows in between.
      if (isLast) await tx.settleMutation(trc, mutation.mutationID);
      withoutNote = [];
      for (const { noteID, mutation: part } of parts)
        if (!(await tx.getNode(trc, null, { id: noteID, type: 'Note' }))) {
          await tx.settleMutation(trc, part.mutationID);
          withoutNote.push(part);
        }
      return null;
    };
    const failure = await graphStorage.transactAside(trc, 'runExecutionPlan:Thrift', run);
    if (failure instanceof NoteMovedError) {
      const news = `${mutation.mutationID} ${failure.noteID}`;
      const count = (this.movesMet.get(news) ?? 0) + 1;
      this.movesMet.set(news, count);
      // As a refusal, it lets its words go into a note of their own, and those that wait behind it go on.
      if (count >= TRIES_AFTER_MOVE) throw new NotFoundError(failure.noteID, failure.message);
    }
    if (failure) throw failure;
    for (const { params } of withoutNote)
      if (params.stagedBlobID)
        await this.config.stagedBlobManager.dropStagedBlob(trc, String(params.stagedBlobID));
    return result;
  }

  async processChangeWithRetry(
    trc: Trace,
    mutation: PendingMutation,
    params: ConverterParams & { fates: Fates },
    change: Change,
  ): Promise<unknown> {
    const { graphTransaction: tx, fates } = params;
    if (isCommand(change)) {
      const converter = getNodeConverter(change.nodeType);
      if (!converter?.customToService)
        throw new InvalidOperationError(`${change.nodeType} has no command ${change.command}`);
      const context = await this.getNodeBestSyncContext(trc, tx, change.owner);
      const thriftComm = params.thriftComm?.forCommand(mutation.mutationID);
      return converter.customToService(
        trc,
        { ...params, isRepeated: mutation.isRepeated ?? false, ...(thriftComm && { thriftComm }) },
        change,
        context,
      );
    }
    let op = change;
    if (op.changeType === 'Edge:MODIFY') {
      // The service has already refused this place or tag for the new node.
      const isRefused = ({ srcID, srcPort, dstID, dstPort }: EdgeEntry) =>
        Boolean(
          (dstPort === 'parent' && fates.of(dstID).isDiverted) ||
            (srcPort === 'tags' && fates.of(srcID).isDiverted),
        );
      op = { ...op, edgesToCreate: op.edgesToCreate?.filter((edge) => !isRefused(edge)) ?? [] };
    }
    for (let replaced = 0; ; ) {
      const asked: { converter: NodeConverter | null } = { converter: null };
      try {
        return await this.carryOut(trc, mutation, params, op, asked);
      } catch (failure) {
        const error = toError(failure);
        // Leave it to a later try if another change is faster each time, or the note has just been deleted.
        const isAbsent = error instanceof ConflictError && error.message === 'NoteAbsent';
        if (isAbsent || error instanceof ErrorWithCleanup || replaced >= REPLACEMENTS) throw error;
        await settleRefused(trc, params, error, op, (named) =>
          named.changeType === 'Node:CREATE'
            ? this.contextOfCreate(trc, tx, named)
            : this.getNodeBestSyncContext(trc, tx, named.nodeRef),
        );
        const advice = await asked.converter?.handleErrorToService?.(trc, error, params, op);
        if (!advice) throw error;
        if (
          op.changeType === 'Node:CREATE' &&
          advice.changeType === 'Node:CREATE' &&
          advice.remoteFields !== op.remoteFields
        )
          fates.of(advice.node.id).isDiverted = true;
        if (op.changeType === 'Node:DELETE_MULTI' && advice.changeType === 'Node:DELETE_MULTI')
          // Nodes that the service doesn't have are deleted here, too.
          for (const ref of op.nodes)
            if (!advice.nodes.includes(ref))
              await tx.deleteNode(trc, await this.getNodeBestSyncContext(trc, tx, ref), ref);
        if (sizeOf(advice) >= sizeOf(op)) replaced++;
        op = advice;
      }
    }
  }

  private async carryOut(
    trc: Trace,
    mutation: PendingMutation,
    params: ConverterParams,
    op: GraphChangeOp,
    asked: { converter: NodeConverter | null },
  ): Promise<unknown> {
    const tx = params.graphTransaction;
    switch (op.changeType) {
      case 'Custom':
        await this.config.dispatchCustomCommand(trc, tx, op.commandName, op.params, mutation);
        return null;
      case 'Node:CREATE': {
        const { node, id, remoteFields = {}, blobs = {} } = op;
        const converter = getNodeConverter(node.type);
        asked.converter = converter;
        const context = await this.contextOfCreate(trc, tx, op);
        const isNew = !(await tx.getNode(trc, null, node));
        const once = asOneChange(params, mutation, 'create', node.id);
        const isStored =
          converter !== null &&
          (await converter.createOnService(trc, once, context, node, id[0], remoteFields, blobs));
        if (!isStored) await tx.replaceNodeAndEdges(trc, context, node);
        if (isNew && !params.fates?.of(node.id).isGone)
          await updateNodeTypeCount(trc, tx, context, node.type, 1);
        if ((remoteFields.filesToCome as string[] | undefined)?.length)
          await this.files.takeNewFiles(trc, params, remoteFields);
        return null;
      }
      case 'Node:UPDATE': {
        const { nodeRef, node } = op;
        const converter = getNodeConverter(nodeRef.type);
        asked.converter = converter;
        if (nodeRef.type === CoreEntityTypes.Note && (node.label !== undefined || mutation.params.isForWords))
          await checkNotMoved(trc, params, nodeRef.id);
        const context = await this.getNodeBestSyncContext(trc, tx, nodeRef);
        const fields = [...Object.keys(node), ...Object.keys(node.NodeFields ?? {})];
        // If the name is taken, the change is sent again with another one.
        const once = asOneChange(params, mutation, nodeRef.id, fields, node.label);
        const isStored =
          converter !== null && (await converter.updateToService(trc, once, context, nodeRef.id, node));
        if (!isStored) await tx.updateNode(trc, context, nodeRef, node);
        return null;
      }
      case 'Node:DELETE':
        await this.remove(trc, mutation, params, [op.nodeRef], asked);
        return null;
      case 'Node:DELETE_MULTI':
        await this.remove(trc, mutation, params, op.nodes, asked);
        return null;
      case 'Edge:MODIFY': {
        const { error, edgeConverter } = await this.handleEdgeModify(trc, mutation, params, op);
        asked.converter = edgeConverter;
        if (error) throw error;
        return null;
      }
      case 'Blob:REPLACE': {
        const { nodeRef, blob, remoteFields = {} } = op;
        if (params.fates?.of(nodeRef.id).hasText) return null;
        asked.converter = getNodeConverter(nodeRef.type);
        if (nodeRef.type !== CoreEntityTypes.Note || blob.name !== 'content')
          throw new InvalidOperationError(`${nodeRef.type}.${blob.name} can't be replaced`);
        const once = asOneChange(params, mutation, nodeRef.id, blob.name);
        const text = { content: blob.content, hash: blob.hash || md5(blob.content) };
        await updateNoteContentToService(
          trc,
          once,
          nodeRef.id,
          remoteFields as unknown as ContentUpdate,
          text,
        );
        return null;
      }
      case 'Blob:UPLOAD':
        // The file itself was uploaded before the transaction.
        if (await this.files.isLate(trc, tx, op.remoteFields))
          await this.files.completeCopies(trc, params, op.id[1], op.remoteFields);
        return null;
      default:
        return null;
    }
  }

  /** The context of the new node's owner, or of the new notebook if the first one refused the node. */
  private async contextOfCreate(
    trc: Trace,
    tx: GraphTransaction,
    { node, id, remoteFields }: Extract<GraphChangeOp, { changeType: 'Node:CREATE' }>,
  ): Promise<string> {
    // A change of a note may create such a node. The stream brings all its later changes.
    if (this.reader.config.nodeTypes[node.type]?.syncSource === SyncSource.VANTLE) return VANTLE_CONTEXT;
    const owner = id[3];
    const notebookID = remoteFields?.notebookID;
    if (typeof notebookID === 'string' && typeof owner !== 'number' && owner.id !== notebookID)
      return this.getNodeBestSyncContext(trc, tx, { id: notebookID, type: 'Notebook' });
    return (await this.getNodeBestSyncContext(trc, tx, owner)) || this.getNodeBestSyncContext(trc, tx, null);
  }

  private async remove(
    trc: Trace,
    mutation: PendingMutation,
    params: ConverterParams,
    refs: readonly NodeRef[],
    asked: { converter: NodeConverter | null },
  ): Promise<void> {
    const tx = params.graphTransaction;
    const groups = new Map<string, { type: string; context: string; ids: string[] }>();
    for (const ref of refs) {
      const context = await this.getNodeBestSyncContext(trc, tx, ref);
      // A node without a context is already deleted.
      if (!context) continue;
      const isAlone = getNodeConverter(ref.type)?.mayComeBack;
      const key = `${ref.type}/${context}/${isAlone ? ref.id : ''}`;
      const group = groups.get(key) ?? { type: ref.type, context, ids: [] };
      group.ids.push(ref.id);
      groups.set(key, group);
    }
    for (const { type, context, ids } of groups.values()) {
      const converter = getNodeConverter(type);
      asked.converter = converter;
      const once = converter?.mayComeBack ? asOneChange(params, mutation, 'delete', ids) : params;
      let isStored = false;
      try {
        isStored = converter !== null && (await converter.deleteFromService(trc, once, context, ids));
      } catch (error) {
        if (!isGone(error) || ids.length > 1) throw error;
      }
      if (isStored) continue;
      for (const id of ids) {
        await tx.deleteNode(trc, context, { id, type });
        await rememberDeletion(trc, tx, context, { id, type });
      }
    }
  }

  async handleEdgeModify(
    trc: Trace,
    mutation: PendingMutation,
    params: ConverterParams,
    change: { edgesToCreate?: readonly EdgeEntry[]; edgesToDelete?: readonly EdgePattern[] },
  ): Promise<{ error: Error | null; edgeConverter: NodeConverter | null }> {
    const tx = params.graphTransaction;
    const { nodeTypes } = this.reader.config;
    const nodes = processEdgeModifications(change.edgesToDelete ?? [], change.edgesToCreate ?? [], nodeTypes);
    let edgeConverter: NodeConverter | null = null;
    try {
      for (const [id, { type, changes, edgesToCreate, edgesToDelete }] of nodes) {
        edgeConverter = getNodeConverter(type);
        const context = await this.getNodeBestSyncContext(trc, tx, { id, type });
        // The name must not depend on the edges that are replaced: they may be others at the next try.
        const ends = Object.entries(changes).map(([port, { creates, deletes }]) => [
          port,
          creates.length ? creates.map((edge) => getEdgeConnection(edge, id)?.id) : deletes,
        ]);
        const once = asOneChange(params, mutation, id, ends);
        const isStored =
          edgeConverter !== null &&
          (await edgeConverter.applyEdgeChangesToService(trc, once, context, id, changes));
        if (!isStored) await tx.replaceEdges(trc, edgesToDelete, edgesToCreate);
      }
      return { error: null, edgeConverter };
    } catch (error) {
      return { error: toError(error), edgeConverter };
    }
  }
}
