import { gql } from '../client';

/** A source is null when it leads nowhere; stacks come with their notebooks. */
export const shortcutsQuery = gql(`{
  ShortcutList(sorts: { field: sortOrder, order: ASC }) {
    count
    list { id sortOrder source { id type ... on Stack { notebooks { id type label } } } }
  }
}`);
/** `weight` is a rank behind the last shortcut's `sortOrder`. */
export const shortcutCreateMutation = gql(
  'mutation ($source: String!, $weight: String!) { shortcutCreate(source: $source, weight: $weight) { result } }',
);
export const shortcutRemoveMutation = gql('mutation ($id: String!) { shortcutRemove(id: $id) { success } }');
