/** The layout of a space's board, and what is pinned in it. The service keeps each preference as one whole map. */
import { InvalidOperationError, NotFoundError, RetryError, ServiceError } from '../../core/errors';
import { isRecord } from '../../core/immutable';
import { logger } from '../../core/logger';
import { firstStashEntry } from '../../core/stash';
import { createTraceContext, type Trace } from '../../core/trace';
import {
  type TPinnedContent,
  TPinnedEntityType,
  TWorkspaceUserInterfaceLayoutStyle,
} from '../../protocol/service';
import { CoreEntityTypes } from '../contracts/constants';
import type {
  FieldType,
  GraphReader,
  GraphTransaction,
  NodeRecord,
  NodeRef,
  SyncContextMetadata,
} from '../contracts/graph';
import type { GraphDatabase, ResolverContext, ResolverEntry } from '../contracts/plugins';
import type { AsyncNoteStore, ThriftComm } from '../contracts/stores';
import { schemaToGraphQLType } from '../engine/surface/types';
import {
  PinnedContentTypeEnum,
  WorkspaceLayoutStyle,
  WorkspaceLayoutStyleSchema,
} from '../model/types/containers';
import { decodeAuthData } from '../service/auth/authData';
import { getAuthForSyncContext } from './contexts';
import { BACKING_TO_SPACE, SPACE_TO_BACKING } from './params';
import type { ConverterParams } from './types';

/**
 * Serves as the age limit of a value, as the delay for a watcher and as the step back after a
 * RetryError.
 */
const FRESHNESS_MS = 15_000;
type Kept = Record<string, string>;
const ref = (type: keyof typeof CoreEntityTypes, id: string): NodeRef => ({ id, type });

// ---------------------------------------------------------------------------------------------- reading

interface FetchState {
  /**
   * Set while a fetch runs, so that other readers of the same space wait for it instead of
   * starting their own.
   */
  fetchPromise: Promise<void> | null;
  inProgress: boolean;
  /**
   * When a fetch last succeeded, in milliseconds: 0 while the first one runs, and moved back by a
   * RetryError.
   */
  lastFetch: number;
}
/**
 * Keyed by space, since one fetch brings the preferences of a space and its notebooks.
 */
const fetches = new Map<string, FetchState>();
export const getWsPreferencesLastFetch = (workspaceID: string): number | null =>
  fetches.get(workspaceID)?.lastFetch ?? null;

