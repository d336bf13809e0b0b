/** The mutators for tasks, and for the list of a note's task groups. */
import { followDueDate, type MaybeDue } from '../../core/dueDates';
import { causeOf, NotFoundError, ServiceError } from '../../core/errors';
import { uuid } from '../../core/ids';
import { LexoRankSafeMinChar } from '../../core/ranks';
import { firstStashEntry } from '../../core/stash';
import type { Trace } from '../../core/trace';
import {
  REWORDED,
  ReminderStatus,
  reminderStatusFor,
  TaskEntityTypes,
  TaskStatus,
  taskFields,
  withoutLeftovers,
} from '../../protocol/tasks';
import { taskGroupsIn } from '../../qdml';
import { CoreEntityTypes, PERSONAL_USER_CONTEXT } from '../contracts/constants';
import type { ExecutionResult, GraphChangeOp, MutatorContext, NodeRecord, NodeRef } from '../contracts/graph';
import { isPlaceClosed } from '../engine/mutations/outcomes';
import { titleFrom } from '../model/heir';
import {
  GenericMutatorResultsSchema,
  getAccountProfileRef,
  into,
  link,
  modify,
  mutator,
  need,
  type ParamsOf,
  plain,
  ref,
  remove,
  update,
} from '../model/mutators/common';
import { getTaskUserSettingsByMutationContext } from './exportData';
import {
  addOpsForTaskReminderSNUpsert,
  forEachTaskReminderScheduledNotification,
} from './notifications/operations';
import { checkNoteEditPermissionByNoteId, checkNoteEditPermissionByTask } from './permissions';
import { getNoteContentInfoID, infoRef, taskGroupUpsertPlan, taskGroupUpsertPlanFor } from './taskGroups';

const { Note } = CoreEntityTypes;
const { Task, Reminder, NoteContentInfo, TaskUserSettings } = TaskEntityTypes;
const type = 'CommandService';
const taskRef = (id: string) => ref(Task, id);
const noteRef = (id: string) => ref(Note, id);

/** Sets the status of all reminders of a task, and updates their notifications. */
export async function updateReminderStatus(
  ctx: MutatorContext,
  trc: Trace,
  taskID: string,
  ops: GraphChangeOp[],
  status: ReminderStatus,
  reminders?: readonly (NodeRef | null)[],
): Promise<void> {
  // Used only when the caller hasn't passed any reminders: the walk goes from the task along its
  // reminders edges.
  const path = [{ edge: ['outputs', 'reminders'] as ['outputs', string], type: Reminder }];
  // A caller that has just decided to remove some reminders passes the ones that stay, since a
  // walk over the graph would still find the removed ones and add an update for them. Entries that
  // are null are skipped.
  for (const reminder of reminders ?? (await ctx.traverseGraph(trc, taskRef(taskID), path))) {
    if (!reminder) continue;
    ops.push(update(ctx, reminder, { status, updated: ctx.timestamp }));
    // Only the muted status silences a notification. With any other status, mute becomes false, so
    // the same call also makes reminders sound again when a task is reopened.
    const fields = { mute: status === ReminderStatus.muted, schedulingUpdatedAt: Date.now() };
    await forEachTaskReminderScheduledNotification(trc, ctx, reminder, (notification, own) =>
      addOpsForTaskReminderSNUpsert(trc, ctx, ops, fields, own, notification),
    );
  }
}

/** For words from an open editor. The service keeps them for a note of the user's own if this one may only be read by now. */
const late = { mayBeLate: 'boolean' } as const;

interface TaskCreateParams extends ParamsOf<object, typeof taskFields, object> {
  container: string;
  label: string;
  taskGroupNoteLevelID: string;
  status?: string | null;
  noteLevelID?: string;
  sourceOfChange?: string;
  mayBeLate?: boolean;
  /** The owner of a note that the same mutation creates, and that isn't in the graph yet. */
  copyOwnerRef?: NodeRef | number;
}
/**
 * Builds the whole plan for a new task: the node, its edge to the note, and the entry of its group
 * in the note's list of groups. The parameters left in fields go straight into the node, so a
 * caller must take out whatever isn't a field of a task.
 */
