// The one entry to the controls that every screen is built from.

export { useBackHandler, useCloseHandler } from '../base/back';
export { host, isAndroid, setHost } from '../base/host';
export {
  type AnyNavigation,
  type Navigation,
  NavigationContext,
  type RouteParams,
  useAnyNavigation,
  useNavigation,
} from '../base/navigation';
export { createStore } from '../base/store';
export { type Debounced, type DebounceOptions, debounce, useDebounced, useLatest } from '../base/timing';
export { useWork } from '../base/useWork';
export { WebView } from '../base/WebView';
export { animateNextLayout, ExpandableRowLayoutAnimation, towardsEnd, useNativeDriver } from './animation';
export { arrowKeys, focusFirst, sideKeys, weekKeys } from './arrowKeys';
export * from './buttons';
export * from './controls';
export * from './environment';
export { FocusHolder } from './FocusHolder';
export { lock, useFocusOfScreen, useFocusOfSteps, useGoesOn } from './focus';
export * from './frames';
export * from './header';
export * from './icons';
export { KitModal } from './KitModal';
export {
  followWindow,
  HidableView,
  type KeyboardAttachedState,
  KeyboardHidingView,
  KeyboardHidingViewBehavior,
  setKeyboardBars,
  useKeyboardAttached,
  useKeyboardHeight,
  useKeyboardVisible,
  useSoftKeyboard,
  whenNobodyWrites,
} from './keyboard';
export * from './labels';
export * from './lists';
export * from './locations';
export * from './motion';
export * from './overlays';
export * from './pills';
export * from './profile';
export { type BySizeClass, type ResponsiveStyle, useResponsiveStylesheet } from './responsive';
export * from './sheet';
export { configureForTesting, isTesting, testID, testIDs } from './testing';
export * from './text';
export * from './theme';
export {
  getUnderlyingResolvedThemeName,
  ThemeContext,
  type ThemeContextValue,
  ThemeProvider,
  TraitCollectionUIModes,
  useTheme,
} from './theme/ThemeProvider';
export { claimTyping, expectTyping, giveTyping, keepShortcuts, type Typed } from './typedAhead';
export { useKeptPress } from './useKeptPress';
