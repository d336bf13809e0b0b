export { uuid as newResourceID } from '../../../core/ids';
export { QDMLUtil } from '../../../qdml';
export { MAX_REMINDERS } from '../../editor/tasks/dueDates';
export * from './documents';
export * from './places';
export * from './reminders';
export * from './taskNotes';
export * from './tasks';
export * from './types';
export * from './weights';

/** Given to a due date that gets a time but has none yet. */
export const DEFAULT_TIME = { hour: 23, minute: 59 } as const;
export const TASK_MAX_CONTENT_LENGTH = 300;
/** Of a task that the user may only view. */
export const VIEW_ONLY_OPACITY = 0.5;
