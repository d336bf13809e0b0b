/** Transfers changes of the task groups in a note's text to the graph. */
import {
  GraphQLBoolean,
  GraphQLFloat,
  GraphQLInputObjectType,
  type GraphQLInputType,
  GraphQLList,
  GraphQLNonNull,
  GraphQLString,
} from 'graphql';
import { MissingParameterError, NotFoundError } from '../../core/errors';
import { isEqual, pick } from '../../core/immutable';
import { createLogger } from '../../core/logger';
import { TaskEntityTypes, taskFieldGroups, taskFields } from '../../protocol/tasks';
import { CoreEntityTypes } from '../contracts/constants';
import type { NodeRecord } from '../contracts/graph';
import type { ResolverContext, ResolverEntry } from '../contracts/plugins';
import { storeOf, validateDB } from '../engine/surface/requestContext';
import { GenericMutationResult } from '../engine/surface/results';
import { schemaToGraphQLType } from '../engine/surface/types';
import { standInFor } from '../model/heir';
import { ref } from '../model/mutators/common';
import { notesShown } from '../plugins/draftJournal';
import { type Comparison, changedFields, compareList, type Item } from './comparison';
import { infoRef } from './taskGroups';

const logger = createLogger('vellora:tasks');
const { Reminder, Task } = TaskEntityTypes;

/**
 * Reminders, tasks and groups come in as the editor holds them, known by their noteLevelID. Ids of
 * the graph appear only later, in the comparisons.
 */
interface ReminderInput extends Item {
  reminderDate?: number | null;
  reminderDateUIOption?: string | null;
  timeZone?: string | null;
  dueDateOffset?: number | null;
}
interface TaskInput extends Item {
  label: string;
  status: string;
  localChangeTimestamp?: number | null;
  reminders?: readonly ReminderInput[] | null;
}
interface TaskGroupInput {
  noteLevelID: string;
  sortWeight: string;
  children?: readonly TaskInput[] | null;
}
/**
 * A task that carries the id of its group. A move to another group thereby becomes a change of one
 * field, and the task isn't deleted and made again.
 */
type FlatTask = TaskInput & { taskGroupNoteLevelID: string };
/**
 * The two lists are the note's tasks as they are in the text now and as they were when the editor
 * loaded them. The difference between them is what the user has done; what differs only from the
 * graph was done elsewhere.
 */
interface InNoteChanges {
  noteID: string;
  taskGroupList: readonly TaskGroupInput[];
  loadedTaskGroupList?: readonly TaskGroupInput[] | null;
  sourceOfChange?: string | null;
  mayBeLate?: boolean | null;
}

const REMINDER = ['reminderDate', 'reminderDateUIOption', 'timeZone', 'dueDateOffset'] as const;
/**
 * The fields of a task that the text may change, in groups for changedFields. The flattened list
 * also names what a new task is made with, so a field that is missing here reaches neither
 * taskUpdate nor taskCreate.
 */
const TASK_CHANGES = [['label'], ...taskFieldGroups, ['status'], ['taskGroupNoteLevelID']];

/** Leaves out null values, which mutators would refuse. */
const given = (fields: Record<string, unknown>) =>
  Object.fromEntries(Object.entries(fields).filter(([, value]) => value != null));

/**
 * Runs one mutator per changed task, each after the one before has finished. For an added task the
 * new node is put into its comparison, since compareReminders needs it as the parent of the
 * reminders; callers must therefore use the same comparison objects afterwards.
 */
