/**
 * The accounts of this device: who they are, their credentials, and the graph of the current one. Auth strings are only
 * in the secure store. Each account's graph has its own file, so that none ever sees another's.
 */
import { StorageError, toError } from '../../core/errors';
import { keyStringForUserID, userIDForKeyString } from '../../core/ids';
import { createLogger } from '../../core/logger';
import { sleep, Turns } from '../../core/promises';
import { steadyNow } from '../../core/time';
import { createTraceContext, type Trace } from '../../core/trace';
import type { SqlDatabase, WorkerHost } from '../../host/types';
import { AuthState, type AuthTokenAndState } from '../contracts/auth';
import { PERSONAL_USER_CONTEXT, VAULT_USER_CONTEXT } from '../contracts/constants';
import type { LocalSettings, NodeIndexConfig, NodeTypeDef, Watcher } from '../contracts/graph';
import type { Activation, MultiUserProvider, UserInfo } from '../contracts/plugins';
import { Dependencies } from '../engine/graph/dependencies';
import { KeyValueTables } from '../engine/graph/keyValue';
import { ACCOUNT_LAYOUT, DEVICE_LAYOUT } from '../engine/graph/layout';
import { isRescueOpen, type Rescue } from '../engine/graph/rescue';
import { GraphStore, type StoreHooks } from '../engine/graph/store';
import { addStorageNotice } from '../plugins/storageNotices';
import { getSecureStorageKey } from '../service/resources/cacheUrl';
import { LeftChanges } from './leftChanges';
import { type OpenedStore, reportDamage, StoreFiles } from './storeFiles';

const logger = createLogger('vellora:accounts');
const USERS = 'Users';
const AUTH = 'Auth';
const DEVICE = 'Device';
const CURRENT = 'CurrentUser';
/** Whether accounts had something to send when they were closed. An older version hasn't noted it. */
const LEFT = 'Left';
/** How soon to retry after the disk was full or failed. */
export const START_AGAIN_MS = 15_000;
/**
 * Listeners of the graph, such as the search, wait this long after a change, so that its answer and the lists come
 * first.
 */
const LEISURE_MS = 50;
/** After a start they wait this long, so that the first screens come first. */
const FIRST_LEISURE_MS = 1000;
const PACK_INTERVAL_MS = 2000;
/** A pack takes some milliseconds. After a first download there are dozens to make, and people close the app soon. */
const NEXT_PACK_MS = 300;

export interface StartOptions {
  noSync: boolean;
  /** The account was in use until just now, and the screens haven't noticed the interruption. */
  isContinued?: boolean;
  /** Called when the account can be read and changed. Synchronization may still be starting. */
  onUsable?: () => void;
}
/** The work that runs for the current account. It is created where the data layer is assembled. */
export interface AccountWork {
  start(options: StartOptions): Promise<void>;
  stop(): Promise<void>;
  /** Sends pending changes within a time limit. Returns whether any are left. */
  flush(limit: number): Promise<boolean>;
  /** Whether a change is on its way. Large files take longer than a flush. */
  readonly isSending: boolean;
}
export interface Account {
  readonly userID: number;
  readonly store: GraphStore;
  readonly work: AccountWork;
}

export interface AccountsOptions {
  host: WorkerHost;
  types: readonly { typeDef: NodeTypeDef; indexConfig: NodeIndexConfig }[];
  dependencies: Dependencies;
  hooks: Pick<StoreHooks, 'onDelete'>;
  /** Finds the token of the personal or business context in the account's auth string. */
  tokenOf(auth: string, context: string): string | null;
  makeWork(userID: number, store: GraphStore, accounts: Accounts, isInUse: boolean): AccountWork;
  /** Called when another account has become the current one, or none. */
  onSwitch(): void;
  /** Called when an account's credentials or its state have changed. */
  onAuthChange?(old: string | null, next: string | null): void;
  /** Renews the short-lived tokens in an account's auth string, if need be. */
  renewAuth?(trc: Trace, auth: string): Promise<AuthTokenAndState | null>;
  /** Called when all data of a user has been removed from this device. */
  onRemoved?(userID: number): Promise<void>;
}

