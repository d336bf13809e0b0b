import { Dimensions } from 'react-native';
import {
  type DismissOptions,
  NoteEditorExternalEventTypes,
  type PanelKind,
  requestPanel,
  sendNoteEditorEvent,
} from '../../app/shell/noteEditorEvent';

/** `owner` is what the tour has opened its note with. */
export const openPanel = (owner: string, panel: PanelKind): void =>
  // In a wide window the panel stands over the place of a touch.
  requestPanel({ owner, panel, touchX: Dimensions.get('window').width / 2 });
export const closePanel = (owner: string, options?: DismissOptions): void =>
  requestPanel({ owner, panel: 'ClosePanel', options });

/** The note that is open can be written in, with the keyboard. */
export const focusEditor = (): void => sendNoteEditorEvent(NoteEditorExternalEventTypes.FOCUS_EDIT_MODE);
