import { InternalError } from '../../../core/errors';
import { createLogger } from '../../../core/logger';
import { newAsyncScope } from '../../../host/worker/asyncScope';

const logger = createLogger('graph');
const CHECK_INTERVAL_MS = 10_000;
const SLOW_MS = 30_000;
/** Longer than any service call that a transaction may wait for. */
const STUCK_MS = 180_000;

interface Waiting {
  name: string;
  /** Requested by code that runs inside the open transaction, whether or not that waits for it. */
  isInside: boolean;
  refuse(error: Error): void;
}
const openOne = newAsyncScope();
const nested = (inner: string, outer: string) =>
  new InternalError(
    `Transaction ${inner} inside ${outer} would wait for itself: hand on the one that is open`,
  );

/**
 * Runs transactions one after the other. One that is requested inside another, and awaited there, would deadlock. It is
 * refused where that can be recognised, and the log names it in any case. A transaction that stays stuck is ended, so
 * that the others can go on.
 */
export class TransactionQueue {
  private last: Promise<unknown> = Promise.resolve();
  private waiting: Waiting[] = [];
  private running = { name: '' };
  private isInBody = false;

  /**
   * `work` must run the transaction's body through `call`, and pass a function that counts its reads and writes so far.
   */
  run<T>(
    name: string,
    work: (call: <R>(body: () => Promise<R>, uses: () => number) => Promise<R>) => Promise<T>,
  ): Promise<T> {
    if (this.isInBody) throw nested(name, this.running.name);
    return new Promise((resolve, reject) => {
      const one = { name, isInside: openOne?.getStore() === this.running, refuse: reject };
      this.waiting.push(one);
      const begin = async () => {
        if (!this.waiting.includes(one)) return;
        this.waiting.shift();
        this.running = { name };
        await work((body, uses) => this.call(body, uses)).then(resolve, reject);
      };
      this.last = this.last.then(begin);
    });
  }

  private call<R>(body: () => Promise<R>, uses: () => number): Promise<R> {
    const { running } = this;
    const { name } = running;
    let done: Promise<R>;
    this.isInBody = true;
    try {
      done = openOne ? openOne.run(running, body) : body();
    } finally {
      this.isInBody = false;
    }
    return new Promise((resolve, reject) => {
      let time = 0;
      let idleTime = 0;
      let usesBefore = uses();
      const check = () => {
        time += CHECK_INTERVAL_MS;
        if (time === SLOW_MS) logger.warn(`Transaction ${name} has taken ${SLOW_MS / 1000} s so far`);
        const isIdle = uses() === usesBefore && this.waiting.length > 0;
        usesBefore = uses();
        idleTime = isIdle ? idleTime + CHECK_INTERVAL_MS : 0;
        if (!isIdle) return;
        const others = this.waiting.map((one) => one.name).join(', ');
        if (idleTime === CHECK_INTERVAL_MS)
          logger.warn(`Transaction ${name} does nothing while others wait, perhaps one inside it: ${others}`);
        for (const one of this.waiting) if (one.isInside) one.refuse(nested(one.name, name));
        this.waiting = this.waiting.filter((one) => !one.isInside);
        if (idleTime < STUCK_MS) return;
        clearInterval(timer);
        reject(new InternalError(`Transaction ${name} was ended: it seems to wait for one of ${others}`));
      };
      const timer = setInterval(check, CHECK_INTERVAL_MS);
      done.then(resolve, reject).finally(() => clearInterval(timer));
    });
  }
}
