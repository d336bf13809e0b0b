/** Converts a note's tasks to a record, which goes with them into a copy, a merged note or another account. */
import { validateSchemaType } from '../../core/fieldTypes';
import { safeParse } from '../../core/json';
import { firstStashEntry } from '../../core/stash';
import type { Trace } from '../../core/trace';
import {
  exportedTaskFields,
  getTaskUserSettingsIdByUserId,
  reminderFields,
  TaskEntityTypes,
  TaskStatus,
  taskFields,
} from '../../protocol/tasks';
import { CoreEntityTypes } from '../contracts/constants';
import type {
  ExecutionResult,
  MutatorContext,
  NodeRecord,
  NodeRef,
  PendingMutation,
} from '../contracts/graph';
import type { ResolverContext } from '../contracts/plugins';
import { COMMAND_TABLE } from '../engine/graph/keyValue';
import type { GraphStore } from '../engine/graph/store';
import type { MutationEngine } from '../engine/mutations/mutationEngine';
import { isPlaceClosed } from '../engine/mutations/outcomes';
import { validateDB } from '../engine/surface/requestContext';
import { getAccountProfileRef, link, modify, ref } from '../model/mutators/common';
import { reminderCreateOps } from './reminderMutators';
import { groupsWith, infoRef, taskGroupUpsertPlan } from './taskGroups';

const IMPORT = 'taskImportIntoNote';
/** The command by which the service learns that a note of this device was deleted for good. */
export const NOTE_DELETED = 'taskNoteDelete';

interface TaskKeeping {
  mutations: Pick<MutationEngine, 'runMutator' | 'willExpunge'>;
  store: Pick<GraphStore, 'keyValues'>;
}

interface ExportedTask {
  label: string;
  taskGroupNoteLevelID: string;
  sourceOfChange: string;
  noteLevelID?: string;
  status?: string;
  reminders?: readonly Record<string, unknown>[];
  /** `taskFields` */
  [more: string]: unknown;
}
export interface TasksExportData {
  taskGroupNoteLevelIDs: string[];
  tasks: ExportedTask[];
}

const OPTIONAL = [...Object.keys(taskFields), 'noteLevelID', 'status'];

function exportTask({ label, NodeFields }: NodeRecord<'Task'>): ExportedTask {
  const fields: Record<string, unknown> = NodeFields;
  const present = OPTIONAL.filter((field) => fields[field] != null);
  return {
    label: label || '',
    taskGroupNoteLevelID: NodeFields.taskGroupNoteLevelID,
    sourceOfChange: NodeFields.sourceOfChange ?? '',
    ...Object.fromEntries(present.map((field) => [field, fields[field]])),
  };
}

/** The command that gives the service a task as this device has it. */
export function stateOfTask(
  task: NodeRecord<'Task'> | null,
): Pick<PendingMutation, 'name' | 'params' | 'timestamp' | 'isLost'> | null {
  const noteID = firstStashEntry(task?.inputs.parent)?.srcID;
  if (!task || !noteID) return null;
  const { sourceOfChange, ...state } = exportTask(task);
  const { created, updated } = task.NodeFields;
  const tasks = [{ ...state, id: task.id, created }];
  const taskGroupNoteLevelIDs = [state.taskGroupNoteLevelID];
  const params = { noteID, taskGroupNoteLevelIDs, sourceOfChange, tasks };
  return { name: IMPORT, params, timestamp: Number(updated), isLost: true };
}

async function exportReminders(context: ResolverContext, task: NodeRecord) {
  const ids = Object.values(task.outputs.reminders ?? {}).map((edge) => edge.dstID);
  const found = ids.length
    ? await validateDB(context).batchGetNodes(context, TaskEntityTypes.Reminder, ids)
    : [];
  const names = [...Object.keys(reminderFields), 'noteLevelID'];
  return found
    .filter((reminder) => reminder !== null)
    .map(({ NodeFields }: NodeRecord) =>
      Object.fromEntries(names.map((name) => [name, NodeFields[name] ?? undefined] as const)),
    );
}

/** Collects a note's tasks. Their reminders are only included if the note itself moves; otherwise they would ring twice. */
export async function getTasksExportData(
  context: ResolverContext,
  note: Pick<NodeRecord, 'id' | 'outputs'>,
  isMove = false,
): Promise<TasksExportData> {
  const db = validateDB(context);
  const info = await db.getNode(context, infoRef(note.id));
  const ids = Object.values(note.outputs.tasks ?? {}).map((edge) => edge.dstID);
  const found = ids.length ? await db.batchGetNodes(context, TaskEntityTypes.Task, ids) : [];
  const tasks: ExportedTask[] = [];
  for (const task of found)
    if (task)
      tasks.push({ ...exportTask(task), ...(isMove && { reminders: await exportReminders(context, task) }) });
  return { taskGroupNoteLevelIDs: groupsWith(info, found), tasks };
}

