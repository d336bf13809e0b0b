import { createLogger } from '../../../core/logger';
import { Turns } from '../../../core/promises';
import type { GraphStore } from '../../engine/graph/store';

const logger = createLogger('vellora:additions');
/** Lets the first screens load first. */
const AFTER_START_MS = 4000;
/** Additions without files come earlier: they take no time, and people look for what they have just typed. */
const WORDS_AFTER_START_MS = 500;
const FIRST_RETRY_MS = 5000;
const LONGEST_RETRY_MS = 10 * 60_000;

/**
 * Brings the additions of one account into their notes, one after the other. Those that have to wait are tried again later.
 */
export class WaitingAdditions {
  /** Brings in the waiting additions, or only those without files. Returns how many are left. */
  private readonly takeIn: (areWordsOnly: boolean) => Promise<number>;
  private readonly turns = new Turns();
  private timer: ReturnType<typeof setTimeout> | undefined;
  private pause = FIRST_RETRY_MS;
  private isStopped = false;

  constructor(store: GraphStore, takeIn: (areWordsOnly: boolean) => Promise<number>) {
    this.takeIn = takeIn;
    known.set(store, this);
  }
  start(): void {
    this.waitFor(WORDS_AFTER_START_MS, async () => {
      await this.takeIn(true).catch((error) => logger.warn('The words wait, too', error));
      this.waitFor(AFTER_START_MS - WORDS_AFTER_START_MS);
    });
  }
  async stop(): Promise<void> {
    this.isStopped = true;
    clearTimeout(this.timer);
    await this.turns.ended;
  }
  inTurn<T>(work: () => Promise<T>): Promise<T> {
    return this.turns.take(work);
  }
  waitFor(delay = this.pause, work = () => this.tryAgain()): void {
    if (this.isStopped) return;
    clearTimeout(this.timer);
    this.timer = setTimeout(() => void work(), delay);
  }
  private async tryAgain(): Promise<void> {
    const left = await this.takeIn(false).catch((error) => {
      logger.warn('Additions wait', error);
      return 1;
    });
    this.pause = left ? Math.min(2 * this.pause, LONGEST_RETRY_MS) : FIRST_RETRY_MS;
    if (left) this.waitFor();
  }
}

const known = new WeakMap<GraphStore, WaitingAdditions>();
export const additionsOf = (store: GraphStore): WaitingAdditions => known.get(store)!;