type OpenFiles = (
  files: StoreFiles,
  make: (db: SqlDatabase) => GraphStore,
) => Promise<OpenedStore<GraphStore>>;

export class Accounts implements MultiUserProvider {
  readonly localSettings: LocalSettings;
  private readonly options: AccountsOptions;
  private readonly device: KeyValueTables;
  private readonly tokens = new Map<number, string | null>();
  private account: Account | null = null;
  private readonly turns = new Turns();
  private readonly left: LeftChanges;
  /** How many others need an account as soon as the present turn is over. */
  private waiting = 0;
  private isReplacing = false;
  /** Who is signed in, as long as that isn't written to disk. */
  private unstored: { userID: number | null } | null = null;

  private constructor(options: AccountsOptions, device: KeyValueTables) {
    this.options = options;
    this.device = device;
    this.left = new LeftChanges({
      network: options.host.network,
      accountsLeft: () => this.accountsLeft(),
      send: (userID) => this.sendLeft(userID),
    });
    this.localSettings = {
      getVelloraValue: (trc, userID, key) => this.device.getValue(trc, null, `Settings ${userID}`, key),
      setVelloraValue: (trc, userID, key, text) => this.put(trc, `Settings ${userID}`, key, text),
      getSystemValue: (trc, watcher, key) => this.device.getValue(trc, watcher, 'System', key),
      setSystemValue: (trc, key, value) => this.put(trc, 'System', key, value),
    };
  }

  static async open(options: AccountsOptions): Promise<Accounts> {
    const trc = createTraceContext('Accounts');
    const files = new StoreFiles(options.host.sql, 'device', DEVICE_LAYOUT);
    const { store, rescued } = await files.open((db) => new KeyValueTables(db, options.dependencies));
    const accounts = new Accounts(options, store);
    await accounts.tellOf(trc, rescued);
    accounts.left.follow();
    const userID = await accounts.getCurrentUserID(trc, null);
    if (userID === null) return accounts;
    // The first screens don't wait for synchronization.
    await new Promise<void>((resolve, reject) => {
      const start = async () => {
        // The secure store answers while the account is being opened. If it fails, the start asks again and reports it.
        const token = accounts.token(userID).catch(() => null);
        await accounts.openAccount(trc, userID, null);
        await token;
        await accounts.startWork({ noSync: false, onUsable: resolve });
        resolve();
      };
      accounts.inTurn(start).catch(async (error) => {
        // The next try opens the same files: nothing of this one may go on writing to them.
        accounts.left.close();
        await accounts.leaveAccount();
        reject(error);
      });
    });
    return accounts;
  }

  get current(): Account | null {
    return this.account;
  }
  /** Whoever needs an account doesn't wait until others have sent what they have left. */
  private inTurn<T>(work: () => Promise<T>): Promise<T> {
    this.waiting++;
    this.left.hurry();
    return this.turns.take(() => {
      this.waiting--;
      return work();
    });
  }

  private put(trc: Trace, table: string, key: string, value: unknown): Promise<void> {
    return this.device.transact(trc, 'put', (tx) =>
      value === null ? tx.removeValue(trc, table, key) : tx.setValue(trc, table, key, value),
    );
  }

  // ------------------------------------------------------------------------------------------ auth records

  private tokenKey(userID: number): string {
    return getSecureStorageKey(keyStringForUserID(userID));
  }
  private async token(userID: number): Promise<string | null> {
    if (!this.tokens.has(userID))
      this.tokens.set(userID, await this.options.host.secureStore.get(this.tokenKey(userID)));
    return this.tokens.get(userID) ?? null;
  }

