/*
 * Carries out the choices of the insert panel, and tells which of them can be offered. Kinds fall
 * into two tables: simple ones, for which the panel is closed before they run, and those that ask
 * the user something first and look after the panel themselves. The latter open a camera, picker,
 * dialog or other screen, then pass what they get to the insertion functions. The list of kinds
 * comes from the same tables, so an item without an action isn't offered.
 */
import { toError } from '../../../../core/errors';
import { createLogger } from '../../../../core/logger';
import { CameraCaptureMode } from '../../../app/shell/NewNoteNavigation';
import { getAttachmentsFromPageCamera, type PageCameraResults } from '../../../app/shell/pageCamera';
import { pickPhotos } from '../../../app/shell/pickPhotos';
import { leaveForDeviceScreen } from '../../../base/deviceScreen';
import { featuresEnabled, NoteEventEntryPoint, recordClientEvent } from '../../../data';
import { I18NTable, translate } from '../../../i18n';
import { host, showToast } from '../../../kit';
import { checkAndRequestPermission } from '../../../services/permissions/devicePermissions';
import { insertGoogleDriveFileFromPicker } from '../../attachments/drive/driveFiles';
import {
  bookmarkCaret,
  insertAttachments,
  insertDrawing,
  insertImageResources,
} from '../../attachments/insertFiles';
import { tellFailedInsertion } from '../../attachments/refusedFiles';
import { EditorPanel } from '../../panels/EditorPanel';
import { InsertPanelItemKind } from '../../panels/InsertPanel';
import type { Editor } from '../../screen/Editor';
import { editOrInsertLink } from '../../screen/links/links';

const logger = createLogger('editor');
const toolBar = NoteEventEntryPoint.ToolBar;
const fromMenu = 'note>toolbar>insert-menu';
/**
 * The label is left out altogether if there is none, rather than sent as undefined.
 */
const record = (action: string, label?: string) =>
  recordClientEvent({ category: 'note-element-attachment', action, ...(label && { label }) });
/**
 * Begins a log line with the note it concerns; a note that has no id yet appears as [new].
 */
const about = ({ state, titleInPage }: Editor) => `[${state.noteID ?? 'new'}] ${titleInPage} ->`;

async function captureImagesViaCamera(editor: Editor, isFromPanel: boolean): Promise<void> {
  // Reads page and canEdit when it is called, not now, since either may change while the camera is
  // open.
  const allowInput = () => editor.page?.send('setActiveContent', editor.state.canEdit);
  editor.page?.send('setActiveContent', false);
  let pages: PageCameraResults | null;
  try {
    pages = await getAttachmentsFromPageCamera(editor.navigation.push, CameraCaptureMode.Auto);
  } catch (error) {
    logger.error(`Unable to getAttachments from page camera: ${about(editor)}`, toError(error));
    // The finally block still runs after this return, so a failed camera doesn't leave the page
    // without input.
    return;
  } finally {
    allowInput();
  }
  // Null means that no pictures came back. The insert panel is shown again only if the camera was
  // started from it.
  if (!pages) {
    // The camera has covered the text, which closes the panel.
    if (isFromPanel) editor.withCaret(() => editor.bars.showPanelOrPopover(EditorPanel.Insert, true));
    return;
  }
  editor.bars.dismissAllPanels();
  record('create-camera', toolBar);
  editor.considerRating((appRater) => appRater.triggerForCameraAttach());
  await insertImageResources(editor, pages.toAttachments());
}

async function showImagePicker(editor: Editor): Promise<void> {
  // Does nothing until photos are chosen, so the finally block can call it even if the user
  // cancels or the picker fails.
  let end = () => {};
  let bookmark: string | undefined;
  // Adding many photos takes minutes. If the user goes on writing, the photos still go to the place where they were wanted.
  const onChosen = () => {
    // Without a page the bookmark stays undefined, and the photos are inserted without one.
    bookmark = editor.page && bookmarkCaret(editor.page);
    end = editor.files.beginUpload();
  };
  try {
    const images = await pickPhotos({ maxFiles: 100, mediaType: 'any', onChosen });
    if (!images.length) return;
    record('add-image', fromMenu);
    editor.considerRating((appRater) => appRater.triggerForFileAttach());
    editor.bars.dismissAllPanels();
    // The await is needed: without it, the upload would be marked as ended at once, and a failed
    // insertion would miss the catch.
    await insertImageResources(editor, images, bookmark);
  } catch (error) {
    tellFailedInsertion(error);
  } finally {
    end();
  }
}

