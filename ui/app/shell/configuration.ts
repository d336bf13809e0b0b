/*
 * Gathers the settings with which the logger, the tracing, the analytics and the data layer start.
 * Fixed values are constants, and whatever depends on the device, the locale or the kind of build
 * is read when a function is called. The data layer's parameters join what the host passes in with
 * both sorts.
 */
import { type LogConfig, LogLevel, logger } from '../../../core/logger';
import type { TraceConfig } from '../../../core/trace';
import type { StartProperties } from '../../../host/types';
import {
  featuresEnabled,
  getDeviceDescription,
  getDeviceId,
  getFilteredPromotionIDs,
  getIsProduction,
  isCalendarOn,
} from '../../data';
import { getLocale } from '../../i18n';
import { host } from '../../kit';

export const logFilename = 'quilldex.log';

/** How accounts are downloaded. The data layer gets this with its parameters. */
export const appStaticConfig = {
  syncConfig: {
    downsyncConfig: {
      downsyncMode: 'ADAPTIVE',
      initialNotesToFetch: 250,
      notesPerFetch: 250,
      limitedDownsyncNotesCeiling: 1_000_000,
    },
    backgroundNoteMetadataSyncConfig: { notesPerFetch: 250, pollingIntervalMilliseconds: 250 },
    loadingScreenConfig: { showDuringIncrementalSyncAfterStartup: false },
    backgroundWorkAfterMilliseconds: 2000,
  },
} as const;
/**
 * While forceTracing is false, getTracingConfig returns undefined even in a test environment.
 */
export const appTracingConfig = { forceTracing: false, deleteOldTraceBeforeStarting: true };

/** What the worker traces from its first moment. */
export const getTracingConfig = (testEnvironment: boolean): TraceConfig | undefined =>
  testEnvironment && appTracingConfig.forceTracing ? { filename: 'trace.log' } : undefined;

export const analyticsDimensions = () => ({
  language: getLocale(),
  locale: getLocale(),
  appVersion: host().device.version,
});

/**
 * INFO needs both a production build and no test environment; any other combination gives DEBUG.
 */
const logLevel = (testEnvironment = false) =>
  getIsProduction() && !testEnvironment ? LogLevel.INFO : LogLevel.DEBUG;
export function configureLogger(testEnvironment: boolean): void {
  const level = logLevel(testEnvironment);
  // The console gets WARN in production, even in a test environment, and DEBUG elsewhere. Nothing
  // goes to a file from here.
  const config: LogConfig = {
    name: 'quilldex',
    console: { level: getIsProduction() ? LogLevel.WARN : level },
    file: { level: LogLevel.OFF, name: '' },
  };
  logger.configure(config, null);
}
/**
 * Passes no test environment, so the level follows the build alone: INFO in production, otherwise
 * DEBUG.
 */
export const getVelloraWorkerLoggerParams = () => ({ logLevel: logLevel(), logFile: logFilename });

export async function getVelloraParams({
  consumerKey,
  consumerSecret,
  debug,
  cecConfig,
  measurementConfig,
  metricsConfig,
  turboModulesEnabled,
}: StartProperties): Promise<Record<string, unknown>> {
  // The calendar's flag is awaited while the object is being built, so a failure there rejects the
  // whole call. The promotions are read after that wait. Spreading the sync settings into a new
  // object adds the promotions without changing the shared constant.
  return {
    consumerKey,
    consumerSecret,
    debug,
    isProduction: getIsProduction(),
    cecConfig,
    measurementConfig,
    metricsConfig,
    turboModulesEnabled,
    deviceIdentifier: getDeviceId(),
    deviceDescription: getDeviceDescription(),
    featureFlags: {
      boardPluginFeatures: {
        schema: { tasks: featuresEnabled.tasks, calendar: await isCalendarOn() },
        optimisticConflictDetectionEnabled: true,
      },
    },
    syncConfig: {
      ...appStaticConfig.syncConfig,
      // Those that this app shows: the data layer fetches how often each was seen.
      promotionIDs: getFilteredPromotionIDs({ isTasksEnabled: featuresEnabled.tasks }),
    },
  };
}