  async getAuthTokenAndState(trc: Trace, watcher: Watcher | null): Promise<AuthTokenAndState | null> {
    const userID = await this.getCurrentUserID(trc, watcher);
    return userID === null ? null : this.authOf(trc, watcher, userID);
  }
  /** Null as long as that account has to sign in again. */
  async authorisedToken(trc: Trace, userID: number): Promise<string | null> {
    const record = await this.authOf(trc, null, userID);
    return record?.state === AuthState.Authorized ? record.token : null;
  }
  private async authOf(
    trc: Trace,
    watcher: Watcher | null,
    userID: number,
  ): Promise<AuthTokenAndState | null> {
    const record = await this.device.getValue<Omit<AuthTokenAndState, 'token'>>(
      trc,
      watcher,
      AUTH,
      keyStringForUserID(userID),
    );
    if (!record) return null;
    const token = await this.token(userID);
    // The browser may lose the token, for example when the disk is full. Without this state, nothing would be
    // synchronized without any sign of it.
    const isLost = token === null && record.state === AuthState.Authorized;
    return { ...record, token, ...(isLost && { state: AuthState.BadAuthToken }) };
  }
  async setAuthTokenAndState(trc: Trace, { token, ...record }: AuthTokenAndState): Promise<void> {
    const { userID } = record;
    const old = await this.token(userID);
    // Store the secret first: a state without it would claim a sign-in that isn't there.
    if (token === null) await this.options.host.secureStore.remove(this.tokenKey(userID));
    else await this.options.host.secureStore.set(this.tokenKey(userID), token);
    this.tokens.set(userID, token);
    try {
      await this.put(trc, AUTH, keyStringForUserID(userID), record);
      await this.tellState(trc, userID, record.state);
    } finally {
      // Even if the disk has failed, the old token has been replaced.
      this.options.onAuthChange?.(old, token);
    }
  }
  async clearAuth(trc: Trace, userID: number): Promise<void> {
    await this.options.host.secureStore.remove(this.tokenKey(userID));
    this.tokens.delete(userID);
    const key = keyStringForUserID(userID);
    // Both at once: if the app ends now, nobody may be listed who has signed out.
    await this.device.transact(trc, 'clearAuth', async (tx) => {
      for (const table of [AUTH, USERS]) await tx.removeValue(trc, table, key);
    });
    await this.tellState(trc, userID, AuthState.NoAuth);
  }
  /** Writes the state into the account's store, where change handlers learn of a sign-out. */
  private async tellState(trc: Trace, userID: number, state: AuthState): Promise<void> {
    if (this.account?.userID !== userID) return;
    const { keyValues, journal } = this.account.store;
    await keyValues
      .transact(trc, 'AuthState', (tx) => tx.setValue(trc, AUTH, 'AuthState', state))
      // The sign-in or sign-out itself has succeeded.
      .catch((error) => logger.warn('The account could not be told its new state', toError(error)));
    // Don't wait: the store may be closed next.
    journal.tellNow();
  }

  // ------------------------------------------------------------------------------------------ users

  async getUsers(trc: Trace, watcher: Watcher | null): Promise<Map<string, UserInfo>> {
    const users = new Map<string, UserInfo>();
    for (const key of await this.device.transact(trc, 'getUsers', (tx) => tx.getKeys(trc, null, USERS))) {
      const info = await this.device.getValue<UserInfo>(trc, watcher, USERS, key);
      if (info) users.set(key, info);
    }
    return users;
  }
  setUserInfo(trc: Trace, info: UserInfo): Promise<void> {
    return this.put(trc, USERS, info.userID, info);
  }
  async hasUser(trc: Trace, userID: number): Promise<boolean> {
    return (await this.device.getValue(trc, null, USERS, keyStringForUserID(userID))) !== null;
  }
  async getCurrentUserID(trc: Trace, watcher: Watcher | null): Promise<number | null> {
    const stored = await this.device.getValue<number>(trc, watcher, DEVICE, CURRENT);
    return this.unstored ? this.unstored.userID : stored;
  }
  /** A sign-out takes effect even if the disk fails, a sign-in only once it is on disk. */
  private async storeCurrentUserID(trc: Trace, userID: number | null): Promise<void> {
    const before = this.unstored;
    this.unstored = { userID };
    try {
      await this.put(trc, DEVICE, CURRENT, userID);
      this.unstored = null;
    } catch (error) {
      if (userID !== null) {
        this.unstored = before;
        throw error;
      }
      logger.warn('The disk still names the former account', toError(error));
    }
  }

