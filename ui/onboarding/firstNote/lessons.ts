/** What new people are told at the note button once they have made a note, and a second one. */
import { useCallback, useEffect, useMemo, useRef } from 'react';
import { useNavigationState } from '../../app/navigation/controller';
import { isNoteInEditMode } from '../../app/shell/appTree';
import type { NoteCreationLesson } from '../../app/shell/later';
import {
  GlobalPreferenceKeys,
  notesCountQuery,
  PromotionID,
  UserPreferenceKeys as User,
  updatePromotionStatus,
  useGlobalPreferences,
  useHasPromotionCount,
  usePreference,
  usePromotionCount,
  useSubscription,
  useUserPreferences,
} from '../../data';
import { host } from '../../kit';
import { useNewUserOnboardingExperience } from '../firstRun/eligibility';

const useIsSet = (key: string) => usePreference(key, Boolean);
/** Only people who have been through the plain first run get these lessons. */
const useIsPupil = () => useHasPromotionCount(PromotionID.OBENewUserTriggerSeen, false);

/** Whether the first note hasn't been written yet. Undefined until that is known. */
export function useFirstNoteCreationModal(): boolean | undefined {
  const isNew = useNewUserOnboardingExperience();
  const taught = usePromotionCount(PromotionID.OBENewUserTriggerSeen);
  const written = usePromotionCount(PromotionID.OBENewUserFirstNoteCreation);
  const { data: notes } = useSubscription(notesCountQuery);
  // Zero is a real answer here, so only undefined holds the result back. With taught 1, written 0
  // and no notes the result follows isNew; a single note, wherever it was made, turns it to false.
  if (taught === undefined || written === undefined || notes === undefined) return undefined;
  return isNew && taught > 0 && written === 0 && notes === 0;
}

/**
 * The lesson after the first note. It is on only while exactly one note exists, so it ends when
 * the menu becomes known or the count leaves 1, not through the values that setAnimationAsShown
 * stores.
 */
export function usePostFirstNoteCreationAnimation(): NoteCreationLesson {
  const preferences = useUserPreferences();
  const isMenuKnownHere = useIsSet(User.NewNoteMenuPressed);
  // Either record is enough. tellMenuOpened below writes both, the preference and the promotion.
  const isMenuKnown = useHasPromotionCount(PromotionID.OBENewNoteMenuPromotion, false) || isMenuKnownHere;
  const isSavedHere = useIsSet(User.FirstNoteSaved);
  const isSaved = useHasPromotionCount(PromotionID.OBEFirstNoteSavedPromotion, false) || isSavedHere;
  const { data: count } = useSubscription(notesCountQuery);
  const isEnabled = useIsPupil() && !host().device.isTablet && !isMenuKnown && isSaved && count === 1;
  const setAnimationAsShown = useCallback(
    ({ finished }: { finished: boolean }) => {
      // A lesson that was cut short leaves no record of having been shown.
      if (!finished) return;
      preferences.setValue(true, User.PostFirstNoteCreationAnimationShown);
      void updatePromotionStatus(PromotionID.OBEAnimationAfterFirstNoteCreationShown);
    },
    [preferences],
  );
  // The object stays the same until one of its parts changes, so it can stand in a dependency list
  // without causing a run at each render.
  return useMemo(() => ({ isEnabled, setAnimationAsShown }), [isEnabled, setAnimationAsShown]);
}

/**
 * The lesson after the second note, on only while exactly two notes exist. Unlike the first lesson
 * it reads its own records: one sign that it was shown, in the preferences or in the promotions,
 * turns it off. The tablet modal sets that same preference when it is dismissed.
 */
export function usePostSecondNoteCreationAnimation(): NoteCreationLesson {
  const preferences = useUserPreferences();
  const global = useGlobalPreferences();
  const isSaved = useIsSet(User.SecondNoteSaved);
  const isShownHere = useIsSet(User.PostSecondNoteCreationAnimationShown);
  const isShown = useHasPromotionCount(PromotionID.OBEAfterSecondNoteCreationAnimationShown, true);
  const { data: count } = useSubscription(notesCountQuery);
  const isEnabled =
    useIsPupil() && !host().device.isTablet && isSaved && !isShownHere && !isShown && count === 2;
  const setAnimationAsShown = useCallback(
    async ({ finished }: { finished: boolean }) => {
      if (!finished) return;
      // The updates run one after the other, and the two flags follow them. If an update rejects,
      // nothing after it runs, so the flags stay as they were.
      await updatePromotionStatus(PromotionID.OBEAfterSecondNoteCreationAnimationShown);
      await updatePromotionStatus(PromotionID.OnboardingExperienceForNewUsers);
      global.setValue(true, GlobalPreferenceKeys.OnboardingSeenOnDevice);
      preferences.setValue(true, User.PostSecondNoteCreationAnimationShown);
    },
    [preferences, global],
  );
  return useMemo(() => ({ isEnabled, setAnimationAsShown }), [isEnabled, setAnimationAsShown]);
}

/** Counts the first two notes, each when its writer has finished. */
export function useSavedNotes(): { isCounting: boolean; tellMenuOpened(): void } {
  const preferences = useUserPreferences();
  const isPupil = useIsPupil();
  const isWriting = useNavigationState(isNoteInEditMode);
  const { data: count = 0 } = useSubscription(notesCountQuery);
  const isFirstSaved = useIsSet(User.FirstNoteSaved);
  const isSecondSaved = useIsSet(User.SecondNoteSaved);
  // Remembers, without causing a render, that a note has been in edit mode since this hook was
  // mounted. It is not reset. Until it is set, notes that merely turn up in the count are not
  // taken for the person's own first ones.
  const hasWritten = useRef(false);
  useEffect(() => {
    if (isWriting) hasWritten.current = true;
    // Leaving edit mode changes isWriting and so runs this again. If that happens with one note,
    // the first is marked; if it happens later with two, the second is. If there are already two
    // at the first time, both are marked in the same run.
    if (!isPupil || isWriting || !hasWritten.current || count === 0) return;
    if (!isFirstSaved) {
      preferences.setValue(true, User.FirstNoteSaved);
      void updatePromotionStatus(PromotionID.OBEFirstNoteSavedPromotion);
      // useFirstNoteCreationModal reads this promotion as written, so the offer of a first note
      // stays away even if that note is deleted and the count is 0 again.
      void updatePromotionStatus(PromotionID.OBENewUserFirstNoteCreation);
    }
    if (!isSecondSaved && count >= 2) preferences.setValue(true, User.SecondNoteSaved);
  }, [preferences, isPupil, isWriting, count, isFirstSaved, isSecondSaved]);
  const isMenuKnown = useIsSet(User.NewNoteMenuPressed);
  const tellMenuOpened = useCallback(() => {
    // Only the first opening counts. What is stored here is what usePostFirstNoteCreationAnimation
    // reads, so opening the menu also ends that lesson.
    if (!isPupil || isMenuKnown) return;
    preferences.setValue(true, User.NewNoteMenuPressed);
    void updatePromotionStatus(PromotionID.OBENewNoteMenuPromotion);
  }, [preferences, isPupil, isMenuKnown]);
  const isCounting = isPupil && !isSecondSaved;
  return useMemo(() => ({ isCounting, tellMenuOpened }), [isCounting, tellMenuOpened]);
}
