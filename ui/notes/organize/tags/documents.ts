import { gql } from '../../../data';

export const tagInNotes = gql('query ($id: String!) { Note(id: $id) { tags { id label } } }');
/** All tags by name, to tell whether one is taken. */
export const TagListQueryLabels = gql(
  'query TagListLabels { TagList(sorts: { field: label, order: ASC }) { list { id type label } } }',
);
