import { useEffect, useMemo, useState } from 'react';
import { toError } from '../../core/errors';
import { logger } from '../../core/logger';
import type { StartProperties } from '../../host/types';
import { isFirstScreenShown } from '../base/firstScreen';
import { useLatch } from '../base/useLatch';
import {
  createMeasurement,
  endMeasurement,
  getIsProduction,
  MetricLevel,
  MetricName,
  useAppStatus,
  useLogLifecycleEffect,
} from '../data';
import { host } from '../kit';
import { PreloadingCeWebView } from './PreloadingCeWebView';
import { FatalError, SplashScreen } from './shell/Splash';
import { fetchIfWasSignedIn } from './signedInApp';
import { initAppVellora, setupApp } from './start';

type Main = typeof import('./VelloraInitialized')['VelloraInitialized'];
let main: Promise<Main> | undefined;
const loadMain = (): Promise<Main> =>
  (main ??= import('./VelloraInitialized').then((module) => module.VelloraInitialized));
/** Gives the data layer a head start before the main screens' code is fetched. */
const PRELOAD_DELAY_MS = 35;
/** Before the list or the sign-in form is shown, the processor is busy with that. */
const WARM_UP_DELAY_MS = 2000;
const WARM_UP_DELAY_WITHOUT_LIST_MS = 10_000;

/** The app's root: a splash until the data layer is there and the user has seen the app, then everything else. */
export function App(properties: StartProperties) {
  useLogLifecycleEffect('App');
  const [appStartTime] = useState(Date.now);
  const [Content, setContent] = useState<Main>();
  const [failure, setFailure] = useState<unknown>();
  // A window may be in view without having the focus.
  const wasInForeground = useLatch(useAppStatus() !== 'background');
  const text = JSON.stringify(properties);
  const given = useMemo(() => JSON.parse(text) as StartProperties, [text]);

  useEffect(() => {
    let isCancelled = false;
    const launch = createMeasurement(
      MetricName.AppLaunchTimeUIThread,
      given.nativeAppStartTime,
      undefined,
      { userID: '' },
      MetricLevel.Prod,
    );
    initAppVellora(given)
      .then(async () => {
        setupApp({ isProduction: getIsProduction(), testEnvironment: given.testEnvironment });
        const loaded = await loadMain();
        if (isCancelled) return;
        endMeasurement(launch, undefined, appStartTime);
        setContent(() => loaded);
      })
      .catch((error) => {
        logger.error('Error initializing:', toError(error));
        if (isCancelled) return;
        // The page's first splash would cover it.
        host().splash.hide();
        setFailure(error);
      });
    const timer = setTimeout(() => {
      loadMain().catch(() => {});
      fetchIfWasSignedIn().catch(() => {});
    }, PRELOAD_DELAY_MS);
    return () => {
      isCancelled = true;
      clearTimeout(timer);
    };
  }, [given, appStartTime]);

  const isShown = Content !== undefined && wasInForeground;
  useEffect(() => {
    if (isShown) logger.info('Rendering UI');
  }, [isShown]);

  const isFirstScreenDrawn = isFirstScreenShown.use();
  return (
    <>
      <PreloadingCeWebView
        withDelayMs={isFirstScreenDrawn ? WARM_UP_DELAY_MS : WARM_UP_DELAY_WITHOUT_LIST_MS}
        onPreloaded={(fromThePool) =>
          logger.info(`AppInit: editor's WebView preloaded fromThePool=${fromThePool}`)
        }
      />
      {failure !== undefined ? (
        <FatalError error={failure} />
      ) : !isShown ? (
        <SplashScreen />
      ) : (
        <Content {...given} appStartTime={appStartTime} />
      )}
    </>
  );
}
