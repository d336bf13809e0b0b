/*
 * Defines the requests for what a note has attached: one file by its own id, all files of a note,
 * or only the recognition content of each, with the hash that tells which file it belongs to.
 */
import { gql } from '../../data/client';

/**
 * Both attachment queries share this selection, so a field added here is fetched by the two of
 * them.
 */
const attachment = 'id mime filename width height applicationDataKeys data { url hash size }' as const;

export interface AttachmentRecord {
  id: string;
  mime: string;
  filename: string;
  width: number;
  height: number;
  applicationDataKeys: readonly string[];
  data: { url: string | null; hash: string; size: number };
  /**
   * Absent in the answers of the two attachment queries, as their selection doesn't ask for it.
   */
  recognition?: { content: string | null };
}
export const noteEditorSingleAttachmentQuery = gql(
  `query NoteEditorAttachment($id: String!) { Attachment(id: $id) { ${attachment} } }`,
);
export const noteEditorAllAttachmentsQuery = gql(
  `query NoteEditorAttachments($id: String!) { Note(id: $id) { attachments { ${attachment} } } }`,
);
/** A separate query, since the service may have to be asked for each picture. */
export const noteRecognitionQuery = gql(
  'query NoteRecognition($id: String!) { Note(id: $id) { attachments { data { hash } recognition { content } } } }',
);
