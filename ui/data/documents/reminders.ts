import { gql } from '../client';
import type { NoteSort } from './notes';
import type { DueRemindersResult, ReminderListResult } from './shapes';

const isOpenNote =
  '{ field: inTrash, match: { boolean: false } }, { field: hasReminder, match: { boolean: true } }';
const isNotDone = '{ field: reminderIsDone, match: { boolean: false } }';
const reminder = 'label id updated Attributes { Reminder { reminderTime reminderDoneTime } }';

export const allRemindersListQuery = gql<ReminderListResult[], { sort: NoteSort }>(
  `query ($sort: NoteSort!) {
  NoteList(sorts: [$sort], filters: [${isOpenNote}]) { list { ${reminder} } }
}`,
);
export const remindersInNotebookQuery = gql<
  ReminderListResult[],
  { notebookId: string; sorts?: readonly NoteSort[] }
>(`query ($notebookId: String!, $sorts: [NoteSort!]) {
  NoteList(
    sorts: $sorts
    filters: [${isOpenNote}, ${isNotDone}, { field: parent, match: { node: { id: $notebookId, type: "Notebook" } } }]
  ) { list { ${reminder} } }
}`);
export const dueRemindersQuery = gql<DueRemindersResult, { startTime: number; endTime: number }>(
  `query DueReminders($startTime: Float!, $endTime: Float!) {
  NoteList(
    filters: [${isOpenNote}, { field: reminderTime, min: { int: $startTime }, max: { int: $endTime } }, ${isNotDone}]
  ) {
    count
    list {
      label
      id
      parent { ... on Notebook { id } ... on Workspace { id } }
      Attributes { Reminder { reminderTime } }
    }
  }
}`,
);
export const reminderCountQuery = gql<number>('{ NotesWithReminders { count } }');

/** A time of 0 sets a reminder without a date. */
export const noteSetReminderMutation = gql<string, { note: string; reminderTime: number }>(
  `mutation ($note: String!, $reminderTime: Float!) {
  noteSetReminder(note: $note, reminderTime: $reminderTime) { result }
}`,
);
export const noteSetReminderOrderMutation = gql<string, { note: string; reminderOrder: number }>(
  `mutation ($note: String!, $reminderOrder: Float!) {
  noteSetReminderOrder(note: $note, reminderOrder: $reminderOrder) { result }
}`,
);
export const setReminderDoneMutation = gql<string, { noteId: string; reminderDoneTime: number }>(
  `mutation ($noteId: String!, $reminderDoneTime: Float!) {
  noteSetReminderDone(note: $noteId, reminderDoneTime: $reminderDoneTime) { result }
}`,
);
export const noteRemoveReminderMutation = gql<string, { noteId: string }>(
  'mutation ($noteId: String!) { noteClearReminder(note: $noteId) { result } }',
);