export async function taskCreatePlan(
  trc: Trace,
  ctx: MutatorContext,
  {
    container,
    copyOwnerRef,
    sortWeight,
    status,
    sourceOfChange = '',
    mayBeLate,
    ...fields
  }: TaskCreateParams,
): Promise<ExecutionResult> {
  const note = noteRef(container);
  // A note that the same mutation creates can't be found or checked yet, so giving copyOwnerRef
  // skips both steps. For a late change the note must still exist, but the right to edit it isn't
  // checked here.
  if (copyOwnerRef === undefined) {
    await need(trc, ctx, note, `Not found Task's container ${container}`);
    if (!mayBeLate) await checkNoteEditPermissionByNoteId(trc, ctx, container);
  }
  // The id is drawn under the owner of the new note or, without one, under the note itself. Its
  // second part names the node; the create operation below gets the whole.
  const id = await ctx.generateID(trc, copyOwnerRef ?? note, Task);
  const task = taskRef(id[1]);
  const { timestamp } = ctx;
  // A sortWeight of null becomes the least safe rank, while undefined is passed on as it is. A
  // status other than completed, including null or an unknown word, becomes open.
  const node = ctx.createEntity(
    task,
    {
      ...fields,
      sourceOfChange,
      sortWeight: sortWeight === null ? LexoRankSafeMinChar : sortWeight,
      status: status === TaskStatus.completed ? status : TaskStatus.open,
      created: timestamp,
      updated: timestamp,
      statusUpdated: timestamp,
      inNote: true,
    },
    ctx.userID,
  );
  const group = [container, fields.taskGroupNoteLevelID, sourceOfChange] as const;
  // The node comes first because the edge after it refers to the task.
  const ops: GraphChangeOp[] = [
    { changeType: 'Node:CREATE', node, id },
    modify([link(note, 'tasks', task, 'parent')]),
    ...(await taskGroupUpsertPlanFor(trc, ctx, ...group, copyOwnerRef)).ops,
  ];
  // Creator and last editor are linked here only in an optimistic run, and only if the account's
  // profile is found.
  const profile = ctx.isOptimistic ? await getAccountProfileRef(trc, ctx) : null;
  if (profile)
    ops.push(modify([link(task, 'creator', profile, null), link(task, 'lastEditor', profile, null)]));
  return { results: { result: task.id }, ops };
}

/** What `noteKeepTasksInternal` needs in case the note can't be changed any more. */
async function placeOf(trc: Trace, ctx: MutatorContext, noteID: string, group: string) {
  // The note may be missing. Then the label is empty and isShown is false, instead of an error.
  const note = await ctx.fetchEntity(trc, noteRef(noteID));
  // Nobody takes away a note of one's own.
  const isOwn = note?.syncContexts.includes(PERSONAL_USER_CONTEXT);
  // The text is fetched only for a note that isn't the user's own. For one of their own, isShown
  // stays false even if the text has the group, because nothing will have to be kept apart from
  // it.
  const text = note && !isOwn && (await ctx.fetchText(trc, note));
  const isShown = taskGroupsIn(text || '').includes(group);
  return { note: noteID, taskGroupNoteLevelID: group, noteLabel: note ? titleFrom(note) : '', isShown };
}
/** The text that shows the task goes into a note of one's own. If there is none, the task alone does. */
const keptApart = (params: Record<string, unknown>, error: Error) =>
  isPlaceClosed(error) ? { name: 'noteKeepTasksInternal', params } : null;

/**
 * init settles what execute must not work out for itself: the task's id within the note, and the
 * label and text state of the note as they are at the time of the call. If the note turns out to
 * be closed, these let the task be kept elsewhere without reading the note again.
 */
