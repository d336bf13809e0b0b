import { taskFieldNames } from '../../../protocol/tasks';
import { type Answered, gql } from '../../data/client';
import type { TaskFilterField } from '../../data/schemaEnums.generated';

export interface TaskFilter {
  field: TaskFilterField;
  match?: { boolean?: boolean; string?: string; node?: { id: string; type: string } };
  min?: { int: number };
  max?: { int: number };
}
/** Tasks with their notes. Where these lie is only asked for when the list is narrowed down by it. */
export const tasksQuery = gql(`
  query Tasks($filters: [TaskFilter], $withPlaces: Boolean!) {
    TaskList(filters: $filters, sorts: [{ field: dueDate, order: ASC }]) {
      list {
        id label status taskGroupNoteLevelID ${taskFieldNames}
        reminders { id reminderDate reminderDateUIOption dueDateOffset }
        parent {
          id label updated
          noteContentInfo { taskGroupNoteLevelIDs }
          place: parent @include(if: $withPlaces) {
            id
            ... on Notebook { stack { id } parent { id } }
          }
        }
      }
    }
  }
`);
/** Takes the id of the tasks' note. */
export const mayChangeQuery = gql(
  'query ($id: String!) { Note(id: $id) { CommandPolicy { canEditContent } } }',
);
type Answer = Answered<typeof tasksQuery>[number];
/** A task always lies in a note; one whose note isn't there yet isn't shown. */
export type ListedTask = Answer & { parent: NonNullable<Answer['parent']> };
