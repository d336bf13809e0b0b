/**
 * Everything that works for one account while it is open: its changes, queries, synchronization, and what is still to be
 * saved.
 */
import { sleep } from '../../core/promises';
import { createTraceContext, type Trace } from '../../core/trace';
import type { WorkerHost } from '../../host/types';
import type { VelloraEvent } from '../../protocol/bridge';
import type { NodeRecord, StorageChangeHandler } from '../contracts/graph';
import type { Plugin, StorageAccess } from '../contracts/plugins';
import { AccountDatabase } from '../engine/database';
import type { GraphStore } from '../engine/graph/store';
import { MutationEngine } from '../engine/mutations/mutationEngine';
import { WaitingAdditions } from '../plugins/additions/waiting';
import { DraftRecovery } from '../plugins/draftRecovery';
import { keepRefused } from '../plugins/drafts';
import type { Accounts, AccountWork, StartOptions } from './accounts';
import type { Contributions } from './contributions';
import type { Deps, SyncWork } from './deps';

/** How long running calls may take while their account is being closed. */
const GRACE_MS = 1000;

/** Replaces the search index and other listeners, which hear of all changes when the account is in use again. */
const laterListeners: StorageChangeHandler = {
  handleChangeEvents: () => Promise.reject(new Error('The account isn’t in use')),
};

interface OpenAccountOptions {
  userID: number;
  store: GraphStore;
  accounts: Accounts;
  host: WorkerHost;
  deps: Deps;
  plugins: readonly Plugin[];
  contributions: Contributions;
  emit(event: VelloraEvent, data?: unknown): void;
  /** Brings additions into their notes, or only those without files. Returns how many are still waiting. */
  takeInAdditions(areWordsOnly: boolean): Promise<number>;
  /** If not, only what it has left is sent. */
  isInUse: boolean;
  /** The network may be there again. */
  onReachable(): void;
  onStopped(): void;
}

/**
 * The mutation engine, the database and the synchronization are built once and share one store.
 * After construction, start() makes the account usable and begins to synchronize, flush() sends
 * what is left within a time limit, and stop() shuts the parts down in order.
 */
export class OpenAccount implements AccountWork {
  readonly database: AccountDatabase;
  readonly mutations: MutationEngine;
  readonly sync: SyncWork;
  private readonly options: OpenAccountOptions;
  private readonly drafts: DraftRecovery;
  private readonly additions: WaitingAdditions;
  private readonly stopFollowing: () => void;
  private vaultUserID: number | null = null;
  private isStopped = false;
  /** Each step is done once. If the disk fails, the next start goes on with the step that has failed. */
  private readonly firstSteps: ((trc: Trace, isContinued: boolean) => Promise<void> | undefined)[];

  constructor(options: OpenAccountOptions) {
    this.options = options;
    const { store, host, plugins } = options;
    // Comes first, because the database and the synchronization are handed this engine. The arrow
    // functions further down, such as auth, are fields and thus already set here.
    this.mutations = this.makeMutations();
    this.database = this.makeDatabase();
    this.sync = this.makeSync();
    this.stopFollowing = host.network.onChange((isReachable) => {
      // Only a clear false counts as offline. If the host can't tell, the attempt is made.
      if (isReachable === false) return;
      this.mutations.resume();
      this.sync.retryNow();
      options.onReachable();
    });
    this.drafts = new DraftRecovery({
      store,
      runMutator: (trc, name, args) => this.mutations.runMutator(trc, name, args),
      isComplete: this.isComplete,
      onMoreRoom: () => this.mutations.resume(),
    });
    // Made for an account that isn't in use as well, since stop() calls it in either case.
    this.additions = new WaitingAdditions(store, options.takeInAdditions);
    // Such an account has no plugins told of its store and takes in no additions. It needs its
    // mutations and drafts, so that what it has left can be sent.
    if (!options.isInUse) {
      this.firstSteps = [
        async () => void store.addChangeHandler(laterListeners),
        () => this.mutations.start(),
        (trc) => this.drafts.start(trc, false),
      ];
      return;
    }
    const access = this.storageAccess();
    this.firstSteps = [
      // Before the first change, so that listeners miss none.
      ...plugins.map((plugin) => () => plugin.defineStorageAccess?.(access)),
      () => this.mutations.start(),
      async () => store.tellLeftovers(),
      (trc, isContinued) => this.drafts.start(trc, isContinued),
      async () => this.additions.start(),
    ];
  }

