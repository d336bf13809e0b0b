/** Converts the stream's documents about tasks to nodes and edges. */
import { defaultForType, type Schema } from '../../core/fieldTypes';
import { pick, pickOrNull } from '../../core/immutable';
import { firstStashEntry } from '../../core/stash';
import type { Trace } from '../../core/trace';
import { TaskEntityTypes, taskSettingsFields } from '../../protocol/tasks';
import { CoreEntityTypes } from '../contracts/constants';
import type { NodeRecord, NodeRef } from '../contracts/graph';
import { into, link, ref } from '../model/mutators/common';
import { PROFILE_SOURCE } from '../model/types/people';
import { convertVantleTypeToNodeType, entityTypeAsNodeType } from '../model/vantle';
import { generateProfileID } from '../sync/stream/documents';
import { createInitialNode, mergeNodesAndEdges, ports, upsert } from '../sync/stream/records';
import type {
  DocumentConverter,
  EntityInstance,
  NodesAndEdges,
  VantleConverterContext,
} from '../sync/stream/types';
import { taskTypeDef } from './nodeTypes';
import { getSnNodeAndEdgesForReminder, getSnNodeAndEdgesForTask } from './notifications/converters';

const { Note, Profile } = CoreEntityTypes;
const { NoteContentInfo, Reminder, Task, TaskUserSettings } = TaskEntityTypes;

interface ParentEntity {
  id?: string;
  type?: number | null;
}
/** Null if the document names no parent, or one of a type that this client doesn't know. */
function parentOf({ parentEntity }: EntityInstance, usual: string): NodeRef | null {
  const { id, type } = (parentEntity ?? {}) as ParentEntity;
  // A missing type is passed on together with `usual`, the type that the caller expects. Without
  // an id or a known type, the caller gets null and `parentEdges` adds nothing.
  const nodeType = entityTypeAsNodeType({ convertVantleTypeToNodeType }, type, usual);
  return id && nodeType ? { id, type: nodeType } : null;
}
/**
 * The schema decides which fields are taken, so others in the document are dropped. Only null and
 * undefined are replaced by the default of the type; false and 0 stay.
 */
const fieldsOf = (instance: EntityInstance, schema: Schema) =>
  Object.fromEntries(
    Object.entries(schema).map(([name, type]) => [name, instance[name] ?? defaultForType(type)]),
  );
/** Connects the node with its parent, and disconnects it from a former one. */
async function parentEdges(
  trc: Trace,
  { tx }: Pick<VantleConverterContext, 'tx'>,
  { node, port }: { node: NodeRecord; port: string },
  parent: NodeRef | null,
  parentPort: string,
): Promise<NodesAndEdges> {
  // Without a parent no edge is created or deleted here, so this alone doesn't disconnect the node
  // from one it had.
  if (!parent) return {};
  // The former parent is known only from the stored node, as the document names just the present
  // one.
  const stored = await tx.getNode(trc, null, node);
  const former = firstStashEntry(stored?.inputs[port]);
  // Only the ids are compared. If a task moves from note A to note B, the edge into its port is
  // deleted and one from B created. If it stays in A, nothing is deleted and the edge from A is
  // merely given again.
  const isMoved = former !== null && former.srcID !== parent.id;
  return {
    edges: {
      edgesToDelete: isMoved ? [into(node, port)] : [],
      edgesToCreate: [link(parent, parentPort, node, port)],
    },
  };
}

export const getNoteContentInfoNodeAndEdges: DocumentConverter = async (trc, instance, context) => {
  const initial = createInitialNode(instance);
  if (!initial) return null;
  const node: NodeRecord = {
    ...initial,
    type: NoteContentInfo,
    NodeFields: {
      ...pick(instance, 'created', 'updated', 'taskGroupNoteLevelIDs'),
      sourceOfChange: instance.sourceOfChange || null,
    },
    inputs: ports('parent'),
  };
  // Unlike `parentOf`, this ignores the type in the document: whatever id it names is taken for a
  // note.
  const { id: noteID } = (instance.parentEntity ?? {}) as ParentEntity;
  const parent = noteID ? ref(Note, noteID) : null;
  const edges = await parentEdges(trc, context, { node, port: 'parent' }, parent, 'noteContentInfo');
  return mergeNodesAndEdges(upsert(node), edges);
};

