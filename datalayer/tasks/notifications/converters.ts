/** Updates notifications when the stream brings tasks and reminders, and converts those that it brings itself. */
import { createLogger } from '../../../core/logger';
import type { Trace } from '../../../core/trace';
import { ReminderStatus } from '../../../protocol/tasks';
import type { NodeRecord, NodeRef } from '../../contracts/graph';
import { link } from '../../model/mutators/common';
import type { DocumentConverter, NodesAndEdges, VantleConverterContext } from '../../sync/stream/types';
import { commonTraverseGraphAdapter, forEachTaskReminderScheduledNotification } from './operations';
import {
  getScheduledNotificationType,
  notificationRef,
  ScheduledNotificationEntityTypes,
  ScheduledNotificationType,
} from './scheduledNotification';

/**
 * Keeps scheduled notifications in step with the tasks and reminders they depend on. The functions
 * for synced tasks and reminders walk to the affected notifications and return the nodes and edges
 * to change, while the timestamps of the sources are written to cached fields straight through the
 * transaction. Documents that describe a notification themselves are checked and converted without
 * reading the store. Both paths build new nodes and edges with the same helpers, so they have the
 * same shape.
 */
const logger = createLogger('vellora:tasks');
const { ScheduledNotification, Reminder, Task } = ScheduledNotificationEntityTypes;
type Params = Pick<VantleConverterContext, 'tx' | 'currentUserID'>;

interface Given {
  id: string;
  kind: ScheduledNotificationType;
  mute: boolean;
  created: number;
  updated: number;
  owner: number;
}
/**
 * The two ports start empty because the connections travel separately, as the edges from
 * `edgesOf`.
 */
const notificationNode = ({ id, kind, mute, created, updated, owner }: Given): NodeRecord => ({
  id,
  type: ScheduledNotification,
  localChangeTimestamp: 0,
  label: '',
  syncContexts: [],
  version: 0,
  NodeFields: { scheduledNotificationType: kind, mute, created, updated },
  owner,
  inputs: { scheduling: {} },
  outputs: { dataSource: {} },
});
/**
 * The notification sits in the middle: the reminder points to it, and it points to the task. The
 * migration of cached fields relies on these directions when it reads `srcID` from `scheduling`
 * and `dstID` from `dataSource`.
 */
const edgesOf = (notification: NodeRef, scheduling: NodeRef, dataSource: NodeRef) => [
  link(scheduling, 'scheduledNotification', notification, 'scheduling'),
  link(notification, 'dataSource', dataSource, null),
];

/**
 * The ID is derived from the reminder and task together, and the kind from the task's type. The
 * clock is read once, so `created` and `updated` are equal.
 */
export function createSnEntity(reminder: NodeRef, task: NodeRef, owner: number, mute: boolean): NodeRecord {
  const now = Date.now();
  const { id } = notificationRef(reminder, task);
  const kind = getScheduledNotificationType(task.type);
  return notificationNode({ id, kind, mute, created: now, updated: now, owner });
}
/**
 * Copies the node and its fields, leaving the given one unchanged. `updated` comes last, so
 * `fields` can't override it.
 */
const touched = (node: NodeRecord, fields: Record<string, unknown> = {}): NodeRecord => ({
  ...node,
  NodeFields: { ...node.NodeFields, ...fields, updated: Date.now() },
});

/**
 * Only refreshes notifications that are already stored; it creates none, because that takes a
 * reminder.
 */
export async function getSnNodeAndEdgesForTask(
  trc: Trace,
  task: NodeRecord,
  { tx }: Params,
): Promise<NodesAndEdges> {
  const nodesToUpsert: NodeRecord[] = [];
  const graph = commonTraverseGraphAdapter(tx);
  await forEachTaskReminderScheduledNotification(trc, graph, task, async (notification) => {
    const node = notification && (await tx.getNode(trc, null, notification));
    if (!node) return;
    nodesToUpsert.push(touched(node));
    // Records the task's own `updated`, not the current time that the notification has just
    // received, so it tells which change of the task is included.
    await tx.setNodeCachedField(trc, node, 'dataSourceUpdatedAt', task.NodeFields.updated, {});
  });
  return { nodes: { nodesToUpsert, nodesToDelete: [] } };
}

