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
/** Whether the window is as low as that of a phone on its side. */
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
 * The parts of the window that the system covers. The status bar is included in the top inset, so screens should only leave
 * room for one of them.
 */
export const useSafeAreaInsets = (): EdgeInsets => useContext(SafeAreaInsetsContext) ?? noInsets;
/** For elements that the system's bars never cover, such as a card in the middle of the window. */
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
/** The user's font size, relative to the normal one. */
export const useFontScale = () => useContext(FontScaleContext);
export function FontScaleProvider({ children }: { children: ReactNode }) {
  const size = useWindowDimensions();
  // Only read the system's font size when the window has changed, since the browser has to compute all styles for that.
  // biome-ignore lint/correctness/useExhaustiveDependencies: see above
  const scale = useMemo(() => host().fontScale(), [size]);
  return (
    <FontScaleContext.Provider value={scale}>
      <GrowingIcons most={barFontScale}>{children}</GrowingIcons>
    </FontScaleContext.Provider>
  );
}

/** Whether the font is so large that names would be cut if there is something beside them. */
export const isTypeLarge = (fontScale: number): boolean => fontScale >= 1.5;
export const useIsTypeLarge = () => isTypeLarge(useFontScale());

/** Bars and buttons have a fixed height, so their texts don't grow beyond this. */
export const barFontScale = 1.3;
export const useBarScale = () => Math.min(barFontScale, Math.max(1, useFontScale()));

const IconScaleContext = createContext(1);
/** The scale of icons and portraits in this row or button. */
export const useIconScale = () => useContext(IconScaleContext);
/**
 * Makes icons and portraits grow with the text beside them: in rows without a limit, in bars and buttons up to `most`.
 * Elsewhere, they grow as in bars.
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
  /** The account is still being downloaded in the background, so counts may change. */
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
  /** The downloaded data can't be stored. */
  isStorageFull?: boolean;
  loading: boolean;
}
export const SyncProgressContext = createContext<SyncProgress>({
  backgroundSyncPercent: 0,
  adaptiveDownsyncType: 'None',
  syncProgressType: 'None',
  loading: true,
});
