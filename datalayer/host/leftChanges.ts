/**
 * Sends changes of accounts that the user has left for another one, as soon as there is a network. Their stores are only
 * opened for that moment. If somebody needs an account meanwhile, this work stops.
 */
import { toError } from '../../core/errors';
import { createLogger } from '../../core/logger';
import { sleep, Turns } from '../../core/promises';
import type { Network } from '../../host/types';
import type { AccountWork } from './accounts';

const logger = createLogger('vellora:accounts');
/** Lets the screens of the chosen account load first. */
const LEISURE_MS = 3000;
/** Doubles with each try. A slow network often comes back soon, a missing one usually doesn't. */
const FIRST_RETRY_MS = 5000;
const LONGEST_RETRY_MS = 5 * 60_000;
const FLUSH_MS = 60_000;
const PAUSE_MS = 500;

interface LeftChangesDeps {
  network: Network;
  /** The accounts that have something to send and aren't in use. */
  accountsLeft(): Promise<number[]>;
  send(userID: number): Promise<unknown>;
}

export class LeftChanges {
  private readonly deps: LeftChangesDeps;
  private readonly turns = new Turns();
  private readonly stopFollowing: () => void;
  private timer: ReturnType<typeof setTimeout> | undefined;
  private pause = FIRST_RETRY_MS;
  private isClosed = false;
  /** Stops sending. */
  hurry = (): void => {};

  constructor(deps: LeftChangesDeps) {
    this.deps = deps;
    this.stopFollowing = deps.network.onChange((isReachable) => {
      if (isReachable !== false) this.follow();
    });
  }
  close(): void {
    this.isClosed = true;
    this.stopFollowing();
    clearTimeout(this.timer);
  }

  /** Call it when the user may have left an account. */
  follow(): void {
    this.pause = FIRST_RETRY_MS;
    this.sendIn(LEISURE_MS);
  }
  private sendIn(delay: number): void {
    clearTimeout(this.timer);
    if (this.isClosed) return;
    const send = () =>
      this.turns
        .take(() => this.sendAll())
        .catch((error) => logger.warn('What other accounts have left has to wait', toError(error)));
    this.timer = setTimeout(() => {
      this.timer = undefined;
      void send();
    }, delay);
  }
  private async sendAll(): Promise<void> {
    const { network, accountsLeft, send } = this.deps;
    // `onChange` is called when the network is back.
    if (network.isInternetReachable === false) return;
    for (const userID of await accountsLeft())
      await send(userID).catch((error) =>
        logger.warn('An account can’t send what it has left', toError(error)),
      );
    // If another account was left meanwhile, the timer is already set for it.
    if (!(await accountsLeft()).length || this.timer) return;
    this.sendIn(this.pause);
    this.pause = Math.min(2 * this.pause, LONGEST_RETRY_MS);
  }

  /** Resolves with `patience`, or when somebody needs an account. Call it before anything that takes time. */
  untilNeeded(patience?: Promise<void>): Promise<void> {
    const hurried = new Promise<void>((done) => {
      this.hurry = done;
    });
    return patience ? Promise.race([patience, hurried]) : hurried;
  }
  /** Sends all that can be sent until `limit` resolves. */
  async sendWith(work: AccountWork, limit: Promise<void>): Promise<void> {
    let isOver = false;
    const end = limit.then(() => {
      isOver = true;
    });
    const send = async () => {
      while (!isOver && (await work.flush(FLUSH_MS)) && work.isSending) await sleep(PAUSE_MS);
    };
    try {
      await work.start({ noSync: true });
      await Promise.race([send(), end]);
    } finally {
      await work.stop();
    }
  }
}
