import { gql } from '../client';
import type { ById, ListResultID, ListResultWithLabel } from './shapes';

export const everySavedSearchQuery = gql<ListResultWithLabel[]>('{ SavedSearchList { list { id label } } }');
export const savedSearchListQuery = gql<ListResultID[], { savedSearchLabel?: string }>(
  `query ($savedSearchLabel: String) {
  SavedSearchList(filters: { field: label, match: { string: $savedSearchLabel } }) { list { id } }
}`,
);
export const savedSearchLabelQuery = gql<string, ById>(
  'query ($id: String!) { SavedSearch(id: $id) { label } }',
);
export const savedSearchQueryQuery = gql<string, ById>(
  'query ($id: String!) { SavedSearch(id: $id) { query } }',
);
export const savedSearchQuery = gql<{ label: string; query: string }, ById>(
  'query ($id: String!) { SavedSearch(id: $id) { label query } }',
);
export const createSavedSearchMutation = gql<string, { saveSearchLabel: string; saveSearchQuery: string }>(
  `mutation ($saveSearchLabel: String!, $saveSearchQuery: String!) {
  savedSearchCreate(label: $saveSearchLabel, query: $saveSearchQuery) { result }
}`,
);
export const renameSavedSearchMutation = gql<string, { savedSearchID: string; newLabel: string }>(
  `mutation ($savedSearchID: String!, $newLabel: String!) {
  savedSearchSetLabel(search: $savedSearchID, label: $newLabel) { result }
}`,
);
export const deleteSavedSearchMutation = gql<string, { savedSearchID: string }>(
  'mutation ($savedSearchID: String!) { savedSearchDelete(search: $savedSearchID) { result } }',
);