  async removeAllUsers(trc: Trace, userIDs: readonly number[], keepData: boolean): Promise<void> {
    for (const userID of userIDs) {
      await this.clearAuth(trc, userID);
      await this.put(trc, LEFT, keyStringForUserID(userID), null);
      if (!keepData)
        await this.inTurn(() => this.removeData(userID)).catch((error) => {
          this.removeLater(trc, userID);
          throw error;
        });
    }
  }
  /** Tries again later by itself, since no caller will ask for it again. */
  private removeLater(trc: Trace, userID: number): void {
    setTimeout(() => {
      const remove = async () => {
        if (this.account?.userID !== userID && !(await this.hasUser(trc, userID)))
          await this.removeData(userID);
      };
      this.inTurn(remove).catch((error) => {
        logger.warn('The data of a removed account is still there', toError(error));
        this.removeLater(trc, userID);
      });
    }, START_AGAIN_MS);
  }
  /** Removes a user's data, unless it has changes that the service hasn't confirmed. They wait for the next sign-in. */
  private async removeData(userID: number): Promise<void> {
    const files = this.filesOf(userID);
    if (await files.exist()) {
      const { store } = await files.open((db) => this.makeStore(userID, db));
      const isUnsent = store.isUnsent || isRescueOpen(store.disk.db);
      const trc = createTraceContext('removeData');
      // This also removes the tokens of shares, which aren't in the file.
      if (!isUnsent) await store.transact(trc, 'removeData', (tx) => tx.clearAllData(trc));
      store.close();
      if (isUnsent) {
        logger.warn('Kept the data of a removed account: it has unsent changes');
        return;
      }
      await files.remove();
    }
    await this.options.onRemoved?.(userID);
  }

  setCurrentUser(
    trc: Trace,
    userID: number | null,
    isSwitch = false,
    activation: Activation | null = null,
  ): Promise<void> {
    return this.inTurn(async () => {
      if (userID !== null && this.account?.userID === userID) {
        await this.activate(trc, this.account, activation);
        await this.startWork({ noSync: activation?.noSync ?? false });
        this.options.onSwitch();
        return;
      }
      const former = this.account?.userID ?? null;
      await this.leaveAccount();
      try {
        if (userID !== null) await this.openAccount(trc, userID, activation);
        await this.storeCurrentUserID(trc, userID);
      } catch (error) {
        await this.leaveAccount();
        if (former !== null) await this.reopen(trc, former);
        throw error;
      }
      // Start the work only now, since it asks who is signed in.
      await this.startWork({ noSync: activation?.noSync ?? false });
      this.left.follow();
      if (isSwitch) logger.info(userID === null ? 'Nobody is signed in' : 'Switched to another account');
      this.options.onSwitch();
    });
  }

  /** Goes back to this account, because the other one can't be opened. */
  private async reopen(trc: Trace, userID: number): Promise<void> {
    await this.openAccount(trc, userID, null);
    await this.startWork({ noSync: false });
    this.options.onSwitch();
  }

  /** No caller waits for the start of an account that `isInUse`: whatever fails there is tried again. */
  private async startWork(options: StartOptions, isInUse = false): Promise<void> {
    const { account } = this;
    let isUsable = isInUse;
    const onUsable = () => {
      isUsable ||= options.onUsable !== undefined;
      options.onUsable?.();
    };
    try {
      await account?.work.start({ ...options, onUsable });
    } catch (error) {
      if (!(error instanceof StorageError || isUsable)) throw error;
      // The data on the device can be read all the same.
      logger.error('The account is started again later', toError(error));
      setTimeout(() => {
        void this.inTurn(async () => {
          if (this.account === account) await this.startWork(options, true);
        });
      }, START_AGAIN_MS);
    }
  }

