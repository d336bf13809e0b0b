import { useContext, useEffect, useRef } from 'react';
import { AuthError, causeOf } from '../../../core/errors';
import { createLogger, logAndDiscardError } from '../../../core/logger';
import { useDidFocusEffect } from '../../app/navigation/controller';
import { useWork } from '../../base/useWork';
import { forceDownSyncMutation, targetUrlCreateMutation } from '../../data';
import { useLatest, useNavigation } from '../../kit';
import { endBrowserSignIn } from '../attempt';
import { PasscodeContext } from '../lock/PasscodeContext';
import { pageLayout } from '../platform/zirLogin';
import { alertNoConnection, isOffline } from './support/noConnection';
import { text } from './texts';

const logger = createLogger('settings');
const lookForNews = () => void logAndDiscardError(forceDownSyncMutation.execute(), 'Could not look for news');

/** Opens the service's own page, on which people change their name and password. */
export function useMoreSettings(): () => void {
  const { navigate } = useNavigation<'Settings'>();
  const isPageOpen = useRef(false);
  useDidFocusEffect(() => {
    if (!isPageOpen.current) return;
    isPageOpen.current = false;
    void endBrowserSignIn();
    // The name may be another one now.
    lookForNews();
  });
  const { isAuthorized } = useContext(PasscodeContext);
  useEffect(() => {
    // Closes the page.
    if (!isAuthorized && isPageOpen.current) navigate('Settings');
  }, [isAuthorized, navigate]);
  const isOpenApp = useLatest(isAuthorized);
  const [open] = useWork(async () => {
    if (isOffline()) return alertNoConnection();
    try {
      // If the last one is still being ended, the answer would end the next one, too.
      await endBrowserSignIn();
      const url = await targetUrlCreateMutation.execute({
        url: 'Settings.action',
        utm_medium: 'settings',
        url_params: `layout=${pageLayout()}`,
      });
      // The app was locked meanwhile.
      if (!isOpenApp.current) return;
      isPageOpen.current = true;
      navigate('WebBrowserScreen', { url, title: text('moreSettingsTitle'), headerAction: 'done' });
    } catch (error) {
      logger.error('Could not open the settings page of the service:', error);
      // The app says that the sign-in has ended once a download finds out.
      if (causeOf(error) instanceof AuthError) lookForNews();
      else alertNoConnection();
    }
  });
  return open;
}
