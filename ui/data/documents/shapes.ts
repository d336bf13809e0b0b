/** What lists of documents hold. */
export interface ListResultID {
  id: string;
}
export interface ListResult extends ListResultID {
  type: string;
}
interface ListResultWithLabel extends ListResultID {
  label: string;
}
interface LabeledListResult extends ListResult {
  label: string;
}
export interface WorkspaceListResult extends ListResultID {
  inWorkspace: boolean;
}
/**
 * Fits the rows that select `id label updated`, as the lists of notes do.
 */
export interface NoteListResult extends ListResultWithLabel {
  updated: number;
}

/**
 * `sharer` can be null, so check it before reading its label.
 */
interface SharedItem extends LabeledListResult {
  created: number;
  sharer: ListResultWithLabel | null;
}
export interface SharedInvitationsData extends SharedItem {
  invitationType: 'NOTE' | 'NOTEBOOK' | 'UNKNOWN';
}
export interface SharedMembershipsData extends SharedItem {
  parent: LabeledListResult;
}

/**
 * Null stands for a time that isn't set.
 */
interface ReminderTimes {
  reminderTime: number | null;
  reminderDoneTime: number | null;
}
/**
 * `Reminder` itself can't be null here, which suits lists filtered by `hasReminder`; only the
 * times inside need a check.
 */
export interface ReminderListResult extends NoteListResult {
  Attributes: { Reminder: ReminderTimes };
}

/** Asks for every item instead of a first page. */
export const everyItem = 'pageInfo: { pageSize: 2147483647 }';
