import { createLogger } from '../../../../core/logger';
import { createUserStorage, UserPreferenceKeys } from '../../../data';
import { host } from '../../../kit';

const logger = createLogger('permissions');
const useWasAsked = createUserStorage(UserPreferenceKeys.WorkChatAskedForNotifications);

async function ask(): Promise<void> {
  const { permissions } = host();
  try {
    const status = await permissions.check('notifications');
    if (status === 'denied') await permissions.request('notifications');
  } catch (error) {
    logger.warn('Could not ask for notifications', error);
  }
}

/**
 * To be called after a message is sent, since an answer may follow. Asks once, and never after a refusal.
 */
export function useAskForNotifications(): () => void {
  const [wasAsked, setWasAsked] = useWasAsked();
  return () => {
    if (wasAsked) return;
    setWasAsked(true);
    void ask();
  };
}
