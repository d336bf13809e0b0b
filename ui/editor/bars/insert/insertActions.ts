import { NoteEventEntryPoint } from '../../../data';
import type { InsertPanelItemKind } from '../../panels/InsertPanel';
import type { Editor } from '../../screen/Editor';
import { editOrInsertLink } from '../../screen/links/links';

const toolBar = NoteEventEntryPoint.ToolBar;

/** What can be inserted. The panel shows an item for each of these and for nothing else. */
const insertActions: Partial<Record<InsertPanelItemKind, (editor: Editor) => void>> = {
  checkbox: ({ page }) => page?.send('insertTodo', toolBar),
  table: ({ page }) => page?.send('insertTable', 2, 3, 'none', undefined, toolBar),
  link: editOrInsertLink,
  codeblock: ({ page }) => page?.send('toggleCodeBlock', toolBar),
  divider: ({ page }) => page?.send('insertHorizontalRule', toolBar),
};
export const insertableKinds = Object.keys(insertActions) as InsertPanelItemKind[];

export function handleInsertPanelEvent(editor: Editor, { kind }: { kind: InsertPanelItemKind }): void {
  if (!editor.page) return;
  editor.bars.dismissAllPanels();
  insertActions[kind]?.(editor);
}
