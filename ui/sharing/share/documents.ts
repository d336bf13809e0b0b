/*
 * Holds the queries that tell who has access to a note or notebook, and adds up a note's size. The
 * membership type is taken from a query's answer, so it follows the fields asked for there.
 */
import { type Answered, gql, membershipFields, type noteMembershipQuery } from '../../data';

export const noteShareAttributesQuery = gql(
  'query NoteShareAttributesData($id: String!) { Note(id: $id) { id Attributes { Share { sharedWithBusiness } } } }',
);

export type Membership = Answered<typeof noteMembershipQuery>[number];

const creator = 'creator { id label photoUrl email }';
/** Whose it is, and who has access to it through what it lies in. */
export const noteSurroundingsQuery = gql(`query ($id: String!) {
  Note(id: $id) {
    owner
    syncContexts
    ${creator}
    parent {
      ... on Notebook { label ${membershipFields} parent { label ${membershipFields} } }
      ... on Workspace { label ${membershipFields} }
    }
  }
}`);
export const notebookSurroundingsQuery = gql(
  `query ($id: String!) { Notebook(id: $id) { syncContexts ${creator} parent { label ${membershipFields} } } }`,
);

const noteSizeQuery = gql(`query GetNoteSizeQuery($guid: String!) {
  Note(id: $guid) { id content { size } attachments { id data { size } } }
}`);
/** In bytes, with all its files. */
export async function getNoteAndAttachmentsSize(noteId: string): Promise<number | undefined> {
  const note = await noteSizeQuery.execute({ guid: noteId });
  // A missing size counts as 0, so sizes of 10, none and 5 give 15. Without a note the whole chain
  // is skipped, and the result is `undefined`.
  return note?.attachments.reduce((sum, { data }) => sum + (data.size ?? 0), note.content.size ?? 0);
}
