/** Sends events and metrics to the configured addresses. Without an address they aren't sent. */
import { applyTelemetryDestination, type TelemetryDestination } from '../../../core/telemetry';
import type { HttpClient } from '../../../protocol/zir';
import type { Plugin } from '../../contracts/plugins';
import { ClientEventCollectorDestination, collectorOptionsOf } from './collector';
import { type MeasurementOptions, MeasurementProtocolDestination } from './measurement';
import { DatadogMetricsDestination, type MetricsOptions } from './metrics';

/**
 * Builds one plugin for each destination whose configuration is complete, and leaves out the
 * others. Each setup function checks its required members first and returns null if one is
 * missing. The destination itself is created only when the plugin's init runs, which also
 * registers it, and destructor undoes that registration.
 */
export interface TelemetrySettings {
  cecConfig?: unknown;
  metricsConfig?: Partial<MetricsOptions> | null;
  measurementConfig?: Partial<MeasurementOptions> | null;
  deviceIdentifier: string;
}

function registering(name: string, make: () => TelemetryDestination): Plugin {
  // Stays null until init has run, so destroying a plugin that was never started does nothing.
  let remove: (() => void) | null = null;
  return {
    name,
    async init() {
      remove = applyTelemetryDestination(make());
    },
    async destructor() {
      remove?.();
    },
  };
}
export function setupClientEventCollectorPlugin(http: HttpClient, cecConfig: unknown): Plugin | null {
  const options = collectorOptionsOf(cecConfig);
  // Null options pass straight through as the result, which telemetryPlugins then filters out.
  return (
    options &&
    registering('QDClientEventCollectorPlugin', () => new ClientEventCollectorDestination(http, options))
  );
}
export function setupDatadogPlugin(
  http: HttpClient,
  config: TelemetrySettings['metricsConfig'],
): Plugin | null {
  const { host, clientToken, source = 'halcyon' } = config ?? {};
  if (!host || !clientToken) return null;
  // The checked values come after the spread, so the default source isn't overwritten by an
  // undefined one from the configuration.
  const options = { ...config, host, clientToken, source };
  return registering('QDDatadogMetricsPlugin', () => new DatadogMetricsDestination(http, options));
}
export function setupMeasurementProtocolPlugin(
  http: HttpClient,
  config: TelemetrySettings['measurementConfig'],
  clientID: string,
): Plugin | null {
  const { url, key } = config ?? {};
  if (!url || !key) return null;
  // Here the order matters the other way round: clientID stands before the spread, so a clientID
  // in the configuration replaces the device identifier that was passed in.
  const options = { clientID, ...config, url, key };
  return registering('QDMeasurementProtocolPlugin', () => new MeasurementProtocolDestination(http, options));
}

/**
 * Yields an empty list when nothing is configured.
 */
export const telemetryPlugins = (http: HttpClient, settings: TelemetrySettings): Plugin[] =>
  [
    setupClientEventCollectorPlugin(http, settings.cecConfig),
    setupMeasurementProtocolPlugin(http, settings.measurementConfig, settings.deviceIdentifier),
    setupDatadogPlugin(http, settings.metricsConfig),
  ].filter((plugin) => plugin !== null);
