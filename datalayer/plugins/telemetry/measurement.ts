/** Sends events to a service that measures how the app is used. */
import type { RecordedEvent, TelemetryDestination } from '../../../core/telemetry';
import { createTraceContext } from '../../../core/trace';
import { toQueryString } from '../../../core/urls';
import type { HttpClient } from '../../../protocol/zir';
import { Batches } from './batches';

/**
 * Turns each recorded event into one line in the form of a query string and sends the lines in
 * batches of up to 20. The fields that are the same for every hit are fixed in the constructor,
 * and recordEvent adds the event's own three. Batches decides when to send.
 */
export const ANALYTICS_HIT = {
  PAGEVIEW: 'pageview',
  SCREENVIEW: 'screenview',
  EVENT: 'event',
  TRANSACTION: 'transaction',
  ITEM: 'item',
  SOCIAL: 'social',
  EXCEPTION: 'exception',
  TIMING: 'timing',
} as const;

export interface MeasurementOptions {
  url: string;
  /** Identifies the app to the service. */
  key: string;
  clientID: string;
  flushIntervalInSeconds?: number;
}
export class MeasurementProtocolDestination implements TelemetryDestination {
  readonly name = 'MeasurementProtocol';
  private readonly trc = createTraceContext('MeasurementProtocolDestination');
  private readonly batches: Batches<string>;
  private readonly common: { v: number; tid: string; cid: string };

  constructor(http: HttpClient, { url, key, clientID, flushIntervalInSeconds = 60 }: MeasurementOptions) {
    this.common = { v: 1, tid: key, cid: clientID };
    this.batches = new Batches({
      name: this.name,
      size: 20,
      intervalMs: flushIntervalInSeconds * 1000,
      // The body holds one hit per line, so a hit must not contain a raw line break.
      send: (hits) => http.request(this.trc, { method: 'POST', url, path: '/batch', body: hits.join('\n') }),
    });
  }
  /**
   * Takes only category, action and label. Other members of the event are not sent to this
   * service.
   */
  recordEvent({ category, action, label }: RecordedEvent): void {
    const hit = { ...this.common, t: ANALYTICS_HIT.EVENT, ec: category, ea: action, el: label };
    this.batches.add(toQueryString(hit));
  }
  /**
   * Starts the sending of whatever is waiting and resolves without awaiting the answers.
   */
  async flush(): Promise<void> {
    this.batches.flush();
  }
}
