/** Checks regularly whether the service of the stream is available. */

import { safeParse } from '../../../core/json';
import { createLogger } from '../../../core/logger';
import { createTraceContext, type Trace } from '../../../core/trace';
import type { HttpClient } from '../../../protocol/zir';
import type { AvailabilityWatcher } from './manager';

const logger = createLogger('vellora:stream');
const CHECK_INTERVAL_MS = 60_000;
const SIGN_IN_TO_NETWORK = 511;
const AVAILABLE_PATH = '/sync/v1/available';

interface ServiceAvailabilityOptions {
  httpProvider: HttpClient;
  /** With its scheme. */
  host: string;
  /** Used instead of the path on `host`. */
  url: string | null;
  onChange(trc: Trace, isAvailable: boolean): Promise<void>;
  getLastAvailability(): Promise<boolean | null>;
  saveLastAvailability(trc: Trace, isAvailable: boolean): Promise<void>;
}
export class ServiceAvailability implements AvailabilityWatcher {
  private readonly options: ServiceAvailabilityOptions;
  /** Assumed until a check fails; the stream itself would soon notice. */
  private isUp = true;
  private timer: ReturnType<typeof setTimeout> | undefined;
  private isStopped = false;

  constructor(options: ServiceAvailabilityOptions) {
    this.options = options;
  }
  isServiceAvailable(): boolean {
    return this.isUp;
  }
  /** Checks at once, even if the next check isn't due yet. */
  startPolling(_trc: Trace): void {
    void this.start(createTraceContext('ServiceAvailability')).catch((error) =>
      logger.warn('The stream’s availability is unknown', error),
    );
  }
  private async start(trc: Trace): Promise<void> {
    try {
      const last = await this.options.getLastAvailability();
      if (last !== null) await this.set(trc, last);
    } finally {
      await this.poll();
    }
  }
  destructor(): void {
    this.isStopped = true;
    clearTimeout(this.timer);
  }

  private async poll(): Promise<void> {
    const trc = createTraceContext('ServiceAvailability');
    const isUp = await this.ask(trc);
    if (this.isStopped) return;
    if (isUp !== null)
      await this.set(trc, isUp).catch((error) => logger.warn('The availability could not be saved', error));
    clearTimeout(this.timer);
    if (!this.isStopped) this.timer = setTimeout(() => void this.poll(), CHECK_INTERVAL_MS);
  }
  /** Null without a clear answer: without a network, nothing is known about the service. */
  private async ask(trc: Trace): Promise<boolean | null> {
    const { httpProvider, host, url } = this.options;
    try {
      const { status, result } = await httpProvider.request(trc, {
        method: 'GET',
        url: url || host + AVAILABLE_PATH,
      });
      if (status === SIGN_IN_TO_NETWORK || status < 200 || (status > 200 && status < 500)) return null;
      if (status !== 200) return false;
      // The answer may be the page of a proxy, which says nothing about the service either.
      return safeParse<{ available?: boolean }>(String(result))?.available ?? null;
    } catch {
      return null;
    }
  }
  private async set(trc: Trace, isUp: boolean): Promise<void> {
    if (isUp === this.isUp || this.isStopped) return;
    this.isUp = isUp;
    await this.options.onChange(trc, isUp);
    await this.options.saveLastAvailability(trc, isUp);
  }
}