const taskCreate = mutator({
  type,
  addsTo: ({ container }) => container as string,
  needs: { container: 'ID', label: 'string', taskGroupNoteLevelID: 'string' },
  takes: { ...taskFields, ...late, status: 'string', noteLevelID: 'string', sourceOfChange: 'string' },
  derives: { noteLabel: 'string?', isShown: 'boolean' },
  words: ['label'],
  answers: GenericMutatorResultsSchema,
  // The container is passed on under the name note, which is what the other mutator's parameters
  // use. For errors other than a closed place the result is null, and there is no substitute.
  instead: ({ container: note, taskGroupNoteLevelID, noteLabel, isShown }, error) =>
    keptApart({ note, taskGroupNoteLevelID, noteLabel: noteLabel ?? '', isShown }, error),
  async init(trc, ctx, given, stored) {
    // The id is drawn once and stored as a parameter, so execute receives it and doesn't make up
    // another.
    stored.noteLevelID = given.noteLevelID ?? uuid();
    stored.sourceOfChange = given.sourceOfChange ?? '';
    const place = await placeOf(trc, ctx, given.container, given.taskGroupNoteLevelID);
    Object.assign(stored, { noteLabel: place.noteLabel, isShown: place.isShown });
  },
  // Both derived values serve only the substitute above. They are taken out here because
  // taskCreatePlan would otherwise write them into the task as fields.
  execute: (trc, ctx, { noteLabel: _, isShown: __, ...task }) => taskCreatePlan(trc, ctx, task),
});

/**
 * Shared by taskUpdate and taskMove, so that both stamp the times and the last editor in the same
 * way.
 */
async function taskUpdateOps(
  trc: Trace,
  ctx: MutatorContext,
  task: NodeRef,
  fields: Record<string, unknown>,
): Promise<GraphChangeOp[]> {
  const { timestamp } = ctx;
  // statusUpdated moves only when a status is given; renaming a task changes updated alone. The
  // times are spread last and win over fields of the same name.
  const times = { updated: timestamp, ...(fields.status != null && { statusUpdated: timestamp }) };
  const ops = [update(ctx, task, { ...fields, ...times })];
  const profile = await getAccountProfileRef(trc, ctx);
  if (profile) ops.push(modify([link(task, 'lastEditor', profile, null)]));
  return ops;
}

interface TaskChange extends MaybeDue {
  status?: string;
}
/** Updates the reminders after a change of the due date or status. */
async function remindersAfter(
  trc: Trace,
  ctx: MutatorContext,
  task: NodeRecord,
  { status, ...due }: TaskChange,
): Promise<GraphChangeOp[]> {
  // The task must be the record from before the change, because followDueDate weighs the old due
  // date against the new one. Without reminders nothing is fetched.
  const ids = Object.values(task.outputs.reminders ?? {}).map((edge) => edge.dstID);
  const found = ids.length ? await ctx.fetchEntities(trc, Reminder, ids) : [];
  const ops: GraphChangeOp[] = [];
  // This filter also adds operations while it sorts out which reminders remain. From
  // followDueDate, undefined means that the date stays, null that the reminder goes, and a number
  // is its new date. If a reminder is an hour before the due date and that moves five hours later,
  // the new date is four hours after the old due date.
  const reminders = found.filter((reminder) => {
    if (!reminder) return false;
    const reminderDate = followDueDate(reminder.NodeFields, task.NodeFields, due);
    if (reminderDate === undefined) return true;
    // The edges that lead into the reminder go along with it, so the task keeps no link to a
    // removed node.
    if (reminderDate === null) ops.push(remove(reminder), modify([], [into(reminder, 'source')]));
    else ops.push(update(ctx, reminder, { updated: ctx.timestamp, reminderDate }));
    return reminderDate !== null;
  });
  // This comes after the filter, so that only the reminders that remain get the new status.
  if (status) await updateReminderStatus(ctx, trc, task.id, ops, reminderStatusFor(status), reminders);
  return ops;
}

