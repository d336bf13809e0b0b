/** The node type for the device notification of one reminder. */
import { InvalidParameterError } from '../../../core/errors';
import { TaskEntityTypes } from '../../../protocol/tasks';
import {
  EdgeConstraint,
  EdgeType,
  type NodeIndexConfig,
  type NodeRef,
  type NodeTypeDef,
  SyncSource,
} from '../../contracts/graph';
import { buildNodeIndexConfiguration } from '../../model/indexing';
import { ref } from '../../model/mutators/common';

/**
 * The schema's permitted values and the extractor table in data.ts both follow from this object. A
 * new kind therefore doesn't compile until it has an extractor, and getScheduledNotificationType
 * must learn which source type leads to it.
 */
export const ScheduledNotificationType = { TaskReminder: 'TaskReminder' } as const;
export type ScheduledNotificationType = keyof typeof ScheduledNotificationType;
export const ScheduledNotificationEntityTypes = {
  ScheduledNotification: 'ScheduledNotification',
  ...TaskEntityTypes,
} as const;
const { ScheduledNotification, Reminder, Task } = ScheduledNotificationEntityTypes;
export const NOTIFICATION_DEFAULT_TITLE = 'Quilldex';

/**
 * Shared by both cached times. One that was never set reads as 0.
 */
const seen = { type: 'timestamp', allowStale: true, defaultValue: 0 } as const;
/**
 * A notification needs both a reminder and a task, while a reminder may exist without a
 * notification. The denormalized name scheduledNotification is the output port that operations.ts
 * follows from a reminder, so the two must stay the same.
 */
export const scheduledNotificationTypeDef = {
  name: ScheduledNotification,
  syncSource: SyncSource.VANTLE,
  vantleFeatureGroup: 'Tasks',
  fieldValidation: {},
  schema: {
    scheduledNotificationType: Object.values(ScheduledNotificationType),
    created: 'timestamp',
    updated: 'timestamp',
    mute: 'boolean',
  },
  /** The last changes of the task and the reminder that the notification includes. */
  cache: { dataSourceUpdatedAt: seen, schedulingUpdatedAt: seen },
  edges: {
    scheduling: {
      constraint: EdgeConstraint.REQUIRED,
      type: EdgeType.ANCESTRY,
      from: { type: Reminder, constraint: EdgeConstraint.OPTIONAL, denormalize: 'scheduledNotification' },
    },
    dataSource: { constraint: EdgeConstraint.REQUIRED, type: EdgeType.LINK, to: Task },
  },
} as const satisfies NodeTypeDef;
/**
 * Merges this type's fields into the shared interface, which gives NodeFields of such a node its
 * types. The definition keeps its literal types through "as const" for this purpose.
 */
declare module '../../contracts/graph' {
  interface FieldsByType extends FieldsOf<typeof scheduledNotificationTypeDef> {}
}
export const scheduledNotificationIndexConfig: NodeIndexConfig = buildNodeIndexConfiguration(
  scheduledNotificationTypeDef,
  { indexResolvers: {}, queries: { ScheduledNotifications: {} } },
);

/**
 * Tasks are the only source supported. Any other type throws, and so do notificationRef and the
 * creation of a notification, which both come through here.
 */
export function getScheduledNotificationType(dataSourceType: string): ScheduledNotificationType {
  if (dataSourceType === Task) return ScheduledNotificationType.TaskReminder;
  throw new InvalidParameterError(
    `dataSourceEnity type not accounted for- ${dataSourceType}. No matching for ScheduledNotificationType`,
  );
}
/** The id depends only on the reminder, so there is one notification whoever creates it. */
export const genScheduledNotificationId = (kind: ScheduledNotificationType, schedulingID: string): string =>
  `${kind}:${schedulingID}`;
/**
 * Only the task's type matters, not its ID: a reminder "r1" of any task gives "TaskReminder:r1".
 */
export const notificationRef = (reminder: NodeRef, task: NodeRef): NodeRef =>
  ref(
    ScheduledNotification,
    genScheduledNotificationId(getScheduledNotificationType(task.type), reminder.id),
  );
