/** People who come from the older apps are shown once what has changed. These accessors say what is still due. */
import { useContext, useEffect } from 'react';
import { isRecord } from '../../../core/immutable';
import { JexContext } from '../../account/split/JexContext';
import { useNavigationState } from '../../app/navigation/controller';
import { AppConfigContext } from '../../app/shell/AppConfig';
import { shownNote } from '../../app/shell/appTree';
import { findRoute } from '../../base/tree';
import {
  CadenzoContext,
  createGlobalStorage,
  createUserStorage,
  GlobalPreferenceKeys,
  PromotionID,
  UserPreferenceKeys,
  updatePromotionStatus,
  usePromotionCount,
} from '../../data';
import { SyncStateContext } from '../../kit';
import { useHasAccountSeenAnyOBE, useIsWithinADayOfCreation } from '../firstRun/eligibility';

const useModalSeriesShown = createUserStorage(UserPreferenceKeys.ModalSeriesShown);
const useBadgeClicked = createUserStorage(UserPreferenceKeys.RemindersNewBadgeClicked);
const useSearchTooltipShown = createUserStorage(UserPreferenceKeys.SearchFilterContextualTooltipShown);
const useTagsTooltipShown = createUserStorage(UserPreferenceKeys.TagsContextualTooltipShown);
const useOnboardingSeenOnDevice = createGlobalStorage(GlobalPreferenceKeys.OnboardingSeenOnDevice);
const useSyncModalSeen = createGlobalStorage(GlobalPreferenceKeys.SyncModalSeenOnDevice);

const useGroup = (name: string) => {
  const group = useContext(CadenzoContext).cadenzoProps[name];
  return isRecord(group) ? group : {};
};

/** Whether this user should be introduced to the app at all. `loading` until that is known. */
export function useExistingUserOnboardingExperience(): { isEnable: boolean; loading: boolean } {
  const { testEnvironment } = useContext(AppConfigContext);
  const { existing_user: isOn } = useGroup('onboarding_experience_flags');
  const { android_used: hasAndroid, ios_used: hasIOS } = useGroup('legacy_mobile_usage');
  const { jexVisible } = useContext(JexContext);
  const { value: hasSeenAny, loading } = useHasAccountSeenAnyOBE();
  const isNew = useIsWithinADayOfCreation();
  const isAtHome = useNavigationState((tree) => {
    const note = shownNote(tree);
    // On a wide window, the place beside the list may be there without a note.
    const isWriting = note?.name === 'NoteEditor' || note?.params?.noteID !== undefined;
    return !isWriting && findRoute(tree.routes[0], 'Home', 'NoteList') !== undefined;
  });
  const isKnown = isOn === true && (hasAndroid === true || hasIOS === true);
  return {
    isEnable: isKnown && isAtHome && isNew === false && !hasSeenAny && !jexVisible && !testEnvironment,
    loading: loading || isNew === undefined,
  };
}

/** The welcome, and what records that it was seen. */
export function useModalSeries(): { isEnable: boolean; onDone(): void } {
  const { isEnable } = useExistingUserOnboardingExperience();
  const [isShown, setShown] = useModalSeriesShown();
  const [isSeenHere, setSeenHere] = useOnboardingSeenOnDevice();
  return {
    isEnable: isEnable && !isShown && !isSeenHere,
    onDone() {
      setShown(true);
      setSeenHere(true);
    },
  };
}

/** Whether to explain that the rest of the account is still being downloaded. */
export function useSyncModal(): { shouldShowSyncModal: boolean; markSeen(): void } {
  const { shouldShowLimitedSyncUI } = useContext(SyncStateContext);
  const [isWelcomed] = useModalSeriesShown();
  const [isSeenHere] = useOnboardingSeenOnDevice();
  const [isExplained, setExplained] = useSyncModalSeen();
  return {
    shouldShowSyncModal: shouldShowLimitedSyncUI && !isExplained && (isWelcomed || isSeenHere),
    markSeen: () => setExplained(true),
  };
}

/** Marks the reminders entry as new until it is opened. */
export function useRemindersBadge(): { isVisible: boolean; markBadgeAsClicked(): void } {
  const { isEnable } = useExistingUserOnboardingExperience();
  const [isClicked, setClicked] = useBadgeClicked();
  return { isVisible: isEnable && !isClicked, markBadgeAsClicked: () => setClicked(true) };
}

function useMarkOnce(id: string, isOver: boolean): void {
  const isMissing = usePromotionCount(id) === 0;
  useEffect(() => {
    if (isOver && isMissing) void updatePromotionStatus(id);
  }, [id, isOver, isMissing]);
}
/** Records in the account what this device has shown, so that others don't show it again. */
export function useShareProgress(): void {
  const [isWelcomed] = useModalSeriesShown();
  const [isBadgeClicked] = useBadgeClicked();
  const [isSearchShown] = useSearchTooltipShown();
  const [isTagsShown] = useTagsTooltipShown();
  useMarkOnce(PromotionID.OBEExistingUsers, isWelcomed);
  useMarkOnce(
    PromotionID.OBEExistingUsersAndAllTooltips,
    isWelcomed && isBadgeClicked && isSearchShown && isTagsShown,
  );
}
