/** Sends events to the event collector, which recognises the client by a signature. */
import { encodeBase64 } from '../../../core/base64';
import { uuid } from '../../../core/ids';
import { safeParse } from '../../../core/json';
import { createLogger } from '../../../core/logger';
import type { RecordedEvent, TelemetryDestination } from '../../../core/telemetry';
import { createTraceContext } from '../../../core/trace';
import type { HttpClient } from '../../../protocol/zir';
import { Batches } from './batches';

/**
 * Turns each recorded event into a flat record with a fixed set of fields and hands it to Batches,
 * which calls back with up to 20 records at a time. The callback stamps the time of sending,
 * serializes the batch, signs that text with the shared secret and posts it. Dimensions set
 * earlier are merged into each event when it is recorded, so a later change doesn't touch events
 * that are already waiting.
 */
const logger = createLogger('vellora:telemetry');
const NAME = 'ClientEventCollector';

interface CollectorOptions {
  host: string;
  key: string;
  secret: string;
  flushIntervalInSeconds?: number;
}

/**
 * These fields are present in every record, blank unless filled. The list also decides which names
 * stay at the top level: recordEvent moves names that the base record lacks into attributes.
 */
const EMPTY = [
  ...['language', 'globalUserId', 'authenticatedGlobalUserId', 'client', 'clientVersion', 'clientBuild'],
  ...['deviceMake', 'deviceModel', 'deviceId', 'deviceType', 'platform', 'platformVersion', 'screenSize'],
  ...['screenResolution', 'userTier', 'offlineEvent', 'systemTriggered', 'browser', 'browserVersion'],
  ...['editorVersion', 'editorHitFlag', 'category', 'action', 'label'],
];
type CollectorEvent = Record<string, unknown>;
export function populateBaseEventProperties(): CollectorEvent {
  const now = new Date();
  const timestampUtc = now.getTime();
  // getTimezoneOffset is negative east of Greenwich. At UTC+2 it is -120, so the local timestamp
  // lies 7,200,000 ms ahead of the UTC one.
  return {
    eventId: uuid(),
    timestampUtc,
    timestampLocal: timestampUtc - now.getTimezoneOffset() * 60_000,
    sentTimestampUtc: 0,
    localTimezone: Intl.DateTimeFormat().resolvedOptions().timeZone,
    ...Object.fromEntries(EMPTY.map((field) => [field, ''])),
  };
}

/**
 * Gives the HMAC-SHA-256 of the text in Base64. The key is imported for signing only and can't be
 * exported.
 */
async function signatureOf(text: string, secret: string): Promise<string> {
  const encoder = new TextEncoder();
  const algorithm = { name: 'HMAC', hash: 'SHA-256' };
  const key = await crypto.subtle.importKey('raw', encoder.encode(secret), algorithm, false, ['sign']);
  return encodeBase64(new Uint8Array(await crypto.subtle.sign('HMAC', key, encoder.encode(text))));
}

export class ClientEventCollectorDestination implements TelemetryDestination {
  readonly name = NAME;
  private readonly trc = createTraceContext('ClientEventCollectorDestination');
  private readonly dimensions = new Map<string, unknown>();
  private readonly batches: Batches<CollectorEvent>;

  constructor(http: HttpClient, { host, key, secret, flushIntervalInSeconds = 60 }: CollectorOptions) {
    this.batches = new Batches({
      name: NAME,
      size: 20,
      intervalMs: flushIntervalInSeconds * 1000,
      // Runs anew for each attempt, so a batch that is sent again gets a new batch id, time and
      // signature, while its events keep their eventId.
      send: async (events) => {
        const sentTimestampUtc = Date.now();
        const body = JSON.stringify({
          batch_id: uuid(),
          sent_timestamp_utc: sentTimestampUtc,
          events: events.map((event) => ({ ...event, sentTimestampUtc })),
        });
        // The signature covers the exact body text, so the body must not be serialized again or
        // changed after this point.
        const headers = {
          'Content-Type': 'application/json',
          'X-Api-Key': key,
          'X-Signature': await signatureOf(body, secret),
        };
        return http.request(this.trc, { method: 'POST', url: host, path: '/e', headers, body });
      },
    });
  }

  recordEvent(event: RecordedEvent, extra?: unknown): void {
    try {
      const filled = populateBaseEventProperties();
      const more: CollectorEvent = {};
      const eventId = typeof extra === 'string' ? extra : filled.eventId;
      // Later entries win: the event overrides dimensions of the same name, and eventId overrides
      // both. A text given as extra becomes that id.
      for (const [name, value] of Object.entries({
        ...Object.fromEntries(this.dimensions),
        ...event,
        eventId,
      }))
        (Object.hasOwn(filled, name) ? filled : more)[name] = value;
      // The leftovers travel as JSON text in a single field. A dimension "plan" with the value "x"
      // ends up as {"plan":"x"}.
      if (Object.keys(more).length) filled.attributes = JSON.stringify(more);
      this.batches.add(filled);
    } catch (error) {
      // A failure here costs one event and doesn't disturb the code that reported it.
      logger.warn(`${NAME}: Error on record`, error);
    }
  }
  setDimension(name: string, value: unknown): void {
    // Null, undefined and blank text remove the dimension, but 0 and false are kept as values.
    if (value == null || value === '') this.dimensions.delete(name);
    else this.dimensions.set(name, value);
  }
  /**
   * Resolves once the batches are handed over, not when they have been answered.
   */
  async flush(): Promise<void> {
    this.batches.flush();
  }
}
/**
 * Accepts the configuration as JSON text or as an object. If any of the three required members is
 * missing or blank, the result is null and no plugin is made.
 */
export const collectorOptionsOf = (given: unknown): CollectorOptions | null => {
  const config = (typeof given === 'string' ? safeParse(given) : given) as Partial<CollectorOptions> | null;
  const { host, key, secret } = config ?? {};
  return host && key && secret ? { ...config, host, key, secret } : null;
};