/** Null for a text without data. Throws if a task in it is invalid. */
export function parseAndValidateTasksExportData(text: string | null | undefined): TasksExportData | null {
  const data = safeParse<TasksExportData>(text);
  if (!data) return null;
  if (!Array.isArray(data.taskGroupNoteLevelIDs) || !Array.isArray(data.tasks))
    throw new Error('Tasks data without its lists of groups and tasks');
  const groups = new Set(data.taskGroupNoteLevelIDs);
  for (const task of data.tasks) {
    for (const [field, type] of Object.entries(exportedTaskFields))
      validateSchemaType(type, `Task.${field}`, task?.[field]);
    if (!groups.has(task.taskGroupNoteLevelID))
      throw new Error("A Task's taskGroup is not in the list of taskGroups IDs");
  }
  return data;
}

/**
 * Adds task groups and tasks to a note that the same mutation creates. Once the service has the note, it gets them by a
 * command with the same ids.
 */
export async function genTasksDataCreateOps(
  trc: Trace,
  ctx: MutatorContext,
  { taskGroupNoteLevelIDs, tasks }: TasksExportData,
  noteID: string,
  result: ExecutionResult,
  owner: NodeRef | number,
): Promise<void> {
  if (!taskGroupNoteLevelIDs.length) return;
  const note = ref(CoreEntityTypes.Note, noteID);
  const sourceOfChange = tasks[0]?.sourceOfChange ?? '';
  const groups = { noteID, taskGroupNoteLevelIDs, sourceOfChange, owner };
  result.ops.push(...(await taskGroupUpsertPlan(trc, ctx, groups)).ops);

  const profile = ctx.isOptimistic ? await getAccountProfileRef(trc, ctx) : null;
  const imported: Record<string, unknown>[] = [];
  for (const [index, given] of tasks.entries()) {
    const id = await ctx.generateID(trc, owner, TaskEntityTypes.Task, `${noteID}/${index}`);
    const task = ref(TaskEntityTypes.Task, id[1]);
    const fields = {
      ...Object.fromEntries(OPTIONAL.map((field) => [field, given[field] ?? undefined])),
      label: given.label,
      status: given.status === TaskStatus.completed ? TaskStatus.completed : TaskStatus.open,
      noteLevelID: given.noteLevelID ?? task.id,
      taskGroupNoteLevelID: given.taskGroupNoteLevelID,
      sourceOfChange: given.sourceOfChange,
    };
    const { timestamp } = ctx;
    const own = { created: timestamp, updated: timestamp, statusUpdated: timestamp, inNote: true };
    result.ops.push(
      { changeType: 'Node:CREATE', node: ctx.createEntity(task, { ...fields, ...own }, ctx.userID), id },
      modify([link(note, 'tasks', task, 'parent')]),
    );
    if (profile)
      result.ops.push(
        modify([link(task, 'creator', profile, null), link(task, 'lastEditor', profile, null)]),
      );
    const reminders: Record<string, unknown>[] = [];
    for (const [n, reminder] of (given.reminders ?? []).entries()) {
      const reminderID = await ctx.generateID(trc, ctx.userID, TaskEntityTypes.Reminder, `${task.id}/${n}`);
      const place = { task, taskStatus: fields.status };
      result.ops.push(...reminderCreateOps(trc, ctx, reminderID, { ...reminder, ...place }));
      reminders.push({ ...reminder, id: reminderID[1] });
    }
    imported.push({ ...fields, id: task.id, ...(reminders.length && { reminders }) });
  }
  const made = result.ops.find((op) => op.changeType === 'Node:CREATE' && op.node.id === noteID);
  const noteLabel = made?.changeType === 'Node:CREATE' ? made.node.label : '';
  result.ops.push({
    changeType: 'Custom',
    commandName: IMPORT,
    params: { noteID, noteLabel, taskGroupNoteLevelIDs, sourceOfChange, tasks: imported },
  });
}
/**
 * If a note is deleted or closed to the user before its new tasks arrive, they are shown in the note that replaces it: their
 * source may be gone by then. The service has kept the tasks for that.
 */
export async function keepRefusedTasks(
  trc: Trace,
  { mutations, store }: TaskKeeping,
  { name, params, isLost }: PendingMutation,
  error: Error,
): Promise<void> {
  // If the service has only lost them, they were in the note before, and wait for the text that shows them.
  if (name !== IMPORT || isLost || !isPlaceClosed(error)) return;
  const { noteID: note, noteLabel, taskGroupNoteLevelIDs } = params;
  if (await isThrownAway(trc, { mutations, store }, String(note))) return;
  for (const taskGroupNoteLevelID of taskGroupNoteLevelIDs as string[])
    await mutations.runMutator(trc, 'noteKeepTasksInternal', { note, noteLabel, taskGroupNoteLevelID });
}

/** Whether the user has deleted the note for good on this device. The service learns that from a later command. */
async function isThrownAway(trc: Trace, { mutations, store }: TaskKeeping, noteID: string): Promise<boolean> {
  if (mutations.willExpunge(noteID)) return true;
  const waiting = await store.keyValues.transact(trc, 'thrownAway', async (tx) =>
    tx.batchGetValues<PendingMutation>(trc, null, COMMAND_TABLE, await tx.getKeys(trc, null, COMMAND_TABLE)),
  );
  return [...waiting.values()].some(({ name, params }) => name === NOTE_DELETED && params.noteID === noteID);
}

export const getTaskUserSettingsByMutationContext = ({ userID }: Pick<MutatorContext, 'userID'>): string =>
  getTaskUserSettingsIdByUserId(userID);
