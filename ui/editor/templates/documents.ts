/*
 * Requests for templates: the list asks only for what its rows and the fetching ahead need, while
 * a single template also brings its content, tasks and file details.
 */
import { gql } from '../../data/client';

export const templatesQuery = gql(
  'query Templates { Templates { list { id label outline files { data { url } } } } }',
);
export const templateQuery = gql(`
  query Template($id: String!) {
    Template(id: $id) {
      label content taskGroups
      files { id mime filename width height applicationDataKeys data { url hash size } }
    }
  }
`);
export const createTemplateMutation = gql(`
  mutation CreateTemplate($note: String!, $label: String!, $content: String!, $taskGroups: [JSON!]) {
    templateCreate(note: $note, label: $label, content: $content, taskGroups: $taskGroups) { result }
  }
`);
