import type { ValueOf } from '../../../core/fieldTypes';
import { noteAttributeParams } from '../../../protocol/noteAttributes';
import { DEFAULT_NOTE_CONTENT } from '../../../qdml';
import { type Answered, gql, gqlFromParts } from '../client';
import type { IndexOrderType, NoteFilterField, NoteSortField } from '../schemaEnums.generated';
import { everyItem, type ListResultID } from './shapes';

/** Marks a note as made on a phone. */
export const mobileNoteSource = 'mobile.android';
/** Of notes that other apps have shared into this one. */
export const SHARE_EXTENSION_SOURCE = 'mobile.share.extension';

// -------------------------------------------------------------------------------------------- changes

/** Without a container the note goes into the default notebook; the answer is its id. */
export const createNoteMutation =
  gql(`mutation ($container: String, $untitledNoteLabel: String!, $label: String, $noteContent: String = """${DEFAULT_NOTE_CONTENT}""", $tags: [String!]) {
  noteCreate(container: $container, untitledNoteLabel: $untitledNoteLabel, label: $label, noteContent: $noteContent, tags: $tags, source: "${mobileNoteSource}") { result }
}`);
export const updateNoteSourceMutation = gql(
  'mutation ($note: String!, $source: String!) { noteSetSource(note: $note, source: $source) { success } }',
);
export const updateNoteLabelMutation =
  gql(`mutation ($noteID: String!, $label: String!, $untitledNoteLabel: String!, $additions: [String!]) {
  noteSetLabel(note: $noteID, label: $label, untitledNoteLabel: $untitledNoteLabel, additions: $additions) { success }
}`);
/**
 * Writes the whole text and answers its hash. With `prevNoteHash`, the hash of the text that the change was made on, an
 * edit that came from elsewhere in between isn't written over.
 */
export const updateNoteContentMutation =
  gql(`mutation ($noteID: String!, $noteContent: String!, $prevNoteHash: String, $textBefore: String, $nextActiveAttachments: [String], $additions: [String!]) {
  noteSetContent(note: $noteID, noteContent: $noteContent, prevNoteHash: $prevNoteHash, textBefore: $textBefore, nextActiveAttachments: $nextActiveAttachments, additions: $additions) { result }
}`);
/** Without numbers, the note has no place any more. */
export const updateNoteLocationMutation =
  gql(`mutation ($noteID: String!, $latitude: Float, $longitude: Float, $altitude: Float) {
  noteSetLocation(note: $noteID, latitude: $latitude, longitude: $longitude, altitude: $altitude) { success }
}`);
/** The content class of notes that hold nothing but a business card. */
export const BUSINESS_CARD_CLASS = 'business-card';
/** Makes a business card a regular note. */
export const setContentClassMutation = gql(
  'mutation ($note: String!) { noteSetContentClass(note: $note) { success } }',
);
export const setNoteTaskGroupsMutation =
  gql(`mutation ($noteID: String!, $taskGroups: [TaskGroupInput!]!, $loadedTaskGroups: [TaskGroupInput!]!, $sourceOfChange: String!) {
  inNoteTaskApplyChanges(noteID: $noteID, taskGroupList: $taskGroups, loadedTaskGroupList: $loadedTaskGroups, sourceOfChange: $sourceOfChange, mayBeLate: true) { success }
}`);
/** `result` is the copy's id. It lacks a file that hasn't come from another device in time. */
export const copyNoteMutation = gql(`mutation ($note: String!, $container: String!, $label: String) {
  noteCopy(note: $note, container: $container, label: $label) { result lacksFile }
}`);

type AttributeParams = {
  [K in keyof typeof noteAttributeParams]?: ValueOf<(typeof noteAttributeParams)[K]>;
};
export interface NoteImport extends AttributeParams, Record<string, unknown> {
  untitledNoteLabel: string;
  noteContent: string;
  container?: string;
  label?: string;
  tags?: readonly string[];
  attachments?: readonly Record<string, unknown>[];
  created?: number;
  updated?: number;
  /** The same seed means the same note: a second try changes nothing in it. */
  noteSeed?: string;
}
const graphQLTypes = { string: 'String', number: 'Float', boolean: 'Boolean' };
const importTypes: Record<string, string> = {
  attachments: '[AttachmentImportInfo!]',
  untitledNoteLabel: 'String!',
  noteContent: 'String!',
  container: 'String',
  label: 'String',
  tags: '[String]',
  created: 'Float',
  updated: 'Float',
  noteSeed: 'String',
  ...Object.fromEntries(
    Object.entries(noteAttributeParams).map(([name, type]) => [name, graphQLTypes[type]]),
  ),
};
const listOf = (write: (name: string, type: string) => string) =>
  Object.entries(importTypes)
    .map(([name, type]) => write(name, type))
    .join(', ');
export const noteImportMutation = gqlFromParts<{ noteID: string; attachmentHashes: string[] }, NoteImport>(
  `mutation (${listOf((name, type) => `$${name}: ${type}`)}) {
  noteImport(${listOf((name) => `${name}: $${name}`)}) { noteID attachmentHashes }
}`,
);
export const noteDeleteMutation = gql(
  'mutation ($noteID: String!) { noteDelete(note: $noteID) { success } }',
);
export const noteRestoreMutation = gql(
  `mutation RestoreNote($note: String!, $isForWords: Boolean) {
    noteRestore(note: $note, isForWords: $isForWords) { success }
  }`,
);
export const noteExpungeMutation = gql(
  'mutation ($noteID: String!) { noteExpunge(note: $noteID) { success } }',
);

export const unsentChangesQuery = gql('{ UnsentChanges { nodes isSetAside } }');
export const discardRefusedMutation = gql(
  'mutation DiscardRefused($mutationID: String!) { refusedMutationDiscard(mutationID: $mutationID) { success } }',
);