export const getTaskNodeAndEdges: DocumentConverter = async (trc, instance, context) => {
  const initial = createInitialNode(instance);
  if (!initial) return null;
  const node: NodeRecord = {
    ...initial,
    // Somebody may have created a task and not written anything yet.
    label: instance.label ?? '',
    type: Task,
    NodeFields: fieldsOf(instance, taskTypeDef.schema),
    inputs: ports('parent'),
    outputs: ports('creator', 'lastEditor', 'memberships', 'shortcut', 'reminders'),
  };
  // Links the task to the profiles of the people named, whose ids are derived from the user IDs. A
  // missing person yields no edge, but a user ID of 0 would, since only null and undefined are
  // left out.
  const people = (['creator', 'lastEditor'] as const).flatMap((port) => {
    const userID = instance[port] as number | null | undefined;
    if (userID == null) return [];
    return link(node, port, ref(Profile, generateProfileID(PROFILE_SOURCE.User, userID)), null);
  });
  // Three sources are merged into one result: the task with its people as the starting value, then
  // the edges to its note, then whatever its notifications need.
  return [
    await parentEdges(trc, context, { node, port: 'parent' }, parentOf(instance, Note), 'tasks'),
    await getSnNodeAndEdgesForTask(trc, node, context),
  ].reduce<NodesAndEdges>(mergeNodesAndEdges, {
    ...upsert(node),
    edges: { edgesToCreate: people, edgesToDelete: [] },
  });
};

export const getReminderNodeAndEdges: DocumentConverter = async (trc, instance, context) => {
  const initial = createInitialNode(instance);
  if (!initial) return null;
  const node: NodeRecord = {
    ...initial,
    type: Reminder,
    NodeFields: {
      ...pick(instance, 'created', 'updated'),
      ...pickOrNull(instance, 'reminderDate', 'reminderDateUIOption', 'timeZone', 'dueDateOffset'),
      ...pickOrNull(instance, 'sourceOfChange', 'status'),
      noteLevelID: instance.noteLevelID ?? '',
    },
    inputs: ports('source'),
    outputs: ports('scheduledNotification'),
  };
  // Determined once, because both the edge and the scheduled notification depend on the same task.
  // It may be null, and is passed on as such.
  const parent = parentOf(instance, Task);
  // The notification converter is also told whether the document marks the reminder as deleted,
  // while the node itself is upserted either way.
  return [
    await parentEdges(trc, context, { node, port: 'source' }, parent, 'reminders'),
    await getSnNodeAndEdgesForReminder(trc, node, parent, Boolean(instance.deleted), context),
  ].reduce<NodesAndEdges>(mergeNodesAndEdges, upsert(node));
};

export const getTaskUserSettingsNodeAndEdges: DocumentConverter = async (trc, instance, { tx }) => {
  const initial = createInitialNode(instance);
  if (!initial) return null;
  // `pinDefaultTaskNote` comes after the fields of the schema so that its boolean wins over any
  // value they give for it.
  const node: NodeRecord = {
    ...initial,
    type: TaskUserSettings,
    NodeFields: {
      ...pick(instance, 'created', 'updated'),
      ...fieldsOf(instance, taskSettingsFields),
      pinDefaultTaskNote: Boolean(instance.pinDefaultTaskNote),
    },
    outputs: ports('defaultTaskNote'),
  };
  // Here the settings are the source of the edge, so the former note is its `dstID`; in
  // `parentEdges` the former parent is a `srcID`.
  const former = firstStashEntry((await tx.getNode(trc, null, node))?.outputs.defaultTaskNote)?.dstID;
  // Null becomes undefined, which is also what `former` is without an edge. Otherwise "no note"
  // before and after would look like a change.
  const noteID = (instance.defaultTaskNoteID as string | null | undefined) || undefined;
  const edgeTo = (id: string | undefined) =>
    id ? [link(node, 'defaultTaskNote', ref(Note, id), 'taskUserSettingsForDefaultNote')] : [];
  // Nothing is touched if the note is the same. From A to B, the edge to A is deleted and one to B
  // created; from A to none, there is only the deletion; from none to B, only the creation.
  const edges =
    former === noteID
      ? { edgesToDelete: [], edgesToCreate: [] }
      : { edgesToDelete: edgeTo(former), edgesToCreate: edgeTo(noteID) };
  return { ...upsert(node), edges };
};
