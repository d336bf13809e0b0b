/*
 * Works out how a list and its chosen item share the window, and hands the result down through a
 * context. Window width, size class and navigation state feed each render, while the measured
 * detail width, the full-width choice and the toast flag are state that consumers set through the
 * context. A change of size class is dealt with during rendering, before the layout values are
 * derived from it. Without the provider, consumers get defaults whose setters do nothing.
 */
import { createContext, type ReactNode, useCallback, useMemo, useState } from 'react';
import { LayoutAnimation, useWindowDimensions } from 'react-native';
import { useTraitCollection } from '../../kit';
import { useNavigationState } from '../navigation/controller';
import { getNavigationData, isNoteInEditMode } from '../shell/appTree';
import { splitViewMasterWidthForContainerWidth } from './width';

interface SplitViewBar {
  masterViewWidth: number;
  detailViewWidth: number;
  setDetailViewWidth(width: number): void;
  /** Whether the screen on top can show a list and an item side by side. */
  isMasterFullWidth: boolean;
  /** Whether the chosen item covers the list. */
  isDetailFullWidth: boolean;
  setIsDetailFullWidth(isFull: boolean): void;
  isBottomBarSplit: boolean;
  isInEditMode: boolean;
  isHorizCompact: boolean;
  isVertCompact: boolean;
  /** Whether a screen over the main ones shows the toasts. */
  shouldShowToastInModal: boolean;
  setShouldShowToastInModal(inModal: boolean): void;
}
export const SplitViewBarContext = createContext<SplitViewBar>({
  masterViewWidth: 0,
  detailViewWidth: 0,
  setDetailViewWidth() {},
  isMasterFullWidth: true,
  isDetailFullWidth: false,
  setIsDetailFullWidth() {},
  isBottomBarSplit: false,
  isInEditMode: false,
  isHorizCompact: false,
  isVertCompact: false,
  shouldShowToastInModal: false,
  setShouldShowToastInModal() {},
});

/** Played before the chosen note takes the whole width, or gives it back. */
export const ExpandCollapseLayoutAnimation = LayoutAnimation.create(300, 'easeInEaseOut', 'opacity');

/**
 * Compared with the name of the main stack's top route. Under a route that isn't listed, the
 * bottom bar isn't split and narrowing the window keeps no note in front.
 */
const splitting = new Set(['NoteList', 'WorkChatList', 'Space']);

export function SplitViewBarProvider({ children }: { children: ReactNode }) {
  const { width } = useWindowDimensions();
  const { isHorizontalSizeCompact, isVerticalSizeCompact } = useTraitCollection();
  const [detailViewWidth, setDetailViewWidth] = useState(0);
  const [isFullWidth, setIsFullWidth] = useState(false);
  const [shouldShowToastInModal, setShouldShowToastInModal] = useState(false);
  const top = useNavigationState((tree) => getNavigationData(tree).mainStackRoutes.at(-1));
  const isMasterFullWidth = splitting.has(top?.name ?? '');
  const isInEditMode = useNavigationState(isNoteInEditMode);

  // If the window becomes too narrow while a note is being edited, the note stays in front of its list.
  const [narrowed, setNarrowed] = useState({ isCompact: isHorizontalSizeCompact, keptOver: '' });
  // Setting state while rendering makes React render again before the children, so they don't see
  // the old layout at the new size. Storing the new size class makes this condition false, which
  // ends the repetition.
  if (narrowed.isCompact !== isHorizontalSizeCompact) {
    const isKept = isHorizontalSizeCompact && isMasterFullWidth && isInEditMode;
    setNarrowed({ isCompact: isHorizontalSizeCompact, keptOver: isKept ? top!.key : '' });
    setIsFullWidth(false);
  }
  // An explicit choice also ends the kept state, so passing false in a narrow window brings the
  // list back.
  const setIsDetailFullWidth = useCallback((isFull: boolean) => {
    setIsFullWidth(isFull);
    setNarrowed(({ isCompact }) => ({ isCompact, keptOver: '' }));
  }, []);

  const masterViewWidth = splitViewMasterWidthForContainerWidth(width);
  // With the note kept over route k1, pushing k2 makes this false in a narrow window, and going
  // back to k1 makes it true again.
  const isDetailFullWidth = isHorizontalSizeCompact ? narrowed.keptOver === top?.key : isFullWidth;
  const value = useMemo<SplitViewBar>(
    () => ({
      masterViewWidth,
      detailViewWidth,
      setDetailViewWidth,
      isMasterFullWidth,
      isDetailFullWidth,
      setIsDetailFullWidth,
      isBottomBarSplit: !isHorizontalSizeCompact && isMasterFullWidth && !isDetailFullWidth,
      isInEditMode,
      isHorizCompact: isHorizontalSizeCompact,
      isVertCompact: isVerticalSizeCompact,
      shouldShowToastInModal,
      setShouldShowToastInModal,
    }),
    [
      setIsDetailFullWidth,
      masterViewWidth,
      detailViewWidth,
      isMasterFullWidth,
      isDetailFullWidth,
      isInEditMode,
      isHorizontalSizeCompact,
      isVerticalSizeCompact,
      shouldShowToastInModal,
    ],
  );
  return <SplitViewBarContext.Provider value={value}>{children}</SplitViewBarContext.Provider>;
}