// -------------------------------------------------------------------------------------------- one note

export const noteLabelQuery = gql('query ($id: String!) { Note(id: $id) { label } }');
export const noteInTrashQuery = gql('query ($id: String!) { Note(id: $id) { inTrash } }');
export const noteNameQuery = gql('query ($id: String!) { Note(id: $id) { label isUntitled snippet } }');
/** What a row of a list shows of its note; with searched words the snippet is a passage that has them. */
export const noteRowQuery =
  gql(`query NoteRow($id: String!, $isTasksFeatureEnabled: Boolean!, $searched: [String!]) {
  Note(id: $id) {
    label
    isUntitled
    snippet(around: $searched)
    thumbnailUrl
    created
    updated
    deleted
    inTrash
    shareCount
    shortcut { id }
    Attributes { Reminder { reminderTime reminderOrder reminderDoneTime } Share { shareDate } }
    tags { label }
    taskUserSettingsForDefaultNote @include(if: $isTasksFeatureEnabled) { id }
    tasksCompleted: descendentTasks(status: "completed") @include(if: $isTasksFeatureEnabled) { count }
    tasksTotal: descendentTasks @include(if: $isTasksFeatureEnabled) { count }
  }
}`);
export type NoteRow = Answered<typeof noteRowQuery>;
/** A drawing says what it is, so that every app lets it be drawn on. */
export const HANDWRITING_KEY = 'quilldex.handwriting';
/** A page that the camera has found, unlike a photo, which has the same file name. */
export const SCAN_KEY = 'quilldex.scan';
export const noteFilesQuery = gql(
  'query NoteFiles($id: String!) { Note(id: $id) { attachments { mime filename applicationDataKeys } } }',
);
export const notePermissionQuery = gql(`query ($id: String!) {
  Note(id: $id) {
    CommandPolicy {
      canCreateTag
      canDuplicate
      canEditContent
      canEditLabel
      canEmail
      canExpunge
      canMove
      canMoveToTrash
      canRestoreFromTrash
      canShare
      canSharePublicly
      canTag
      canUpdateMetadata
    }
  }
}`);
export type NotePermissions = Answered<typeof notePermissionQuery>;
export const movedNoteQuery = gql(
  'query MovedNote($id: String!, $isLink: Boolean) { movedNote(note: $id, isLink: $isLink) }',
);
/** What the menu of a note's options needs to know of it. */
export const noteOptionsQuery = gql(`query NoteOptions($id: String!) {
  Note(id: $id) { label inTrash shareCount Attributes { Reminder { reminderTime reminderOrder reminderDoneTime } } }
}`);
export const noteTagsCountQuery = gql(
  'query ($id: String!) { Note(id: $id) { tags { id } } }',
  (tags: ListResultID[]) => tags.length,
);
export const noteNotebookLabelQuery = gql(
  'query ($id: String!) { Note(id: $id) { parent { ... on Notebook { label } } } }',
);
/** A text for the note that new tasks go to. */
export const noteIsDefaultTaskNoteQuery = gql(
  `query ($id: String!, $isTasksFeatureEnabled: Boolean!) {
  Note(id: $id) { taskUserSettingsForDefaultNote @include(if: $isTasksFeatureEnabled) { id } }
}`,
);

// -------------------------------------------------------------------------------------------- lists

export type NoteSort = { field: NoteSortField; order: IndexOrderType };
export interface NoteFilter {
  field: NoteFilterField;
  match?: { boolean?: boolean; string?: string; node?: { id: string; type: string } };
  min?: { int: number };
  max?: { int: number };
}
interface NoteListVariables extends Record<string, unknown> {
  sorts: readonly NoteSort[];
  filters: readonly NoteFilter[];
}
export interface NotePageVariables extends NoteListVariables {
  pageInfo: { pageSize: number; startKey: string | null };
}
/** One page and the keys of those around it; the last page has no next key. */
export const notesQuery = gql(
  `query Notes($sorts: [NoteSort], $filters: [NoteFilter], $pageInfo: IndexPageInfo) {
  NoteList(sorts: $sorts, filters: $filters, pageInfo: $pageInfo) {
    list { id label updated }
    numPriorItems
    numRemainingItems
    prevPageKey
    nextPageKey
    updateNumber
  }
}`,
);
export type NotePage = Answered<typeof notesQuery>;
export const notesQueryNoPagination = gql(
  `query ($sorts: [NoteSort], $filters: [NoteFilter]) {
  NoteList(sorts: $sorts, filters: $filters, ${everyItem}) { count list { id label updated } }
}`,
);
/** The notes that changed last. */
export const notesQueryPaged = gql(
  `query ($pageSize: Float!) {
  NotesNotInTrash(orderBy: updated, pageInfo: { pageSize: $pageSize }) { count list { id label updated } }
}`,
);
export const notesInNotebookQuery =
  gql(`query ($notebookId: String!, $orderBy: NotesInParentOrderBy, $reverseOrder: Boolean) {
  NotesInParent(parent: $notebookId, orderBy: $orderBy, reverseOrder: $reverseOrder, ${everyItem}) {
    list { id label updated }
  }
}`);
export const notesCountQuery = gql('{ NotesNotInTrash { count } }');
export const notesInTrashCountQuery = gql('{ NotesInTrash { count } }');
export const notebookChildrenCountQuery = gql('query ($id: String!) { Notebook(id: $id) { childrenCount } }');
/** With what those without a title go by. */
export const namesInTrashQuery = gql(
  `{ NotesInTrash(${everyItem}) { list { id label isUntitled snippet } } }`,
);
export const notesForExpungeQuery = gql(`{ NotesInTrash(${everyItem}) { list { id label } } }`);
