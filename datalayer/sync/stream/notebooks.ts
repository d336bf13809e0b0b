/** Converts notebooks, the settings that each recipient has for a shared one, and the stacks that both name. */
import { createLogger } from '../../../core/logger';
import { firstStashEntry } from '../../../core/stash';
import type { Trace } from '../../../core/trace';
import { CoreEntityTypes, PERSONAL_USER_REF } from '../../contracts/constants';
import type { EdgeEntry, GraphTransaction, NodeRecord, NodeRef } from '../../contracts/graph';
import { createInitialNode, mergeNodesAndEdges } from './records';
import type { DocumentConverter, EntityInstance, NodesAndEdges } from './types';

const logger = createLogger('vellora:stream');
const { Notebook, Stack } = CoreEntityTypes;
const SETTINGS = 'RecipientSettings';
const STACK_PREFIX = 'Stack:';

interface Settings extends EntityInstance {
  stack?: string | null;
  recipientStatus?: string;
  reminderNotifyEmail?: boolean;
  reminderNotifyInApp?: boolean;
}
const notebookRef = (id: string): NodeRef => ({ id, type: Notebook });

/**
 * Builds the notebook's node from the document, then adds its stack. Settings and notebook may
 * come in either order, so each converter leaves what it got with the event manager under the
 * notebook's id, for the other to pick up.
 */
export const getNotebookNodesAndEdges: DocumentConverter = async (trc, instance, context) => {
  const { currentUserID, eventManager, tx } = context;
  const initial = createInitialNode(instance);
  if (!initial) {
    logger.error('Missing initial values');
    return null;
  }
  const { id } = initial;
  // Present only if the settings were converted earlier. Otherwise the reminder flags fall back to
  // the stored node, and to false if there is none.
  const settings = eventManager.getProcessingEntity<Settings>(id, SETTINGS);
  // The user's own settings for a notebook aren't sent again with every change of the notebook itself.
  const stored = (await tx.getNode(trc, null, notebookRef(id)))?.NodeFields;
  const isOwned = currentUserID === instance.ownerId;
  const notebook: NodeRecord = {
    ...initial,
    type: Notebook,
    NodeFields: {
      created: instance.created,
      updated: instance.updated,
      isPartialNotebook: false,
      isPublished: instance.published === true,
      inWorkspace: instance.inWorkspace === true,
      isExternal: !isOwned,
      internal_shareCountProfiles: {},
      internal_linkedNotebookParams: {},
      markedForOffline: stored?.markedForOffline === true,
      reminderNotifyEmail: (settings ?? stored)?.reminderNotifyEmail === true,
      reminderNotifyInApp: (settings ?? stored)?.reminderNotifyInApp === true,
    },
    inputs: { parent: {}, stack: {}, userForDefaultNotebook: {}, userForUserNotebook: {} },
    outputs: { children: {}, childrenInTrash: {}, creator: {}, memberships: {}, shortcut: {} },
  };
  // Lets settings that come later build on this record instead of an older stored one.
  eventManager.addProcessingEntity(id, Notebook, notebook);
  const user = {
    srcID: PERSONAL_USER_REF.id,
    srcType: PERSONAL_USER_REF.type,
    srcPort: 'defaultNotebook',
  };
  // Someone else's default notebook, when shared, mustn't become this user's default.
  const isDefault = instance.isDefault === true && isOwned;
  // The edge to delete names only the user's end, as the previous default notebook isn't known
  // here.
  const own: NodesAndEdges = {
    nodes: { nodesToUpsert: [notebook], nodesToDelete: [] },
    edges: {
      edgesToDelete: isDefault ? [user] : [],
      edgesToCreate: isDefault
        ? [{ ...user, dstID: id, dstType: Notebook, dstPort: 'userForDefaultNotebook' }]
        : [],
    },
  };
  logger.debug('Notebook', id, notebook.label);
  // Without settings a recipient's stack is unknown. Going on would pass null and take the
  // notebook out of its stored stack.
  if (!isOwned && !settings) return own;
  // The owner's stack stands on the notebook itself, a recipient's on the settings.
  const stack = (isOwned ? instance : settings)?.stack as string | null | undefined;
  return mergeNodesAndEdges(own, await getStackEntity(trc, stack || null, notebook, tx));
};

