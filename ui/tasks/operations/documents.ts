/*
 * Holds the GraphQL documents with which tasks, their groups and their reminders are read and
 * written. Most are fixed texts for `gql`. Creating and updating a task take part of their text
 * from `fields.ts`, so that both follow the one list of chosen fields; they go through
 * `gqlFromParts`, with the types of answer and variables given by hand.
 */
import { gql, gqlFromParts } from '../../data/client';
import type { TaskStatus } from '../../data/schemaEnums.generated';
import { chosenArguments, chosenVariables } from './fields';
import type { ChosenChanges } from './types';

export { taskUserSettingsQuery } from '../../data/documents';

export const taskGroupCreateMutation = gql(`
  mutation CreateTaskGroupMutation($noteID: String!, $taskGroupNoteLevelIDs: [String!]!) {
    taskGroupUpsertInNoteContentInfo(noteID: $noteID, taskGroupNoteLevelIDs: $taskGroupNoteLevelIDs) { result }
  }
`);
/** Answers the group of a note that gets its new tasks, which is made if needed. Null if the note's text must come first. */
export const taskGroupForNewTasksMutation = gql(`
  mutation TaskGroupForNewTasks($noteID: String!) {
    taskGroupForNewTasks(noteID: $noteID) { taskGroupNoteLevelID }
  }
`);
export const taskGroupCreateDefaultTaskNoteUpsertMutation = gql(`
  mutation TaskGroupCreateDefaultTaskNoteUpsert($defaultTaskNoteLabel: String!, $noteContent: String!) {
    taskGroupCreateDefaultTaskNoteUpsert(defaultTaskNoteLabel: $defaultTaskNoteLabel, noteContent: $noteContent) {
      result { taskGroupID defaultTaskNoteID }
    }
  }
`);

/**
 * Must agree with the variables in the text below by hand. The four named here are required there,
 * too, as their `!` says.
 */
type NewTask = ChosenChanges & {
  container: string;
  taskGroupNoteLevelID: string;
  label: string;
  sortWeight: string;
};
/**
 * The inserted parts need no comma before them, as GraphQL reads commas as blanks. A boolean field
 * called `flag` would add `$flag: Boolean` to the variables and `flag: $flag` to the arguments.
 */
export const taskCreateMutation = gqlFromParts<string, NewTask>(`
  mutation TaskCreate(
    $container: String!, $taskGroupNoteLevelID: String!, $label: String!, $sortWeight: String!
    ${chosenVariables('TaskCreate')}
  ) {
    taskCreate(
      container: $container, taskGroupNoteLevelID: $taskGroupNoteLevelID, label: $label, sortWeight: $sortWeight
      ${chosenArguments}
    ) { result }
  }
`);
/**
 * Needs the group in the new note as well as the note itself, so the group's id has to be known
 * before the move.
 */
export const taskMoveMutation = gql(`
  mutation TaskMove($id: String!, $destNoteID: String!, $destTaskGroupNoteLevelID: String!) {
    taskMove(task: $id, destNoteID: $destNoteID, destTaskGroupNoteLevelID: $destTaskGroupNoteLevelID) { result }
  }
`);
export const taskWeightMutation = gql(`
  mutation TaskUpdate($id: String!, $sortWeight: String) { taskUpdate(task: $id, sortWeight: $sortWeight) { success } }
`);
type TaskChanges = ChosenChanges & {
  id: string;
  sortWeight?: string;
  label?: string;
  status?: TaskStatus;
};
/**
 * Everything but the id may be left out, and GraphQL then treats the argument as not given, which
 * differs from null. `saveTask` sends just `id` and `status` this way. The name passed to
 * `chosenVariables` becomes the prefix of types such as `TaskUpdate_status`, so it has to fit the
 * mutator.
 */
export const taskUpdateMutation = gqlFromParts<boolean, TaskChanges>(`
  mutation TaskUpdateFields(
    $id: String!, $sortWeight: String, $label: String, $status: TaskUpdate_status
    ${chosenVariables('TaskUpdate')}
  ) {
    taskUpdate(
      task: $id, sortWeight: $sortWeight, label: $label, status: $status
      ${chosenArguments}
    ) { success }
  }
`);
export const taskDeleteMutation = gql(
  'mutation TaskDeleteMutation($id: String!) { taskDelete(task: $id) { success } }',
);

export const reminderCreateMutation = gql(`
  mutation CreateReminder(
    $dueDateOffset: Float, $reminderDate: Float
    $reminderDateUIOption: ReminderCreate_reminderDateUIOption, $source: String!
  ) {
    reminderCreate(
      dueDateOffset: $dueDateOffset, reminderDate: $reminderDate
      reminderDateUIOption: $reminderDateUIOption, source: $source
    ) { result }
  }
`);
/**
 * The option has a type of its own for each mutator, so the variables can't be copied unchanged
 * from the creation above.
 */
export const reminderUpdateMutation = gql(`
  mutation UpdateReminder(
    $id: String!, $dueDateOffset: Float, $reminderDate: Float
    $reminderDateUIOption: ReminderUpdate_reminderDateUIOption
  ) {
    reminderUpdate(
      reminder: $id, dueDateOffset: $dueDateOffset, reminderDate: $reminderDate
      reminderDateUIOption: $reminderDateUIOption
    ) { result }
  }
`);
export const reminderDeleteMutation = gql(
  'mutation ReminderDelete($id: String!) { reminderDelete(reminder: $id) { success } }',
);

export const noteTaskGroupsQuery = gql(`
  query NoteTaskGroupsQuery($id: String!) {
    Note(id: $id) { taskGroups { noteLevelID tasks { id sortWeight } } }
  }
`);
/**
 * `takeOver` uses this to learn whether a task still exists: a not-found error means it is gone,
 * while an answer or another error leaves its draft alone.
 */
export const taskParentsQuery = gql(
  'query TaskParentsQuery($id: String!) { Task(id: $id) { taskGroupNoteLevelID parent { id } } }',
);
/**
 * Observed while the question about refused words is open. A null label ends that question, as the
 * task is gone.
 */
export const taskLabelQuery = gql('query ($id: String!) { Task(id: $id) { label } }');
export const tasksCreatorsQuery = gql(
  '{ TaskList { list { id user: creator { email id label name photoUrl } } } }',
);
export const noteQuery = gql('query ($id: String!) { Note(id: $id) { id inTrash } }');
