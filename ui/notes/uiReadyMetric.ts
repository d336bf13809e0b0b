import { createContext, useContext, useMemo } from 'react';
import { tellFirstScreen } from '../base/firstScreen';
import { createMeasurement, endMeasurement, MetricLevel, MetricName } from '../data/measurements';

/** How this run of the app began. */
export interface AppLaunch {
  nativeAppStartTime: number;
  userID: string;
  /** Time spent signing in doesn't count as waiting for the list. */
  wasSignedIn: boolean;
}
export const AppLaunchContext = createContext<AppLaunch | null>(null);

let isSettled = false;
/** Tells once for each run how long it took until there was something to read. */
export function useReportAppUIReadyMetric() {
  const launch = useContext(AppLaunchContext);
  return useMemo(
    () => ({
      reportAppUIReadyMetric() {
        tellFirstScreen();
        if (isSettled || !launch?.wasSignedIn) return;
        isSettled = true;
        const { nativeAppStartTime, userID } = launch;
        const { AppLaunchTimeUIReady } = MetricName;
        endMeasurement(
          createMeasurement(
            AppLaunchTimeUIReady,
            nativeAppStartTime,
            undefined,
            { userID },
            MetricLevel.Prod,
          ),
        );
      },
      /** For when the time would be wrong, for instance because the app was in the background. */
      cancelAppUIReadyMetric() {
        isSettled = true;
      },
    }),
    [launch],
  );
}
