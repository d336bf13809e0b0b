/** The contents of a reminder's notification, read from the graph. */
import { createLogger } from '../../../core/logger';
import { firstStashEntry } from '../../../core/stash';
import type { Trace } from '../../../core/trace';
import { TaskStatus } from '../../../protocol/tasks';
import type { GraphReader, NodeRecord, NodeRef } from '../../contracts/graph';
import { readerOver } from '../../model/containers';
import { commandPolicyOfNote, joinedNoteAt, MutationPermissionContext } from '../../model/policies';
import {
  NOTIFICATION_DEFAULT_TITLE,
  ScheduledNotificationEntityTypes,
  type ScheduledNotificationType,
} from './scheduledNotification';

const logger = createLogger('vellora:notifications');

export const NotificationActionNames = { NavigateToNote: 'NavigateToNote' } as const;
export interface NotificationRecord {
  id: string;
  body: string;
  clickNotificationActionName: keyof typeof NotificationActionNames;
  clickNotificationActionTarget: string;
}
export interface ScheduledRecord {
  notification: NotificationRecord;
  sendAt: number;
  /** When its time was chosen, the reminder was muted or unmuted, or others have let the user into its note. */
  setAt: number;
}
interface NotificationLists {
  muted: string[];
  active: NodeRecord<'ScheduledNotification'>[];
}

/**
 * Null unless both edges are present. The reminder sits on the input side of the notification, so
 * its ID is the edge's source, while the task sits on the output side and is the edge's
 * destination.
 */
export function getDependencyRefsForSN(
  notification: NodeRecord,
): { schedulingRef: NodeRef<'Reminder'>; dataSourceRef: NodeRef<'Task'> } | null {
  const scheduling = firstStashEntry(notification.inputs.scheduling);
  const dataSource = firstStashEntry(notification.outputs.dataSource);
  return (
    scheduling &&
    dataSource && {
      schedulingRef: { id: scheduling.srcID, type: 'Reminder' },
      dataSourceRef: { id: dataSource.dstID, type: 'Task' },
    }
  );
}

interface Extractor {
  extract(
    id: string,
    updated: number,
    scheduling: NodeRecord<'Reminder'> | null,
    dataSource: NodeRecord<'Task'> | null,
  ): ScheduledRecord | null;
}
/**
 * Looked up by the type stored in the notification node. An extractor only reads the nodes it is
 * given and gives null when nothing should ring; rights in the note are checked afterwards by
 * getNotificationData.
 */
export const notificationDataExtractor: Readonly<Record<ScheduledNotificationType, Extractor>> = {
  TaskReminder: {
    extract(id, _updated, reminder, task) {
      const sendAt = reminder?.NodeFields.reminderDate;
      const noteID = firstStashEntry(task?.inputs.parent)?.srcID;
      // A reminder date of 0 counts as no date. Null for a completed task is what takes its
      // notification off the device: the manager then leaves the ID out of its next list and
      // unschedules what it knew.
      if (!sendAt || !task || noteID === undefined || task.NodeFields.status === TaskStatus.completed)
        return null;
      // The assertion on the reminder below holds because a missing reminder leaves sendAt
      // undefined, which has already returned.
      return {
        notification: {
          id,
          body: task.label || NOTIFICATION_DEFAULT_TITLE,
          clickNotificationActionName: NotificationActionNames.NavigateToNote,
          clickNotificationActionTarget: noteID,
        },
        sendAt,
        setAt: reminder!.NodeFields.updated,
      };
    },
  },
};

export const notificationManagerSNUtilityDI = {
  // Follows the notification's edges to its reminder and task, lets the extractor build the
  // record, and then drops it if the user can't edit the note. Each null means that nothing should
  // be scheduled for this node now, and the manager treats them alike.
  async getNotificationData(
    trc: Trace,
    graph: GraphReader,
    node: NodeRecord<'ScheduledNotification'>,
  ): Promise<ScheduledRecord | null> {
    const refs = getDependencyRefsForSN(node);
    if (!refs) {
      logger.warn(
        `Cannot get notification data for notification ID ${node.id}. Graph edges for dependencies are missing. Aborting`,
      );
      return null;
    }
    const { schedulingRef, dataSourceRef } = refs;
    const scheduling = await graph.getNode(trc, null, schedulingRef);
    // If both edges lead to the same node, it is read once and passed as the scheduling node only.
    // The TaskReminder extractor then finds no task and gives null.
    const isOneNode = dataSourceRef.id === schedulingRef.id;
    const dataSource = isOneNode ? null : await graph.getNode(trc, null, dataSourceRef);
    const { scheduledNotificationType: kind, updated } = node.NodeFields;
    const extractor = notificationDataExtractor[kind];
    // A stored type without an extractor gives null here instead of throwing, so one such node
    // doesn't end the manager's whole run.
    const found = extractor?.extract(node.id, updated, scheduling, dataSource) ?? null;
    const noteID = found?.notification.clickNotificationActionTarget;
    // Who only reads the note couldn't silence it. Nobody can in the trash, where another device may have put the note without
    // knowing its tasks.
    const rights = new MutationPermissionContext(trc, readerOver(graph));
    if (!noteID || !(await commandPolicyOfNote(noteID, rights)).canEditContent) return null;
    // The later time wins. With a reminder set at 100 and due at 300, in a note joined at 500,
    // setAt becomes 500. As that is not before 300, a device that didn't know the reminder keeps
    // it silent.
    return { ...found, setAt: Math.max(found.setAt, await joinedNoteAt(noteID, rights)) };
  },
  // Muted notifications are given by ID only. The manager builds its next list from the active
  // ones, so muting a known reminder unschedules it.
  async getScheduledNotifications(trc: Trace, graph: GraphReader): Promise<NotificationLists> {
    const { ScheduledNotification } = ScheduledNotificationEntityTypes;
    const lists: NotificationLists = { muted: [], active: [] };
    for (const node of await graph.getGraphNodesByType(trc, null, ScheduledNotification))
      if (notificationManagerSNUtilityDI.getNotificationIsMute(node)) lists.muted.push(node.id);
      else lists.active.push(node);
    return lists;
  },
  getNotificationIsMute: (node: NodeRecord): boolean => Boolean(node.NodeFields.mute),
};
