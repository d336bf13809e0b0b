// The one entry to the controls that every screen is built from.
export { animateNextLayout, ExpandableRowLayoutAnimation, useNativeDriver } from './animation';
export { arrowKeys } from './arrowKeys';
export { useBackHandler, useCloseHandler } from './back';
export * from './buttons';
export * from './controls';
export * from './environment';
export { FocusHolder } from './FocusHolder';
export * from './frames';
export * from './header';
export { host, isAndroid, setHost } from './host';
export * from './icons';
export { KitModal } from './KitModal';
export {
  HidableView,
  type KeyboardAttachedState,
  KeyboardHidingView,
  KeyboardHidingViewBehavior,
  setKeyboardBars,
  useKeyboardAttached,
  useKeyboardVisible,
} from './keyboard';
export * from './labels';
export * from './lists';
export * from './locations';
export * from './motion';
export { type Navigation, NavigationContext, type RouteParams, useNavigation } from './navigation';
export * from './overlays';
export * from './profile';
export { type BySizeClass, type ResponsiveStyle, useResponsiveStylesheet } from './responsive';
export * from './sheet';
export { createStore } from './store';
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
export { type Debounced, type DebounceOptions, debounce, useDebounced, useLatest } from './timing';
