const FIRST_DELAY_MS = 1000;

/**
 * Callers check this before a call, and wait. Each `bumpDelayTime` doubles the delay, up to the maximum. It uses a
 * clock that the user can't set.
 */
export class ExponentialBackoffManager {
  private readonly maximum: number;
  private readonly now: () => number;
  private length = 0;
  private until = 0;

  constructor(maximum: number, now: () => number = () => performance.now()) {
    this.maximum = maximum;
    this.now = now;
  }

  /** How many milliseconds callers must still wait. 0 if they may call. */
  getDelayDuration(): number {
    return Math.max(0, this.until - this.now());
  }
  bumpDelayTime(): void {
    this.length = Math.min(this.maximum, this.length ? this.length * 2 : FIRST_DELAY_MS);
    this.until = this.now() + this.length;
  }
  resetDelay(): void {
    this.length = 0;
    this.until = 0;
  }
}