/** Pass either `db` or `tx`. */
export async function asyncFetchandCacheWsPreferences(
  trc: Trace,
  db: GraphDatabase | null,
  tx: GraphTransaction | null,
  thriftComm: ThriftComm,
  workspace: NodeRef,
  syncContext: string,
): Promise<void> {
  // With tx the writes join the caller's transaction. With db alone they get one of their own,
  // opened only after the service has answered.
  const metadata = tx
    ? await tx.getSyncContextMetadata(trc, null, syncContext)
    : await db!.getSyncContextMetadataWithoutGraphQLContext(trc, syncContext);
  if (!metadata?.authToken) throw new Error('not authorized');
  // Leads from a backing notebook to its space. The service files the order of a space's own notes
  // under the former, the graph under the space.
  const backing = await (tx ?? db!).getSyncState<Kept>(trc, null, BACKING_TO_SPACE);
  if (!backing)
    throw new NotFoundError(workspace.id, 'Workspace to backing nb mapping not found in sync state');
  const auth = decodeAuthData(metadata.authToken);
  const answer = await thriftComm
    .getNoteStore(auth.urls.noteStoreUrl)
    .getWorkspaceUserInterfaceProperties(trc, auth.token, { workspaceGuid: workspace.id, updateVersion: 0 });

  // Joins both maps by notebook, so each is looked up once. An id in both keeps its colour when
  // the order is added.
  const perNotebook = new Map<string, { color?: number; noteOrder?: readonly string[] }>();
  for (const [id, color] of Object.entries(answer.notebookColor ?? {})) perNotebook.set(id, { color });
  for (const [id, noteOrder] of Object.entries(answer.noteDisplayOrder ?? {}))
    perNotebook.set(id, { ...perNotebook.get(id), noteOrder });

  const write = async (transaction: GraphTransaction) => {
    const set = (node: NodeRef, field: string, value: unknown) =>
      transaction.setNodeCachedField(trc, node, field, value, {});
    let ownOrder: readonly string[] | undefined;
    for (const [id, { color, noteOrder }] of perNotebook) {
      // A backing notebook isn't looked up as a notebook: this space's gives the space its own
      // order, and those of other spaces are passed over.
      if (backing[id]) {
        if (backing[id] === workspace.id) ownOrder = noteOrder;
        continue;
      }
      const notebook = await transaction.getNode(trc, null, ref('Notebook', id));
      if (!notebook) throw new NotFoundError(id, 'notebook not found in graph');
      if (color) await set(notebook, 'displayColor', color);
      if (noteOrder) await set(notebook, 'noteDisplayOrder', noteOrder);
    }
    const { BOARD, LIST } = WorkspaceLayoutStyle;
    const isBoard = answer.layoutStyle === TWorkspaceUserInterfaceLayoutStyle.BOARD;
    await set(workspace, 'layoutStyle', isBoard ? BOARD : LIST);
    // With B the backing notebook of space W, the order N, B is stored as N, W. Sending does the
    // reverse.
    const order = (answer.notebookDisplayOrder ?? []).map((id) => backing[id] ?? id);
    await set(workspace, 'notebookDisplayOrder', order);
    // Null replaces an older order if the answer has none.
    await set(workspace, 'noteDisplayOrder', ownOrder ?? null);
  };
  if (tx) await write(tx);
  else await db!.transactSyncedStorage(trc, 'cacheWorkspacePreferences', write);
}

/**
 * A notebook leads to its space by the parent edge. Null makes readPreference return null without
 * a fetch.
 */
async function spaceOf(context: ResolverContext, node: NodeRecord): Promise<NodeRecord | null> {
  if (node.type === CoreEntityTypes.Workspace) return node;
  const parent = firstStashEntry(node.inputs.parent);
  if (!parent) {
    logger.debug(`Workspace edge not found for notebook ${node.id}`);
    return null;
  }
  const space = await context.db!.getSyncedNode(context.trc, context.watcher, ref('Workspace', parent.srcID));
  if (!space) logger.warn(`Workspace node not found for notebook ${node.id}`);
  return space;
}

/**
 * Reads one preference of a space or of one of its notebooks. It is fetched if the known value is older than 15
 * seconds.
 */
async function readPreference(context: ResolverContext, node: NodeRef, field: string): Promise<unknown> {
  const { db, watcher, thriftComm } = context;
  const found = db ? await db.getNodeWithContext(context, node) : null;
  if (!db || !found?.node) throw new NotFoundError(node.id, 'graph node not found');
  watcher?.triggerAfterTime(FRESHNESS_MS);
  const space = await spaceOf(context, found.node);
  if (!space) return null;
  const read = async () => (await db.getNodeCachedField(context, node, field))?.values[field] ?? null;
  // A running fetch is awaited. Otherwise one starts if there is no value, if none was made for
  // this space, or if the last is too old: one finished at 100000 serves until 115000. A null
  // value leads to a fetch however recent the last one was.
  let value = await read();
  const state = fetches.get(space.id);
  try {
    if (state?.inProgress && state.fetchPromise) {
      await state.fetchPromise;
      db.clearNodeFetchCache(context, node);
      value = await read();
    } else if (value === null || !state || state.lastFetch + FRESHNESS_MS < Date.now()) {
      const trc = createTraceContext('WorkspaceUIFetch');
      const fetch = asyncFetchandCacheWsPreferences(
        trc,
        db,
        null,
        thriftComm,
        space,
        found.syncContext ?? '',
      );
      // No await lies between the look at fetches and this line, so two readers can't both start a
      // fetch. lastFetch keeps its old value until the new one has succeeded.
      fetches.set(space.id, { fetchPromise: fetch, inProgress: true, lastFetch: state?.lastFetch ?? 0 });
      await fetch;
      fetches.set(space.id, { fetchPromise: null, inProgress: false, lastFetch: Date.now() });
      db.clearNodeFetchCache(context, node);
      value = await read();
    }
  } catch (error) {
    // A failure isn't thrown: the reader gets the value read before it. A space the service
    // doesn't know and an error that may pass aren't logged as errors.
    const isGone =
      error instanceof ServiceError &&
      error.errorType === 'QDRSNotFoundException' &&
      error.errorKey === 'Workspace.guid';
    const mayPass = error instanceof RetryError;
    if (!isGone && !mayPass) logger.error(`Failed to fetch ws preferences ${space.id} `, error);
    // Moving the time back makes the next read fetch again: 100000 becomes 85000, too old at any
    // time after 100000. Other failures keep the time of the last success.
    const last = fetches.get(space.id)?.lastFetch ?? 0;
    fetches.set(space.id, {
      fetchPromise: null,
      inProgress: false,
      lastFetch: last - (mayPass ? FRESHNESS_MS : 0),
    });
  }
  // Only the layout has a default; the other fields stay null.
  return field === 'layoutStyle' ? (value ?? WorkspaceLayoutStyle.LIST) : value;
}

