/** Tells people who knew the drawer before it was rearranged what has changed, the first time they open it. */
import { useContext, useEffect, useRef } from 'react';
import { useNavigator } from '../../app/navigation/controller';
import { AppConfigContext } from '../../app/shell/AppConfig';
import { currentFlow, type FlowId, Flows, forceCloseFlow, next } from '../../base/onboardingFlow';
import {
  PromotionID,
  updatePromotionStatus,
  useHasSeenPromotion,
  useIsBusinessUser,
  useWasUserCreatedBeforeDate,
} from '../../data';
import {
  ModalPresenterContext,
  NavAllNotesBasicUserTooltip,
  NavAllNotesTooltip,
  NavSettingsTooltip,
  seenTooltip,
  TooltipContext,
  TooltipLocation,
  useLatest,
} from '../../kit';
import type { UseFlow } from './flow';

/**
 * Months count from zero, so this is 9 March 2021 in local time.
 */
const REARRANGED = new Date(2021, 2, 9);
const DRAWER_OPENS_MS = 300;
const { NavAllNotes, SettingsIcon } = TooltipLocation;
const { NavNotesTooltipShown, NavSettingsTooltipShown } = PromotionID;

/**
 * Holds what both tours share: when they are due, how a bubble is shown, and what is recorded. The
 * caller's own flow ID is needed so that closing the drawer ends the tour only if it is the one
 * running.
 */
function useCallouts(flow: FlowId) {
  const { testEnvironment } = useContext(AppConfigContext);
  const isDrawerOpen = useNavigator().drawer.use();
  const { isPresenting } = useContext(ModalPresenterContext);
  const wasThereBefore = useWasUserCreatedBeforeDate(REARRANGED);
  const { showTooltip, hideTooltip, activeTooltips } = useContext(TooltipContext);
  const tooltips = useLatest(activeTooltips);
  const isRunning = currentFlow.use() === flow;
  useEffect(() => {
    if (isRunning && !isDrawerOpen) forceCloseFlow();
  }, [isRunning, isDrawerOpen]);
  // Holds what the last `showTooltip` returned. It starts as an empty function because the drawer
  // may close before any bubble was asked for.
  const keepAway = useRef(() => {});
  // The last bubble stays after a touch beside it, until the drawer closes.
  useEffect(() => {
    if (!isDrawerOpen) return;
    return () => {
      // The drawer can close within the 300 ms delay, before the bubble is there, so hiding the
      // two places isn't relied on alone.
      keepAway.current();
      hideTooltip(NavAllNotes);
      hideTooltip(SettingsIcon);
    };
  }, [isDrawerOpen, hideTooltip]);
  return {
    isBusiness: useIsBusinessUser(),
    isDue: !testEnvironment && isDrawerOpen && !isPresenting && wasThereBefore === true,
    hasSeenNotes: useHasSeenPromotion(NavNotesTooltipShown, true),
    hasSeenSettings: useHasSeenPromotion(NavSettingsTooltipShown, true),
    show(location: TooltipLocation, Body: Parameters<typeof showTooltip>[1], step = 0, totalSteps = 0) {
      // A touch beside the bubble goes to the next step, and on the last step this ends the tour.
      keepAway.current = showTooltip(location, Body, {
        delay: DRAWER_OPENS_MS,
        onPressOutside: next,
        componentProps: { progress: { completedSteps: step, totalSteps } },
      });
    },
    hideTooltip,
    /** What hasn't appeared before the drawer was closed comes the next time. */
    markSeen() {
      // Without a seen bubble the location is undefined, and neither promotion is updated.
      const [location] = seenTooltip(tooltips.current) ?? [];
      if (location === NavAllNotes) void updatePromotionStatus(NavNotesTooltipShown);
      if (location === SettingsIcon) void updatePromotionStatus(NavSettingsTooltipShown);
    },
  };
}

/**
 * Has a single step that doesn't continue by itself, so the tour stays open until the bubble is
 * answered or the drawer closes.
 */
export const useNonBusinessAccountNavCalloutFlow: UseFlow = () => {
  const { isBusiness, isDue, hasSeenNotes, show, markSeen } = useCallouts(
    Flows.NonBusinessAccountNavCallouts,
  );
  return {
    shouldActivate: isDue && !isBusiness && !hasSeenNotes,
    series: [() => show(NavAllNotes, NavAllNotesBasicUserTooltip)],
    onComplete: markSeen,
  };
};

export const useBusinessAccountNavCalloutFlow: UseFlow = () => {
  const { isBusiness, isDue, hasSeenNotes, hasSeenSettings, show, hideTooltip, markSeen } = useCallouts(
    Flows.BusinessAccountNavCallouts,
  );
  return {
    shouldActivate: isDue && isBusiness && !(hasSeenNotes && hasSeenSettings),
    series: [
      () => {
        // With the first bubble already seen, the tour goes straight to the settings, whose
        // progress still reads 1 of 2.
        if (hasSeenNotes) return 'continue';
        show(NavAllNotes, NavAllNotesTooltip, 0, 2);
        // Runs when the tour moves on to the settings. `markSeen` looks at a single bubble at the
        // end, so this one has to be recorded here. If the tour is closed during this step, the
        // clean-up doesn't run and `markSeen` does the recording.
        return () => {
          hideTooltip(NavAllNotes);
          void updatePromotionStatus(NavNotesTooltipShown);
        };
      },
      () => show(SettingsIcon, NavSettingsTooltip, 1, 2),
    ],
    onComplete: markSeen,
  };
};
