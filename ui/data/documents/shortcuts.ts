import { gql } from '../client';
import type { ListResult, ListResultID } from './shapes';

export interface ListedShortcut extends ListResultID {
  sortOrder: string;
  /** Null when it leads nowhere; of a stack with its notebooks. */
  source: (ListResult & { notebooks?: ListResult[] }) | null;
}
const shortcuts = (source: string) =>
  gql<{ count: number; list: ListedShortcut[] }>(`{
  ShortcutList(sorts: { field: sortOrder, order: ASC }) { count list { id sortOrder source { ${source} } } }
}`);
export const shortcutsQuery = shortcuts('id type ... on Stack { notebooks { id type } }');
export const shortcutsQueryWithoutStackedNotebooks = shortcuts('id type');
/** `weight` is a rank behind the last shortcut's `sortOrder`. */
export const shortcutCreateMutation = gql<string, { source: string; weight: string }>(
  'mutation ($source: String!, $weight: String!) { shortcutCreate(source: $source, weight: $weight) { result } }',
);
export const shortcutRemoveMutation = gql<boolean, { id: string }>(
  'mutation ($id: String!) { shortcutRemove(id: $id) { success } }',
);
