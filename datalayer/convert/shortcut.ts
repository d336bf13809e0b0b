/** Converts shortcuts. The service keeps them as one ordered list; here each is a node with its own sort key. */
import { RetryError, ServiceError } from '../../core/errors';
import { isEqual } from '../../core/immutable';
import { logger } from '../../core/logger';
import { lexoRank } from '../../core/ranks';
import { firstStashEntry, isStashEmpty } from '../../core/stash';
import { type Trace, traceAsync } from '../../core/trace';
import { QDRS_PREFERENCE_SHORTCUTS_MAX_VALUES, type TPreferences } from '../../protocol/service';
import { CoreEntityTypes, PERSONAL_USER_CONTEXT, PREFERENCE_SHORTCUTS_KEY } from '../contracts/constants';
import type { EdgeEntry, GraphTransaction, NodeRecord, NodeRef } from '../contracts/graph';
import { connectAsUser } from './contexts';
import {
  heldShortcuts,
  rememberShortcutsSent,
  settleFirst,
  settleShortcuts,
  settleShortcutsFirst,
} from './returns';
import { edge, nodeFromService, port } from './shared';
import type { ConverterParams, NodeConverter } from './types';

/**
 * New ids are the prefix plus the target's id, so reading the same entry twice gives the same
 * node.
 */
const PREFIX = 'Shortcut:';
/** The types that an entry may lead to, with the smallest and the largest number of parameters. */
const KINDS: Readonly<Record<string, readonly [number, number]>> = {
  Note: [1, 2],
  Notebook: [1, 1],
  SavedSearch: [1, 1],
  Stack: [1, 1],
  Tag: [1, 2],
  Trash: [0, 0],
  Workspace: [1, 1],
};

/**
 * The count leaves out the type: ['Tag', 't', 'more'] has two parameters, which [1, 2] allows,
 * while ['Trash', 'x'] has one too many.
 */
export function validateShortCutEntry(entry: readonly unknown[]): boolean {
  // A plain lookup would find an inherited member for 'constructor', hence the check for an own
  // key.
  const range = typeof entry[0] === 'string' && Object.hasOwn(KINDS, entry[0]) ? KINDS[entry[0]] : undefined;
  const count = entry.length - 1;
  if (range && count >= range[0] && count <= range[1]) return true;
  logger.warn('Unknown or invalid data type for shortcut entry', entry);
  return false;
}

export interface IndexedShortcuts {
  nodes: NodeRecord[];
  nodeMap: Map<string, number>;
}
type Apply = (id: string, node?: NodeRecord) => Promise<void>;
const keyOf = (node: NodeRecord): string => (node.NodeFields.sortOrder as string | undefined) ?? '';
const withKey = (node: NodeRecord, sortOrder: string): NodeRecord => ({
  ...node,
  NodeFields: { ...node.NodeFields, sortOrder },
});
export const indexed = (nodes: NodeRecord[]): IndexedShortcuts => ({
  nodes,
  nodeMap: new Map(nodes.map((node, i) => [node.id, i])),
});
/** Separates equal keys first, since they make every order ambiguous. */
async function separateEqualKeys(local: IndexedShortcuts, apply: Apply): Promise<void> {
  // Expects the nodes sorted by key. With the keys A, A, A, B the second node gets some X between
  // A and B, and the third, now below X, gets one between X and B. Positions don't change, so
  // nodeMap stays right.
  const { nodes } = local;
  for (let i = 1; i < nodes.length; i++) {
    const low = keyOf(nodes[i - 1]!);
    if (keyOf(nodes[i]!) > low) continue;
    let next = i + 1;
    while (next < nodes.length && keyOf(nodes[next]!) <= low) next++;
    const high = next < nodes.length ? keyOf(nodes[next]!) : '';
    nodes[i] = withKey(nodes[i]!, lexoRank(low, high));
    await apply(nodes[i]!.id, nodes[i]);
  }
}

