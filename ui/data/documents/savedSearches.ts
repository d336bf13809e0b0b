/*
 * Holds the requests for saved searches: a list of them, the parts of a single one by its id, and
 * the mutations that create, rename and delete one.
 */
import { gql } from '../client';

/**
 * Brings no search text; that has to be asked for by id.
 */
export const everySavedSearchQuery = gql('{ SavedSearchList { list { id label } } }');
export const savedSearchLabelQuery = gql('query ($id: String!) { SavedSearch(id: $id) { label } }');
export const savedSearchQueryQuery = gql('query ($id: String!) { SavedSearch(id: $id) { query } }');
export const savedSearchQuery = gql('query ($id: String!) { SavedSearch(id: $id) { label query } }');
export const createSavedSearchMutation = gql(
  `mutation ($saveSearchLabel: String!, $saveSearchQuery: String!) {
  savedSearchCreate(label: $saveSearchLabel, query: $saveSearchQuery) { result }
}`,
);
/**
 * Changes the label alone, as no search text is passed.
 */
export const renameSavedSearchMutation = gql(
  `mutation ($savedSearchID: String!, $newLabel: String!) {
  savedSearchSetLabel(search: $savedSearchID, label: $newLabel) { result }
}`,
);
export const deleteSavedSearchMutation = gql(
  'mutation ($savedSearchID: String!) { savedSearchDelete(search: $savedSearchID) { result } }',
);