/** The GraphQL fields that are read this way, by "Type.field". */
export function WorkspaceUIPreferencesResolver(): Record<string, ResolverEntry> {
  const entry = (type: 'Workspace' | 'Notebook', field: string, schema: FieldType): ResolverEntry => ({
    type: schemaToGraphQLType(schema, field),
    args: {},
    resolve: (parent: NodeRef, _args, context) => readPreference(context, ref(type, parent.id), field),
  });
  return {
    'Workspace.layoutStyle': entry('Workspace', 'layoutStyle', [...WorkspaceLayoutStyleSchema, '?']),
    'Workspace.notebookDisplayOrder': entry('Workspace', 'notebookDisplayOrder', 'ID[]?'),
    'Workspace.noteDisplayOrder': entry('Workspace', 'noteDisplayOrder', 'ID[]?'),
    'Notebook.displayColor': entry('Notebook', 'displayColor', 'int?'),
    'Notebook.noteDisplayOrder': entry('Notebook', 'noteDisplayOrder', 'ID[]?'),
  };
}

// ---------------------------------------------------------------------------------------------- writing

async function cached(trc: Trace, tx: GraphReader, node: NodeRef, field: string): Promise<unknown> {
  return (await tx.getNodeCachedField(trc, null, node, field))?.values[field] ?? null;
}

/**
 * Builds the whole map from the new value and the cached ones. For a space W with backing notebook
 * B and notebooks N and M, a new note order for N gives N the new one, and M and B those from the
 * cache, if they have any. The cache must be fresh, or older values would go over those of another
 * device.
 */
async function collectWorkspacePreferenceMap<T>(
  trc: Trace,
  tx: GraphTransaction,
  workspace: NodeRecord,
  backingID: string,
  field: 'noteDisplayOrder' | 'displayColor',
  changedID: string,
  value: T,
): Promise<Record<string, T>> {
  const all: Record<string, T> = {};
  const add = async (key: string, node: NodeRef) => {
    // Compares the node's id, not the key, since a space is changed under its own id but sent
    // under its backing notebook's.
    const own = node.id === changedID ? value : ((await cached(trc, tx, node, field)) as T | null);
    if (own !== null) all[key] = own;
  };
  for (const { dstID, dstType } of Object.values(workspace.outputs.children ?? {}))
    if (dstType === CoreEntityTypes.Notebook) await add(dstID, ref('Notebook', dstID));
  if (field === 'noteDisplayOrder') await add(backingID, workspace);
  return all;
}

/**
 * Refreshes the cache, then sends each preference that the change has and stores it only once the
 * service has accepted it. If a call throws, what follows it is neither sent nor stored.
 */
