import { useCallback, useEffect, useRef, useState } from 'react';
import { logger } from '../../../core/logger';
import { host, useDebounced } from '../../kit';

const BURST_MS = 100;

interface Pauses {
  /** In seconds, after a link has led into the app. */
  deepLinkBufferTime: number;
  /** In seconds, from one message to the next. */
  moveToForegroundInAppInterval: number;
}
const secondsSince = (time: number) => (Date.now() - time) / 1000;

const getWaitTime = (
  { deepLinkBufferTime, moveToForegroundInAppInterval }: Pauses,
  lastOpenedDeepLinkTime: number,
  lastDismissedInAppTime: number,
): number =>
  Math.max(deepLinkBufferTime - secondsSince(lastOpenedDeepLinkTime), 0) +
  Math.max(moveToForegroundInAppInterval - secondsSince(lastDismissedInAppTime), 0);

/** When the next waiting message may be shown: not over the lock, nor right after a link or another message. */
export function useInAppNotifications(pauses: Pauses) {
  const [isPasscodeScreenShowing, setIsPasscodeScreenShowing] = useState(true);
  // On other platforms, the link of a message arrives when the app starts.
  const [hasWaitedForPushDeepLink, setHasWaitedForPushDeepLink] = useState(host().os === 'android');
  const [lastOpenedDeepLinkTime, setLastOpenedDeepLinkTime] = useState(0);
  const [lastDismissedInAppTime, setLastDismissedInAppTime] = useState(0);
  const isDisplaying = useRef(false);
  const isDisplayingInApp = useCallback(() => isDisplaying.current, []);
  const setDisplayingInApp = useCallback((isShown: boolean) => {
    isDisplaying.current = isShown;
  }, []);

  const showNextAvailableInAppMessageIfReady = useDebounced(() => {
    const isCalm = getWaitTime(pauses, lastOpenedDeepLinkTime, lastDismissedInAppTime) <= 0;
    if (isPasscodeScreenShowing || !hasWaitedForPushDeepLink || !isCalm) return;
    host().remoteNotifications?.showNextAvailableInAppMessage((error, url) => {
      isDisplaying.current = false;
      if (error)
        logger.error(`Error occurred when tapping in-app message anchor tag with href: ${url}`, error);
      else setLastDismissedInAppTime(Date.now());
    });
  }, BURST_MS);
  // biome-ignore lint/correctness/useExhaustiveDependencies: each of them may have been what it waited for
  useEffect(() => {
    if (!isPasscodeScreenShowing) showNextAvailableInAppMessageIfReady();
  }, [isPasscodeScreenShowing, hasWaitedForPushDeepLink, lastOpenedDeepLinkTime, lastDismissedInAppTime]);

  return {
    lastDismissedInAppTime,
    lastOpenedDeepLinkTime,
    isDisplayingInApp,
    setDisplayingInApp,
    setHasWaitedForPushDeepLink,
    setIsPasscodeScreenShowing,
    setLastDismissedInAppTime,
    setLastOpenedDeepLinkTime,
    showNextAvailableInAppMessageIfReady,
  };
}
