/**
 * Sends commands that a change causes for entities of the command service, for example for the tasks of a note that
 * goes to the trash. Each command is stored in the commit that confirms its change, and sent afterwards, in order. So
 * the change never waits for the command service, and no command gets lost. What the service itself has lost, because it was
 * put back to a backup, is sent again in the same way.
 */
import { RetryError, toError } from '../../../core/errors';
import { createLogger } from '../../../core/logger';
import { md5 } from '../../../core/md5';
import { createTraceContext, type Trace } from '../../../core/trace';
import type {
  BatchResults,
  GraphTransaction,
  PendingMutation,
  RemoteMutationExecutor,
} from '../../contracts/graph';
import { COMMAND_TABLE } from '../../engine/graph/keyValue';
import { OLDEST_BACKUP_MS } from '../../engine/graph/layout';
import type { GraphStore } from '../../engine/graph/store';
import { outcomeOf, patienceWith, pauseAfter, TRIES_IN_ORDER } from '../../engine/mutations/outcomes';
import type { MiravaConnectorAndExecutor } from './commandService';

const logger = createLogger('vellora:commands');
const LONGEST_PAUSE_MS = 15 * 60_000;

interface CommandOutboxDeps {
  store: Pick<GraphStore, 'keyValues' | 'onCommit' | 'sent'>;
  executor: Pick<RemoteMutationExecutor, 'runMutations'> & Pick<MiravaConnectorAndExecutor, 'findLost'>;
  /** Null while the account isn't authorised. */
  auth(trc: Trace): Promise<string | null>;
  /** Called for each command that the service refuses. If this fails, the command is tried again, else dropped. */
  onRefused(trc: Trace, command: PendingMutation, error: Error): Promise<void>;
}

export class CommandOutbox {
  private readonly deps: CommandOutboxDeps;
  private sending: Promise<void> | null = null;
  private isWanted = false;
  private timer: ReturnType<typeof setTimeout> | undefined;
  private isStopped = false;
  private isKept = false;
  private serviceRun: string | null = null;
  /** How many times in a row the service hasn't said what it has lost. */
  private unanswered = 0;
  /** How many tries in a row didn't reach the service. */
  private missed = 0;
  /** How often each command has failed. After some tries, others go before it. */
  private readonly tries = new Map<string, number>();
  private readonly stopListening: () => void;

  constructor(deps: CommandOutboxDeps) {
    this.deps = deps;
    this.stopListening = deps.store.onCommit(() => {
      if (!this.isKept) return;
      this.isKept = false;
      void this.send();
    });
  }

  /**
   * Stores a command. It needs an id of its own, since the service repeats its first answer for a known one. The id is
   * the same if the change has to run again.
   */
  async keep(
    trc: Trace,
    tx: GraphTransaction,
    name: string,
    params: Record<string, unknown>,
    change: PendingMutation,
  ): Promise<void> {
    const mutationID = `${change.mutationID}:${name}:${md5(JSON.stringify(params))}`;
    const command: PendingMutation = { ...change, mutationID, name, params, ids: {} };
    await tx.appendValue(trc, COMMAND_TABLE, command);
    // The next commit is that of this transaction, and not that of another one.
    tx.atEnd(async () => {
      this.isKept = true;
    });
  }

  /**
   * Call it with the name of the service's present run. If that has begun from a backup, what it has lost is sent again. The
   * confirmed state has all of it already.
   */
  followService(run: string): void {
    this.serviceRun = run;
    void this.send();
  }
  /** Returns how long to wait before the next try, or null if nothing is left to ask. */
  private async takeBackLost(trc: Trace): Promise<number | null> {
    const { store, executor, auth } = this.deps;
    const run = this.serviceRun;
    const authStr = run !== null && run !== store.sent.checkedRun && (await auth(trc));
    if (!authStr) return null;
    try {
      const ids = store.sent.idsWithin(OLDEST_BACKUP_MS);
      store.sent.sendAgain(ids.length ? await executor.findLost(authStr, ids) : [], run!);
      this.unanswered = 0;
      return null;
    } catch (error) {
      logger.warn('It isn’t known yet what the service may have lost', toError(error));
      return pauseAfter(++this.unanswered);
    }
  }

  /** Sends all stored commands at once, even during a pause. */
  send(): Promise<void> {
    clearTimeout(this.timer);
    this.isWanted = true;
    this.sending ??= this.run().finally(() => {
      this.sending = null;
      // It was called after the last look.
      if (this.isWanted && !this.isStopped) void this.send();
    });
    return this.sending;
  }
  async stop(): Promise<void> {
    this.isStopped = true;
    this.stopListening();
    clearTimeout(this.timer);
    await this.sending;
  }

  private async run(): Promise<void> {
    while (this.isWanted && !this.isStopped) {
      this.isWanted = false;
      const pause = await this.sendAll().catch((error) => {
        logger.error('Commands could not be sent', toError(error));
        return LONGEST_PAUSE_MS;
      });
      if (pause !== null && !this.isStopped) this.timer = setTimeout(() => void this.send(), pause);
    }
  }
  /** Returns how long to wait before the next try, or null if nothing is left to do. */
  private async sendAll(): Promise<number | null> {
    const trc = createTraceContext('commands');
    const storage = this.deps.store.keyValues;
    let pause = await this.takeBackLost(trc);
    const keys = await storage.transact(trc, 'commands', (tx) => tx.getKeys(trc, null, COMMAND_TABLE));
    for (const key of keys) {
      const command = await storage.getValue<PendingMutation>(trc, null, COMMAND_TABLE, key);
      const auth = command && (await this.deps.auth(trc));
      if (!command || !auth || this.isStopped) return null;
      const error = await this.sendOne(trc, auth, command);
      let outcome = error && outcomeOf(error);
      if (error && outcome === 'refused') {
        logger.error(`The service has refused ${command.name}`, error);
        await this.deps.onRefused(trc, command, error).catch((failure) => {
          logger.error('What it was to bring isn’t safe yet', toError(failure));
          outcome = 'failed';
        });
      }
      if (outcome === 'unreached') {
        const wait = error instanceof RetryError ? patienceWith(error, ++this.missed) : 0;
        return Math.min(Math.max(wait, 500), LONGEST_PAUSE_MS);
      }
      this.missed = 0;
      if (outcome === 'failed') {
        const tries = (this.tries.get(key) ?? 0) + 1;
        this.tries.set(key, tries);
        pause = Math.min(pause ?? LONGEST_PAUSE_MS, pauseAfter(tries));
        if (tries < TRIES_IN_ORDER) return pause;
        continue;
      }
      // The change that caused the command is confirmed, and stays.
      this.tries.delete(key);
      await storage.transact(trc, 'commandSent', (tx) => tx.removeValue(trc, COMMAND_TABLE, key));
    }
    return pause;
  }
  private async sendOne(trc: Trace, auth: string, command: PendingMutation): Promise<Error | undefined> {
    const results: BatchResults = { mutationResults: {} };
    const flags = { stopConsumer: () => this.isStopped, isFlush: true };
    try {
      await this.deps.executor.runMutations(trc, auth, null, null, [command], flags, results);
    } catch (error) {
      return toError(error);
    }
    return results.mutationResults[command.mutationID]?.error;
  }
}
