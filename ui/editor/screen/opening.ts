/** Reads everything that an editor page needs at the start. */

import { logAndDiscardError } from '../../../core/logger';
import { sleep } from '../../../core/promises';
import type {
  CeSetupConfig,
  NoteHeader,
  NoteTaskGroup,
  PageTexts,
  ResourceDictionary,
} from '../../../pages/editor/protocol';
import { deployment } from '../../../protocol/deployment';
import { markedWordsOf } from '../../../protocol/search';
import { QDRS_NOTE_TITLE_LEN_MAX } from '../../../protocol/service/limits';
import { DEFAULT_NOTE_CONTENT } from '../../../qdml';
import { host } from '../../base/host';
import { takeInAdditionsMutation } from '../../data/additions';
import { dueWords } from '../../data/dateTexts';
import { tagLabelQuery } from '../../data/documents';
import { featuresEnabled } from '../../data/features';
import { type Measurement, MetricName } from '../../data/measurements';
import { getLocaleForCommonEditor, I18NTable, textsOf, translate } from '../../i18n';
import { describe, findWaiting, takenInto } from '../attachments/NoteEditorResourceManager';
import {
  type EditorNote,
  type NewNote,
  noteEditorDataQuery,
  takeDraftMutation,
  type UnsavedDraft,
} from '../documents';
import { measured } from '../session/measured';
import type { NoteEditorManager } from '../session/NoteEditorManager';
import { newSessionID } from '../session/session';
import { TasksDefaultReminderOptions } from '../tasks/reminderOptions';
import { loadTaskGroups } from '../tasks/taskGroups';
import { editorPreferences } from './editorPreferences';
import { headerOf, placeOfNewNote } from './header/noteHeader';

/** The margin at both sides of the text, as in the lists. */
const SIDE_MARGIN = 16;

const text = textsOf('NoteEditor');

export interface Opening {
  session: string;
  /** Absent for a note that isn't made yet. */
  note?: EditorNote;
  text: string;
  title: string;
  header: NoteHeader;
  unsaved?: UnsavedDraft;
  /** Absent where the app has no tasks. */
  taskGroups?: NoteTaskGroup[];
}

export const titleOf = (note: Pick<EditorNote, 'isUntitled' | 'label'>): string =>
  note.isUntitled ? '' : note.label;

/** Null if the tag doesn't exist (any more). Then it isn't shown. */
async function tagOf(id: string) {
  const label = await tagLabelQuery.execute({ id }).catch(() => null);
  return label ? { id, label } : null;
}

export async function openNewNote(
  { container, tags = [], noteContent, label }: NewNote,
  session: string,
): Promise<Opening> {
  // Read them first: if they appeared later, they would push the text down.
  const [parent, ...labels] = await Promise.all([
    container ? placeOfNewNote(container) : null,
    ...tags.map(tagOf),
  ]);
  return {
    session,
    text: noteContent ?? DEFAULT_NOTE_CONTENT,
    title: label ?? '',
    header: headerOf({ parent, tags: labels.filter((tag) => tag !== null) }),
    ...(featuresEnabled.tasks && { taskGroups: [] }),
  };
}

const LONGEST_WAIT_FOR_LEFT_MS = 1500;
/**
 * Adds everything that was still on its way into the note when the app ended. If this happened after the note is open, it
 * would change the text while somebody is writing, and their next save would create a second note.
 */
async function bringInLeft(note: string): Promise<void> {
  const left = logAndDiscardError(takeInAdditionsMutation.execute({ note }), 'Something is still to come');
  await Promise.race([left, sleep(LONGEST_WAIT_FOR_LEFT_MS)]);
}

/** Reads the note after its earlier editors have saved it. Null if its text isn't on the device. */
export async function openNote(
  manager: NoteEditorManager,
  noteID: string,
  parent?: Measurement,
): Promise<Opening | null> {
  const session = newSessionID();
  await measured(
    MetricName.NoteEditorWaitQueue,
    parent,
    Promise.all([manager.whenSaved(noteID), bringInLeft(noteID)]),
  );
  const [note, unsaved, taskGroups] = await Promise.all([
    measured(MetricName.NoteEditorVelloraLoad, parent, noteEditorDataQuery.execute({ id: noteID })),
    takeDraftMutation.execute({ note: noteID, session }),
    featuresEnabled.tasks ? loadTaskGroups(noteID) : undefined,
    measured(MetricName.NoteEditorResourcesLoad, parent, findWaiting(noteID)),
  ]);
  const { content, hash } = note.content;
  const shown = unsaved.text ?? content;
  if (shown === null) return null;
  // The note may have been changed elsewhere. Tell the service on which text the unsaved one is based, so that it notices
  // the conflict.
  await manager.setLastNoteHash(noteID, unsaved.hash ?? hash);
  return {
    session,
    note,
    text: shown,
    title: unsaved.label ?? titleOf(note),
    header: headerOf(note),
    unsaved,
    ...(taskGroups && { taskGroups }),
  };
}

