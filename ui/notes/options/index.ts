// What other lists offer for their things, too.

export { drawnRow } from './drawnRow';
export { addShortcut, isShortcut, removeFromShortcuts } from './shortcuts';
export {
  type LabelQuery,
  ToggleShortcutActionSheetRow,
  ToggleShortcutToastAddText,
  ToggleShortcutToastRemoveText,
} from './ToggleShortcutActionSheetRow';