/** Puts the local shortcuts into the service's order. Those whose place hasn't changed keep their keys. */
export async function reconcileIncomingShortcuts(
  incoming: IndexedShortcuts,
  local: IndexedShortcuts,
  apply: Apply,
): Promise<void> {
  // What the service no longer has goes first, so each local node left is also incoming and has a
  // rank in common.
  const kept: NodeRecord[] = [];
  for (const node of local.nodes)
    if (incoming.nodeMap.has(node.id)) kept.push(node);
    else await apply(node.id);
  Object.assign(local, indexed(kept));
  await separateEqualKeys(local, apply);

  // Ranks the shared ids in the service's order, without the new ones, so that distances in both
  // lists count the same nodes. k counts the shared ids already taken from the incoming list.
  const common = new Map<string, number>();
  for (const { id } of incoming.nodes) if (local.nodeMap.has(id)) common.set(id, common.size);
  let i = 0;
  let j = 0;
  let k = 0;
  let lastKey = '';
  let pending: number[] = [];
  const place = async (at: number, key: string) => {
    const node = withKey(incoming.nodes[at]!, key);
    incoming.nodes[at] = node;
    await apply(node.id, node);
  };
  // Nodes that need a new key wait until the next fixed key is known, then get rising keys between
  // lastKey and it. An empty bound leaves that end open.
  const flush = async (high: string) => {
    for (const at of pending) {
      lastKey = lexoRank(lastKey, high);
      await place(at, lastKey);
    }
    pending = [];
  };
  while (i < incoming.nodes.length && j < local.nodes.length) {
    const mine = local.nodes[j]!;
    const { id } = incoming.nodes[i]!;
    if (mine.id === id) {
      await flush(keyOf(mine));
      lastKey = keyOf(mine);
      i++;
      j++;
      k++;
      continue;
    }
    const at = local.nodeMap.get(id);
    if (at === undefined) {
      pending.push(i++);
      continue;
    }
    // How far each of the two nodes lies ahead in the other list. Going from a, b, c to c, a, b,
    // the node c is 2 ahead and a is 1, so c waits and gets a key below a's. Going to b, c, a, the
    // node b is 1 ahead and a is 2, so the local a is passed over and gets a key after c at the
    // end.
    const localDistance = at - j;
    const commonDistance = common.get(mine.id)! - k;
    if (localDistance === commonDistance) {
      // Equal distances are treated as a swap. From a, b to b, a both are 1 ahead and then both
      // -1, so the two exchange their keys and no new one is made.
      const key = keyOf(mine);
      await flush(key);
      await place(i, key);
      lastKey = key;
      i++;
      j++;
      k++;
    } else if (localDistance < 0 || commonDistance < localDistance) {
      pending.push(i++);
      k++;
    } else j++;
  }
  for (; i < incoming.nodes.length; i++) pending.push(i);
  await flush('');
}

// ---------------------------------------------------------------------------------------------- the converter

const shortcutRef = (id: string) => ({ id, type: CoreEntityTypes.Shortcut });
/** Reads an entry: the type and the id of what the shortcut leads to, as JSON. */
function targetOf(value: string): NodeRef | null {
  // Text that isn't JSON becomes an entry with one value. It gives null in the end, since even a
  // valid ['Trash'] has no id.
  let entry: unknown;
  try {
    entry = JSON.parse(value);
  } catch {
    entry = [value];
  }
  if (!Array.isArray(entry) || !validateShortCutEntry(entry) || entry.length < 2) return null;
  const [type, id] = entry as [string, string];
  // ["Stack","Work"] becomes the id "Stack:Work", and entryOf cuts the prefix off again. The two
  // must match, or a list just read would look changed.
  return { type, id: type === CoreEntityTypes.Stack ? `Stack:${id}` : id };
}
const entryOf = ({ srcID, srcType }: { srcID: string; srcType: string }): string =>
  JSON.stringify([srcType, srcType === CoreEntityTypes.Stack ? srcID.slice('Stack:'.length) : srcID]);

function shortcutTo(target: NodeRef): NodeRecord {
  const ref = shortcutRef(PREFIX + target.id);
  return nodeFromService(
    ref,
    { label: `Shortcut for ${target.id}`, NodeFields: { sortOrder: '' } },
    { source: port(edge(target, 'shortcut', ref, 'source')) },
  );
}
const inOrder = (a: NodeRecord, b: NodeRecord): number => {
  const [x, y] = [keyOf(a), keyOf(b)];
  return x < y ? -1 : x > y ? 1 : a.label < b.label ? -1 : 1;
};
const localShortcuts = async (trc: Trace, { graphTransaction }: ConverterParams): Promise<NodeRecord[]> =>
  (await graphTransaction.getGraphNodesByType(trc, null, CoreEntityTypes.Shortcut)).sort(inOrder);

