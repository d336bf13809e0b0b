import { isNotFoundError } from '../../core/errors';
import type { BlockChanges } from '../../qdml';
import { gql } from '../data/client';
import { mobileNoteSource } from '../data/documents';
import type { AttachmentRecord } from './attachments/documents';

/** A notebook may lie in a space, a note in either. */
export interface NotePlace {
  id: string;
  label: string;
  type: string;
  parent?: { id: string; label: string } | null;
}
export interface EditorNote {
  id: string;
  label: string;
  isUntitled: boolean;
  created: number;
  deleted: number | null;
  inTrash: boolean;
  parent: NotePlace | null;
  tags: { id: string; label: string }[];
  content: { content: string | null; hash: string };
  CommandPolicy: { canEditContent: boolean; canEditLabel: boolean; canShare: boolean };
  Attributes: {
    contentClass: string | null;
    Source: { source: string | null; sourceURL: string | null };
    Reminder: {
      reminderTime: number | null;
      reminderOrder: number | null;
      reminderDoneTime: number | null;
    } | null;
  };
  attachments: AttachmentRecord[];
}
export const noteEditorDataQuery = gql(`
  query NoteEditorData($id: String!) {
    Note(id: $id) {
      id
      label
      isUntitled
      created
      deleted
      inTrash
      parent { id label type ... on Notebook { parent { id label } } }
      tags { id label }
      content { content hash }
      CommandPolicy { canEditContent canEditLabel canShare }
      Attributes {
        contentClass
        Source { source sourceURL }
        Reminder { reminderTime reminderOrder reminderDoneTime }
      }
      attachments { id mime filename width height applicationDataKeys data { url hash size } }
    }
  }
`);
/** After that, the user is told that the text isn't here. */
export const LONGEST_WAIT_FOR_TEXT_MS = 8000;
export const LONGEST_WAIT_IN_DOWNLOAD_MS = 30_000;
export const noteCheckForUpdatesMutation = gql(`
  mutation NoteCheckForUpdates($id: String!) {
    noteCheckForUpdates(id: $id, fetchContent: true) { didUpdate isOffline }
  }
`);
/** Whether somebody or something else leads to the note: people, its public page, Shortcuts, Home. */
export const isNoteUsedQuery = gql(
  `query IsNoteUsed($id: String!) {
    Note(id: $id) {
      allMemberships { count }
      ownMemberships { count }
      shortcut { id }
      contentHandler { id }
      Attributes { Share { shareDate } }
    }
  }`,
  (note: {
    allMemberships: { count: number };
    ownMemberships: { count: number };
    shortcut: object | null;
    contentHandler: readonly object[];
    Attributes: { Share: { shareDate: number | null } | null };
  }) =>
    note.allMemberships.count > note.ownMemberships.count ||
    note.shortcut !== null ||
    note.contentHandler.length > 0 ||
    note.Attributes.Share?.shareDate != null,
);
/** A separate query, since this is known long before a large text. */
export const noteHeadQuery = gql(
  'query NoteHead($id: String!) { Note(id: $id) { id label isUntitled parent { id label } } }',
);
/** Also true for a note in the trash. */
export async function isNoteThere(id: string): Promise<boolean> {
  try {
    await noteHeadQuery.execute({ id });
    return true;
  } catch (error) {
    if (isNotFoundError(error)) return false;
    throw error;
  }
}
export const noteConflictQuery = gql(
  'query NoteConflictData($id: String!) { Note(id: $id) { conflictBackups { list { id inTrash } } } }',
);
export const noteUnlinkConflictMutation = gql(`
  mutation noteUnlinkConflictBackup($note: String!, $conflictNote: String!) {
    noteUnlinkConflictBackup(note: $note, conflictNote: $conflictNote) { success }
  }
`);
/** What a new note begins with. */
export interface NewNote {
  /** The default notebook when absent. */
  container?: string;
  tags?: readonly string[];
  label?: string;
  noteContent?: string;
}
export type NoteBeginning = Pick<NewNote, keyof NewNote> & {
  noteContent: string;
  untitledNoteLabel: string;
  session: string;
  owner?: number;
};
/** Creates the note of an editor's session. A repeated call returns the same note. */
export const beginNoteMutation = gql(`
  mutation BeginNote($container: String, $tags: [String!], $label: String, $noteContent: String!, $untitledNoteLabel: String!, $session: String!, $owner: Float) {
    noteCreate(container: $container, tags: $tags, label: $label, noteContent: $noteContent, untitledNoteLabel: $untitledNoteLabel, noteSeed: $session, owner: $owner, source: "${mobileNoteSource}") { result }
  }
`);

export interface DraftTitle {
  label: string;
  untitledNoteLabel: string;
  revision: number;
}
export type DraftRecord = {
  session: string;
  owner?: number;
  /** Absent as long as the note isn't made. */
  note?: string;
  /** The title for a new note, if this one is gone by the time it is saved. */
  label?: string;
  newNote?: Record<string, unknown>;
  /** The hash of the text on which the changes are based, if that is known to be saved. */
  baseHash?: string;
  baseText?: string;
  changes?: BlockChanges;
  title?: DraftTitle;
  /** The ids of additions that these changes contain. They don't have to be kept separately any more. */
  additions?: readonly string[];
};
export const keepDraftMutation = gql(`
  mutation KeepDraft($session: String!, $owner: Float, $note: String, $label: String, $newNote: JSON, $baseHash: String, $baseText: String, $changes: JSON, $title: JSON, $additions: [String!]) {
    noteKeepDraft(session: $session, owner: $owner, note: $note, label: $label, newNote: $newNote, baseHash: $baseHash, baseText: $baseText, changes: $changes, title: $title, additions: $additions) { isKept }
  }
`);
export type SavedDraft = { session: string; note: string; revision?: number; hash?: string; title?: number };
export const dropDraftMutation = gql(`
  mutation DropDraft($session: String!, $note: String!, $revision: Float, $hash: String, $title: Float) {
    noteDropDraft(session: $session, note: $note, revision: $revision, hash: $hash, title: $title) { success }
  }
`);
export const saveDraftMutation = gql(`
  mutation SaveDraft($session: String!) {
    noteSaveDraft(session: $session) { success }
  }
`);
/** Text that an earlier editor couldn't save, and that this session takes over. */
export interface UnsavedDraft {
  text: string | null;
  /** The hash of the saved text on which it is based. The note may have another text by now. */
  hash: string | null;
  label: string | null;
}
/** Files that the service has no room for yet. */
export const noteWaitingFilesQuery = gql(
  'query NoteWaitingFiles($id: String!) { NoteWaitingFiles(note: $id) { id url hash mime filename size } }',
);
export const takeDraftMutation = gql(`
  mutation TakeDraft($note: String!, $session: String!) {
    noteTakeDraft(note: $note, session: $session) { text hash label }
  }
`);
export const refusedMutationsQuery = gql(`{
  RefusedMutations {
    mutationID errorName isKept
    noteText { note hash hashBefore } noteFile { note filename stagedBlobID }
  }
}`);
