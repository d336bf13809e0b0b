/*
 * Gathers the onboarding state that comes from hooks on promotions, notes and the account, and
 * hands it to the provider through three setters. One object holds actions for the rest of the
 * app, one the lessons after the first two notes, and one the flags that tell which introduction
 * applies. Each has its own effect, so a change in one group leaves the other two alone. The
 * actions read fast-changing values through `latest` at the moment they are called, which keeps
 * their object the same while counts and animations change.
 */
import { useContext, useEffect, useMemo } from 'react';
import { useNavigator } from '../../app/navigation/controller';
import { AppConfigContext } from '../../app/shell/AppConfig';
import { useIsNoteEditorShowingInDetail } from '../../app/shell/accessors';
import { NoteInterstitialType } from '../../app/shell/later';
import { updatePromotionStatus, usePromotionCount } from '../../data';
import { ModalPresenterContext, useLatest } from '../../kit';
import { checkNotificationsPermission } from '../../services/permissions/notificationsPermission';
import { useExistingUserWelcome } from '../existingUsers/useExistingUserWelcome';
import {
  usePostFirstNoteCreationAnimation,
  usePostSecondNoteCreationAnimation,
  useSavedNotes,
} from '../firstNote/lessons';
import {
  INTERSTITIAL_TYPE_TO_STACK_MAP,
  interstitialTypeToPromotionIdMap,
} from '../introductions/introductions';
import { useNewUserOnboardingExperience, useUserCreatedTime } from './eligibility';
import type { Setters } from './OnboardingProvider';

/**
 * Due only while the count is exactly 0; any other value means not due. The `!` holds only for
 * types that have an entry in the map.
 */
const useIsDue = (type: NoteInterstitialType): boolean =>
  usePromotionCount(interstitialTypeToPromotionIdMap.get(type)!) === 0;

/** Draws nothing. It follows what the provider tells, so that the start doesn't wait for any of it. */
export function OnboardingFollower({ setOnboarding, setLessons, setGate }: Setters): null {
  const navigator = useNavigator();
  const { testEnvironment } = useContext(AppConfigContext);
  const { presentComponentAsModal } = useContext(ModalPresenterContext);
  // An unknown creation time is told as 0, the same value that the idle onboarding carries.
  const userCreatedTime = useUserCreatedTime() ?? 0;
  const afterFirstNote = usePostFirstNoteCreationAnimation();
  const afterSecondNote = usePostSecondNoteCreationAnimation();
  const { isCounting, tellMenuOpened } = useSavedNotes();
  const isBeside = useIsNoteEditorShowingInDetail();
  const hasNewUserExperience = useNewUserOnboardingExperience();
  const { hasExistingUserSeries, isExistingUserTourOn } = useExistingUserWelcome();
  // These hooks must run in the same order on each render, so the types are written out instead of
  // looped over. A type without a line here reads as undefined and is never introduced: its action
  // runs directly.
  const due = {
    [NoteInterstitialType.Audio]: useIsDue(NoteInterstitialType.Audio),
    [NoteInterstitialType.Reminder]: useIsDue(NoteInterstitialType.Reminder),
    [NoteInterstitialType.Camera]: useIsDue(NoteInterstitialType.Camera),
    [NoteInterstitialType.Sketch]: useIsDue(NoteInterstitialType.Sketch),
  };
  const latest = useLatest({
    due,
    isCounting,
    isAnimating: afterFirstNote.isEnabled || afterSecondNote.isEnabled,
  });

  // `due`, `isCounting` and `isAnimating` are missing from the dependencies on purpose: they are
  // read from `latest.current` inside the functions. Listing them would give every user of the
  // context a new object whenever one of them changes.
  const onboarding = useMemo(
    () => ({
      showNoteInterstitialIfNeededAndPerformAction(type: NoteInterstitialType, action: () => void) {
        const route = INTERSTITIAL_TYPE_TO_STACK_MAP.get(type);
        // With a count of 1, `due` is false and the action runs right here. The same happens for a
        // type without a route and in a test environment.
        if (!route || testEnvironment || !latest.current.due[type]) return action();
        // Not awaited, so the introduction opens without waiting for the update. From here on the
        // action belongs to the dismiss callback and must not be called here as well, or it would
        // run twice.
        void updatePromotionStatus(interstitialTypeToPromotionIdMap.get(type)!);
        navigator.root.push(route, { onDismissCallback: action });
      },
      isAnyAnimationRunningOnlySplitView: () => latest.current.isAnimating && isBeside(),
      shouldSaveNoteCreationEvent: () => latest.current.isCounting,
      askForNotificationIfNecessary: () => void checkNotificationsPermission(presentComponentAsModal),
      userCreatedTime,
    }),
    [navigator, testEnvironment, presentComponentAsModal, userCreatedTime, latest, isBeside],
  );
  useEffect(() => setOnboarding(onboarding), [setOnboarding, onboarding]);
  // The wrapper object is new each time, so the effect depends on its parts. Without that list,
  // each render would set new state in the provider, which could render this component again
  // without end.
  useEffect(
    () => setLessons({ afterFirstNote, afterSecondNote, tellMenuOpened }),
    [setLessons, afterFirstNote, afterSecondNote, tellMenuOpened],
  );
  useEffect(
    () => setGate({ hasNewUserExperience, hasExistingUserSeries, isExistingUserTourOn }),
    [setGate, hasNewUserExperience, hasExistingUserSeries, isExistingUserTourOn],
  );
  return null;
}