  private filesOf(userID: number): StoreFiles {
    return new StoreFiles(this.options.host.sql, `user-${keyStringForUserID(userID)}`, ACCOUNT_LAYOUT);
  }
  /** Replaces the file of an open account that turns out to be damaged. */
  private replaceFile(damaged: Account): void {
    this.openAnew(damaged, (files, make) => files.replace(make));
  }
  private openAnew(former: Account, open?: OpenFiles): void {
    if (this.isReplacing) return;
    this.isReplacing = true;
    const replace = async () => {
      if (this.account !== former) return;
      await this.leaveAccount();
      await this.openAccount(createTraceContext('openAnew'), former.userID, null, open);
      await this.startWork({ noSync: false, isContinued: true }, true);
      this.options.onSwitch();
    };
    void this.inTurn(replace)
      .catch((error) => logger.error('An account could not be opened anew', toError(error)))
      .finally(() => {
        this.isReplacing = false;
      });
  }
  private async tellOf(trc: Trace, rescued: Rescue | null): Promise<void> {
    if (!rescued) return;
    await addStorageNotice(trc, this.localSettings, rescued).catch((error) =>
      logger.error('Nobody hears of a file that was put aside', toError(error)),
    );
  }

  private makeStore(
    userID: number,
    db: SqlDatabase,
    dependencies = this.options.dependencies,
    isInUse = true,
  ): GraphStore {
    const { host, types, hooks, tokenOf } = this.options;
    const own = new Set([PERSONAL_USER_CONTEXT, VAULT_USER_CONTEXT]);
    const key = (context: string) => `context ${userID} ${context}`;
    const calm = steadyNow() + FIRST_LEISURE_MS;
    return new GraphStore(db, types, {
      ...hooks,
      dependencies,
      now: () => host.now(),
      // Without its listeners, nobody hears of a change before the account is in use again.
      leisure: () => (isInUse ? sleep(Math.max(LEISURE_MS, calm - steadyNow())) : new Promise(() => {})),
      contextToken: {
        read: async (trc, watcher, context) => {
          if (!own.has(context)) return host.secureStore.get(key(context));
          const auth = await this.token(userID);
          if (watcher) await this.getAuthTokenAndState(trc, watcher);
          return auth && tokenOf(auth, context);
        },
        write: async (context, token) => {
          if (own.has(context)) return;
          if (token) await host.secureStore.set(key(context), token);
          else await host.secureStore.remove(key(context));
        },
      },
    });
  }
  private async openAccount(
    trc: Trace,
    userID: number,
    activation: Activation | null,
    open: OpenFiles = (files, make) => files.open(make),
  ): Promise<void> {
    let account: Account | null = null;
    // Damage that is found while the file is being opened is handled there.
    const onDamage = () => {
      if (account && this.account === account) this.replaceFile(account);
    };
    const { store, rescued, isUnfinished } = await open(this.filesOf(userID), (db) =>
      this.makeStore(userID, reportDamage(db, onDamage)),
    );
    store.disk.onDamage = onDamage;
    account = { userID, store, work: this.options.makeWork(userID, store, this, true) };
    try {
      await this.tellOf(trc, rescued);
      await this.activate(trc, account, activation);
    } catch (error) {
      store.close();
      throw error;
    }
    this.account = account;
    const opened = account;
    if (isUnfinished) setTimeout(() => this.openAnew(opened), START_AGAIN_MS);
    void this.packRows(opened);
  }
  /** Finishes this start and prepares the next, a few milliseconds at a time. */
  private async packRows(account: Account): Promise<void> {
    const { store } = account;
    const rest = store.finishLoading();
    try {
      await sleep(PACK_INTERVAL_MS);
      while (this.account === account && !rest.next().done) await sleep(0);
    } catch (error) {
      // Reading a row works it out later, or fails in the same way.
      logger.warn('The start could not be finished', toError(error));
    }
    let isBehind = false;
    let isLogLong = true;
    for (let finished = -1; ; ) {
      await sleep(isBehind ? NEXT_PACK_MS : PACK_INTERVAL_MS);
      if (this.account !== account) return;
      const isQuiet = store.updateNumber === finished;
      if (isQuiet && !isLogLong) continue;
      isBehind = false;
      isLogLong = !isQuiet;
      try {
        if (isQuiet) store.disk.shortenLog();
        else isBehind = store.disk.packs.pack();
      } catch (error) {
        // The next start takes a little longer. Damage is reported by the database itself.
        logger.warn('The next start could not be prepared', toError(error));
      }
      if (!isBehind) finished = store.updateNumber;
    }
  }
  private async activate(trc: Trace, { store }: Account, activation: Activation | null): Promise<void> {
    if (!activation) return;
    const locale = await store.transact(trc, 'activate', (tx) => activation.update(trc, tx));
    store.setLocale(locale ?? this.options.host.getSystemLocale());
  }
  private async closeAccount(): Promise<void> {
    const { account } = this;
    if (!account) return;
    this.account = null;
    const { userID, store, work } = account;
    try {
      await work.stop();
      await this.noteLeft(userID, store);
    } finally {
      store.close();
    }
  }
  // ------------------------------------------------------------------------------------------ accounts that aren't in use

