/** Collects records and sends them in batches: when there are enough, or when the oldest has waited long enough. */

import { RetryError } from '../../../core/errors';
import { createLogger } from '../../../core/logger';

const logger = createLogger('vellora:telemetry');
/** The most records that are kept while they can't be sent. The oldest are dropped first. */
const MOST_KEPT = 500;

export class Batches<T> {
  private records: T[] = [];
  private timer: ReturnType<typeof setTimeout> | null = null;
  private readonly options: {
    name: string;
    size: number;
    intervalMs: number;
    send(records: readonly T[]): Promise<unknown>;
  };
  constructor(options: Batches<T>['options']) {
    this.options = options;
  }

  add(record: T): void {
    this.records.push(record);
    if (this.records.length >= this.options.size) this.flush();
    else this.startTimer();
  }
  /** Doesn't wait for the answers. */
  flush(): void {
    if (this.timer !== null) clearTimeout(this.timer);
    this.timer = null;
    while (this.records.length) void this.send(this.records.splice(0, this.options.size));
  }
  private startTimer(): void {
    this.timer ??= setTimeout(() => this.flush(), this.options.intervalMs);
  }
  private async send(batch: T[]): Promise<void> {
    const { name } = this.options;
    try {
      // Any answer will do: what the collector refuses now, it would refuse again.
      await this.options.send(batch);
      logger.debug(`${name}: Flushed events batch`);
    } catch (error) {
      if (!(error instanceof RetryError)) {
        logger.warn(`${name}: Error on batch event recording`, error);
        return;
      }
      this.records = [...batch, ...this.records].slice(-MOST_KEPT);
      this.startTimer();
    }
  }
}