export async function applyTaskComparisonChanges(
  context: ResolverContext,
  comparisons: readonly Comparison<FlatTask>[],
  sourceOfChange: string,
  mayBeLate?: boolean | null,
): Promise<void> {
  const { trc } = context;
  const source = { sourceOfChange, mayBeLate };
  const db = validateDB(context);
  for (const compared of comparisons) {
    const { status, inputNode, graphDbNode, parent } = compared;
    if (status === 'deleted') await db.runMutator(trc, 'taskDelete', { task: graphDbNode!.id });
    else if (status === 'modified') {
      const changes = changedFields(compared, TASK_CHANGES);
      // The former label is the one the editor had loaded, not the one in the graph. If the text
      // was loaded with "Call", the graph says "Call Ann" by now and the user writes "Call now",
      // then "Call" is sent along, which shows that the user's words were not written in view of
      // "Call Ann".
      const former = changes.label === undefined ? {} : { formerLabel: compared.loadedNode?.label };
      await db.runMutator(trc, 'taskUpdate', { task: graphDbNode!.id, ...changes, ...former, ...source });
    } else if (status === 'added') {
      // The noteLevelID goes along so that the task in the graph can be matched with the one in
      // the text next time.
      const names = ['noteLevelID', ...TASK_CHANGES.flat()];
      const { results } = await db.runMutator(trc, 'taskCreate', {
        container: parent!.id,
        ...given(pick(inputNode!, ...names)),
        ...source,
      });
      // The mutator returns just an id, but the reminders need the whole node.
      const made = await db.getNode(context, ref(Task, results.result as string));
      if (made) compared.graphDbNode = made;
    }
  }
}
export async function applyReminderComparisonChanges(
  context: ResolverContext,
  comparisons: readonly Comparison<ReminderInput>[],
  sourceOfChange: string,
): Promise<void> {
  // All three mutators for reminders go through here. A new reminder is linked to its task by
  // source, and without a parent it is passed over.
  const run = (name: string, params: Record<string, unknown>) =>
    validateDB(context).runMutator(context.trc, name, params);
  for (const compared of comparisons) {
    const { status, inputNode, graphDbNode, parent } = compared;
    if (status === 'deleted') await run('reminderDelete', { reminder: graphDbNode!.id });
    else if (status === 'modified')
      await run('reminderUpdate', {
        reminder: graphDbNode!.id,
        ...changedFields(compared, [REMINDER]),
        sourceOfChange,
      });
    else if (status === 'added' && parent)
      await run('reminderCreate', {
        source: parent.id,
        ...given(pick(inputNode!, ...REMINDER, 'noteLevelID')),
        sourceOfChange,
      });
  }
}

const flatten = (groups: readonly TaskGroupInput[]): FlatTask[] =>
  groups.flatMap(({ noteLevelID, children }) =>
    (children ?? []).map((task) => ({ ...task, taskGroupNoteLevelID: noteLevelID })),
  );

/** Checks that no id occurs twice among a note's groups, tasks and reminders. */
function checkUnique(groups: readonly TaskGroupInput[]): void {
  // One set serves all three kinds, so a reminder with the id of a group is refused as well as two
  // equal tasks.
  const seen = new Set<string>();
  const add = ({ noteLevelID }: { noteLevelID: string }) => {
    if (seen.has(noteLevelID)) throw new Error(`noteLevelID ${noteLevelID} is duplicate.`);
    seen.add(noteLevelID);
  };
  for (const group of groups) {
    add(group);
    for (const task of group.children ?? []) {
      add(task);
      for (const reminder of task.reminders ?? []) add(reminder);
    }
  }
}

/** If a list comes back from a copy, its tasks must be listed in this note again, like those that change their group. */
const whereListed = (task: NodeRecord | null): NodeRecord | null =>
  task?.NodeFields.inNote === false
    ? { ...task, NodeFields: { ...task.NodeFields, taskGroupNoteLevelID: '' } }
    : task;

/**
 * Follows the edges of one port from a node and loads what they lead to. The result may contain
 * null, which the callers have to allow for. Without hits no batch is asked for.
 */
async function nodesAt(
  context: ResolverContext,
  node: NodeRecord,
  port: string,
  type: string,
): Promise<(NodeRecord | null)[]> {
  const db = validateDB(context);
  const hits = await db.traverseGraph(context, node, [{ edge: ['outputs', port], type }]);
  const ids = hits.map(({ id }) => id);
  return ids.length ? db.batchGetNodes(context, type, ids) : [];
}

