/*
 * Turns what the user taps in the format bar and its panels into commands for the page and into
 * panels that open or close. Each handler takes the editor and the payload of one event, and sends
 * nothing while there is no page. A plain format goes straight to the page through the formats
 * table; the other choices open a further panel, edit a link or send a command with a value.
 * Formatting commands end with the toolbar as entry point. Where a handler also closes panels, the
 * order of the two steps matters.
 */
import type {
  CommonEditorFontFamily,
  CommonEditorHeading,
  CommonEditorHighlight,
  CommonEditorListStyle,
  CommonEditorTableVerticalAlignment,
} from '../../../pages/editor/protocol';
import type { DismissOptions } from '../../app/shell/noteEditorEvent';
import { NoteEventEntryPoint } from '../../data';
import { EditorPanel } from '../panels/EditorPanel';
import { FormattingPanelAction } from '../panels/FormattingPanel';
import type { TableDeletePanelAction, TableInsertPanelAction } from '../panels/tablePanels';
import type { Editor } from '../screen/Editor';
import { editOrInsertLink } from '../screen/links/links';
import { emitItem, FormattingPanelModalOwner } from './events';
import { type Format, formats, isFormat } from './formats';
import { FormattingBarItemKind as Kind } from './kinds';

const toolBar = NoteEventEntryPoint.ToolBar;

/**
 * Kinds that open a panel, which need the caret in the text first. A kind that is missing here is
 * handled at once, even if the body has no focus.
 */
const panelKinds: readonly Kind[] = [
  Kind.InsertPanel,
  Kind.MicrotemplatePanel,
  Kind.FormattingPanel,
  Kind.HighlightPanel,
  Kind.ColorPanel,
  Kind.ListPanel,
];

interface FormatBarPayload {
  kind?: Kind;
  touchX?: number;
  options?: DismissOptions & { tabName?: string };
}
/**
 * The order of the steps counts: first the caret, then the position, then plain formats, then the
 * rest. For example, 'bold' is a key of formats, so it sends toggleBoldface and never reaches the
 * switch, while 'link' is none and does. A kind known to neither, such as 'divider', does nothing.
 */
export function handleFormatBarEvent(editor: Editor, { kind, touchX, options }: FormatBarPayload): void {
  const { page, bars } = editor;
  if (!page || !kind) return;
  // The same event is handled again once the caret is back. Returning here, before the position is
  // sent, keeps a delayed event from sending it twice.
  if (panelKinds.includes(kind) && !editor.state.isBodyFocused)
    return editor.withCaret(() => handleFormatBarEvent(editor, { kind, touchX, options }));
  if (touchX) emitItem(FormattingPanelModalOwner, { kind: 'update-position', touchX });
  if (isFormat(kind)) {
    page.send(formats[kind].call, toolBar);
    return;
  }
  // This may be undefined if no context has been reported. The formatting panel needs just the
  // paragraph, whereas highlight, colour and list also need its value; otherwise the tap is
  // ignored.
  const { paragraph } = bars.currentContext?.context ?? {};
  switch (kind) {
    case Kind.ClosePanel:
      bars.dismissAllPanels(options);
      break;
    case Kind.InsertPanel:
      bars.showPanelOrPopover(EditorPanel.Insert, true);
      break;
    case Kind.MicrotemplatePanel:
      bars.showPanelOrPopover(EditorPanel.Microtemplate, true);
      break;
    case Kind.FormattingPanel:
      if (paragraph) bars.showPanelOrPopover(EditorPanel.Formatting, true);
      break;
    case Kind.HighlightPanel:
      if (paragraph?.value) bars.showPanelOrPopover(EditorPanel.Highlight, true);
      break;
    case Kind.ColorPanel:
      if (paragraph?.value) bars.showPanelOrPopover(EditorPanel.Color, true);
      break;
    case Kind.ListPanel:
      if (paragraph?.value) bars.showPanelOrPopover(EditorPanel.List, true);
      break;
    case Kind.Link:
      editOrInsertLink(editor);
      break;
    case Kind.SelectFormatTab:
      // An event without a tab name resets the name to an empty string instead of keeping the
      // former one.
      bars.currentObjectBarTabName = options?.tabName ?? '';
      break;
    case Kind.RefreshContext:
      bars.contextChanged();
      break;
  }
}

/**
 * Actions of the formatting panel that lead to another panel. They pass false to
 * showPanelOrPopover, where the bar's own buttons pass true.
 */
const subPanels: Partial<Record<FormattingPanelAction, EditorPanel>> = {
  headerstyle: EditorPanel.SemanticStyle,
  fontfamily: EditorPanel.FontFamily,
  fontcolor: EditorPanel.Color,
  highlight: EditorPanel.Highlight,
};

