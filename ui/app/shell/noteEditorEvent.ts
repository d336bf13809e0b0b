import { host } from '../../base/host';

/** What other screens ask of the note that is open below them. */
export const NoteEditorExternalEventTypes = {
  FOCUS_EDIT_MODE: 'focusEditorEditMode',
  NO_FOCUS_EDIT_MODE: 'noFocusEditorEditMode',
  BLUR: 'blur',
} as const;
export type NoteEditorExternalEventType =
  (typeof NoteEditorExternalEventTypes)[keyof typeof NoteEditorExternalEventTypes];

const NoteEditorExternalEventKey = 'NoteEditorEvent';

export const sendNoteEditorEvent = (type: NoteEditorExternalEventType): void =>
  host().events.emit(NoteEditorExternalEventKey, { type });
export const onNoteEditorEvent = (
  listener: (event: { type: NoteEditorExternalEventType }) => void,
): (() => void) => host().events.on(NoteEditorExternalEventKey, listener);
