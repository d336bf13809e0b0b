/** Lets mutators create the notifications of reminders and keep them up to date. */
import { InvalidOperationError } from '../../../core/errors';
import type { Trace } from '../../../core/trace';
import { TaskStatus } from '../../../protocol/tasks';
import { CoreEntityTypes } from '../../contracts/constants';
import type {
  GraphChangeOp,
  GraphTransaction,
  Hit,
  IdTuple,
  MutationRule,
  MutatorContext,
  NodeRecord,
  NodeRef,
  Step,
} from '../../contracts/graph';
import { link, modify, update } from '../../model/mutators/common';
import {
  getScheduledNotificationType,
  notificationRef,
  ScheduledNotificationEntityTypes,
} from './scheduledNotification';

const { ScheduledNotification, Reminder, Task } = ScheduledNotificationEntityTypes;
const { Note, Notebook } = CoreEntityTypes;

interface TraversableGraph {
  traverseGraph(trc: Trace, start: NodeRef, path: readonly Step[]): Promise<Hit[]>;
}
/**
 * Fits a transaction, whose traverseGraph takes one more argument, to the shape that
 * forEachTaskReminderScheduledNotification expects. A mutator context has that shape already and
 * is passed directly.
 */
export const commonTraverseGraphAdapter = (
  tx: Pick<GraphTransaction, 'traverseGraph'>,
): TraversableGraph => ({
  traverseGraph: (trc, start, path) => tx.traverseGraph(trc, null, start, path),
});

const output = (port: string, type: string): Step => ({ edge: ['outputs', port], type });
const toReminders = output('reminders', Reminder);
const toTasks = output('tasks', Task);
/**
 * The edges to follow from each permitted start type down to its reminders. The path of a reminder
 * is empty, which makes the start node itself the only result.
 */
const pathsToReminders: Readonly<Record<string, readonly Step[]>> = {
  [Notebook]: [output('children', Note), toTasks, toReminders],
  [Note]: [toTasks, toReminders],
  [Task]: [toReminders],
  [Reminder]: [],
};
/** Runs through the reminders below a node, one after the other, with their notifications if there are any. */
export async function forEachTaskReminderScheduledNotification(
  trc: Trace,
  graph: TraversableGraph,
  start: NodeRef,
  visit: (notification: NodeRef | null, reminder: NodeRef) => Promise<void> | void,
): Promise<void> {
  const path = pathsToReminders[start.type];
  // An empty path is still truthy, so only types missing from the table are rejected.
  if (!path) throw new InvalidOperationError(`Invalid traversal start type: ${start.type}`);
  const reminders = path.length ? await graph.traverseGraph(trc, start, path) : [start];
  // Each visit is awaited before the next reminder is looked up, so operations that visits add to
  // a shared list keep the order of the reminders. A visit that receives null for the notification
  // can create it.
  for (const { id, type } of reminders) {
    const step = output('scheduledNotification', ScheduledNotification);
    const [found] = await graph.traverseGraph(trc, { id, type }, [step]);
    await visit(found ? { id: found.id, type: found.type } : null, { id, type });
  }
}

/**
 * Only builds the node; the caller has to add the operation that stores it. As the ID comes from
 * the reminder, building it twice for one reminder gives the same ID. A source that isn't a task
 * throws.
 */
