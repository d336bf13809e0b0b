import { createContext, type ReactNode, use, useMemo, useRef } from 'react';
import type { ViewStyle } from 'react-native';
import { useEffectSafeNavMethods } from '../base/navigationMethods';
import { useIsInternetReachable } from '../data/lifecycle';
import {
  type Measurement,
  MetricName,
  useBeginMeasurement,
  useLoadStartedMeasurement,
} from '../data/measurements';
import { loadingLineStyle, type Navigation, useFontScale, useTheme } from '../kit';
import { scaledHeight } from './heights';

/** What all rows of one list share. */
interface NoteListRowsCommon extends Pick<Navigation, 'getParam' | 'setParams'> {
  /** List and note stand side by side. */
  isSplitMounted: boolean;
  isInternetReachable: boolean;
  searchHighlightTerms: readonly string[];
  rowStyles: { lineStyle: ViewStyle };
  firstNoteLoadedMeasurement?: Measurement;
}
const noTerms: readonly string[] = [];
export const NoteListRowsCommonContext = createContext<NoteListRowsCommon>({
  isSplitMounted: false,
  isInternetReachable: false,
  searchHighlightTerms: noTerms,
  getParam: <T,>(_: string, fallback?: T) => fallback as T,
  setParams() {},
  rowStyles: { lineStyle: {} },
});

interface Props {
  isSplitMounted?: boolean;
  searchHighlightTerms?: readonly string[];
  children: ReactNode;
}
export function NoteListRowsCommonProvider({
  isSplitMounted = false,
  searchHighlightTerms = noTerms,
  children,
}: Props) {
  const { shimmerColorPrimary } = useTheme().loadingState;
  const lineHeight = scaledHeight(loadingLineStyle.height, useFontScale());
  const { getParam, setParams } = useEffectSafeNavMethods();
  const isInternetReachable = useIsInternetReachable() === true;
  const loadStarted = useLoadStartedMeasurement(MetricName.NoteListLoadStart);
  const firstNoteLoadedMeasurement = useBeginMeasurement(MetricName.NoteLoaded, loadStarted);
  const value = useMemo(
    (): NoteListRowsCommon => ({
      isSplitMounted,
      isInternetReachable,
      searchHighlightTerms,
      getParam,
      setParams,
      rowStyles: {
        lineStyle: { ...loadingLineStyle, height: lineHeight, backgroundColor: shimmerColorPrimary },
      },
      firstNoteLoadedMeasurement,
    }),
    [
      isSplitMounted,
      isInternetReachable,
      searchHighlightTerms,
      getParam,
      setParams,
      lineHeight,
      shimmerColorPrimary,
      firstNoteLoadedMeasurement,
    ],
  );
  return <NoteListRowsCommonContext.Provider value={value}>{children}</NoteListRowsCommonContext.Provider>;
}

const NoteListRowsShouldSubscribeContext = createContext(true);
/** Says whether rows may subscribe to their notes. Until then they show what the list itself knows. */
export const NoteListRowsShouldSubscribeProvider = ({
  rowsShouldSubscribe,
  children,
}: {
  rowsShouldSubscribe: boolean;
  children: ReactNode;
}) => (
  <NoteListRowsShouldSubscribeContext.Provider value={rowsShouldSubscribe}>
    {children}
  </NoteListRowsShouldSubscribeContext.Provider>
);
/** Once a row has subscribed, it stays so: what it shows never disappears again. */
export function useShouldNoteListRowsSubscribe(): boolean {
  const isFollowing = useRef(false);
  // After that it no longer reads the context, so that a fling doesn't redraw rows that already have their note.
  isFollowing.current ||= use(NoteListRowsShouldSubscribeContext);
  return isFollowing.current;
}