/**
 * A shortcut without a source edge is left out, so one that leads nowhere yet isn't sent.
 */
const sourcesHere = async (trc: Trace, params: ConverterParams): Promise<EdgeEntry[]> =>
  (await localShortcuts(trc, params)).flatMap((node) => firstStashEntry(node.inputs.source) ?? []);
const entriesHere = async (trc: Trace, params: ConverterParams): Promise<string[]> => [
  ...new Set((await sourcesHere(trc, params)).map(entryOf)),
];

async function convertFromService(
  trc: Trace,
  params: ConverterParams,
  syncContext: string,
  { preferences, updateSequenceNum }: TPreferences,
): Promise<boolean> {
  const tx = params.graphTransaction;
  const theirs = preferences?.[PREFERENCE_SHORTCUTS_KEY];
  const held = await heldShortcuts(trc, tx);
  // While a list is held, only a newer one is taken: with version 7 held, 7 is skipped and 8 is
  // read. A missing number counts as 0.
  if (!theirs || (held && (updateSequenceNum ?? 0) <= held.version)) return false;
  // Others have changed the list since, without what the service has lost of it.
  const values = held ? new Set([...theirs, ...(await entriesHere(trc, params))]) : theirs;
  // With a held list, the entries that only the graph has follow the service's: A, B and B, C give
  // A, B, C. Otherwise reconciling would delete them here. Keying by node id drops a second entry
  // for the same target, even if its text differs.
  const nodes = new Map<string, NodeRecord>();
  for (const value of values) {
    const target = targetOf(value);
    const node = target && shortcutTo(target);
    if (node && !nodes.has(node.id)) nodes.set(node.id, node);
  }
  await reconcileIncomingShortcuts(
    indexed([...nodes.values()]),
    indexed(await localShortcuts(trc, params)),
    async (id, node) => {
      if (node) await tx.replaceNodeAndEdges(trc, syncContext, node);
      else await tx.deleteNode(trc, syncContext, shortcutRef(id));
    },
  );
  return true;
}

/** The service's list in which a change was made, until that is sent. */
const CHANGED = ['shortcuts', 'changed'] as const;
/** Fetches what other devices have changed in the list. */
async function read(trc: Trace, params: ConverterParams): Promise<readonly string[] | undefined> {
  // Has to run before a local change is made. The answer is kept under CHANGED because send needs
  // its number and the entries that can't be shown.
  const tx = params.graphTransaction;
  await settleShortcutsFirst(trc, params, async () =>
    (await sourcesHere(trc, params)).map(({ srcID: id, srcType: type }) => ({ id, type })),
  );
  const { noteStore, token } = connectAsUser(params);
  const present = await noteStore.getPreferences(trc, token, [PREFERENCE_SHORTCUTS_KEY]);
  await convertFromService(trc, params, PERSONAL_USER_CONTEXT, present);
  await tx.replaceSyncState(trc, CHANGED, present);
  return present.preferences?.[PREFERENCE_SHORTCUTS_KEY];
}
/**
 * Sends the whole list after a change, since the service has no call for a single shortcut. If the change had arrived
 * before, the service leaves the list as others have changed it since.
 */
