/*
 * Gathers what `zirSignIn` needs to choose a way of signing in, and tells through `isBusy` whether
 * an attempt is under way. `start` collects the host's methods, the wrapper and the time of the
 * last fallback, then hands them over. The wrapper reports back through callbacks when the user is
 * signed in, cancels or has an account to split. A fallback stores its time in the global
 * preferences, where later attempts read it.
 */
import { useMemo, useRef, useState } from 'react';
import type { ZIROAuthProvider } from '../../protocol/zir';
import { GlobalPreferenceKeys, useGlobalPreferences } from '../data';
import { host, showAlert, useLatest } from '../kit';
import { alertNoConnection, isUnreachable } from './alerts';
import { signInMethodQuery } from './documents';
import { type GoogleSignInSteps, legacyGoogleSignIn } from './google';
import { logger } from './logger';
import { createVelloraZirAuth, type VelloraZirWrapper } from './platform/VelloraZirWrapper';
import { type SignInMethods, zirSignIn } from './platform/zirSignIn';
import { text } from './texts';

/** Signing in at the authentication platform: by a provider's button, or by the account's own hint. */
export function useZir(steps: GoogleSignInSteps) {
  // The wrapper outlives the render that created it, so its callbacks go through `latest.current`
  // to reach the newest steps.
  const latest = useLatest(steps);
  const globalPrefs = useGlobalPreferences();
  const [isBusy, setIsBusy] = useState(false);
  const wrapper = useRef<Promise<VelloraZirWrapper>>(undefined);
  const methods = useRef<{ host: string; answer: SignInMethods }>(undefined);

  return useMemo(() => {
    const { TimeLeftOnFallbackToMonolith } = GlobalPreferenceKeys;
    const onCancelLogin = (message?: string) => {
      setIsBusy(false);
      if (message) showAlert(text('genericLoginErrorTitle'), message);
    };
    const getWrapper = () => {
      wrapper.current ??= host()
        .startProperties()
        .then(({ consumerKey }) =>
          createVelloraZirAuth({
            consumerKey,
            onCancelLogin,
            startJexSplitFlow: (url) => {
              setIsBusy(false);
              latest.current.startJexSplitFlow(url);
            },
            onSignedIn: () => {
              setIsBusy(false);
              latest.current.completeSignIn();
            },
            fallBackToMonolith: () => globalPrefs.setValue(Date.now(), TimeLeftOnFallbackToMonolith),
          }),
        );
      return wrapper.current;
    };
    /** Asked for once for each host, and again after a failure. */
    const methodsOf = async (name: string): Promise<SignInMethods | undefined> => {
      // Only the last host's answer is kept: asking for A, then B, then A again takes three
      // queries.
      if (methods.current?.host === name) return methods.current.answer;
      const answer = await signInMethodQuery.execute({ serviceHost: `https://${name}` });
      if (!answer) return undefined;
      methods.current = { host: name, answer };
      return answer;
    };
    const start = async (provider?: ZIROAuthProvider, loginHint?: string, givenHost?: string) => {
      // Read once before anything is awaited, so that the methods and the landing belong to the
      // same host even if the steps change meanwhile.
      const { serviceHost } = latest.current;
      setIsBusy(true);
      try {
        // The methods are asked for only if there is a provider; a start with just a `loginHint`
        // leaves them undefined.
        const landing = {
          serviceHost,
          methods: provider && (await methodsOf(serviceHost)),
          fallbackStart: globalPrefs.numberFor(TimeLeftOnFallbackToMonolith),
          wrapper: await getWrapper(),
          setBusy: setIsBusy,
          legacyGoogleSignIn: (onDone: () => void) => void legacyGoogleSignIn(latest.current, onDone),
        };
        // False means that no way was found, for example for Apple on a host whose method is
        // 'Legacy'. After true, `isBusy` stays as it is until a callback or `setBusy` changes it.
        if (!zirSignIn(landing, provider, loginHint, givenHost))
          onCancelLogin(text('genericLoginErrorContactSupport'));
      } catch (error) {
        logger.error('The sign-in could not begin', error);
        if (!isUnreachable(error)) return onCancelLogin(text('genericLoginErrorContactSupport'));
        // Without a message this only ends the busy state, so the user gets the connection alert
        // and no second one.
        onCancelLogin();
        alertNoConnection();
      }
    };
    return { start, isBusy };
  }, [latest, globalPrefs, isBusy]);
}