/** The words that others have given to the task, if the change was refused for that. */
function otherWords(error: Error): string | undefined {
  // The refusal may be wrapped in another error, so its cause is looked at. The result is
  // undefined for other failures, and an empty label still counts as words.
  const cause = causeOf(error);
  const isReworded = cause instanceof ServiceError && cause.errorKey === REWORDED;
  return isReworded ? (cause as { label?: string }).label : undefined;
}

/**
 * Quick changes to the same task are held for 1500 ms and merged into one, unless areSeparate
 * keeps them apart. The place and the former words are stored only for a change of the label,
 * since only words would be lost if the note is closed or someone else has reworded the task.
 */
const taskUpdate = mutator({
  type,
  needs: { task: 'ID' },
  takes: {
    ...taskFields,
    ...late,
    label: 'string',
    status: Object.values(TaskStatus),
    taskGroupNoteLevelID: 'string',
    sourceOfChange: 'string',
    /** The words from which the new ones were made, if the screen may have shown others than the task has by now. */
    formerLabel: 'string',
  },
  derives: {
    /** Where the task stands whose words are given. */
    place: 'unknown',
  },
  words: ['label'],
  // Undefined if the change has no words, or if the task had no parent when it was made.
  addsTo: ({ place }) => (place as { note: string } | undefined)?.note,
  instead({ place }, error) {
    // The service has nothing left that a note of one's own could show.
    const isForgotten = error instanceof ServiceError && error.errorKey === 'Task.id';
    // Without a place there are no words to rescue, so a refused change of, say, the due date
    // alone gets no substitute.
    return place && !isForgotten ? keptApart(place as Record<string, unknown>, error) : null;
  },
  whenRefused({ task, label, formerLabel }, error) {
    const others = otherWords(error);
    // The comparison is with undefined, so that a label which others have emptied is reported too.
    return label && others !== undefined ? { taskWords: { task, label, formerLabel, others } } : {};
  },
  buffering: { time: 1500 },
  rollupStrategy: {
    ifParamsMatch: [{ prev: 'task', next: 'task' }],
    combineParams: {
      label: 'or',
      // The oldest words win here, unlike the label. If A is changed to B and then B to C, the
      // merged change has to say that C was made from A, because B never reached the service.
      formerLabel: (held, next) => held ?? next,
      ...Object.fromEntries(Object.keys(taskFields).map((name) => [name, 'or' as const])),
      status: 'or',
      sourceOfChange: 'or',
      taskGroupNoteLevelID: 'or',
    },
    // The reminders that are deleted with a due date, or its time, must not come back with the next one, or stay if the date
    // is in the end as it was.
    areSeparate: ({ dueDate, dueDateUIOption: kind }, next) =>
      (dueDate === null && next.dueDate != null) ||
      Boolean(kind && next.dueDateUIOption && kind !== next.dueDateUIOption),
  },
  async init(trc, ctx, given, stored) {
    stored.sourceOfChange = given.sourceOfChange ?? '';
    // The task is read only when new words are given; otherwise neither a former label nor a place
    // is stored.
    const task = given.label === undefined ? null : await ctx.fetchEntity(trc, taskRef(given.task));
    if (task) stored.formerLabel = given.formerLabel ?? task.label;
    // Without a task there is no edge either, which is why the assertion on the task further down
    // holds.
    const edge = firstStashEntry(task?.inputs.parent);
    if (!edge) return;
    stored.place = await placeOf(trc, ctx, edge.srcID, String(task!.NodeFields.taskGroupNoteLevelID));
  },
  // place, formerLabel and mayBeLate are split off because the remaining fields are written to the
  // task.
  async execute(trc, ctx, { task: id, place: _, formerLabel: __, mayBeLate, ...fields }) {
    const { status, taskGroupNoteLevelID, sourceOfChange = '', sortWeight } = fields;
    const { dueDate, dueDateUIOption, timeZone } = fields;
    const path = [{ edge: ['inputs', 'parent'] as ['inputs', string], type: Note }];
    // The note is found through the graph and not taken from the parameters. Both the group's
    // entry and the permission check depend on it, so a task without a note can't be updated.
    const [note] = await ctx.traverseGraph(trc, taskRef(id), path);
    if (!note) throw new NotFoundError('The task does not have parent Note');
    const task = await need(trc, ctx, taskRef(id), 'missing task in update');
    // sortWeight is spread after the other fields to replace a null with the least safe rank.
    // Giving a group also marks the task as being in the note.
    const ops = await taskUpdateOps(trc, ctx, task, {
      ...withoutLeftovers(fields),
      sortWeight: sortWeight === null ? LexoRankSafeMinChar : sortWeight,
      ...(taskGroupNoteLevelID && { inNote: true }),
    });
    if (taskGroupNoteLevelID) {
      const group = [note.id, taskGroupNoteLevelID, sourceOfChange] as const;
      ops.push(...(await taskGroupUpsertPlanFor(trc, ctx, ...group)).ops);
    }
    // The operations are only handed back at the end, so a refusal at this point discards them
    // all.
    if (!mayBeLate) await checkNoteEditPermissionByNoteId(trc, ctx, note.id);
    // task was read before the update and still has the old due date, which the reminders are
    // measured against.
    ops.push(...(await remindersAfter(trc, ctx, task, { dueDate, dueDateUIOption, timeZone, status })));
    return plain(...ops);
  },
});

