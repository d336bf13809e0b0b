/*
 * Creates, changes and deletes the reminders of tasks. Each mutator first loads what it is about
 * and checks that the user may edit the note behind it, then returns ops for the engine to apply.
 * Creation builds its ops in a function of its own, which needs a checked task and a ready id, and
 * adds the notification to the same list. Update and delete share one lookup that goes from the
 * reminder through its task to the note.
 */
import { uuid } from '../../core/ids';
import type { Trace } from '../../core/trace';
import { ReminderStatus, reminderFields, reminderStatusFor, TaskEntityTypes } from '../../protocol/tasks';
import type { GraphChangeOp, IdTuple, MutatorContext, NodeRef } from '../contracts/graph';
import {
  GenericMutatorResultsSchema,
  into,
  link,
  modify,
  mutator,
  need,
  plain,
  ref,
  remove,
  update,
} from '../model/mutators/common';
import { addScheduledNotificationCreateOps } from './notifications/operations';
import { checkNoteEditPermissionByTask, editableReminder } from './permissions';

const { Reminder, Task } = TaskEntityTypes;
const type = 'CommandService';

/** A new reminder of a task, with its notification. */
export function reminderCreateOps(
  trc: Trace,
  ctx: MutatorContext,
  id: IdTuple,
  { task, taskStatus, ...fields }: { task: NodeRef; taskStatus: unknown; [field: string]: unknown },
): GraphChangeOp[] {
  const reminder = ref(Reminder, id[1]);
  // The status follows from that of the task. It is spread after the caller's fields below, as the
  // times are, so a caller can't override them.
  const status = reminderStatusFor(taskStatus);
  const times = { created: ctx.timestamp, updated: ctx.timestamp };
  const ops: GraphChangeOp[] = [
    {
      changeType: 'Node:CREATE',
      node: ctx.createEntity(reminder, { ...fields, status, ...times }, ctx.userID),
      id,
    },
    modify([link(task, 'reminders', reminder, 'source')]),
  ];
  // Nothing is returned here: the notification's ops are appended to the array that is passed in,
  // after those that create and link the reminder. The last argument tells whether the reminder
  // starts out muted.
  addScheduledNotificationCreateOps(trc, ctx, reminder, task, ops, status === ReminderStatus.muted);
  return ops;
}

const reminderCreate = mutator({
  type,
  needs: { source: 'ID' },
  takes: { ...reminderFields, noteLevelID: 'string' },
  answers: GenericMutatorResultsSchema,
  async init(_trc, _ctx, given, stored) {
    // A random id is drawn here and kept with the stored arguments, so that execute needs no
    // randomness for it.
    stored.noteLevelID = given.noteLevelID ?? uuid();
    stored.sourceOfChange = given.sourceOfChange ?? '';
  },
  async execute(trc, ctx, { source, reminderDate, dueDateOffset, ...rest }) {
    const task = await need(trc, ctx, ref(Task, source), 'Missing task in reminderCreate');
    await checkNoteEditPermissionByTask(trc, ctx, task);
    const id = await ctx.generateID(trc, ctx.userID, Reminder);
    const { dueDate } = task.NodeFields;
    // A due date of 1000 with an offset of -200 gives 800. An offset of 0 counts, but without a
    // due date there is nothing to add to. An explicit reminderDate wins over this value.
    const byDueDate = dueDate && dueDateOffset != null ? dueDate + dueDateOffset : null;
    const ops = reminderCreateOps(trc, ctx, id, {
      ...{ task, taskStatus: task.NodeFields.status },
      ...{ ...rest, dueDateOffset, reminderDate: reminderDate ?? byDueDate },
    });
    return { results: { result: id[1] }, ops };
  },
});

const reminderUpdate = mutator({
  type,
  needs: { reminder: 'ID' },
  takes: reminderFields,
  answers: GenericMutatorResultsSchema,
  async init(_trc, _ctx, given, stored) {
    stored.sourceOfChange = given.sourceOfChange ?? '';
  },
  async execute(trc, ctx, { reminder: id, ...changed }) {
    // Throws before any op is built if the reminder, its task or the right to edit is missing.
    const reminder = await editableReminder(trc, ctx, id, 'Missing reminder in reminderUpdate');
    return plain(update(ctx, reminder, { ...changed, updated: ctx.timestamp }));
  },
});

const reminderDelete = mutator({
  type,
  needs: { reminder: 'ID' },
  async execute(trc, ctx, { reminder: id }) {
    const reminder = await editableReminder(trc, ctx, id, 'Missing reminder in reminderDelete');
    // Its notification can't exist without it, and is deleted, too.
    return plain(remove(reminder), modify([], [into(reminder, 'source')]));
  },
});

export const reminderMutators = { reminderCreate, reminderUpdate, reminderDelete };