async function send(trc: Trace, params: ConverterParams, most = Number.POSITIVE_INFINITY): Promise<boolean> {
  const { noteStore, token } = connectAsUser(params);
  const values = await entriesHere(trc, params);
  const tx = params.graphTransaction;
  // The list last read gives the index of each entry that targetOf refuses. If that list was
  // trash, A, B and the graph now has B, A, the result is trash, B, A. Going upwards matters, as
  // an index counts the entries put in before it.
  const changed = await tx.getSyncState<TPreferences>(trc, null, CHANGED);
  // What this device can't show keeps its place, such as another program's shortcut to the trash.
  for (const [i, value] of (changed?.preferences?.[PREFERENCE_SHORTCUTS_KEY] ?? []).entries())
    if (!targetOf(value)) values.splice(i, 0, value);
  const list = {
    updateSequenceNum: changed?.updateSequenceNum ?? null,
    preferences: { [PREFERENCE_SHORTCUTS_KEY]: values.slice(0, most) },
  };
  // A failure leaves CHANGED in place, as it is cleared only after success. The number sent is
  // that of the list last read, and a conflict with a newer one becomes a RetryError.
  await noteStore.updatePreferences(trc, token, list).catch((error) => {
    const isOutdated = error instanceof ServiceError && error.errorType === 'DATA_CONFLICT';
    throw isOutdated ? new RetryError('Another device has just changed the shortcuts', 0) : error;
  });
  await tx.replaceSyncState(trc, CHANGED, null);
  await settleShortcuts(trc, tx);
  const { updateSequenceNum } = await noteStore.getPreferences(trc, token, [PREFERENCE_SHORTCUTS_KEY]);
  await rememberShortcutsSent(trc, tx, updateSequenceNum ?? null);
  if (params.isRepeated) await read(trc, params);
  return true;
}
/** For what goes on in something else. That has one shortcut at most. */
export async function moveShortcut(
  trc: Trace,
  tx: GraphTransaction,
  from: NodeRecord,
  to: string,
): Promise<void> {
  // Only the source of the edges changes, so the shortcut keeps its node and key, and thereby its
  // place. If the heir is missing or has a shortcut already, these are deleted instead.
  const shortcuts = Object.values(from.outputs.shortcut ?? {});
  const heir = await tx.getNode(trc, null, { id: to, type: from.type });
  if (heir && isStashEmpty(heir.outputs.shortcut))
    await tx.replaceEdges(
      trc,
      shortcuts,
      shortcuts.map((edge) => ({ ...edge, srcID: to })),
    );
  else for (const { dstID } of shortcuts) await tx.deleteNode(trc, PERSONAL_USER_CONTEXT, shortcutRef(dstID));
}
/**
 * Reading first takes in what others have changed. The list is sent only if content or order still
 * differs, and is then cut to the limit from its end.
 */
export async function sendShortcutsAgain(trc: Trace, params: ConverterParams): Promise<void> {
  const theirs = await read(trc, params);
  if (isEqual(theirs ?? [], await entriesHere(trc, params)))
    await settleShortcuts(trc, params.graphTransaction);
  else await send(trc, params, QDRS_PREFERENCE_SHORTCUTS_MAX_VALUES);
}
export const ShortcutConverter = {
  nodeType: CoreEntityTypes.Shortcut,
  mayComeBack: true,
  convertGuidFromService: (guid: string) => PREFIX + guid,
  convertGuidToService: (id: string) => id.slice(PREFIX.length),
  convertFromService: traceAsync(
    CoreEntityTypes.Shortcut,
    async (trc, params: ConverterParams, syncContext: string, fetched: TPreferences) => {
      await rememberShortcutsSent(trc, params.graphTransaction, null);
      return convertFromService(trc, params, syncContext, fetched);
    },
  ),
  /** The shortcut leads nowhere yet. The edge that follows it sends the list. */
  async createOnService(trc, params, _syncContext, node) {
    // What it leads to may get a new id.
    await settleFirst(trc, params.graphTransaction, node.id.slice(PREFIX.length));
    await read(trc, params);
    await params.graphTransaction.replaceNode(trc, PERSONAL_USER_CONTEXT, node);
    return true;
  },
  // The read must come before the change, or reconciling would put the service's order back over
  // it. Deleting keeps to the same sequence, with one read and one send for all ids.
  async updateToService(trc, params, syncContext, id, change) {
    await read(trc, params);
    await params.graphTransaction.updateNode(trc, syncContext, shortcutRef(id), change);
    return send(trc, params);
  },
  async deleteFromService(trc, params, syncContext, ids) {
    await read(trc, params);
    for (const id of ids) await params.graphTransaction.deleteNode(trc, syncContext, shortcutRef(id));
    return send(trc, params);
  },
  // Without a change at the source port nothing is sent. There is no read here: after
  // createOnService, the list fetched there is still under CHANGED and gives send its number.
  async applyEdgeChangesToService(trc, params, _syncContext, id, changes) {
    const source = changes['inputs:source'];
    if (!source) return false;
    const remove = source.deletes.length
      ? [{ dstID: id, dstType: CoreEntityTypes.Shortcut, dstPort: 'source' }]
      : [];
    await params.graphTransaction.replaceEdges(trc, remove, source.creates);
    return send(trc, params);
  },
} satisfies NodeConverter;
