import { useContext } from 'react';
import { createUserStorage, UserPreferenceKeys } from '../../../data';
import { ModalPresenterContext } from '../../../kit';
import { checkNotificationsPermission } from '../../../services/permissions/notificationsPermission';

const useWasAsked = createUserStorage(UserPreferenceKeys.WorkChatAskedForNotifications, false);

/** For the moment after a message: whoever has written one wants to hear of the answer. Asks once. */
export function useAskForNotifications(): () => void {
  const [wasAsked, setWasAsked] = useWasAsked();
  const { presentComponentAsModal } = useContext(ModalPresenterContext);
  return () => {
    if (wasAsked) return;
    setWasAsked(true);
    void checkNotificationsPermission(presentComponentAsModal);
  };
}