export async function updateWorkspaceUiPreferencesToService(
  trc: Trace,
  params: ConverterParams,
  syncContext: string,
  noteStore: AsyncNoteStore,
  change: Record<string, unknown> | null | undefined,
  workspaceID: string,
  notebookID?: string,
): Promise<void> {
  if (!change) return;
  const tx = params.graphTransaction;
  const pairs = await tx.getSyncState<Kept>(trc, null, SPACE_TO_BACKING);
  if (!pairs) throw new NotFoundError(workspaceID, 'Workspace to backing nb mapping not found in sync state');
  const backingID = pairs[workspaceID];
  if (!backingID) throw new NotFoundError(workspaceID, 'Backing notebook ID not found for ws');
  const workspace = await tx.getNode(trc, null, ref('Workspace', workspaceID));
  if (!workspace) throw new NotFoundError(workspaceID, 'Workspace not found in graph');
  const read = () =>
    asyncFetchandCacheWsPreferences(trc, null, tx, params.thriftComm!, workspace, syncContext);
  // Read them first: whole maps are sent, and other devices may have changed other parts of them.
  await read();
  const { token } = await getAuthForSyncContext(trc, tx, params.authCache, syncContext);
  /** If the change may have arrived before, others may have changed the value since, so read it instead. */
  const set = (node: NodeRef, field: string, value: unknown) =>
    params.isRepeated ? read() : tx.setNodeCachedField(trc, node, field, value, {});

  const { BOARD } = WorkspaceLayoutStyle;
  // Read after the refresh but before a new style is stored, so it is the style up to now.
  const before = await cached(trc, tx, workspace, 'layoutStyle');
  if (change.layoutStyle !== undefined) {
    const styles = TWorkspaceUserInterfaceLayoutStyle;
    const style = change.layoutStyle === BOARD ? styles.BOARD : styles.LIST;
    await noteStore.setWorkspaceUserInterfaceLayoutStyle(trc, token, workspaceID, style);
    await set(workspace, 'layoutStyle', change.layoutStyle);
  }
  const { notebookDisplayOrder, noteDisplayOrder, displayColor } = change as {
    notebookDisplayOrder?: string[];
    noteDisplayOrder?: string[];
    displayColor?: number;
  };
  // Orders and colours need the board before or after the change: going from LIST to BOARD may
  // bring an order along, and on a BOARD an order alone is enough. Otherwise such a field throws,
  // and a change without one ends quietly.
  if (change.layoutStyle !== BOARD && before !== BOARD) {
    if (notebookDisplayOrder || noteDisplayOrder || displayColor !== undefined)
      throw new InvalidOperationError('Mutation allowed only when board view is enabled');
    return;
  }
  // A note order belongs to a notebook or, without notebookID, to the space itself.
  const changed = notebookID ? ref('Notebook', notebookID) : workspace;
  if (notebookDisplayOrder) {
    // The reverse of the mapping when reading: W, N is sent as B, N, while the cache keeps W, N.
    const order = notebookDisplayOrder.map((id) => (id === workspaceID ? backingID : id));
    await noteStore.setNotebookUserInterfaceDisplayOrder(trc, token, workspaceID, order);
    await set(workspace, 'notebookDisplayOrder', notebookDisplayOrder);
  }
  // An empty array passes this test, so an order can be emptied.
  if (noteDisplayOrder) {
    const all = await collectWorkspacePreferenceMap(
      trc,
      tx,
      workspace,
      backingID,
      'noteDisplayOrder',
      changed.id,
      noteDisplayOrder,
    );
    await noteStore.setNoteUserInterfaceDisplayOrder(trc, token, workspaceID, all);
    await set(changed, 'noteDisplayOrder', noteDisplayOrder);
  }
  // Compared with undefined, so that a 0 is sent as well.
  if (displayColor !== undefined && notebookID) {
    const all = await collectWorkspacePreferenceMap(
      trc,
      tx,
      workspace,
      backingID,
      'displayColor',
      notebookID,
      displayColor,
    );
    await noteStore.setNotebookUserInterfaceColors(trc, token, workspaceID, all);
    await set(changed, 'displayColor', displayColor);
  }
}

// ---------------------------------------------------------------------------------------------- pinned contents

export const PINNED_CONTENTS_FIELD_NAME = 'pinnedContents';
/**
 * entity is null for external content, which no node in the graph stands for.
 */
