import type { BlockChanges } from '../../qdml';
import { gql } from '../data/client';

export interface EditorAttachment {
  id: string;
  mime: string;
  filename: string;
  width: number;
  height: number;
  data: { url: string | null; hash: string; size: number };
}
export interface EditorNote {
  id: string;
  label: string;
  isUntitled: boolean;
  deleted: number | null;
  parent: { id: string; label: string } | null;
  tags: { id: string; label: string }[];
  content: { content: string | null; hash: string };
  CommandPolicy: { canEditContent: boolean; canEditLabel: boolean };
  attachments: EditorAttachment[];
}
export const noteEditorDataQuery = gql<EditorNote, { id: string }>(`
  query NoteEditorData($id: String!) {
    Note(id: $id) {
      id
      label
      isUntitled
      deleted
      parent { id label }
      tags { id label }
      content { content hash }
      CommandPolicy { canEditContent canEditLabel }
      attachments { id mime filename width height data { url hash size } }
    }
  }
`);
export const noteCheckForUpdatesMutation = gql<{ didUpdate: boolean; isOffline: boolean }, { id: string }>(`
  mutation NoteCheckForUpdates($id: String!) {
    noteCheckForUpdates(id: $id, fetchContent: true) { didUpdate isOffline }
  }
`);
export const keepDraftMutation = gql<
  boolean,
  { note: string; baseHash: string; baseText?: string; changes: BlockChanges }
>(`
  mutation KeepDraft($note: String!, $baseHash: String!, $baseText: String, $changes: JSON!) {
    noteKeepDraft(note: $note, baseHash: $baseHash, baseText: $baseText, changes: $changes) { isKept }
  }
`);
export const dropDraftMutation = gql<boolean, { note: string; revision: number; hash: string }>(`
  mutation DropDraft($note: String!, $revision: Float!, $hash: String!) {
    noteDropDraft(note: $note, revision: $revision, hash: $hash) { success }
  }
`);
export const saveDraftMutation = gql<boolean, { note: string }>(`
  mutation SaveDraft($note: String!) {
    noteSaveDraft(note: $note) { success }
  }
`);
export const refusedMutationsQuery = gql<{ mutationName: string; mutationJsonArgs: string }[]>(
  '{ RefusedMutations { mutationName mutationJsonArgs } }',
);
