/*
 * Holds the requests that list notes with reminders and that set, order, complete or remove a
 * reminder. The lists are put together from shared pieces of filter and selection, so a change to
 * one piece reaches each list that uses it.
 */
import { gql } from '../client';

/**
 * Two filters without the brackets around them, so that a query can add its own after a comma.
 */
const isOpenNote =
  '{ field: inTrash, match: { boolean: false } }, { field: hasReminder, match: { boolean: true } }';
/**
 * Stands apart from `isOpenNote` because only the query for due reminders leaves out completed
 * ones.
 */
const isNotDone = '{ field: reminderIsDone, match: { boolean: false } }';
const reminder = 'label id updated Attributes { Reminder { reminderTime reminderDoneTime } }';

export const allRemindersListQuery = gql(
  `query ($sort: NoteSort!) {
  NoteList(sorts: [$sort], filters: [${isOpenNote}]) { list { ${reminder} } }
}`,
);
/** Includes completed reminders, since the user can choose to see them. */
export const remindersInNotebookQuery = gql(`query ($notebookId: String!, $sorts: [NoteSort!]) {
  NoteList(
    sorts: $sorts
    filters: [${isOpenNote}, { field: parent, match: { node: { id: $notebookId, type: "Notebook" } } }]
  ) { list { ${reminder} } }
}`);
/**
 * Both ends of the time span are required. A note's parent can be a notebook or a workspace, so
 * each type needs its own fragment to give its id.
 */
export const dueRemindersQuery = gql(
  `query DueReminders($startTime: Float!, $endTime: Float!) {
  NoteList(
    filters: [${isOpenNote}, { field: reminderTime, min: { int: $startTime }, max: { int: $endTime } }, ${isNotDone}]
  ) {
    count
    list {
      label isUntitled snippet
      id
      parent { ... on Notebook { id } ... on Workspace { id } }
      Attributes { Reminder { reminderTime } }
    }
  }
}`,
);
export const reminderCountQuery = gql('{ NotesWithReminders { count } }');

/** A time of 0 sets a reminder without a date. */
export const noteSetReminderMutation = gql(
  `mutation ($note: String!, $reminderTime: Float!) {
  noteSetReminder(note: $note, reminderTime: $reminderTime) { result }
}`,
);
export const noteSetReminderOrderMutation = gql(
  `mutation ($note: String!, $reminderOrder: Float!) {
  noteSetReminderOrder(note: $note, reminderOrder: $reminderOrder) { result }
}`,
);
/**
 * `$reminderTime` may be left out, the time of completion may not.
 */
export const setReminderDoneMutation = gql(
  `mutation ($noteId: String!, $reminderDoneTime: Float!, $reminderTime: Float) {
  noteSetReminderDone(note: $noteId, reminderDoneTime: $reminderDoneTime, reminderTime: $reminderTime) { result }
}`,
);
export const noteRemoveReminderMutation = gql(
  'mutation ($noteId: String!) { noteClearReminder(note: $noteId) { result } }',
);
