import { useContext, useEffect } from 'react';
import { SplitViewBarContext } from '../../app/split/SplitViewBar';

/** While the calling screen is open, its own `ToastPresenter` draws the toasts; true once that is so. */
export function useToastsHere(): boolean {
  const { shouldShowToastInModal, setShouldShowToastInModal } = useContext(SplitViewBarContext);
  useEffect(() => {
    setShouldShowToastInModal(true);
    return () => setShouldShowToastInModal(false);
  }, [setShouldShowToastInModal]);
  return shouldShowToastInModal;
}
