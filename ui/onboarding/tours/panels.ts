import { Dimensions } from 'react-native';
import { NoteEditorExternalEventTypes, sendNoteEditorEvent } from '../../app/shell/noteEditorEvent';
import type { DismissOptions } from '../../editor/bars/EditorBars';
import { emitItem } from '../../editor/bars/events';
import { FormattingBarItemKind } from '../../editor/bars/kinds';

export type PanelKind = 'InsertPanel' | 'FormattingPanel' | 'ListPanel' | 'MicrotemplatePanel';

/** `owner` is what the tour has opened its note with: no other note answers. */
export const openPanel = (owner: string, panel: PanelKind): void =>
  // In a wide window the panel stands over the place of a touch.
  emitItem(owner, { kind: FormattingBarItemKind[panel], touchX: Dimensions.get('window').width / 2 });
export const closePanel = (owner: string, options?: DismissOptions): void =>
  emitItem(owner, { kind: FormattingBarItemKind.ClosePanel, options });

/** The note that is open can be written in, with the keyboard. */
export const focusEditor = (): void => sendNoteEditorEvent(NoteEditorExternalEventTypes.FOCUS_EDIT_MODE);