  async start(options: StartOptions): Promise<void> {
    const trc = createTraceContext('account');
    // Comes before the steps, so that the mutations already find the vault user's number when they
    // start.
    await this.followAuth(trc);
    const { firstSteps } = this;
    // A step is removed only after it has succeeded. If the second of three fails, two remain, and
    // the next start() begins with the failed one. After a complete start the list is empty, and
    // another call skips the loop.
    for (; firstSteps.length; firstSteps.shift()) await firstSteps[0]!(trc, options.isContinued ?? false);
    this.mutations.resume();
    // Told before the synchronization starts, so that nobody has to wait for the network to use
    // the account.
    options.onUsable?.();
    await this.sync.start(options);
  }
  /** A renewed sign-in may include a business that the user has joined. */
  async followAuth(trc: Trace): Promise<void> {
    const token = await this.auth(trc);
    // Without a token the number known so far stays, so a failed lookup doesn't take the business
    // away.
    if (token) this.vaultUserID = this.options.deps.vaultUserOf(token);
  }
  async stop(): Promise<void> {
    // Otherwise a network change during the shutdown could resume the parts that are being
    // stopped.
    this.stopFollowing();
    // Calls under way get a moment to finish, but one that hangs must not hold up the next account.
    const impatience = setInterval(() => this.options.deps.giveUpCalls(), GRACE_MS);
    try {
      // The mutations stop last, since recovered drafts run mutators through them and the
      // synchronization was given them too.
      await this.additions.stop();
      await this.drafts.stop();
      await this.sync.stop();
      await this.mutations.stop();
    } finally {
      // Also runs when a part fails to stop, or the interval would go on giving up the calls of
      // the next account.
      clearInterval(impatience);
    }
    // From here on isComplete answers false, and clearing the database no longer reaches the
    // synchronization.
    this.isStopped = true;
    this.options.onStopped();
  }
  get isSending(): boolean {
    return this.mutations.pending.some(({ state }) => state === 'sending');
  }
  /**
   * Resolves to true if something may still be unsent when the sending is done or the limit has
   * passed, whichever is first.
   */
  async flush(limit: number): Promise<boolean> {
    const trc = createTraceContext('flush');
    let isSure = true;
    const send = async () => {
      await this.mutations.flushRemoteMutations();
      isSure = !(await this.sync.isServiceNew(trc));
      // False while the visit to a new service is under way. If the limit passes in that time, the
      // result is true whatever the lists say.
      if (!isSure) {
        await this.sync.visit(trc);
        isSure = true;
        // Sends once more, as the visit may have changed what is pending.
        await this.mutations.flushRemoteMutations();
      }
      await this.sync.sendCommands();
    };
    // The loser isn't cancelled: after the limit the sending goes on in the background. If it
    // fails before the limit, flush() rejects.
    await Promise.race([send(), sleep(limit)]);
    // A mutation in the state awaitingStream counts as sent, and any other state doesn't. With one
    // awaitingStream and one sending the result is true. With awaitingStream alone it depends on
    // the store.
    return (
      !isSure ||
      this.mutations.pending.some(({ state }) => state !== 'awaitingStream') ||
      this.options.store.isUnsent
    );
  }

  // ------------------------------------------------------------------------------------------ its parts

  private readonly auth = (trc: Trace): Promise<string | null> =>
    this.options.accounts.authorisedToken(trc, this.options.userID);
  /**
   * Once the account is stopped, the synchronization isn't asked any more.
   */
  private readonly isComplete = async (trc: Trace): Promise<boolean> =>
    !this.isStopped && this.sync.isComplete(trc);
  private readonly bestContext = (trc: Trace, node: NodeRecord): Promise<string | null> =>
    this.options.deps.bestContext(trc, node, this.options.store);
  private readonly handleAuthError = (trc: Trace, error: Error): Promise<Error> =>
    this.options.deps.handleAuthError(trc, error, this.options.accounts);

  private makeMutations(): MutationEngine {
    const { store, userID, host, deps, contributions } = this.options;
    return new MutationEngine({
      store,
      mutatorDefs: contributions.mutatorDefs,
      mutationRules: contributions.mutationRules,
      ids: deps.ids,
      bestContext: this.bestContext,
      executors: deps.executors({
        store,
        // A function, because the field isn't set until this constructor call has returned.
        mutations: () => this.mutations,
        // Read at each use, since followAuth() may set another number while the account is open.
        vaultUserID: () => this.vaultUserID,
      }),
      users: () => ({ userID, vaultUserID: this.vaultUserID }),
      auth: this.auth,
      handleAuthError: this.handleAuthError,
      // Hands over the mutations that are pending at the time of the refusal, not those from when
      // the engine was made.
      onRefused: (trc, mutation, error) => keepRefused(trc, store, mutation, error, this.mutations.pending),
      isComplete: this.isComplete,
      now: () => host.now(),
    });
  }
  private makeDatabase(): AccountDatabase {
    const { store, accounts, deps, contributions } = this.options;
    return new AccountDatabase({
      store,
      mutations: this.mutations,
      multiUserProvider: accounts,
      bestContext: this.bestContext,
      handleAuthError: this.handleAuthError,
      onCleared: async (trc) => {
        if (!this.isStopped) await this.sync.onCleared(trc);
      },
      // A node type with its own uploader gets that one. Without a type, or for one that has none,
      // the general uploader is used.
      uploaderFor: (nodeType) =>
        (nodeType && contributions.fileUploaders[nodeType]) || deps.uploaderOf(store),
    });
  }
  private makeSync(): SyncWork {
    const { userID, store, accounts, contributions, deps, emit, isInUse } = this.options;
    // Needs this.mutations, so it must not be called before makeMutations().
    return deps.sync({ userID, store, accounts, contributions, mutations: this.mutations, emit, isInUse });
  }
  private storageAccess(): StorageAccess {
    const { userID, store, accounts } = this.options;
    return {
      userID,
      // Wrapped, so that a plugin can pass the function on by itself and the store still gets the
      // call as its own method.
      addChangeHandler: (handler: StorageChangeHandler) => store.addChangeHandler(handler),
      tellChanges: () => store.journal.tellAll(),
      getLocalKeyValStorage: () => store.keyValues,
      localSettings: accounts.localSettings,
      graph: store.combined,
    };
  }
}
