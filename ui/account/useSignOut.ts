import { useState } from 'react';
import { lastCall } from '../data/lastCall';
import { I18NTable, translate } from '../i18n';
import { showAlert } from '../kit';
import { signOutByHandMutation } from './documents';
import { logger } from './logger';

interface Extent {
  /** Every account of this device. */
  all?: boolean;
  /** The account that is shown instead. */
  nextUserID?: string;
}

/** What isn't sent yet goes first, which may take its time; the data layer keeps what can't, and the user learns of that. */
export function useSignOut(): { isSigningOut: boolean; signOut(extent?: Extent): Promise<void> } {
  const [isSigningOut, setIsSigningOut] = useState(false);
  const signOut = async ({ all = false, nextUserID }: Extent = {}) => {
    setIsSigningOut(true);
    try {
      await lastCall();
      const answer = await signOutByHandMutation.execute({
        all,
        ...(nextUserID !== undefined && { nextUserID }),
      });
      if (answer?.hasUnsentChanges)
        showAlert(
          translate(I18NTable.Settings, 'unsentChangesTitle'),
          translate(I18NTable.Settings, 'unsentChangesDescription'),
        );
    } catch (error) {
      logger.error('Failed to logout', error);
      showAlert(translate(I18NTable.Alert, 'alertFailedToLogoutTitle'));
    }
    setIsSigningOut(false);
  };
  return { isSigningOut, signOut };
}
