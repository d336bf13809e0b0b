/*
 * Decides which of two modals an existing user gets, and presents it once no other modal, covering
 * screen or tour is in the way. The welcome goes before the modal about syncing, and an effect
 * decides again whenever one of its flags changes. The caller gets back whether the welcome is due
 * and whether the tour is on.
 */
import { useContext, useEffect } from 'react';
import { useNavigationState } from '../../app/navigation/controller';
import { currentFlow, Flows } from '../../base/onboardingFlow';
import { ModalPresenterContext } from '../../kit';
import { SyncingNotesModal } from '../../notes/sidenav/SyncingNotesModal';
import { ExistingUserOnboardingExperienceModal } from './ExistingUserOnboardingExperienceModal';
import {
  useExistingUserOnboardingExperience,
  useModalSeries,
  useShareProgress,
  useSyncModal,
} from './existingUser';

function FirstSyncingNotesModal({ dismissModal }: { dismissModal(): void }) {
  const { markSeen } = useSyncModal();
  const close = () => {
    // Without this mark shouldShowSyncModal could still be true when the presenter becomes free
    // again, and the effect below would present the same modal once more.
    markSeen();
    dismissModal();
  };
  return <SyncingNotesModal dismissModal={close} />;
}

/** Shows people from the older apps what has changed, and then what is still on its way. */
export function useExistingUserWelcome() {
  const { isEnable, loading } = useExistingUserOnboardingExperience();
  useShareProgress();
  const { isEnable: isWelcomeDue } = useModalSeries();
  const { shouldShowSyncModal } = useSyncModal();
  const { presentComponentAsModal, isPresenting } = useContext(ModalPresenterContext);
  const isCovered = useNavigationState(({ routes }) => routes.length > 1);
  const isTourOn = currentFlow.use() !== Flows.None;
  const isFree = !isPresenting && !isCovered && !isTourOn;
  useEffect(() => {
    if (!isFree) return;
    if (isWelcomeDue) presentComponentAsModal(ExistingUserOnboardingExperienceModal);
    else if (shouldShowSyncModal) presentComponentAsModal(FirstSyncingNotesModal);
  }, [isFree, isWelcomeDue, shouldShowSyncModal, presentComponentAsModal]);
  // While loading, the second value is undefined, so a caller can tell "not known yet" from a
  // plain no.
  return { hasExistingUserSeries: isWelcomeDue, isExistingUserTourOn: loading ? undefined : isEnable };
}
