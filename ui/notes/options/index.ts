// What other lists offer for their things, too.

export { createNoteListOptionSections } from './createNoteListOptionSections';
export { drawnRow } from './drawnRow';
export { NoConnectionActionSheetRow } from './NoConnectionActionSheetRow';
export { NoteListNavigationButtons } from './NoteListNavigationButtons';
export { NoteListPreviewOptionPicker } from './NoteListPreviewOptionPicker';
export { NoteListReminderOptionPicker } from './NoteListReminderOptionPicker';
export { NoteListSortOptionPicker } from './NoteListSortOptionPicker';
export { NoteListSortOptionType } from './noteSorting';
export { SortOptionPicker } from './SortOptionPicker';
export { addShortcut, isShortcut, removeFromShortcuts } from './shortcuts';
export { getSortObject, type SortedScreen } from './sortObject';
export {
  type LabelQuery,
  ToggleShortcutActionSheetRow,
  ToggleShortcutToastAddText,
  ToggleShortcutToastRemoveText,
} from './ToggleShortcutActionSheetRow';
export { tellOf } from './tellOf';
export {
  OptionsForNoteKey,
  OriginOverflowType,
  useShowOptionsForNote,
} from './useShowOptionsForNote';