/** Whether another task of the note goes by the same id. A copy of a note has the ids of the original. */
async function hasTwin(
  trc: Trace,
  ctx: MutatorContext,
  note: NodeRecord,
  task: NodeRecord,
): Promise<boolean> {
  // A task without such an id has no twin. The check before fetching matters, since two tasks that
  // both lack the id would otherwise count as equal.
  const { noteLevelID } = task.NodeFields;
  const ids = Object.values(note.outputs.tasks ?? {}).flatMap(({ dstID }) =>
    dstID === task.id ? [] : dstID,
  );
  const others = noteLevelID && ids.length ? await ctx.fetchEntities(trc, Task, ids) : [];
  return others.some((other) => other?.NodeFields.noteLevelID === noteLevelID);
}

/** A task that shares its id in the note gets one of its own. Moving it to where it is already does only that. */
const taskMove = mutator({
  type,
  needs: { task: 'ID', destTaskGroupNoteLevelID: 'string', destNoteID: 'ID' },
  takes: { destNoteOwnerID: 'number', sourceOfChange: 'string' },
  derives: { noteLevelID: 'string?' },
  answers: GenericMutatorResultsSchema,
  async init(trc, ctx, { task: id, destNoteID, destNoteOwnerID, sourceOfChange }, stored) {
    stored.sourceOfChange = sourceOfChange ?? '';
    const note = await need(trc, ctx, noteRef(destNoteID), 'Target note not found in taskMove');
    const task = await need(trc, ctx, taskRef(id), 'Task not found in taskMove');
    // Looked up in the target note, where the clash would arise. The new id is stored so that
    // execute gets it as a parameter; without a twin the task keeps the one it has.
    if (await hasTwin(trc, ctx, note, task)) stored.noteLevelID = uuid();
    if (destNoteOwnerID === undefined) stored.destNoteOwnerID = await ctx.resolveOwnerRef(trc, note);
  },
  async execute(trc, ctx, { task: id, destTaskGroupNoteLevelID: group, destNoteID, ...given }) {
    const { sourceOfChange = '', noteLevelID } = given;
    const task = await need(trc, ctx, taskRef(id), 'Task not found in taskMove');
    const note = await need(trc, ctx, noteRef(destNoteID), 'Target note not found in taskMove');
    // A move changes two notes, so the user must be allowed to edit both. The first check also
    // tells which note the task is in now.
    const oldNoteID = await checkNoteEditPermissionByTask(trc, ctx, task);
    await checkNoteEditPermissionByNoteId(trc, ctx, destNoteID);
    const isSameNote = oldNoteID === destNoteID;
    // Nothing would change, so the plan is empty and not even the updated time moves. A new
    // noteLevelID rules this out, since it has to be written even if the task stays in place.
    if (isSameNote && task.NodeFields.taskGroupNoteLevelID === group && !noteLevelID) return plain();
    const fields = {
      ...{ inNote: true, taskGroupNoteLevelID: group, sourceOfChange },
      ...(noteLevelID && { noteLevelID }),
    };
    const moved = await taskUpdateOps(trc, ctx, task, fields);
    const { ops: grouped } = await taskGroupUpsertPlanFor(trc, ctx, destNoteID, group, sourceOfChange);
    // Within one note the parent edge is already right, and only the group and the task's own
    // fields change.
    if (isSameNote) return plain(...grouped, ...moved);
    // The edge to the new note is added and the one to the old note removed in a single step. The
    // old note's info only gets the source of the change; its list keeps the group that the task
    // has left.
    return plain(
      ...moved,
      modify([link(note, 'tasks', task, 'parent')], [link(noteRef(oldNoteID), 'tasks', task, 'parent')]),
      ...grouped,
      update(ctx, infoRef(oldNoteID), { sourceOfChange }),
    );
  },
});

