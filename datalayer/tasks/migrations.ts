/**
 * Migrations for tasks that earlier versions of the app have stored. Their names are stored on devices and never
 * change.
 */
import { firstStashEntry } from '../../core/stash';
import { VANTLE_CONTEXT } from '../contracts/constants';
import { registerMigration } from '../sync/migrations';
import { ScheduledNotificationEntityTypes } from './notifications/scheduledNotification';

const { NoteContentInfo, Reminder, ScheduledNotification, Task } = ScheduledNotificationEntityTypes;

/** The groups of a note used to be stored as `taskGroups`. */
const registerRenameNoteContentInfoTaskGroups = (): void =>
  registerMigration('NoteContentInfo.taskGroupNoteLevelIDs', async (trc, { syncEngine }) => {
    await syncEngine.transact(trc, 'SchemaMigration: NoteContentInfo.taskGroupNoteLevelIDs', async (tx) => {
      for (const info of await tx.getGraphNodesByType(trc, null, NoteContentInfo)) {
        const { taskGroups, taskGroupNoteLevelIDs }: Record<string, unknown> = info.NodeFields;
        if (taskGroups && !taskGroupNoteLevelIDs)
          await tx.updateNode(trc, VANTLE_CONTEXT, info, {
            NodeFields: { taskGroupNoteLevelIDs: taskGroups },
          });
      }
    });
  });

/** For notifications from versions that didn't record which changes of the task and reminder they include. */
const registerScheduledNotificationCachedFields = (): void =>
  registerMigration('ScheduledNotification.cachedFields', async (trc, { syncEngine }) => {
    await syncEngine.transact(trc, 'SchemaMigration: ScheduledNotification.cachedFields', async (tx) => {
      for (const notification of await tx.getGraphNodesByType(trc, null, ScheduledNotification)) {
        const sources = [
          ['dataSourceUpdatedAt', Task, firstStashEntry(notification.outputs.dataSource)?.dstID],
          ['schedulingUpdatedAt', Reminder, firstStashEntry(notification.inputs.scheduling)?.srcID],
        ] as const;
        for (const [field, type, id] of sources) {
          const source = id && (await tx.getNode(trc, null, { id, type }));
          const known = await tx.getNodeCachedField(trc, null, notification, field);
          if (source && !known?.values[field])
            await tx.setNodeCachedField(trc, notification, field, source.NodeFields.updated, {});
        }
      }
    });
  });

/** Call it after the migrations of synchronization are registered, and before that starts. */
export function registerTaskMigrations(): void {
  registerRenameNoteContentInfoTaskGroups();
  registerScheduledNotificationCachedFields();
}