export const getRecipientSettingsNodesAndEdges: DocumentConverter = async (trc, given, context) => {
  const instance = given as Settings;
  const { eventManager, tx } = context;
  if (!instance.ref?.id) throw new Error('Missing notebook id on recipient settings');
  // Drops the last hyphenated part: "ab-12-7" gives "ab-12". An id without a hyphen gives an empty
  // string and is refused below.
  const id = instance.ref.id.split('-').slice(0, -1).join('-');
  if (!id) throw new Error('Missing id on recipient settings');
  // The record in progress comes first, since the whole node is written again below and a stored
  // one could bring back older fields.
  const notebook =
    eventManager.getProcessingEntity<NodeRecord>(id, Notebook) ??
    (await tx.getNode(trc, null, notebookRef(id)));
  // Must happen before the return below: if the notebook isn't known yet, its own conversion finds
  // the settings here.
  eventManager.addProcessingEntity(id, SETTINGS, instance);
  if (!notebook) return null;
  const changed: NodeRecord = {
    ...notebook,
    NodeFields: {
      ...notebook.NodeFields,
      inMyList: instance.recipientStatus === 'IN_MY_LIST',
      reminderNotifyEmail: instance.reminderNotifyEmail === true,
      reminderNotifyInApp: instance.reminderNotifyInApp === true,
    },
  };
  return mergeNodesAndEdges(
    { nodes: { nodesToUpsert: [changed], nodesToDelete: [] } },
    await getStackEntity(trc, instance.stack || null, notebook, tx),
  );
};

/** Moves a notebook to another stack. A stack exists as long as it holds notebooks. */
export async function getStackEntity(
  trc: Trace,
  wanted: string | null,
  { id }: NodeRecord,
  tx: GraphTransaction,
): Promise<Required<NodesAndEdges>> {
  // Merging two empty changes gives one with all its lists in place, which the steps below fill
  // through `nodes` and `edges`.
  const changes = mergeNodesAndEdges({}, {});
  const { nodes, edges } = changes;
  // The current stack is read from the graph, not from the record passed in, whose `stack` input
  // is empty when the notebook has just been converted.
  const stored = await tx.getNode(trc, null, notebookRef(id));
  const stackID = firstStashEntry(stored?.inputs.stack)?.srcID;
  // "Stack:Work" gives the name "Work". An id no longer than the prefix has no name and would
  // otherwise pass for a stack called "".
  if (stackID !== undefined && stackID.length <= STACK_PREFIX.length) throw new Error('Invalid stackID');
  const current = stackID?.slice(STACK_PREFIX.length) ?? null;
  if (wanted === current) return changes;
  // The id is made from the name alone, so all notebooks that name the same stack share one node.
  const stackRef = (name: string): NodeRef => ({ id: STACK_PREFIX + name, type: Stack });
  const target = { dstID: id, dstType: Notebook, dstPort: 'stack' };
  if (current !== null) {
    const old = await tx.getNode(trc, null, stackRef(current));
    if (!old) throw new Error('Old Stack does not exist');
    // The count still includes this notebook. With 1 the stack would be left empty, so it is
    // deleted whole; with 3 only this notebook's edge goes and two remain.
    if (Object.keys(old.outputs.notebooks ?? {}).length <= 1) nodes.nodesToDelete.push(stackRef(current));
    else edges.edgesToDelete.push(target);
  }
  if (wanted !== null) {
    const ref = stackRef(wanted);
    // An existing stack is left as it is, so that its other notebooks and its shortcut aren't
    // overwritten by empty outputs.
    if (!(await tx.getNode(trc, null, ref)))
      nodes.nodesToUpsert.push({
        ...ref,
        localChangeTimestamp: 0,
        label: wanted,
        syncContexts: [],
        version: 0,
        owner: 0,
        NodeFields: {},
        inputs: {},
        outputs: { notebooks: {}, shortcut: {} },
      });
    const edge: EdgeEntry = { srcID: ref.id, srcType: Stack, srcPort: 'notebooks', ...target };
    edges.edgesToCreate.push(edge);
  }
  return changes;
}
