export {
  DueDateUIOption,
  getNoteContentInfoIDByNoteID,
  getTaskUserSettingsIdByUserId,
  ReminderDateUIOption,
  ReminderStatus,
  TaskEntityTypes,
  TaskStatus,
} from '../../protocol/tasks';
export {
  genTasksDataCreateOps,
  getTasksExportData,
  keepRefusedTasks,
  parseAndValidateTasksExportData,
  stateOfTask,
  type TasksExportData,
} from './exportData';
export { registerTaskMigrations } from './migrations';
export { deviceNotificationsPlugin } from './notifications/device';
export { getQDScheduledNotificationPlugin } from './notifications/plugin';
export { genScheduledNotificationId } from './notifications/scheduledNotification';
export { getQDTaskPlugin } from './plugin';
