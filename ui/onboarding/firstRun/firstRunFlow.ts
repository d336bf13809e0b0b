import { PromotionID, updatePromotionStatus } from '../../data';
import { lazySeries, type Series } from '../flows/flow';
import type { Tour } from '../flows/tour';
import { editorSeries } from '../tours/editorSeries';
import { closeScreen } from './closeScreen';

type Screen = 'PersonalizedOnboarding' | 'GamificationOnboarding';

/** The questions, and then the first note with all that can be done in it. */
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
  // The step back that may have ended it closes the screen by itself, and must not find another one on top.
  setTimeout(() => closeScreen(navigator, screen));
}