/** Includes files that wait for room at the service, and aren't attachments yet. */
export const descriptorsOf = (note: EditorNote | undefined): ResourceDictionary =>
  Object.fromEntries(
    [...takenInto(note?.content.content ?? ''), ...(note?.attachments ?? []).map(describe)].map((file) => [
      file.hash,
      file,
    ]),
  );

export const isEmpty = (content: string): boolean =>
  !/>\s*[^\s<>][^<>]*<|<(?:qd-media|hr|table)\b/.test(content.slice(content.indexOf('<qd-note')));

/** The page's own texts, and how it writes dates. */
export const pageWords = () => ({ locale: getLocaleForCommonEditor(), texts: pageTexts() });
const pageTexts = (): PageTexts => ({
  body: translate(I18NTable.MainNavigation, 'note'),
  place: text('noteInfoLocation'),
  titlePlaceholder: text('pageTitlePlaceholder'),
  bodyPlaceholder: text('pageBodyPlaceholder'),
  templates: text('formattingPanelTemplates'),
  clip: text('formatBarTabForeignContent'),
  contact: text('formatBarTabContact'),
  tasks: translate(I18NTable.Collections, 'tasks'),
  image: text('noteEditorImageClip'),
  attachment: text('formatBarTabAttachment'),
  encrypted: text('pageEncryptedText'),
  downloadFailed: text('pageAttachmentNotAvailable'),
  uploadFailed: text('pageAttachmentRefused'),
  tryAgain: text('filesRefusedTryAgain'),
  recording: text('noteEditorRecorder'),
  drive: text('insertPanelGoogleDrive'),
  driveFileMissing: text('pageDriveFileMissing'),
  connect: text('pageConnectDrive'),
  reminder: text('objectBarTaskReminder'),
  flagged: text('taskFlagged'),
  taskReminders: Object.fromEntries(
    TasksDefaultReminderOptions().map(({ offset, title }) => [offset, title]),
  ),
  due: dueWords(),
});

const SERVICE = `https://${deployment.serviceHost}`;

export const setupOf = (
  { note, text: qdml, title, header, taskGroups }: Opening,
  {
    viewMode,
    hideKeyboardOnOpen,
    hasTemplateBar,
    fontScale,
    darkmode,
    searchRequest = '',
    sourceOfChange,
  }: {
    viewMode: boolean;
    hideKeyboardOnOpen: boolean;
    hasTemplateBar: boolean;
    fontScale: number;
    darkmode: boolean;
    searchRequest?: string | undefined;
    sourceOfChange?: string | undefined;
  },
  { typebehind, modes } = editorPreferences(),
): CeSetupConfig => ({
  ...modes,
  global: pageWords(),
  rte: {
    active: true,
    autoFocusOnEmpty: !hideKeyboardOnOpen,
    qdml,
    ...(taskGroups && { taskGroups }),
    resources: descriptorsOf(note),
    viewMode,
    eagerContentChanged: true,
    smartScroll: true,
    trackContext: true,
    typebehind,
    imageConfig: { annotate: true, ink: true },
  },
  ...(taskGroups && { task: { editing: true, timezonePickerEnabled: false, sourceOfChange } }),
  noteLayout: { marginLeft: SIDE_MARGIN, marginRight: SIDE_MARGIN, marginTop: 0, useFullWidth: true },
  accentuate: { values: markedWordsOf(searchRequest) },
  templates: { enabled: true, disablePlaceholderButton: hasTemplateBar },
  note: {
    ...header,
    ...(note && { guid: note.id, sourceURL: note.Attributes.Source.sourceURL ?? undefined }),
    newNote: !note,
    title,
    longestTitle: QDRS_NOTE_TITLE_LEN_MAX,
  },
  serviceAddress: { inside: SERVICE, outside: host().resolveAddress(SERVICE) },
  analytics: true,
  env: { client: 'halcyon', platform: 'android', fontScale },
  darkmode,
});
