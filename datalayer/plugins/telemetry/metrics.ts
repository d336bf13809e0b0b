/** Sends measurements of the client to a log intake. */
import { safeStringify } from '../../../core/json';
import { createLogger } from '../../../core/logger';
import type { TelemetryDestination } from '../../../core/telemetry';
import { createTraceContext } from '../../../core/trace';
import type { HttpClient } from '../../../protocol/zir';
import { Batches } from './batches';

/**
 * Serializes each metric as soon as it is recorded and collects the texts in Batches, which posts
 * them together as one JSON array. Changing a metric object after recordMetric therefore has no
 * effect on what is sent.
 */
const logger = createLogger('vellora:telemetry');

export interface MetricsOptions {
  host: string;
  clientToken: string;
  source: string;
  /** Without it, each metric is sent by itself. */
  batchMode?: boolean;
  flushIntervalInSeconds?: number;
}

export class DatadogMetricsDestination implements TelemetryDestination {
  readonly name = 'datadog';
  private readonly trc = createTraceContext('DatadogMetricsDestination');
  private readonly ddsource: string;
  private readonly batches: Batches<string>;

  constructor(http: HttpClient, options: MetricsOptions) {
    // Leaving batchMode out means batches of up to 100, and only false makes the size 1, where
    // each add sends at once.
    const { host, clientToken, source, batchMode = true, flushIntervalInSeconds } = options;
    this.ddsource = source;
    this.batches = new Batches({
      name: this.name,
      size: batchMode ? 100 : 1,
      intervalMs: (flushIntervalInSeconds || 60) * 1000,
      // The entries are already JSON, so they are joined by hand: {"a":1} and {"b":2} become
      // [{"a":1},{"b":2}]. Stringifying the list would quote them a second time.
      send: (metrics) =>
        http.request(this.trc, {
          method: 'POST',
          url: host,
          path: `/v1/input/${clientToken}`,
          headers: { 'Content-Type': 'application/json' },
          body: `[${metrics.join(',')}]\n`,
        }),
    });
  }
  recordMetric(metric: Record<string, unknown>): void {
    if (metric.ddsource) logger.warn(`Overwriting ddsource: ${metric.ddsource} with ${this.ddsource}`);
    // The configured source comes last and so replaces one that the metric brings along.
    const text = safeStringify({ ...metric, ddsource: this.ddsource });
    // A metric that yields no text is skipped, since an empty entry would break the joined array.
    if (text) this.batches.add(text);
  }
  async flush(): Promise<void> {
    this.batches.flush();
  }
}
