/*
 * Plans a one-time tour by counting sessions and describes its two steps. An effect stores a
 * target session, and later sessions are compared with it. The first step presents a modal, whose
 * answer decides whether the second opens a settings screen or shows a tooltip on the main
 * toolbar. Completing the tour records the promotion that keeps it from being planned or started
 * again.
 */
import { useContext, useEffect } from 'react';
import { next } from '../../base/onboardingFlow';
import { useIsCreationButtonObeEligible } from '../../create/buttonChoice';
import {
  PromotionID,
  updatePromotionStatus,
  useCreationButtonOBEShowSessionU,
  useHasSeenPromotion,
  useSessionCount,
} from '../../data';
import { textsOf } from '../../i18n';
import { OrbletContext, OrbletLocation, SeriesTooltipBody, TooltipLocation, useLatest } from '../../kit';
import { CreateButtonCustomizationModal } from '../createButton/CreateButtonCustomizationModal';
import type { UseFlow } from './flow';

const text = textsOf('CreationButton');

/** The new button is explained only after this many further sessions. */
const SESSIONS_BEFORE = 3;
const POINTED_AT_MS = 5000;
const NO_PROGRESS = { completedSteps: 0, totalSteps: 0 };

const CustomCreationButtonSettingTooltip = () => (
  <SeriesTooltipBody
    title={text('creationButtonSettingsTooltipHeader')}
    body={text('creationButtonSettingsTooltipBody')}
    nextButtonText={text('creationButtonSettingsTooltipCta')}
    progress={NO_PROGRESS}
    width={300}
    onNext={next}
  />
);

/** Tells people once that they can arrange their create button. */
export const useCreateButtonOBEFlow: UseFlow = () => {
  const count = useSessionCount();
  const [scheduled, schedule] = useCreationButtonOBEShowSessionU();
  const isShown = useHasSeenPromotion(PromotionID.CreateButtonOBEShown, true);
  const isEligible = useIsCreationButtonObeEligible();
  // A negative `scheduled` means that nothing is planned yet. The target is computed from the
  // count, so planning waits until that is known.
  const isToBeScheduled = isEligible && !isShown && scheduled < 0 && count !== undefined;
  useEffect(() => {
    // Planned in session 5, the target is 8, and as the comparison below is strict, the tour may
    // start from session 9.
    if (isToBeScheduled) schedule(count + SESSIONS_BEFORE);
  }, [isToBeScheduled, schedule, count]);

  const orblets = useLatest(useContext(OrbletContext));
  /** The dot stays for a while after the tour. */
  const pointAtSetting = () => {
    const { CreateButtonSettings } = OrbletLocation;
    orblets.current.showOrblet(CreateButtonSettings);
    // This timer outlives the tour, so it checks that its own dot is still the active one before
    // hiding anything.
    setTimeout(() => {
      if (orblets.current.activeOrblet === CreateButtonSettings) orblets.current.hideActiveOrblet();
    }, POINTED_AT_MS);
  };
  return {
    shouldActivate: !isShown && scheduled > 0 && !!count && count > scheduled,
    series: (tour) => [
      () => tour.presentModal(CreateButtonCustomizationModal),
      (answer) => {
        if (answer === 'settings-press') {
          pointAtSetting();
          tour.navigator.root.navigate('Settings');
          return 'continue';
        }
        if (answer === 'cta-press') {
          tour.navigator.root.navigate('CreationButtonSettings');
          return 'continue';
        }
        // Every other answer, a missing one included, leads here.
        tour.showTooltip(TooltipLocation.MainToolbarItemLeft, CustomCreationButtonSettingTooltip);
        return tour.hideAllTooltips;
      },
    ],
    onComplete: () => void updatePromotionStatus(PromotionID.CreateButtonOBEShown),
  };
};
