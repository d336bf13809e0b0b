/*
 * Asks for one notebook's label and offline mark by id.
 */
import { gql } from '../../data';

export const notebookInfoQuery = gql('query ($id: String!) { Notebook(id: $id) { label markedForOffline } }');