  private async noteLeft(userID: number, { isSendable }: GraphStore): Promise<void> {
    const trc = createTraceContext('noteLeft');
    await this.put(trc, LEFT, keyStringForUserID(userID), isSendable);
  }
  private async accountsLeft(): Promise<number[]> {
    const trc = createTraceContext('accountsLeft');
    const left: number[] = [];
    for (const key of (await this.getUsers(trc, null)).keys()) {
      const userID = userIDForKeyString(key);
      if (userID === this.account?.userID || (await this.device.getValue(trc, null, LEFT, key)) === false)
        continue;
      if (await this.authorisedToken(trc, userID)) left.push(userID);
    }
    return left;
  }
  /** Nothing else renews the tokens of an account that isn't in use. They end after an hour. */
  private async renewAuth(trc: Trace, userID: number): Promise<void> {
    const record = await this.authOf(trc, null, userID);
    if (!record?.token) return;
    const renewed = await this.options.renewAuth?.(trc, record.token);
    if (renewed?.state !== AuthState.Authorized) return;
    // The user may have signed out or in meanwhile.
    if ((await this.authorisedToken(trc, userID)) === record.token)
      await this.setAuthTokenAndState(trc, { ...record, ...renewed });
  }
  /**
   * Sends what an account has left that isn't in use, in the background unless `patience` says how long somebody waits
   * for it. Returns whether something of it is still only on this device.
   */
  sendLeft(userID: number, patience?: Promise<void>): Promise<boolean> {
    const send = async () => {
      const limit = this.left.untilNeeded(patience);
      // It comes back to this account after them.
      if (!patience && this.waiting) return true;
      const files = this.filesOf(userID);
      if (this.account?.userID === userID || !(await files.exist())) return false;
      const trc = createTraceContext('sendLeft');
      const { store, rescued } = await files.open((db) =>
        this.makeStore(userID, db, new Dependencies(), false),
      );
      try {
        await this.tellOf(trc, rescued);
        if (store.isSendable && (await this.authorisedToken(trc, userID))) {
          const renewing = this.renewAuth(trc, userID).catch((error) =>
            logger.warn('An account has to send with its old tokens', toError(error)),
          );
          await Promise.race([renewing, limit]);
          await this.left.sendWith(this.options.makeWork(userID, store, this, false), limit);
        }
        await this.noteLeft(userID, store);
        return store.isUnsent || isRescueOpen(store.disk.db);
      } finally {
        store.close();
      }
    };
    return patience ? this.inTurn(send) : this.turns.take(send);
  }

  /** Closes the account even if that fails, as on a bad disk. */
  private leaveAccount(): Promise<void> {
    return this.closeAccount().catch((error) => logger.warn('An account ended badly', toError(error)));
  }
  close(): Promise<void> {
    this.left.close();
    return this.inTurn(() => this.closeAccount());
  }
}
