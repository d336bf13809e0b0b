import { PromotionID, updatePromotionStatus } from '../../data';
import { lazySeries, type Series } from '../flows/flow';
import type { Tour } from '../flows/tour';
import { editorSeries } from '../tours/editorSeries';
import { closeScreen } from './closeScreen';

type Screen = 'PersonalizedOnboarding' | 'GamificationOnboarding';

/** The questions, and then a tour of the first note. */
export const firstRunSeries =
  (screen: Screen) =>
  (tour: Tour): Series => [
    () => {
      tour.navigator.root.navigate(screen);
      return () => {
        closeScreen(tour.navigator, screen);
        void updatePromotionStatus(PromotionID.OnboardingExperienceForNewUsers);
      };
    },
    lazySeries(() => editorSeries(tour)),
  ];

/** However the first run has ended, it doesn't come again. */
export function endFirstRun(screen: Screen, { navigator }: Tour): void {
  void updatePromotionStatus(PromotionID.OnboardingExperienceForNewUsers);
  void updatePromotionStatus(PromotionID.PersonalizationEditorFlowShown);
  // If a step back has ended the first run, it closes the screen itself. Wait for that, so that it doesn't close another one
  // as well.
  setTimeout(() => closeScreen(navigator, screen));
}