export function handleFormattingPanelEvent(
  editor: Editor,
  { action }: { action: FormattingPanelAction },
): void {
  const { page, bars } = editor;
  if (!page) return;
  const panel = subPanels[action];
  if (isFormat(action)) page.send(formats[action].call, toolBar);
  else if (panel) bars.showPanelOrPopover(panel, false);
  else if (action === FormattingPanelAction.Link) editOrInsertLink(editor);
}

/**
 * The page's names for list styles differ from the keys of formats: 'ul' becomes 'unorderedlist',
 * whose call is insertUnorderedList.
 */
const listFormats: Partial<Record<CommonEditorListStyle, Format>> = {
  todolist: 'checklist',
  ul: 'unorderedlist',
  ol: 'orderedlist',
};
export function handleListPanelEvent(
  { page, bars }: Editor,
  { list }: { list: CommonEditorListStyle },
): void {
  const format = listFormats[list];
  // An unmapped style returns before anything is closed, so the panel stays as it is.
  if (!page || !format) return;
  bars.dismissAllPanels();
  page.send(formats[format].call, toolBar);
}

/**
 * A null highlight is passed on to the page as it is, not skipped.
 */
export const handleHighlightPanelEvent = (
  { page }: Editor,
  { highlight }: { highlight: CommonEditorHighlight | null },
): void => page?.send('setHighlight', highlight, toolBar);

export const handleFontColorEvent = ({ page }: Editor, { color }: { color: string | null }): void =>
  page?.send('setForeColor', color, toolBar);

export const handleFontFamilyEvent = (
  { page }: Editor,
  { fontFamily }: { fontFamily: CommonEditorFontFamily },
): void => page?.send('setFontFamily', fontFamily, toolBar);

interface StylePayload {
  kind: 'apply-style' | 'style-options' | 'update-style' | 'reset-style';
  semanticStyle: CommonEditorHeading;
  title?: string;
}
export function handleSemanticStylePanelEvent({ page, bars }: Editor, payload: StylePayload): void {
  const { kind, semanticStyle, title } = payload;
  if (!page) return;
  if (kind === 'apply-style') page.send('setHeading', semanticStyle, toolBar);
  else if (kind === 'style-options') {
    // The options panel is about one style, so that style is set before the panel is shown.
    bars.setHeadingOptions(semanticStyle, title);
    bars.showPanelOrPopover(EditorPanel.SemanticStyleOptions, false);
  }
}

const styleCommands = {
  'apply-style': 'setHeading',
  'update-style': 'updateHeading',
  'reset-style': 'resetHeading',
} as const;
export function handleSemanticStyleOptionsPanelEvent(
  { page, bars }: Editor,
  { kind, semanticStyle }: StylePayload,
): void {
  // Besides ignoring the kind, this narrows the type to the three keys of styleCommands, so the
  // lookup below can't miss.
  if (!page || kind === 'style-options') return;
  page.send(styleCommands[kind], semanticStyle, toolBar);
  bars.previousPanel();
}

/** Closes the panel first, so that the change is visible. */
function beginTableChange({ page, bars }: Editor) {
  bars.dismissAllPanels();
  page?.send('setViewMode', false);
  return page;
}
export function handleTableInsertPanelEvent(
  editor: Editor,
  { action }: { action: TableInsertPanelAction },
): void {
  const page = beginTableChange(editor);
  // The page takes a flag for the side: 'left' sends true and 'right' sends false. Rows work
  // alike, with true for 'top'.
  if (action === 'left' || action === 'right') page?.send('insertTableColumn', action === 'left', toolBar);
  else if (action === 'top' || action === 'bottom') page?.send('insertTableRow', action === 'top', toolBar);
}
const deletions = {
  columns: 'deleteTableColumns',
  rows: 'deleteTableRows',
  table: 'deleteTable',
} as const;
export function handleTableDeletePanelEvent(
  editor: Editor,
  { action }: { action: TableDeletePanelAction },
): void {
  // The panels close even if there is no page or the action has no command.
  const page = beginTableChange(editor);
  const command = deletions[action];
  if (command) page?.send(command, toolBar);
}

export const handleTableCellColorPanelEvent = ({ page }: Editor, { color }: { color: string | null }): void =>
  page?.send('setTableCellColor', color, toolBar);

export const handleTableAlignmentPanelEvent = (
  { page }: Editor,
  { action }: { action: CommonEditorTableVerticalAlignment },
): void => page?.send('setTableVerticalAlignment', action, toolBar);