async function showDocumentPicker(editor: Editor): Promise<void> {
  leaveForDeviceScreen();
  try {
    const files = await host().pickDocuments();
    // Cancelling leaves the panel open, because it is closed only after this check.
    if (!files.length) return;
    record('add-attachment', fromMenu);
    editor.bars.dismissAllPanels();
    await insertAttachments(editor, files);
    // Comes after the insertion, so a failed one doesn't count towards asking for a rating.
    editor.considerRating((appRater) => appRater.triggerForFileAttach());
  } catch (error) {
    tellFailedInsertion(error);
  }
}

function startRecording({ audio, bars }: Editor): void {
  // Without a recorder bar nothing happens, and the panel stays open.
  if (!audio.recorderBar) return;
  bars.dismissAllPanels();
  audio.recorderBar.startRecording();
  record('add-audio', toolBar);
}

function openInk(editor: Editor): void {
  const { page, session } = editor;
  if (!page || !session) return;
  record('create-new-handwriting');
  editor.navigation.push('InkStack', {
    isNewNote: false,
    // Passed as a function, so the session's make runs only when the ink screen asks for the id.
    // Opening the screen doesn't call it here.
    noteId: () => session.make(),
    insertResource: (id, addition) => insertDrawing(editor, id, addition),
  });
}

type Action = (editor: Editor) => void;
/** The panel only has items for these. */
const insertActions: Partial<Record<InsertPanelItemKind, Action>> = {
  checkbox: ({ page }) => page?.send('insertTodo', toolBar),
  // The undefined keeps the fourth place, so that the entry point arrives as the fifth argument.
  table: ({ page }) => page?.send('insertTable', 2, 3, 'none', undefined, toolBar),
  link: editOrInsertLink,
  codeblock: ({ page }) => page?.send('toggleCodeBlock', toolBar),
  divider: ({ page }) => page?.send('insertHorizontalRule', toolBar),
  // The catch stands before the then, so writing goes on after success, cancellation and failure
  // alike.
  googledrive: (editor) =>
    void insertGoogleDriveFileFromPicker(editor)
      .catch((error) => {
        logger.warn('Google Drive can’t be reached', toError(error));
        showToast({ data: translate(I18NTable.Errors, 'error_No_Network'), position: 'bottom' });
      })
      // After a cancelled sign-in, nothing else would restore the caret.
      .then(() => editor.goOnWriting()),
  ...(featuresEnabled.tasks && { task: insertTask }),
};
/**
 * Being a function declaration, it is hoisted, so the table above can refer to it while the module
 * loads.
 */
function insertTask({ page, state: { noteID } }: Editor): void {
  page?.send('insertTask', toolBar);
  const label = 'non-task-kingdom>note';
  recordClientEvent({ category: 'task', action: 'add-task-to-task-note', label, noteGuid: noteID ?? null });
}
/** These may return nothing if the user cancels. Then the panel stays open. */
const choices: Partial<Record<InsertPanelItemKind, (editor: Editor, isFromPanel: boolean) => void>> = {
  contact: ({ page }) => page?.send('showContactDialog', true),
  // The camera itself asks for the permission, and says what is missing.
  camera: (editor, isFromPanel) => void captureImagesViaCamera(editor, isFromPanel),
  image: (editor) => void checkAndRequestPermission('photos', () => void showImagePicker(editor)),
  attachment: (editor) => void showDocumentPicker(editor),
  audiorecording: startRecording,
  ink: openInk,
};

/** Leaves out everything that the device can't do. */
export function insertableKinds(): InsertPanelItemKind[] {
  // Worked out on each call, from what the host offers at that time.
  const isMissing: Partial<Record<InsertPanelItemKind, boolean>> = {
    camera: !host().CameraView,
    audiorecording: !host().audio.canRecord,
  };
  // Keeps the order of InsertPanelItemKind. A kind must be in one of the tables and not be
  // missing: without a CameraView, 'camera' is in choices but still drops out. The task kind is in
  // neither table when its feature is off.
  return Object.values(InsertPanelItemKind).filter(
    (kind) => (kind in insertActions || kind in choices) && !isMissing[kind],
  );
}

/** A new note may begin with something from the panel without opening that. */
export function handleInsertPanelEvent(
  editor: Editor,
  { kind, isFromPanel = true }: { kind: InsertPanelItemKind; isFromPanel?: boolean },
): void {
  if (!editor.page) return;
  // Choices come first and return early, so the panel isn't closed for them here.
  const choose = choices[kind];
  if (choose) return choose(editor, isFromPanel);
  // Checked before closing, so a kind without an action leaves the panel alone.
  if (!insertActions[kind]) return;
  editor.bars.dismissAllPanels();
  insertActions[kind](editor);
}
