/*
 * Holds the two queries behind the note's details: one for all that the rows show, one for the
 * text alone.
 */
import { gql } from '../../data';

export const noteInfoQuery = gql(`query NoteInfo($id: String!) {
  Note(id: $id) {
    label
    isUntitled
    snippet
    created
    updated
    inTrash
    CommandPolicy { canEditContent }
    creator { ... on Profile { label } }
    Attributes {
      Editor { author lastEditedBy }
      Source { sourceURL }
      Location { latitude longitude }
    }
    content { size }
    attachments { data { size url } }
  }
}`);
/**
 * Kept apart because the text can be large: the query above asks for its size only, and this one
 * runs when words are counted or a note is exported.
 */
export const noteTextQuery = gql('query NoteText($id: String!) { Note(id: $id) { content { content } } }');
