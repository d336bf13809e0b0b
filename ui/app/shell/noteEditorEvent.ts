import { host } from '../../base/host';

/** Requests from other screens to the open note below them. */
export const NoteEditorExternalEventTypes = {
  FOCUS_EDIT_MODE: 'focusEditorEditMode',
  NO_FOCUS_EDIT_MODE: 'noFocusEditorEditMode',
  BLUR: 'blur',
} as const;
export type NoteEditorExternalEventType =
  (typeof NoteEditorExternalEventTypes)[keyof typeof NoteEditorExternalEventTypes];

export interface DismissOptions {
  enableToolbar?: boolean;
  revealKeyboardAfterPanelDismissal?: boolean;
}
export type PanelKind = 'InsertPanel' | 'FormattingPanel' | 'ListPanel' | 'MicrotemplatePanel';
/** Opens a panel, or closes those that are open. */
interface PanelRequest {
  /** The `formattingBarOwner` with which the note was opened. Other notes ignore the request. */
  owner: string;
  panel: PanelKind | 'ClosePanel';
  touchX?: number;
  options?: DismissOptions | undefined;
}

const NoteEditorExternalEventKey = 'NoteEditorEvent';
const PanelRequestKey = 'NoteEditorPanel';

export const sendNoteEditorEvent = (type: NoteEditorExternalEventType): void =>
  host().events.emit(NoteEditorExternalEventKey, { type });
export const onNoteEditorEvent = (
  listener: (event: { type: NoteEditorExternalEventType }) => void,
): (() => void) => host().events.on(NoteEditorExternalEventKey, listener);

export const requestPanel = (request: PanelRequest): void => host().events.emit(PanelRequestKey, request);
export const onPanelRequest = (listener: (request: PanelRequest) => void): (() => void) =>
  host().events.on(PanelRequestKey, listener);
