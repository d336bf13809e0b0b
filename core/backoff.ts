const FIRST_DELAY_MS = 1000;

/**
 * A gate that callers ask before they call: each bump keeps it shut for twice as long, up to the maximum. Its clock is one
 * that nobody can set.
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

  /** Milliseconds that callers must still wait, 0 when the gate is open. */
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
