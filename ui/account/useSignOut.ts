/*
 * Adds a busy flag and error handling to `signOut`: a failure is logged and shown as an alert, and
 * doesn't reach the caller.
 */
import { I18NTable, translate } from '../i18n';
import { showAlert, useWork } from '../kit';
import { logger } from './logger';
import { type SignOut, signOut } from './signOut';

/** For a screen where somebody signs out. */
export function useSignOut(): {
  isSigningOut: boolean;
  signOut(extent?: Omit<SignOut, 'reason'>): void;
} {
  const [run, isSigningOut] = useWork(async (extent: Omit<SignOut, 'reason'> = {}) => {
    try {
      // The reason stands after the spread, so nothing in `extent` can replace it.
      await signOut({ ...extent, reason: 'user signed out' });
    } catch (error) {
      logger.error('Failed to logout', error);
      showAlert(translate(I18NTable.Alert, 'alertFailedToLogoutTitle'));
    }
  });
  return { isSigningOut, signOut: run };
}
