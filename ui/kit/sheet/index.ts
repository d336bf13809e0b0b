export { ActionSheet } from './ActionSheet';
export { BottomSheet, type BottomSheetHandle } from './BottomSheet';
export { PickerSheet } from './PickerSheet';
export {
  ActionSheetButton,
  ActionSheetRow,
  ActionSheetRowContentView,
  ActionSheetRowContentViewDefaultHeight,
  ActionSheetRowTitle,
  ActionSheetSublist,
  ActionSheetSublistRow,
} from './rows';
export type { ActionSheetOption, ActionSheetSection } from './types';