export interface PinnedContent {
  pinID: string;
  uri: string | null;
  label: string | null;
  entity: NodeRef | null;
  created: number | null;
  updated: number | null;
  sortIndex: number;
}
/**
 * Searched by the service's type when reading and by the graph's own when sending.
 */
const PINNED = [
  [TPinnedEntityType.NOTE, PinnedContentTypeEnum.NOTE],
  [TPinnedEntityType.NOTEBOOK, PinnedContentTypeEnum.NOTEBOOK],
  [TPinnedEntityType.EXTERNAL, PinnedContentTypeEnum.EXTERNAL],
] as const;

/**
 * Asks whether the fields are there, not what they hold, so an external pin with its null entity
 * passes.
 */
export const isPinnedContent = (value: unknown): value is PinnedContent =>
  isRecord(value) && ['pinID', 'entity', 'sortIndex'].every((field) => Object.hasOwn(value, field));

/**
 * A pin that can't be used gives null and a warning, so that one such pin doesn't cost the others.
 */
export function convertPinnedContentFromService(pin: TPinnedContent): PinnedContent | null {
  const { guid, entityType, sortIndex } = pin;
  if (!guid) {
    logger.warn('Property guid not found for a PinnedContent from the service');
    return null;
  }
  // Only null and undefined count as missing, so a sortIndex of 0 passes. The check also bears out
  // the sortIndex! in the result.
  for (const [name, value] of Object.entries({ entityType, sortIndex }))
    if (value == null) {
      logger.warn(`Property ${name} not found for PinnedContent id ${guid} from the service`);
      return null;
    }
  const type = PINNED.find(([service]) => service === entityType)?.[1];
  if (!type) {
    logger.warn(
      `PinnedEntityType from server ${entityType} does not match any PinnedEntityType in data model.`,
    );
    return null;
  }
  const isExternal = type === PinnedContentTypeEnum.EXTERNAL;
  if (isExternal) logger.debug(`Cannot convert guid from service for type ${type}`);
  return {
    pinID: guid,
    uri: pin.entityUri ?? null,
    label: pin.entityTitle ?? null,
    entity: isExternal ? null : { id: pin.entityGuid ?? '', type },
    created: pin.serviceCreated ?? null,
    updated: pin.serviceUpdated ?? null,
    sortIndex: sortIndex!,
  };
}

/**
 * Replaces the cached list as a whole, so a pin that the service no longer returns goes. If the
 * fetch throws, the old list stays.
 */
export async function cachePinnedContentsDataFromThrift(
  trc: Trace,
  workspace: NodeRef,
  metadata: SyncContextMetadata,
  storage: Pick<GraphTransaction, 'setNodeCachedField'>,
  fetch: (token: string, guid: string) => Promise<readonly TPinnedContent[]>,
): Promise<PinnedContent[]> {
  const { token } = decodeAuthData(metadata.authToken ?? null);
  const pins = (await fetch(token, workspace.id)).flatMap(
    (pin) => convertPinnedContentFromService(pin) ?? [],
  );
  await storage.setNodeCachedField(trc, workspace, PINNED_CONTENTS_FIELD_NAME, pins, {});
  return pins;
}

/**
 * Keeps the order of the ids. The first one without a node throws, so the caller gets all entries
 * or none.
 */
export async function pinnedContentsForService(
  trc: Trace,
  graph: GraphReader,
  workspaceGuid: string,
  ids: readonly string[],
  type: PinnedContentTypeEnum,
): Promise<TPinnedContent[]> {
  // External content has no node that could be looked up by its id.
  if (type === PinnedContentTypeEnum.EXTERNAL)
    throw new InvalidOperationError(`Pinned Content entity type ${type} is not supported`);
  const entityType = PINNED.find(([, own]) => own === type)![0];
  const entries: TPinnedContent[] = [];
  for (const id of ids) {
    if (!(await graph.getNode(trc, null, { id, type })))
      throw new NotFoundError(id, `Cannot find ${type} ${id}`);
    entries.push({ entityGuid: id, entityType, workspaceGuid });
  }
  return entries;
}