export function createNewScheduledNotification(
  _trc: Trace,
  ctx: MutatorContext,
  reminder: NodeRef,
  task: NodeRef,
  mute: boolean,
): [node: NodeRecord, id: string] {
  const notification = notificationRef(reminder, task);
  const fields = {
    scheduledNotificationType: getScheduledNotificationType(task.type),
    created: ctx.timestamp,
    updated: ctx.timestamp,
    mute,
  };
  return [ctx.createEntity(notification, fields, ctx.userID), notification.id];
}
export function addScheduledNotificationCreateOps(
  trc: Trace,
  ctx: MutatorContext,
  reminder: NodeRef,
  task: NodeRef,
  ops: GraphChangeOp[],
  mute = false,
): string {
  const [node, id] = createNewScheduledNotification(trc, ctx, reminder, task, mute);
  const tuple: IdTuple = ['', id, ctx.userID, ctx.userID];
  // The node is created first because the links and the update refer to it. The first link also
  // gives the reminder its scheduledNotification edge, by which
  // forEachTaskReminderScheduledNotification finds the node later. Both cached times start at the
  // mutation's timestamp.
  ops.push(
    { changeType: 'Node:CREATE', node, id: tuple },
    modify([
      link(reminder, 'scheduledNotification', node, 'scheduling'),
      link(node, 'dataSource', task, null),
    ]),
    update(ctx, node, { dataSourceUpdatedAt: ctx.timestamp, schedulingUpdatedAt: ctx.timestamp }),
  );
  return id;
}

/** By default, the notification is muted if the task is completed. */
export async function addOpsForTaskReminderSNCreate(
  trc: Trace,
  ctx: MutatorContext,
  ops: GraphChangeOp[],
  reminder: NodeRef,
  mute?: boolean,
): Promise<void> {
  // The reminder's source edge must already be readable through the context. If it isn't, this
  // throws before any operation has been added.
  const [task] = await ctx.traverseGraph(trc, reminder, [{ edge: ['inputs', 'source'], type: Task }]);
  if (!task)
    throw new InvalidOperationError(
      'Cannot create a ScheduledNotification for a reminder that has no Task source edge',
    );
  // An explicit value wins, even false, and the task isn't fetched then. Otherwise a completed
  // task gives a muted notification and an open one an audible one.
  const isMuted = mute ?? (await ctx.fetchEntity(trc, task))?.NodeFields.status === TaskStatus.completed;
  addScheduledNotificationCreateOps(trc, ctx, reminder, { id: task.id, type: task.type }, ops, isMuted);
}
/**
 * Updates the notification if there is one, and otherwise creates it. On creation only mute is
 * taken from the fields, since both cached times are set to the current timestamp anyway.
 */
export async function addOpsForTaskReminderSNUpsert(
  trc: Trace,
  ctx: MutatorContext,
  ops: GraphChangeOp[],
  fields: { mute?: boolean; dataSourceUpdatedAt?: number; schedulingUpdatedAt?: number },
  reminder: NodeRef,
  notification: NodeRef | null,
): Promise<void> {
  if (notification) ops.push(update(ctx, notification, { ...fields, updated: ctx.timestamp }));
  else await addOpsForTaskReminderSNCreate(trc, ctx, ops, reminder, fields.mute);
}

/**
 * Builds the rule that carries a change of one node type over to its notifications. The nodes it
 * updates are notifications, not reminders or tasks, so its own updates don't match these rules
 * again.
 */
const touchOnUpdate = (type: string, field: 'dataSourceUpdatedAt' | 'schedulingUpdatedAt'): MutationRule => ({
  on: 'Node:UPDATE',
  where: { type },
  when: 'Always',
  async getExtraOps(trc, ctx, op) {
    const ops: GraphChangeOp[] = [];
    // Besides guarding the rule, this narrows the operation's type so that nodeRef can be read
    // below.
    if (op.changeType !== 'Node:UPDATE') return ops;
    const fields = { [field]: ctx.timestamp };
    // An updated reminder leads to itself, an updated task to all its reminders. For a task with
    // two reminders of which one has no notification, the result is one update and the operations
    // to create the other.
    await forEachTaskReminderScheduledNotification(trc, ctx, op.nodeRef, (notification, reminder) =>
      addOpsForTaskReminderSNUpsert(trc, ctx, ops, fields, reminder, notification),
    );
    return ops;
  },
});
/** A change of a reminder or task updates its notifications, and creates missing ones. */
export const ScheduledNotificationRules: readonly MutationRule[] = [
  touchOnUpdate(Reminder, 'schedulingUpdatedAt'),
  touchOnUpdate(Task, 'dataSourceUpdatedAt'),
];