const taskDelete = mutator({
  type,
  needs: { task: 'ID' },
  takes: { sourceOfChange: 'string' },
  async init(_trc, _ctx, given, stored) {
    stored.sourceOfChange = given.sourceOfChange ?? '';
  },
  async execute(trc, ctx, { task: id, sourceOfChange }) {
    const task = await need(trc, ctx, taskRef(id), 'Missing task in taskDelete');
    // The check returns the id of the task's note, which is needed to find the info to update.
    const noteID = await checkNoteEditPermissionByTask(trc, ctx, task);
    const { noteContentInfoID } = await getNoteContentInfoID(trc, ctx, noteRef(noteID));
    return plain(
      update(ctx, ref(NoteContentInfo, noteContentInfoID), { sourceOfChange }),
      remove(task),
      modify([], [into(task, 'parent')]),
    );
  },
});

const taskGroupUpsertInNoteContentInfo = mutator({
  type,
  needs: { taskGroupNoteLevelIDs: 'string[]' },
  takes: { noteID: 'ID', sourceOfChange: 'string' },
  answers: GenericMutatorResultsSchema,
  async init(trc, ctx, { noteID, sourceOfChange }, stored) {
    stored.sourceOfChange = sourceOfChange ?? '';
    // Without a note, the user's default note for tasks is looked up and stored. execute then
    // works on that note, even if another becomes the default in the meantime.
    if (noteID !== undefined) return;
    const settings = ref(TaskUserSettings, getTaskUserSettingsByMutationContext(ctx));
    const found = await ctx.fetchEntity(trc, settings);
    // Missing settings and settings without a default note fail with different messages, so that
    // the two cases can be told apart.
    if (!found) throw new NotFoundError(String(ctx.userID), 'TaskUserSettings does not exist');
    const edge = firstStashEntry(found.outputs.defaultTaskNote);
    if (!edge) throw new NotFoundError('Missing default task note');
    stored.noteID = edge.dstID;
  },
  async execute(trc, ctx, { noteID, taskGroupNoteLevelIDs, sourceOfChange = '' }) {
    // noteID is optional for the caller, but init has either filled it in or thrown, and the
    // assertions rely on that.
    await checkNoteEditPermissionByNoteId(trc, ctx, noteID!);
    return taskGroupUpsertPlan(trc, ctx, { noteID: noteID!, taskGroupNoteLevelIDs, sourceOfChange });
  },
});

export const taskGroupMutators = { taskGroupUpsertInNoteContentInfo };
export const taskMutators = { taskCreate, taskDelete, taskUpdate, taskMove };
