import { useContext, useEffect, useRef, useState } from 'react';
import { useWindowDimensions } from 'react-native';
import { useLatch } from '../../base/useLatch';
import {
  PromotionID,
  updatePromotionStatus,
  useHasPromotionCount,
  useStopWatchEffectWithNullCondition,
} from '../../data';
import { type TextKey, textsOf } from '../../i18n';
import {
  TooltipContext,
  TooltipLocation,
  useAnyNavigation,
  useIsDeviceLandscape,
  useSafeAreaInsets,
  useSimpleTooltip,
} from '../../kit';
import { PICTURE_HEIGHT } from '../frame/HomeParallaxScrollView';
import { HomeContext } from '../HomeContext';
import { HomeFLEEventLabel, recordHomeFLE } from '../introduction/events';
import { isInView } from './inView';

const text = textsOf('Home');

interface Hint {
  own: string;
  /** The hint that must have been seen in an earlier visit. */
  before: string;
  location: TooltipLocation;
  body: TextKey<'Home'>;
  event: Parameters<typeof recordHomeFLE>[0];
}
const MOST_IN_A_VISIT = 1;
/** If a hint is closed sooner, the user hasn't read it. */
const READING_TIME_MS = 2000;

function useHint({ own, before, location, body, event }: Hint, isSeen: boolean): void {
  const [{ isScrolling, numFleTooltipsShown }, , dispatch] = useContext(HomeContext);
  const isPreview = useAnyNavigation().state.routeName === 'PreviewHomeScreen';
  const wasShown = useHasPromotionCount(own, true);
  const isItsTurn = useHasPromotionCount(before, false);
  const [isVisible, setIsVisible] = useState<boolean | null>(null);
  const shownAt = useRef<number | null>(null);
  const isDue =
    isSeen && !isScrolling && numFleTooltipsShown < MOST_IN_A_VISIT && isItsTurn && !wasShown && !isPreview;
  useSimpleTooltip(location, isDue, {
    body: text(body),
    onShow() {
      recordHomeFLE(event);
      shownAt.current = Date.now();
      setIsVisible(true);
      dispatch({ type: 'SetNumFLETooltipsShown', value: numFleTooltipsShown + 1 });
    },
    onDismiss() {
      shownAt.current = null;
      setIsVisible(false);
    },
  });
  useStopWatchEffectWithNullCondition(isVisible, (elapsed) => {
    if (elapsed >= READING_TIME_MS) void updatePromotionStatus(own);
  });
  const { hideTooltip } = useContext(TooltipContext);
  // Leaving Home closes the hint. Count it as read if it was shown long enough.
  useEffect(
    () => () => {
      if (shownAt.current === null) return;
      hideTooltip(location);
      if (Date.now() - shownAt.current >= READING_TIME_MS) void updatePromotionStatus(own);
    },
    [hideTooltip, location, own],
  );
}

const { HomeIntroduction, homeFLENotesTooltipShown, homeFLEScratchpadTooltipShown } = PromotionID;
const notes: Hint = {
  own: homeFLENotesTooltipShown,
  before: HomeIntroduction,
  location: TooltipLocation.HomeNotesWidget,
  body: 'homeNotesWidgetContextualTooltip',
  event: HomeFLEEventLabel.AllNotesTooltip,
};
const scratchPad: Hint = {
  own: homeFLEScratchpadTooltipShown,
  before: homeFLENotesTooltipShown,
  location: TooltipLocation.HomeScratchPad,
  body: 'homeScratchPadContextualTooltip',
  event: HomeFLEEventLabel.ScratchpadTooltip,
};
const customizeIcon: Hint = {
  own: PromotionID.homeFLECustomizeTooltipShown,
  before: homeFLEScratchpadTooltipShown,
  location: TooltipLocation.HomeCustomizeIcon,
  body: 'homeCustomizeIconContextualTooltip',
  event: HomeFLEEventLabel.CustomizeTooltip,
};

interface WidgetHintProps {
  /** The widget's place, measured from the top of the first one. */
  frame: { y: number; height: number };
}
/**
 * Whether the widget has been in view, and its title is now. The hint points at the title, and mustn't scroll the page back to
 * it while the user reads on.
 */
function useIsTitleInView(
  { y, height }: WidgetHintProps['frame'],
  above: number,
  belowInLandscape: number,
): boolean {
  const [{ scrollOffsetY }] = useContext(HomeContext);
  const window = useWindowDimensions();
  const { top, bottom } = useSafeAreaInsets();
  const below = useIsDeviceLandscape() ? belowInLandscape : 250 + bottom;
  const title = y + PICTURE_HEIGHT + top;
  const wasInView = useLatch(
    height > 0 && isInView(title + height, scrollOffsetY, window.height, { above, below }),
  );
  // Above it there must be room for the hint and the picture's lower edge, and below it for the toolbar.
  const around = { above: 120 + top, below: 150 + bottom };
  return wasInView && isInView(title, scrollOffsetY, window.height, around);
}

/** Hints are separate components, since they are drawn again with every scroll. */
export function NotesHint({ frame }: WidgetHintProps) {
  useHint(notes, useIsTitleInView(frame, 200, 150));
  return null;
}
export function ScratchPadHint({ frame }: WidgetHintProps) {
  useHint(scratchPad, useIsTitleInView(frame, 65, 200));
  return null;
}
export function CustomizeIconHint() {
  useHint(customizeIcon, true);
  return null;
}
