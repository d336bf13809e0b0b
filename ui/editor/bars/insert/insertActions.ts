import { toError } from '../../../../core/errors';
import { createLogger } from '../../../../core/logger';
import { leaveForDeviceScreen } from '../../../base/deviceScreen';
import { featuresEnabled, NoteEventEntryPoint, recordClientEvent } from '../../../data';
import { host } from '../../../kit';
import { insertGoogleDriveFileFromPicker } from '../../attachments/drive/driveFiles';
import { insertAttachments, insertImageResources, tellFailedInsertion } from '../../attachments/insertFiles';
import type { InsertPanelItemKind } from '../../panels/InsertPanel';
import type { Editor } from '../../screen/Editor';
import { editOrInsertLink } from '../../screen/links/links';

const logger = createLogger('editor');
const toolBar = NoteEventEntryPoint.ToolBar;

/** What can be inserted. The panel shows an item for each of these and for nothing else. */
const insertActions: Partial<Record<InsertPanelItemKind, (editor: Editor) => void>> = {
  checkbox: ({ page }) => page?.send('insertTodo', toolBar),
  table: ({ page }) => page?.send('insertTable', 2, 3, 'none', undefined, toolBar),
  link: editOrInsertLink,
  codeblock: ({ page }) => page?.send('toggleCodeBlock', toolBar),
  divider: ({ page }) => page?.send('insertHorizontalRule', toolBar),
  googledrive: (editor) =>
    void insertGoogleDriveFileFromPicker(editor).catch((error) =>
      logger.warn('No file was chosen on Google Drive', toError(error)),
    ),
  ...(featuresEnabled.tasks && { task: insertTask }),
};
function insertTask({ page, state: { noteID } }: Editor): void {
  page?.send('insertTask', toolBar);
  const label = 'non-task-kingdom>note';
  recordClientEvent({ category: 'task', action: 'add-task-to-task-note', label, noteGuid: noteID ?? null });
}

/** These cover the note with the device's own choice; the panel stays until something was chosen. */
const pickers: Partial<Record<InsertPanelItemKind, (editor: Editor) => Promise<void>>> = {
  async image(editor) {
    leaveForDeviceScreen();
    const images = await host().imagePicker.openPicker({ maxFiles: 100, mediaType: 'any' });
    if (!images?.length) return;
    record('add-image');
    editor.bars.dismissAllPanels();
    await insertImageResources(editor, images);
  },
  async attachment(editor) {
    leaveForDeviceScreen();
    const files = await host().pickDocuments();
    if (!files.length) return;
    record('add-attachment');
    editor.bars.dismissAllPanels();
    await insertAttachments(editor, files);
  },
};
const record = (action: string) =>
  recordClientEvent({ category: 'note-element-attachment', action, label: 'note>toolbar>insert-menu' });

export const insertableKinds = [
  ...Object.keys(insertActions),
  ...Object.keys(pickers),
] as InsertPanelItemKind[];

export function handleInsertPanelEvent(editor: Editor, { kind }: { kind: InsertPanelItemKind }): void {
  if (!editor.page) return;
  const pick = pickers[kind];
  if (pick) return void pick(editor).catch(tellFailedInsertion);
  editor.bars.dismissAllPanels();
  insertActions[kind]?.(editor);
}
