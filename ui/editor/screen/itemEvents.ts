/*
 * Passes a tap in a bar or panel to the function that handles it. The event names its sender by an
 * owner string; the editor's bars know which string belongs to which role, and the table here
 * knows the handler of each role. The payload travels through unchecked, so the match of owner and
 * role is what ties it to the right type.
 */
import {
  handleFontColorEvent,
  handleFontFamilyEvent,
  handleFormatBarEvent,
  handleFormattingPanelEvent,
  handleHighlightPanelEvent,
  handleListPanelEvent,
  handleSemanticStyleOptionsPanelEvent,
  handleSemanticStylePanelEvent,
  handleTableAlignmentPanelEvent,
  handleTableCellColorPanelEvent,
  handleTableDeletePanelEvent,
  handleTableInsertPanelEvent,
} from '../bars/formatEvents';
import { handleInsertPanelEvent } from '../bars/insert/insertActions';
import {
  handleContactObjectBarEvent,
  handleForeignContentObjectBarEvent,
  handleGenericAttachmentObjectBarEvent,
  handleImageObjectBarEvent,
  handleLinkObjectBarEvent,
  handlePDFObjectBarEvent,
  handleRichlinkObjectBarEvent,
} from '../bars/objects/objectEvents';
import { handleTableObjectBarEvent } from '../bars/objects/tableEvents';
import { handleTaskObjectBarEvent } from '../bars/objects/taskEvents';
import type { OwnerRole } from '../bars/owners';
import type { Editor } from './Editor';

/** The editor's reactions to taps in its bars and panels. If a role is missing, this doesn't compile. */
const handlers = {
  formattingBar: handleFormatBarEvent,
  formattingPanel: handleFormattingPanelEvent,
  highlightPanel: handleHighlightPanelEvent,
  colorPanel: handleFontColorEvent,
  fontFamilyPanel: handleFontFamilyEvent,
  insertPanel: handleInsertPanelEvent,
  listPanel: handleListPanelEvent,
  semanticStylePanel: handleSemanticStylePanelEvent,
  semanticStylePanelOptions: handleSemanticStyleOptionsPanelEvent,
  tableInsertPanel: handleTableInsertPanelEvent,
  tableDeletePanel: handleTableDeletePanelEvent,
  tableCellColorPanel: handleTableCellColorPanelEvent,
  tableAlignmentPanel: handleTableAlignmentPanelEvent,
  foreignContentObjectBar: handleForeignContentObjectBarEvent,
  genericAttachmentObjectBar: handleGenericAttachmentObjectBarEvent,
  imageObjectBar: handleImageObjectBarEvent,
  linkObjectBar: handleLinkObjectBarEvent,
  pdfObjectBar: handlePDFObjectBarEvent,
  contactObjectBar: handleContactObjectBarEvent,
  tableObjectBar: handleTableObjectBarEvent,
  taskObjectBar: handleTaskObjectBarEvent,
  richlinkObjectBar: handleRichlinkObjectBarEvent,
  // The one entry that ignores the payload: every tap from this panel opens the gallery.
  microtemplatePanel: (editor) => editor.openTemplateGallery(),
} satisfies Record<OwnerRole, (editor: Editor, payload: never) => void>;

/**
 * Looks for the role whose owner string equals the given one and calls its handler once. An owner
 * that matches no role is ignored without an error or a log entry.
 */
export function handleCustomItemEvent(editor: Editor, owner: string, payload: unknown): void {
  // Read from the editor at each event rather than kept, so the strings compared are those its
  // bars hold now.
  const { owners } = editor.bars;
  // A for-in loop yields plain strings, hence the casts to OwnerRole. The keys come in the order
  // of the table, and the first match ends the search.
  for (const role in handlers)
    if (owners[role as OwnerRole] === owner) {
      // The handlers take different payloads, and never is the one type that fits them all. The
      // compiler can't notice a wrong payload here, so a new sender has to send what its role's
      // handler expects.
      handlers[role as OwnerRole](editor, payload as never);
      return;
    }
}
