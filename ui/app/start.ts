import { logger } from '../../core/logger';
import { applyTelemetryDestination, setDimensions } from '../../core/telemetry';
import type { TraceConfig } from '../../core/trace';
import type { StartProperties, WorkerHandle } from '../../host/types';
import { forceFlow } from '../base/onboardingFlow';
import {
  askAhead,
  authStateQuery,
  beginMeasurement,
  cadenzoPropsQuery,
  connector,
  type Doc,
  endMeasurement,
  eventsOverIPCDestination,
  getCurrentUserQuery,
  gqlFromParts,
  MetricName,
  recordClientMetric,
  setBuildType,
  syncProgressQuery,
  type Variables,
  VelloraWorkerIPC,
} from '../data';
import { configureForTesting, createStore, host } from '../kit';
import {
  analyticsDimensions,
  configureLogger,
  getTracingConfig,
  getVelloraParams,
  getVelloraWorkerLoggerParams,
} from './shell/configuration';

/** Turns true once, when the data layer is there and the app has been set up. */
const velloraInitializedSubject = createStore(false);

let renderer: VelloraWorkerIPC | undefined;
async function initRenderer(ipcRendererID: string, worker: WorkerHandle): Promise<void> {
  if (renderer) throw new Error('Renderer already initialized');
  renderer = new VelloraWorkerIPC(worker, ipcRendererID);
  await renderer.init();
  applyTelemetryDestination(eventsOverIPCDestination);
  connector.init(renderer);
}

async function initVellora(properties: StartProperties, tracingConfig?: TraceConfig): Promise<void> {
  const worker = await host().worker.start('vellora-core.worker', {
    velloraParams: await getVelloraParams(properties),
    loggerParams: getVelloraWorkerLoggerParams(),
    tracingConfig,
    keychainAccessGroup: properties.keychainAccessGroup,
  });
  await initRenderer(properties.ipcRendererID, worker);
  logger.info('Vellora worker thread is enabled');
}

/** The first screens read these one after the other. They are all requested now, so that the answers are there in time. */
const askedFirst = [authStateQuery, getCurrentUserQuery, syncProgressQuery, cadenzoPropsQuery] as Doc[];

/** Later callers get the same promise, even if the start has failed. */
let starting: Promise<void> | undefined;
/** Returns whether this call started the data layer. */
export async function initAppVellora(properties: StartProperties): Promise<boolean> {
  if (starting) {
    logger.info('Awaiting for Vellora');
    await starting;
    return false;
  }
  setBuildType(properties);
  configureLogger(properties.testEnvironment);
  const measurement = beginMeasurement(MetricName.AppLaunchTimeVellora);
  void askAhead(askedFirst);
  starting = initVellora(properties, getTracingConfig(properties.testEnvironment));
  await starting;
  endMeasurement(measurement);
  return true;
}

const ATTRIBUTION_DELAY_MS = 4000;
const CRASH_REPORT_DELAY_MS = 8000;
/** Once for each process, after the first start that succeeded. */
export function setupApp({
  isProduction,
  testEnvironment,
}: {
  isProduction: boolean;
  testEnvironment: boolean;
}): void {
  if (velloraInitializedSubject.get()) return;
  if (testEnvironment) {
    configureForTesting();
    // Tests of the whole app speak to the data layer as screens do, and begin tours.
    Object.assign(globalThis, {
      quilldexTour: forceFlow,
      quilldex: (text: string, vars?: Variables) =>
        gqlFromParts<unknown, Variables>(text).execute(vars ?? {}),
    });
  }
  host().lifecycle.startLifecycle();
  setDimensions(analyticsDimensions());
  setTimeout(() => host().attribution.start(isProduction), ATTRIBUTION_DELAY_MS);
  setTimeout(() => void reportCrash(), CRASH_REPORT_DELAY_MS);
  velloraInitializedSubject.set(true);
}
async function reportCrash(): Promise<void> {
  try {
    const crashReport = await host().crash.take();
    if (!crashReport) return;
    recordClientMetric({ name: MetricName.AppCrashCount, date: Date.now(), duration: 0, crashReport });
  } catch (error) {
    logger.error('Unable to fetch crash report', error);
  }
}
