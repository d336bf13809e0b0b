import { type DependencyList, useEffect, useRef } from 'react';
import { destroyWatcherCache, forgetFirstQuestions } from '../data';
import { forgetKeptImages, host } from '../kit';
import { logger } from './logger';

type Callback = () => unknown;
let callbacks: Callback[] = [];

/**
 * Runs `callback` at the next sign-out, even if the component is gone by then. If `deps` change, the new callback replaces
 * the old one.
 */
export function useLogoutEffect(callback: Callback, deps: DependencyList = []): void {
  const registered = useRef<Callback>(undefined);
  useEffect(() => {
    callbacks = [...callbacks.filter((one) => one !== registered.current), callback];
    registered.current = callback;
    // biome-ignore lint/correctness/useExhaustiveDependencies: the caller says when
  }, deps);
}

/** Runs what was registered, one after another, once an account has been signed out. */
export async function notifyLoggedOut(): Promise<void> {
  const due = callbacks;
  for (const callback of due)
    try {
      await callback();
    } catch (error) {
      logger.error('Error handling logout effect: ', error);
    }
  callbacks = callbacks.filter((one) => !due.includes(one));
}

/** Clears what the page holds of an account when it signs out or another one takes its place. */
export async function runLogoutCleanup(): Promise<void> {
  logger.info('Logging out...');
  logger.info('Logout: destroying the watcher cache');
  destroyWatcherCache();
  forgetFirstQuestions();
  forgetKeptImages();
  // Pages of the service may know the person, too. The network may be slow, so signing out doesn't wait for it.
  host()
    .cookies.clearAll()
    .catch((error) => logger.error('The cookies of web pages are still there', error));
  await notifyLoggedOut();
}