async function compareReminders(
  context: ResolverContext,
  { status, inputNode, loadedNode, graphDbNode: task }: Comparison<FlatTask>,
): Promise<Comparison<ReminderInput>[]> {
  // A deleted task has no input, and a task without a node has nothing that a reminder could hang
  // on. Neither leaves anything to do here.
  if (!task || !inputNode) return [];
  const reminders = inputNode.reminders ?? [];
  // A task that was just made has no reminders in the graph, so all that the text gives are new
  // and needn't be compared.
  if (status === 'added')
    return reminders.map((reminder) => ({ status: 'added', inputNode: reminder, parent: task }));
  // This reads the graph after the tasks were changed, so reminders that went away along with a
  // change of their task are no longer found.
  const inGraph = await nodesAt(context, task, 'reminders', Reminder);
  return compareList(loadedNode?.reminders ?? [], reminders, task, inGraph);
}

/**
 * Brings the order and the set of groups into the note's list. It is written as a whole, so groups
 * that the text doesn't know must be carried over by hand.
 */
async function syncGroups(
  context: ResolverContext,
  noteID: string,
  edited: readonly TaskGroupInput[],
  loaded: readonly TaskGroupInput[],
  sourceOfChange: string,
): Promise<void> {
  // The weights are compared as text, so "10" comes before "2". The list is copied first because
  // sort works in place and the input is read-only.
  const idsOf = (groups: readonly TaskGroupInput[]) =>
    [...groups]
      .sort((a, b) => a.sortWeight.localeCompare(b.sortWeight))
      .map(({ noteLevelID }) => noteLevelID);
  const [wanted, former] = [idsOf(edited), idsOf(loaded)];
  // The user has neither moved, added nor removed a group, so an order that was set elsewhere is
  // left alone.
  if (isEqual(wanted, former)) return;
  const db = validateDB(context);
  const info = await db.getNode(context, infoRef(noteID));
  const current = info?.NodeFields.taskGroupNoteLevelIDs;
  if (info && isEqual(current, wanted)) return;
  // Groups that were added elsewhere meanwhile stay.
  const others = (current ?? []).filter((id) => !former.includes(id) && !wanted.includes(id));
  // If the text had a and b and keeps b, while the graph lists a, b and new, the result is b, new:
  // a was removed by the user, new came from elsewhere.
  const taskGroupNoteLevelIDs = [...wanted, ...others];
  // An empty list is written only over an existing record, to clear it. A note without a record
  // and without groups gets none.
  if (taskGroupNoteLevelIDs.length || info)
    await db.runMutator(context.trc, 'taskGroupUpsertInNoteContentInfo', {
      noteID,
      taskGroupNoteLevelIDs,
      sourceOfChange,
    });
}

/**
 * Compares the edited tasks with the loaded ones and the graph, and applies the difference. The
 * order matters: ids are checked before anything is written, tasks come before their reminders,
 * and the list of groups comes last. Each mutator runs by itself, so a failure halfway leaves the
 * earlier changes in place.
 */
export async function syncInNoteTasks(
  { noteID: wantedID, taskGroupList, loadedTaskGroupList, sourceOfChange, mayBeLate }: InNoteChanges,
  context: ResolverContext,
): Promise<{ success: boolean }> {
  if (!loadedTaskGroupList) logger.warn('loadedTaskGroupList needs to be passed on syncInNoteTasks');
  const loaded = loadedTaskGroupList ?? [];
  const source = sourceOfChange ?? '';
  checkUnique(taskGroupList);
  const db = validateDB(context);
  const isThere = Boolean(await db.getNode(context, ref(CoreEntityTypes.Note, wantedID)));
  // If the user has lost the note, its tasks may now be in one of their own. Then the last changes go there.
  const noteID = isThere
    ? wantedID
    : await standInFor(await notesShown(context.trc, storeOf(context)), wantedID);
  const note = noteID && (await db.getNode(context, ref(CoreEntityTypes.Note, noteID)));
  if (!note) throw new NotFoundError(wantedID, 'The parent note does not exists');

  const inGraph = await nodesAt(context, note, 'tasks', Task);
  const known = flatten(loaded);
  // Whether the graph already has a task, found by its noteLevelID, among those of the note that
  // receives the changes.
  const hasCome = ({ noteLevelID }: FlatTask) =>
    inGraph.some((task) => task?.NodeFields.noteLevelID === noteLevelID);
  // The note that stands in may have arrived without all its tasks. A loaded task that isn't there
  // yet would look as if it had been deleted elsewhere, and its changes would be lost; the error
  // keeps that from happening.
  if (!isThere && !known.every(hasCome)) throw new NotFoundError(noteID, 'Its tasks are still to come');
  const tasks = compareList(known, flatten(taskGroupList), note, inGraph.map(whereListed));
  await applyTaskComparisonChanges(context, tasks, source, mayBeLate);
  // All reminders are compared before the first of them is changed. At this point
  // applyTaskComparisonChanges has already given the added tasks their nodes.
  const reminders: Comparison<ReminderInput>[] = [];
  for (const task of tasks) reminders.push(...(await compareReminders(context, task)));
  await applyReminderComparisonChanges(context, reminders, source);
  await syncGroups(context, noteID, taskGroupList, loaded, source);
  return { success: true };
}

