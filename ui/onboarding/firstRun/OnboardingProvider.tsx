/*
 * Supplies three onboarding contexts, which start with idle values so that children can render and
 * call them from the very first moment. Once the first screen is shown, the late-loaded follower
 * is mounted beside the children and replaces those values through the state setters. Data flows
 * one way: the follower sets state here, and the contexts pass it down.
 */
import { type ContextType, type ReactNode, useState } from 'react';
import { NoteCreationLessonsContext, OnboardingContext, OnboardingGateContext } from '../../app/shell/later';
import { isFirstScreenShown } from '../../base/firstScreen';
import { lateComponent } from '../../base/lateComponent';

type Onboarding = ContextType<typeof OnboardingContext>;
type Lessons = ContextType<typeof NoteCreationLessonsContext>;
type Gate = ContextType<typeof OnboardingGateContext>;
/**
 * The provider passes its `useState` setters for these. React keeps those the same between
 * renders, so the follower's effects run again only when their data changes.
 */
export interface Setters {
  setOnboarding(onboarding: Onboarding): void;
  setLessons(lessons: Lessons): void;
  setGate(gate: Gate): void;
}

/** Introduces nothing: every action runs at once. */
export const idleOnboarding: Onboarding = {
  showNoteInterstitialIfNeededAndPerformAction: (_type, action) => action(),
  isAnyAnimationRunningOnlySplitView: () => false,
  shouldSaveNoteCreationEvent: () => false,
  askForNotificationIfNecessary() {},
  userCreatedTime: 0,
};
/**
 * Both lessons share this object until the follower tells the real ones. Marking an animation as
 * shown before then has no effect.
 */
const idleLesson = { isEnabled: false, setAnimationAsShown() {} };

/**
 * The dynamic import keeps the follower and what it imports out of this module's own static
 * imports. The follower takes only a type from here, so the two don't form a cycle at run time.
 */
const OnboardingFollower = lateComponent('OnboardingFollower', () =>
  import('./OnboardingFollower').then((file) => file.OnboardingFollower),
);

/** Until the first screen is there, nothing is asked and nothing is due. */
export function OnboardingProvider({ children }: { children: ReactNode }) {
  const [onboarding, setOnboarding] = useState(idleOnboarding);
  const [lessons, setLessons] = useState<Lessons>({
    afterFirstNote: idleLesson,
    afterSecondNote: idleLesson,
  });
  const [gate, setGate] = useState<Gate>({ hasNewUserExperience: false, hasExistingUserSeries: false });
  return (
    <OnboardingContext.Provider value={onboarding}>
      <NoteCreationLessonsContext.Provider value={lessons}>
        <OnboardingGateContext.Provider value={gate}>
          {children}
          {isFirstScreenShown.use() && (
            <OnboardingFollower setOnboarding={setOnboarding} setLessons={setLessons} setGate={setGate} />
          )}
        </OnboardingGateContext.Provider>
      </NoteCreationLessonsContext.Provider>
    </OnboardingContext.Provider>
  );
}
