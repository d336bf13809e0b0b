import { createContext, type ReactNode, useContext, useMemo, useSyncExternalStore } from 'react';
import { useWindowDimensions } from 'react-native';
import {
  type EdgeInsets,
  SafeAreaProvider as InsetsProvider,
  SafeAreaInsetsContext,
} from 'react-native-safe-area-context';
import { host } from '../base/host';
import { getWindowWithoutKeyboard, useWindowWithoutKeyboard } from './keyboard';

// What the app tells the kit's controls about the window, the device and the download. Their default values are
// what a control sees before, or outside, the providers.

export interface TraitCollection {
  isHorizontalSizeCompact: boolean;
  isVerticalSizeCompact: boolean;
  isExternalKeyboard: boolean;
}
const phone: TraitCollection = {
  isHorizontalSizeCompact: true,
  isVerticalSizeCompact: false,
  isExternalKeyboard: false,
};
export const TraitCollectionContext = createContext({ traitCollection: phone });
export const useTraitCollection = () => useContext(TraitCollectionContext).traitCollection;

const LOWEST_REGULAR = 480;
/** As a phone that lies on its side. */
export const isWindowLow = (): boolean => getWindowWithoutKeyboard().height < LOWEST_REGULAR;

/** Below 600 points a window is compact in width, below 480 in height. The soft keyboard makes no difference. */
export function TraitCollectionProvider({ children }: { children: ReactNode }) {
  const { width, height } = useWindowWithoutKeyboard();
  const isHorizontalSizeCompact = width < 600;
  const isVerticalSizeCompact = height < LOWEST_REGULAR;
  const { onExternalChange, isExternal } = host().keyboard;
  const isExternalKeyboard = useSyncExternalStore(onExternalChange, isExternal);
  const value = useMemo(
    () => ({ traitCollection: { isHorizontalSizeCompact, isVerticalSizeCompact, isExternalKeyboard } }),
    [isHorizontalSizeCompact, isVerticalSizeCompact, isExternalKeyboard],
  );
  return <TraitCollectionContext.Provider value={value}>{children}</TraitCollectionContext.Provider>;
}

export function useIsDeviceLandscape(): boolean {
  const { width, height } = useWindowWithoutKeyboard();
  return width > height;
}

const noInsets: EdgeInsets = { top: 0, right: 0, bottom: 0, left: 0 };
let statusBarHeight = 0;

/**
 * The parts of the window that the system covers. The status bar is the top inset, so a screen keeps clear of one or
 * the other, never of both.
 */
export const useSafeAreaInsets = (): EdgeInsets => useContext(SafeAreaInsetsContext) ?? noInsets;
/** For what the system's bars don't reach, such as a card in the middle of the window. */
export const WithoutSafeArea = ({ isOff = false, children }: { isOff?: boolean; children: ReactNode }) => {
  const insets = useSafeAreaInsets();
  return (
    <SafeAreaInsetsContext.Provider value={isOff ? insets : noInsets}>
      {children}
    </SafeAreaInsetsContext.Provider>
  );
};
export const SafeAreaContext = createContext({ safeAreaInsets: noInsets });
export const getStatusBarHeight = (): number => statusBarHeight;

export function SafeAreaProvider({ children }: { children: ReactNode }) {
  return (
    <InsetsProvider>
      <SafeAreaValue>{children}</SafeAreaValue>
    </InsetsProvider>
  );
}
function SafeAreaValue({ children }: { children: ReactNode }) {
  const safeAreaInsets = useSafeAreaInsets();
  statusBarHeight = safeAreaInsets.top;
  const value = useMemo(() => ({ safeAreaInsets }), [safeAreaInsets]);
  return <SafeAreaContext.Provider value={value}>{children}</SafeAreaContext.Provider>;
}

const FontScaleContext = createContext(1);
/** How much larger than usual the user wants texts. */
export const useFontScale = () => useContext(FontScaleContext);
export function FontScaleProvider({ children }: { children: ReactNode }) {
  const size = useWindowDimensions();
  // The system's font size is read again whenever the window changes, and only then: the browser works out all styles for it.
  // biome-ignore lint/correctness/useExhaustiveDependencies: see above
  const scale = useMemo(() => host().fontScale(), [size]);
  return (
    <FontScaleContext.Provider value={scale}>
      <GrowingIcons most={barFontScale}>{children}</GrowingIcons>
    </FontScaleContext.Provider>
  );
}

/** So large that names would be cut where something stands beside them. */
export const isTypeLarge = (fontScale: number): boolean => fontScale >= 1.5;
export const useIsTypeLarge = () => isTypeLarge(useFontScale());

/** Bars and buttons keep their height, so their texts grow no further than this. */
export const barFontScale = 1.3;
export const useBarScale = () => Math.min(barFontScale, Math.max(1, useFontScale()));

const IconScaleContext = createContext(1);
/** How much larger than written the icons and portraits of a row or button are drawn. */
export const useIconScale = () => useContext(IconScaleContext);
/**
 * Icons and portraits in it grow as the text beside them does: in rows all the way, in bars and buttons up to `most`. They
 * grow as those of bars do wherever nothing else is said.
 */
export function GrowingIcons({
  most = Number.POSITIVE_INFINITY,
  children,
}: {
  most?: number;
  children: ReactNode;
}) {
  const scale = Math.min(most, Math.max(1, useFontScale()));
  return <IconScaleContext.Provider value={scale}>{children}</IconScaleContext.Provider>;
}

export const DevicePerformanceContext = createContext({ isHighPerformingDevice: true });

export const DownSyncState = { FullSyncFast: 0, FullSyncSlow: 1, LimitedSync: 2, Completed: 3 } as const;
export type DownSyncState = (typeof DownSyncState)[keyof typeof DownSyncState];

export interface SyncState {
  downSyncState?: DownSyncState;
  /** The rest of the account still comes down in the background, so counts are not final. */
  shouldShowLimitedSyncUI: boolean;
  syncProgressType: string;
}
export const SyncStateContext = createContext<SyncState>({
  shouldShowLimitedSyncUI: false,
  syncProgressType: 'None',
});

export interface SyncProgress {
  syncPercent?: number;
  backgroundSyncPercent: number;
  adaptiveDownsyncType: string;
  syncProgressType: string;
  /** What comes down can't be stored. */
  isStorageFull?: boolean;
  loading: boolean;
}
export const SyncProgressContext = createContext<SyncProgress>({
  backgroundSyncPercent: 0,
  adaptiveDownsyncType: 'None',
  syncProgressType: 'None',
  loading: true,
});