/**
 * Deletes, updates or creates, depending on `isDeleted` and on whether the notification is stored.
 * The task is required because a new notification needs an edge to it; without one, the error is
 * logged and nothing changes. Deleting a reminder whose notification isn't stored also gives an
 * empty result.
 */
export async function getSnNodeAndEdgesForReminder(
  trc: Trace,
  reminder: NodeRecord,
  task: NodeRef | null,
  isDeleted: boolean,
  { tx, currentUserID }: Params,
): Promise<NodesAndEdges> {
  if (!task) {
    logger.error(
      `Error processing ScheduledNotification changes for Reminder sync: ${reminder.id} -- parentEntity for synced reminders must not be null`,
    );
    return {};
  }
  // Any other status, or none, counts as not muted.
  const mute = reminder.NodeFields.status === ReminderStatus.muted;
  let changes: NodesAndEdges = {};
  const graph = commonTraverseGraphAdapter(tx);
  await forEachTaskReminderScheduledNotification(trc, graph, reminder, async (notification) => {
    const node = notification && (await tx.getNode(trc, null, notification));
    if (isDeleted) {
      if (node) changes = { nodes: { nodesToUpsert: [], nodesToDelete: [{ id: node.id, type: node.type }] } };
    } else if (node) {
      changes = { nodes: { nodesToUpsert: [touched(node, { mute })], nodesToDelete: [] } };
      await tx.setNodeCachedField(trc, node, 'schedulingUpdatedAt', reminder.NodeFields.updated, {});
    } else {
      // Reached when the walk gives no notification or its node isn't stored. The current user
      // becomes the owner, and both edges must go along to connect the new node.
      const made = createSnEntity(reminder, task, currentUserID, mute);
      changes = {
        nodes: { nodesToUpsert: [made], nodesToDelete: [] },
        edges: { edgesToCreate: edgesOf(made, reminder, task), edgesToDelete: [] },
      };
    }
  });
  return changes;
}

interface Kind {
  type: ScheduledNotificationType;
  schedulingType: string;
  dataSourceType: string;
}
/**
 * Serves both service names below, so a document named `Calendar` is also stored as `TaskReminder`
 * and must join a reminder to a task.
 */
const taskReminder: Kind = {
  type: ScheduledNotificationType.TaskReminder,
  schedulingType: Reminder,
  dataSourceType: Task,
};
/** By the names that the services use. */
const kinds: Readonly<Record<string, Kind>> = { TaskReminder: taskReminder, Calendar: taskReminder };

/**
 * Returns null after logging when the kind is unknown, an end is missing or the types of the ends
 * don't fit the kind.
 */
export const getSnNodeAndEdges: DocumentConverter = async (_trc, instance) => {
  const name = String(instance.scheduledNotificationType);
  // `Object.hasOwn` keeps a name such as `constructor` from finding an inherited member. A missing
  // type becomes the string `undefined`, which isn't in the table either.
  const kind = Object.hasOwn(kinds, name) ? kinds[name]! : null;
  const { schedulingId, schedulingType, dataSourceId, dataSourceType } = instance as Partial<
    Record<string, string>
  >;
  if (!kind) {
    logger.error(`Unsupported scheduledNotificationType type ${name}`);
    return null;
  }
  if (!schedulingId || !schedulingType || !dataSourceId || !dataSourceType) {
    logger.error(`DataSource and Scheduling entities required for ${name}`);
    return null;
  }
  if (schedulingType !== kind.schedulingType || dataSourceType !== kind.dataSourceType) {
    logger.error(
      `DataSource ${dataSourceType} and Scheduling ${schedulingType} types do not match for ${name}`,
    );
    return null;
  }
  // A missing or unparsable time gives NaN, and `||` then falls back to the current time, as it
  // does for 0. The ID is the document's own instead of one derived from the reminder and task.
  const node = notificationNode({
    id: instance.ref.id,
    kind: kind.type,
    mute: Boolean(instance.mute),
    created: Number(instance.created) || Date.now(),
    updated: Number(instance.updated) || Date.now(),
    owner: instance.ownerId ?? 0,
  });
  const scheduling = { id: schedulingId, type: schedulingType };
  const dataSource = { id: dataSourceId, type: dataSourceType };
  return {
    nodes: { nodesToUpsert: [node], nodesToDelete: [] },
    edges: { edgesToCreate: edgesOf(node, scheduling, dataSource), edgesToDelete: [] },
  };
};