// ---------------------------------------------------------------------------------------------- the query surface

const input = (name: string, fields: Record<string, GraphQLInputType>) =>
  new GraphQLInputObjectType({
    name,
    fields: Object.fromEntries(Object.entries(fields).map(([field, type]) => [field, { type }])),
  });
/**
 * Refuses null and a missing value, but not an empty string.
 */
const text = new GraphQLNonNull(GraphQLString);
/**
 * The numbers are of type Float because GraphQL's Int ends at 32 bits, which is too little for a
 * time in milliseconds.
 */
const ReminderInputType = input('ReminderInput', {
  noteLevelID: text,
  reminderDate: GraphQLFloat,
  reminderDateUIOption: GraphQLString,
  timeZone: GraphQLString,
  dueDateOffset: GraphQLFloat,
});
/**
 * Takes its further fields from taskFields, so a new one there is accepted here without a change.
 * A type that isn't given as a string is read as an optional string. timeZone and sortWeight come
 * after the spread so that they stay required whatever taskFields says of them.
 */
const TaskInputType = input('TaskInput', {
  noteLevelID: text,
  status: text,
  label: text,
  localChangeTimestamp: GraphQLFloat,
  ...Object.fromEntries(
    Object.entries(taskFields).map(([name, type]) => [
      name,
      schemaToGraphQLType(typeof type === 'string' ? type : 'string?', '', true, true),
    ]),
  ),
  timeZone: text,
  sortWeight: text,
  reminders: new GraphQLList(ReminderInputType),
});
const TaskGroupInputType = input('TaskGroupInput', {
  noteLevelID: text,
  sortWeight: text,
  children: new GraphQLList(TaskInputType),
});
/**
 * Used for both lists, so a query must give the loaded one, too. The fallback for a missing list
 * in syncInNoteTasks concerns those who call it directly.
 */
const groupList = { type: new GraphQLNonNull(new GraphQLList(TaskGroupInputType)) };

export const inNoteTaskApplyChanges: ResolverEntry = {
  type: GenericMutationResult,
  args: {
    noteID: { type: text },
    taskGroupList: groupList,
    loadedTaskGroupList: groupList,
    sourceOfChange: { type: GraphQLString },
    mayBeLate: { type: GraphQLBoolean },
  },
  async resolve(_parent, args: InNoteChanges | null, context) {
    if (!args) throw new MissingParameterError('Missing args for inNoteTaskApplyChanges');
    // The type of the argument rules out null, so this catches the empty string.
    if (!args.noteID) throw new MissingParameterError('Missing noteID from args in inNoteTaskApplyChanges');
    // A missing source is no error; syncInNoteTasks goes on with an empty one.
    if (!args.sourceOfChange) logger.warn('sourceOfChange needs to be passed on inNoteTaskApplyChanges');
    if (!context) logger.warn('context needs to be passed on inNoteTaskApplyChanges');
    await syncInNoteTasks(args, context);
    return { success: true };
  },
};
