/*
 * Times two things and records them as client events: a launch until everything is there, and the
 * first download after a sign-in. Both hooks follow the sign-in state and the progress, and keep
 * their notes in a ref, so that changing a note renders nothing. They divide the runs between
 * them: once a signed-out state has been seen, the launch hook stays silent and only the download
 * hook can report.
 */
import { useContext, useEffect, useRef } from 'react';
import { AppConfigContext } from '../app/shell/AppConfig';
import {
  AuthStateEnum,
  MetricLevel,
  MetricName,
  recordClientEvent,
  recordClientMetric,
  userIDAndEmailQuery,
  useSubscription,
} from '../data';
import { host } from '../kit';
import { logger } from './logger';

type AuthState = AuthStateEnum | null | undefined;
/**
 * A null or undefined state is not yet known, so it doesn't count as signed out.
 */
const isSignedOut = (state: AuthState): boolean => Boolean(state) && state !== AuthStateEnum.Authorized;

/** Tells once how long it took from the start until everything was there, in a run that began signed in. */
export function useAppLaunchEventReporter(authState: AuthState, progressPercent?: number): void {
  const { appStartTime } = useContext(AppConfigContext);
  const state = useRef({ isReported: false, wasSignedOut: isSignedOut(authState) }).current;
  const isComplete = progressPercent === 100;
  useEffect(() => {
    if (state.isReported) return;
    // This is never taken back, since the time after a later sign-in would include the user's
    // typing and say nothing about the launch.
    if (isSignedOut(authState)) state.wasSignedOut = true;
    if (state.wasSignedOut || !isComplete || appStartTime === undefined) return;
    state.isReported = true;
    const loadTime = Date.now() - appStartTime;
    recordClientEvent({ category: 'client-general', action: 'launch-app', loadTime });
    recordClientMetric({
      name: MetricName.AppLaunchTime,
      date: Date.now(),
      duration: loadTime,
      level: MetricLevel.Prod,
    });
  }, [state, authState, appStartTime, isComplete]);
}

const REPORTED_FOR = 'GA::IsInitialDownSyncEventReportedForUser::';
async function reportFirstDownload(userID: string, loadTime: number): Promise<void> {
  const key = REPORTED_FOR + userID;
  try {
    // The mark is written only after the event was recorded. If reading it fails, nothing is
    // recorded; if writing it fails, a later run may report again.
    if ((await host().keyValue.getItem(key)) === 'true') return;
    logger.info('Initial downsync finished:', loadTime);
    recordClientEvent({ category: 'client-general', action: 'initial-down-sync', loadTime });
    await host().keyValue.setItem(key, 'true');
  } catch (error) {
    logger.warn('Nobody will know whether the first download was reported', error);
  }
}

/** Tells once for each user and device how long the first download after a sign-in took. */
export function useInitialDownSyncEventReporter(authState: AuthState, progressPercent = 0): void {
  const { data: me } = useSubscription(userIDAndEmailQuery);
  const userID = me?.id;
  const state = useRef({
    isReported: false,
    wasSignedOut: false,
    wasUnderWay: false,
    startTime: undefined as number | undefined,
  }).current;
  useEffect(() => {
    if (state.isReported) return;
    // The first signed-out state drops a start time taken while somebody was still signed in, so
    // the clock starts with the new sign-in.
    if (isSignedOut(authState) && !state.wasSignedOut) {
      state.wasSignedOut = true;
      state.startTime = undefined;
    }
    // Only a value strictly between 0 and 100 proves a download. A jump from 0 to 100 is not
    // reported.
    if (progressPercent > 0 && progressPercent < 100) state.wasUnderWay = true;
    // `??=` keeps the first moment. If `Authorized` comes at second 2 and 100 percent at second 7,
    // the report says 5000 ms.
    if (authState === AuthStateEnum.Authorized) state.startTime ??= Date.now();
    const { wasSignedOut, wasUnderWay, startTime } = state;
    if (progressPercent !== 100 || !userID || !wasSignedOut || !wasUnderWay || startTime === undefined)
      return;
    // Set before the asynchronous storage check, so that another run of the effect in the meantime
    // can't start a second report.
    state.isReported = true;
    void reportFirstDownload(userID, Date.now() - startTime);
  }, [state, authState, progressPercent, userID]);
}
