/**
 * Simulates one account on a device that may be killed at any moment, the service that accepts or refuses its changes,
 * and the user's other devices. What happens next is random. After every step the graph is compared with a plain model.
 */
import { AuthError, PermissionError, RetryError, toError } from '../../../core/errors';
import { isEqual } from '../../../core/immutable';
import { Priority } from '../../../core/priority';
import { createTraceContext, type Trace } from '../../../core/trace';
import { openMemory } from '../../../host/worker/sqlite';
import { Listener } from '../../../protocol/updates';
import { ACCOUNT_LIMITS_REF, PERSONAL_USER_CONTEXT, PERSONAL_USER_REF } from '../../contracts/constants';
import type {
  BatchResults,
  ExecutionResult,
  GraphChangeOp,
  GraphReader,
  GraphTransaction,
  Hit,
  MutatorContext,
  MutatorDefinition,
  NodeRef,
  PendingMutation,
  RemoteGraphInterface,
  RemoteMutationExecutor,
  Watcher,
} from '../../contracts/graph';
import { coreMutators, coreRules } from '../../model/mutators';
import { coreTypes } from '../../model/types';
import { idSource } from '../../service/executors/ids';
import { createEntity } from '../graph/nodes';
import { GraphStore } from '../graph/store';
import type { Transaction } from '../graph/transaction';
import { applyOps } from '../mutations/apply';
import { MutationEngine } from '../mutations/mutationEngine';
import { LiveQueries, LiveQuery } from '../surface/requests';
import { Broken, readAccount, textOf, writeDifference } from './accounts';
import { drawChange } from './changes';
import { Dice } from './dice';
import { Follower, type Following, type StartFollowing } from './follower';
import { type Account, after, type Change, emptyAccount, note, Refused, replayed } from './model';

const HOME = 'home';
const USER = 7;
const trc = () => createTraceContext('random');
const never = new Promise<never>(() => {});
const scheduler = globalThis as { setImmediate?: (done: () => void) => void };
/** Resolves when everything is done that doesn't wait for a timer. */
const quiet = () =>
  new Promise<void>((done) => (scheduler.setImmediate ? scheduler.setImmediate(done) : setTimeout(done, 0)));

/** Reminders are sent to the command service here, so that both executors are tested. */
const mutatorDefs: Record<string, MutatorDefinition> = { ...coreMutators };
// A refused note stays where it was made: the model knows of no notebooks that were closed.
for (const name of ['noteCreate', 'noteMoveInternal'])
  mutatorDefs[name] = { ...mutatorDefs[name]!, instead: () => null };
for (const name of ['noteSetReminder', 'noteClearReminder'])
  mutatorDefs[name] = { ...mutatorDefs[name]!, type: 'CommandService' };

interface Waiting {
  id: string;
  change: Change;
  /** The service has refused it or the stream has brought it, but the device may not know that yet. */
  isDecided: boolean;
}
interface Watched {
  query: LiveQuery;
  read(watcher: Watcher | null): Promise<unknown>;
  told: string;
  /** How often it has run, and how often its answer was different. */
  runs: number;
  tellings: number;
}

/** The app on the device. When it is killed, only the database remains. */
class Device {
  readonly store: GraphStore;
  readonly engine: MutationEngine;
  readonly queries = new LiveQueries();
  readonly follower: Following;
  readonly watched: Watched[] = [];
  isOnline = false;
  /** Ends when the service is free for the next change: files travel beside the others. */
  service: Promise<void> = Promise.resolve();
  /** The database, once the app has been killed. */
  remains: Uint8Array | null = null;
  private die!: () => void;
  readonly death = new Promise<void>((done) => {
    this.die = done;
  });

  constructor(store: GraphStore, engine: MutationEngine, follower: Following) {
    this.store = store;
    this.engine = engine;
    this.follower = follower;
  }
  kill(): void {
    this.follower.onKill?.();
    this.remains = this.store.disk.db.export();
    this.isOnline = false;
    void this.engine.stop();
    this.die();
  }
  async watch(id: string, read: Watched['read']): Promise<void> {
    const listener = new Listener();
    const watched: Watched = {
      read,
      told: '',
      runs: 0,
      tellings: 0,
      query: new LiveQuery(
        id,
        Priority.HIGH,
        this.queries,
        () => this.store.dependencies,
        async (watcher) => {
          watched.runs++;
          return { data: { is: await read(watcher) }, isStale: false };
        },
        (update) => {
          watched.told = JSON.stringify(listener.next(update)!.data!.is);
          watched.tellings++;
        },
      ),
    };
    this.queries.add(watched.query);
    const first = await watched.query.first();
    listener.start(first);
    watched.told = JSON.stringify(first.data!.is);
    this.watched.push(watched);
  }
}

export class World {
  private readonly dice: Dice;
  private device!: Device;
  private confirmed: Account = emptyAccount(HOME);
  private waiting: Waiting[] = [];
  /** Changes that had no answer yet when the app was killed. They may be on disk or not. */
  private unanswered: Change[] = [];
  /** Changes that the command service has accepted and the stream still has to bring. */
  private readonly stream: { id: string; key: string; change: Change }[] = [];
  private readonly commands = new Map<string, string>();
  private onCommit: (() => void) | null = null;
  private serial = 0;
  private time = 1000;
  private isCalm = false;
  private readonly tell: (text: string) => void;
  private readonly follow: StartFollowing;

  constructor(
    seed: number,
    tell: (text: string) => void,
    follow: StartFollowing = (store) => new Follower(store),
  ) {
    this.follow = follow;
    this.dice = new Dice(seed);
    this.tell = tell;
  }

  /** Runs a number of random steps, and sends everything at the end. */
  async run(steps: number): Promise<void> {
    try {
      await this.setUp();
      for (let i = 0; i < steps; i++) {
        await this.step();
        await this.check();
      }
      await this.settle();
    } finally {
      if (!this.device.remains) this.device.kill();
      await quiet();
      this.device.store.close();
    }
  }

  private async setUp(): Promise<void> {
    this.device = await this.start();
    for (let i = 0; i < 25; i++) {
      const change = { ...drawChange(this.dice, this.confirmed, ++this.serial), id: `first${i}` };
      this.confirmed = replayed(this.confirmed, [{ ...change, noted: note(this.confirmed, change) }]);
    }
    this.tell(textOf(this.confirmed));
    await this.device.store.transact(trc(), 'set up', (tx) => this.writeAll(tx));
    await this.watchSome();
  }

  private async writeAll(tx: GraphTransaction): Promise<void> {
    const put = (ref: NodeRef, fields: Record<string, unknown>) => {
      const node = createEntity(this.device.store.model.types[ref.type], ref, fields, USER);
      return tx.replaceNode(trc(), PERSONAL_USER_CONTEXT, node);
    };
    const most = 1e9;
    await put(PERSONAL_USER_REF, { name: 'Ada' });
    await put(ACCOUNT_LIMITS_REF, {
      Limits: {
        noteSizeMax: most,
        resourceSizeMax: most,
        uploadLimit: most,
        userNoteCountMax: most,
        userNotebookCountMax: most,
        userTagCountMax: most,
        noteTagCountMax: most,
        userSavedSearchesMax: most,
      },
    });
    await writeDifference(tx, { ...emptyAccount(''), notebooks: {} }, this.confirmed, ++this.serial);
  }
  /** Downloads all data again, as if it were damaged or too old. Unsent changes stay. */
  private async downloadAgain(): Promise<void> {
    this.tell('the account is downloaded again');
    await this.device.store.transact(trc(), 'again', async (tx) => {
      await tx.clearAllData(trc());
      await this.writeAll(tx);
    });
  }

  private async start(copy?: Uint8Array): Promise<Device> {
    const db = await openMemory(copy);
    // Pretend that the app has been updated, and indexes nodes of this type in another way.
    const renewed = copy && this.dice.chance(0.5) && this.dice.pick(['Note', 'Notebook', 'Tag']);
    if (renewed) {
      this.tell(`an update for ${renewed}`);
      db.exec(`delete from meta where key = 'cells ${renewed}'`);
      db.exec(
        `update cols set v = json_set(v, '$[4]', json('[]')) where v ->> '$[1]' = '${renewed}' and v ->> '$[4]' is not null`,
      );
    }
    const store = new GraphStore(db, coreTypes, {
      // Listeners wait a little, so that the app may be killed before they hear of a change.
      leisure: async () => {
        for (let i = (this.serial * 7) % 40; i > 0; i--) await null;
      },
    });
    const executor = (
      accept: (
        mutation: PendingMutation,
        entry: Waiting,
        results: BatchResults,
        answer: (error: Error) => void,
      ) => Promise<void>,
    ): RemoteMutationExecutor => ({
      isAvailable: () => device.isOnline,
      runMutations: (_t, _auth, _a, _b, mutations, _flags, results) =>
        this.serve(device, mutations, results, accept).then(() => 0),
    });
    const engine = new MutationEngine({
      store,
      mutatorDefs,
      mutationRules: coreRules,
      ids: {
        generateID: (_user, type) => [`seed${++this.serial}`, `${type}${this.serial}`],
        generateCustomID: idSource.generateCustomID,
      },
      bestContext: async (_t, node) => node.syncContexts[0] ?? null,
      executors: {
        Thrift: executor((...given) => this.accept(device, ...given)),
        CommandService: executor((...given) => this.command(...given)),
      },
      users: () => ({ userID: USER, vaultUserID: null }),
      auth: async () => 'auth',
      now: () => this.time,
    });
    const device = new Device(store, engine, this.follow(store, this.device?.follower ?? null));
    store.onCommit(() => {
      const told = this.onCommit;
      this.onCommit = null;
      told?.();
    });
    return device;
  }

  // ------------------------------------------------------------------------------------------ what happens

  private async step(): Promise<void> {
    // Changes are also sent in the background, during which the app may have been killed.
    if (this.device.remains) await this.restart(this.device.remains);
    if (this.dice.chance(0.2)) this.device.store.disk.packs.pack(4);
    const { dice } = this;
    this.time += 10;
    const kind = dice.next();
    if (kind < 0.42) await this.oneChange();
    else if (kind < 0.5) await this.userChanges(2 + dice.below(3));
    else if (kind < 0.59) await this.otherDevice();
    else if (kind < 0.65) await this.atOnce();
    else if (kind < 0.71) await this.userChanges(1 + dice.below(3), dice.below(90));
    else if (kind < 0.75) {
      this.tell('killed');
      this.device.kill();
    } else if (kind < 0.8) await this.deliver();
    else if (kind < 0.84) await this.confirmAll();
    else if (kind < 0.85) await this.downloadAgain();
    else {
      this.tell('online');
      const { device } = this;
      device.isOnline = true;
      await Promise.race([device.engine.flushRemoteMutations(), device.death]);
      device.isOnline = false;
      this.tell('offline');
    }
    if (this.device.remains) await this.restart(this.device.remains);
  }

  /** Makes one change, and checks that no watcher runs that it doesn't concern. */
  private async oneChange(): Promise<void> {
    const { watched } = this.device;
    const before = watched.map(({ runs }) => runs);
    const name = await this.userChanges();
    const concerned = CONCERNED[name];
    await quiet();
    for (const [i, { query, runs }] of watched.entries())
      if (concerned && runs !== before[i] && !concerned.test(query.id))
        throw new Broken(`The watcher of ${query.id} ran for ${name}`);
  }
  /** Has the service confirm everything, and checks that no watcher is told: the user sees it all already. */
  private async confirmAll(): Promise<void> {
    const { device } = this;
    const before = device.watched.map(({ tellings }) => tellings);
    const refused = device.engine.refused.length;
    const seen = textOf(this.visible());
    this.tell('all is confirmed');
    this.isCalm = true;
    device.isOnline = true;
    await device.engine.flushRemoteMutations();
    device.isOnline = false;
    this.isCalm = false;
    await quiet();
    this.forgetDecided();
    if (device.engine.refused.length > refused || seen !== textOf(this.visible())) return;
    for (const [i, { query, tellings }] of device.watched.entries())
      if (tellings !== before[i]) throw new Broken(`The watcher of ${query.id} had news of a confirmation`);
  }

  private visible(): Account {
    return replayed(
      this.confirmed,
      this.waiting.map(({ change }) => change),
    );
  }

  /**
   * Makes some changes at the same time, as a screen may. With `killAfter`, the app is killed that many microtasks
   * later; changes that have no answer by then may be on disk or not.
   */
  private async userChanges(count = 1, killAfter?: number): Promise<string> {
    const changes: Change[] = [];
    const visible = this.visible();
    while (changes.length < count) {
      const change = drawChange(this.dice, visible, ++this.serial);
      // One text at a time: the last would replace the others before anybody has seen them.
      if (change.name !== 'noteSetContent' || !changes.some(({ name }) => name === 'noteSetContent'))
        changes.push(change);
    }
    await this.make(changes, killAfter);
    return changes[0]!.name;
  }

  private async make(changes: readonly Change[], killAfter?: number): Promise<void> {
    const { device } = this;
    const { engine } = device;
    const known = new Set(engine.pending.map(({ mutationID }) => mutationID));
    const outcomes: { results?: Record<string, unknown>; error?: Error }[] = changes.map(() => ({}));
    const runs = changes.map(({ name, params }, i) => {
      this.tell(`user: ${name} ${JSON.stringify(params)}`);
      return engine.runMutator(trc(), name, params).then(
        ({ results }) => {
          outcomes[i]!.results = results;
        },
        (error: Error) => {
          outcomes[i]!.error = error;
        },
      );
    });
    if (killAfter === undefined) await Promise.all(runs);
    else {
      for (let i = 0; i < killAfter; i++) await null;
      this.tell(`killed after ${killAfter} turns`);
      device.kill();
    }
    // What takes the place of a refused file may come at the same time.
    const fresh = engine.pending.filter(
      ({ mutationID, params }) => !known.has(mutationID) && params.ownTitle === undefined,
    );
    for (const [i, change] of changes.entries()) {
      const { results, error } = outcomes[i]!;
      if (!results && !error) this.unanswered.push(change);
      else if (this.judge(change, results, error)) this.queue(change, fresh);
    }
    if (fresh.length && this.unanswered.length === 0) throw new Error(`${fresh[0]!.name} is queued twice`);
  }

  /** Returns whether the change was made. Throws if the model expects the opposite. */
  private judge(
    change: Change,
    results: Record<string, unknown> | undefined,
    error: Error | undefined,
  ): boolean {
    // If the service has just refused another change, this one may have been made before or after that was undone.
    const before = this.visible();
    this.forgetDecided();
    const now = this.visible();
    const fits = (account: Account) => (refusalOf(account, change) === null) === !error;
    const visible = fits(now) || !fits(before) ? now : before;
    change.noted = note(visible, change);
    if (typeof results?.result === 'string') change.id = results.result;
    const refusal = refusalOf(visible, change);
    if (error && refusal === null) throw new Error(`${change.name} was refused: ${error.stack}`);
    if (results && refusal !== null) throw new Error(`${change.name} should have been refused: ${refusal}`);
    return results !== undefined;
  }

  private queue(change: Change, fresh: PendingMutation[]): void {
    const isIt = ({ name, params }: PendingMutation) =>
      name === change.name &&
      Object.entries(change.params).every(
        ([key, value]) => JSON.stringify(params[key]) === JSON.stringify(value),
      );
    const [mutation] = fresh;
    if (mutation && isIt(mutation)) {
      fresh.shift();
      this.waiting.push({ id: mutation.mutationID, change, isDecided: false });
      return;
    }
    // It has replaced an earlier text of the same note.
    const held = this.waiting.findLast((each) => each.change.name === change.name);
    if (change.name !== 'noteSetContent' || held?.change.params.note !== change.params.note)
      throw new Error(`${change.name} is not in the queue`);
    held!.change = change;
  }

  private drawTheirs(): Change {
    const change = drawChange(this.dice, this.confirmed, ++this.serial);
    return { ...change, id: `theirs${this.serial}`, noted: note(this.confirmed, change) };
  }
  private async otherDevice(change = this.drawTheirs()): Promise<void> {
    const next = replayed(this.confirmed, [change]);
    if (next === this.confirmed) return;
    this.tell(`other device: ${change.name} ${JSON.stringify(change.params)} ${change.id}`);
    await this.bring(next);
  }
  /** Stores what the service has now, as synchronization does. */
  private async bring(
    next: Account,
    more: (t: Trace, tx: GraphTransaction) => Promise<void> = async () => {},
    onCommit = () => {},
  ): Promise<void> {
    const t = trc();
    await this.device.store.transact(t, 'sync', async (tx) => {
      await more(t, tx);
      await writeDifference(tx, this.confirmed, next, ++this.serial);
      this.onCommit = () => {
        this.confirmed = next;
        onCommit();
      };
    });
    this.onCommit = null;
  }

  /** The user makes a change while synchronization stores another one. */
  private async atOnce(): Promise<void> {
    const theirs = this.drawTheirs();
    const ours = drawChange(this.dice, this.visible(), ++this.serial);
    const now = this.visible();
    const then = replayed(
      replayed(this.confirmed, [theirs]),
      this.waiting.map(({ change }) => change),
    );
    // Leave out pairs of changes whose outcome depends on which comes first.
    const outcomeIn = (account: Account) => {
      const noted = note(account, ours);
      return [noted, refusalOf(account, { ...ours, noted })];
    };
    const isClear = isEqual(outcomeIn(now), outcomeIn(then));
    if (!isClear) return;
    const sync = this.otherDevice(theirs);
    for (let i = this.dice.below(30); i > 0; i--) await null;
    await Promise.all([sync, this.make([ours])]);
  }

  /** The stream brings what the command service has done. */
  private async deliver(): Promise<void> {
    const done = this.stream[0];
    if (!done) return;
    this.tell(`the stream brings ${done.change.name} ${JSON.stringify(done.change.params)}`);
    const { engine } = this.device;
    await this.bring(
      replayed(this.confirmed, [done.change]),
      (t, tx) => engine.markDependencySynced(t, done.key, 1, tx),
      () => {
        this.stream.shift();
        for (const each of this.waiting) if (each.id === done.id) each.isDecided = true;
      },
    );
  }

  // ------------------------------------------------------------------------------------------ the service

  /** Other things may happen while the device talks to the service. */
  private async meanwhile(device: Device, isWriterFree: boolean): Promise<void> {
    if (this.isCalm) return;
    const kind = this.dice.next();
    if (kind < 0.2) await this.userChanges();
    else if (kind < 0.3 && isWriterFree) await (this.dice.chance(0.5) ? this.otherDevice() : this.deliver());
    else if (kind < 0.33) await this.userChanges(1, this.dice.below(60));
    else if (kind < 0.36) {
      this.tell('killed');
      device.kill();
    } else if (kind < 0.5) await this.check();
    if (device.remains) await never;
  }

  private async serve(
    device: Device,
    mutations: readonly PendingMutation[],
    results: BatchResults,
    accept: (
      mutation: PendingMutation,
      entry: Waiting,
      results: BatchResults,
      answer: (error: Error) => void,
    ) => Promise<void>,
  ): Promise<void> {
    for (const mutation of mutations) {
      const before = device.service;
      let isFree = () => {};
      device.service = new Promise((done) => {
        isFree = done;
      });
      await before;
      try {
        if (!(await this.serveOne(device, mutation, results, accept))) return;
      } finally {
        isFree();
      }
    }
  }
  /** Returns whether the next one may follow. */
  private async serveOne(
    device: Device,
    mutation: PendingMutation,
    results: BatchResults,
    accept: Parameters<World['serve']>[3],
  ): Promise<boolean> {
    this.forgetDecided();
    await this.meanwhile(device, true);
    // It was a file of a note that has been deleted for good meanwhile.
    if (mutation.state === 'done') return true;
    const answer = (error: Error) => {
      results.mutationResults[mutation.mutationID] = { timestamp: 0, error };
    };
    const kind = this.isCalm ? 1 : this.dice.next();
    const entry = this.waiting.find(({ id }) => id === mutation.mutationID);
    if (!entry) throw new Error(`${mutation.name} was sent and is not in the queue`);
    if (!this.isCalm && this.dice.chance(0.02)) {
      this.tell('the executor breaks off');
      throw new Error('Broken off');
    }
    if (kind < 0.08) {
      this.tell(`refused: ${mutation.name}`);
      entry.isDecided = true;
      answer(new PermissionError('no'));
    } else if (kind < 0.16) {
      this.tell(`lost: ${mutation.name}`);
      answer(kind < 0.12 ? new RetryError('offline', 20) : new AuthError('AUTH_EXPIRED', 'x'));
      return false;
    } else await accept(mutation, entry, results, answer);
    return true;
  }

  private async accept(
    device: Device,
    mutation: PendingMutation,
    entry: Waiting,
    results: BatchResults,
    answer: (error: Error) => void,
  ): Promise<void> {
    let next: Account | null = null;
    try {
      next = after(this.confirmed, entry.change, true);
    } catch (error) {
      if (!(error instanceof Refused)) throw error;
    }
    const graph = new Service(device.store, async (tx) => {
      const { settled } = tx;
      await this.meanwhile(device, false);
      this.onCommit = () => {
        this.tell(`confirmed: ${mutation.name}`);
        this.confirmed = next!;
        this.waiting = this.waiting.filter((other) => other !== entry && !settled.includes(other.id));
      };
      return tx;
    });
    try {
      const result = await device.engine.runMutation(trc(), graph, false, null, null, mutation);
      if (!next) throw new Broken(`The service should have refused ${mutation.name}`);
      results.mutationResults[mutation.mutationID] = result;
    } catch (failure) {
      if (next || failure instanceof Broken)
        throw new Broken(`${mutation.name} failed: ${toError(failure).stack}`);
      this.tell(`refused, since things have changed: ${mutation.name}`);
      entry.isDecided = true;
      answer(toError(failure));
    }
  }

  private isDelivered(mutationID: string): boolean {
    return this.commands.has(mutationID) && !this.stream.some(({ id }) => id === mutationID);
  }
  /** The command service names what the stream will bring. If asked again, it gives the same answer. */
  private async command(
    { mutationID, name }: PendingMutation,
    { change }: Waiting,
    results: BatchResults,
    answer: (error: Error) => void,
  ): Promise<void> {
    let key = this.commands.get(mutationID);
    if (!key) {
      const refusal = refusalOf(this.confirmed, change, true);
      if (refusal !== null) {
        if (refusalOf(this.visible(), change, true) === null)
          throw new Broken(`${name} went out before what it rests on`);
        this.waiting.find(({ id }) => id === mutationID)!.isDecided = true;
        answer(new PermissionError(refusal));
        return;
      }
      key = `${name}${++this.serial}`;
      this.commands.set(mutationID, key);
      this.stream.push({ id: mutationID, key, change });
    }
    this.tell(`sent: ${name}`);
    results.mutationResults[mutationID] = { timestamp: 1, results: {}, dependencies: { [key]: 1 } };
  }

  // ------------------------------------------------------------------------------------------ after a kill

  private async restart(remains: Uint8Array): Promise<void> {
    const dead = this.device;
    this.onCommit = null;
    await quiet();
    dead.store.close();
    this.device = await this.start(remains);
    const { store, engine } = this.device;
    const onDisk = store.loadPending().filter(({ state }) => state !== 'refused');
    const ids = new Set(onDisk.map(({ mutationID }) => mutationID));
    for (const { id, change, isDecided } of this.waiting)
      if (!ids.has(id) && !isDecided) throw new Error(`${change.name} was answered and is not on disk`);
    this.forgetDecided(onDisk);
    for (const each of this.waiting) each.isDecided = this.isDelivered(each.id);
    const known = new Set(this.waiting.map(({ id }) => id));
    const fresh = onDisk.filter(({ mutationID }) => !known.has(mutationID));
    for (const change of this.unanswered.splice(0)) {
      const mutation = fresh[0];
      const held = onDisk.find(({ params }) => params.noteContent === change.params.noteContent);
      const isMerged = change.name === 'noteSetContent' && held && known.has(held.mutationID);
      if (!isMerged && mutation?.name !== change.name) continue;
      this.tell(`${change.name} was on disk`);
      change.noted = note(this.visible(), change);
      if (mutation) change.id = madeBy(mutation);
      this.queue(change, fresh);
    }
    if (fresh.length) throw new Error(`${fresh[0]!.name} is on disk and nobody waits for it`);
    await engine.start();
    store.tellLeftovers();
    await this.watchSome();
  }

  // ------------------------------------------------------------------------------------------ what must hold

  private async watchSome(): Promise<void> {
    const { device, dice } = this;
    const visible = this.visible();
    const { combined } = device.store;
    for (const id of new Set([HOME, dice.pick(Object.keys(visible.notebooks))!]))
      await device.watch(`notes of ${id}`, async (watcher) =>
        (
          await combined.queryGraph(trc(), watcher, 'Note', 'NotesInParent', { parent: id, orderBy: 'label' })
        ).map((entry) => [entry.id, entry.label]),
      );
    await device.watch('notebooks', (watcher) =>
      combined.queryGraph(trc(), watcher, 'Notebook', 'Notebooks', {}),
    );
    await device.watch('tags', (watcher) =>
      combined.queryGraph(trc(), watcher, 'Tag', 'Tags', { orderBy: 'refsCount' }),
    );
    const id = dice.pick(Object.keys(visible.notes));
    if (id)
      await device.watch(`note ${id}`, async (watcher) => {
        const ref = { id, type: 'Note' };
        const node = await combined.getNode(trc(), watcher, ref);
        const tags = await combined.traverseGraph(trc(), watcher, ref, [
          { edge: ['outputs', 'tags'], type: 'Tag' },
        ]);
        const text = await combined.getNodeCachedField(trc(), watcher, ref, 'content.content');
        const { deleted } = node?.NodeFields ?? {};
        const parent = Object.keys(node?.inputs.parent ?? {});
        return [node?.label, Boolean(deleted), parent, tags.map((tag) => tag.id).sort(), text];
      });
  }

  private forgetDecided(pending: readonly PendingMutation[] = this.device.engine.pending): void {
    const ids = new Set(pending.map(({ mutationID }) => mutationID));
    const gone = this.waiting.filter(({ id, isDecided }) => isDecided && !ids.has(id));
    this.waiting = this.waiting.filter((each) => !gone.includes(each));
    for (const { change } of gone) {
      const { name, params, noted } = change;
      // What was done with a new note is thrown away with it, if it was refused after that.
      if (name === 'noteCreate' && this.isExpunged(change.id))
        this.waiting = this.waiting.filter(
          (each) => ids.has(each.id) || each.change.params.note !== change.id,
        );
      const held = {
        noteSetContent: 'noteContent',
        attachmentCreateInternal: 'stagedBlobID',
        noteSetLabel: 'label',
      }[name];
      if (!held || params.ownTitle !== undefined) continue;
      // A text or file that was refused goes into a note of its own, and a title follows them there.
      const apart = pending.find(
        (one) => one.name === name && one.params[held] === params[held] && one.params.ownTitle !== undefined,
      );
      if (!apart && name === 'noteSetLabel') continue;
      if (!apart) throw new Broken(`${params[held]} is lost`);
      const own = { ...params, nextActiveAttachments: [], ownTitle: noted ?? '' };
      this.waiting.push({
        id: apart.mutationID,
        change: { name, params: own, noted, id: madeBy(apart) },
        isDecided: false,
      });
    }
    const order = [...ids];
    if (gone.length) this.waiting.sort((a, b) => order.indexOf(a.id) - order.indexOf(b.id));
  }

  private isExpunged(note: string | undefined): boolean {
    return this.waiting.some(({ change: { name, params } }) => {
      const notes = name === 'notesExpunge' ? (params.notes as string[]) : [params.note];
      return name.endsWith('Expunge') && notes.includes(note);
    });
  }

  private async check(): Promise<void> {
    const { device } = this;
    await quiet();
    if (device.remains) return;
    this.forgetDecided();
    const { store, watched } = device;
    const compare = async (name: string, reader: GraphReader, expected: Account) => {
      const found = await readAccount(reader);
      const wanted = textOf(expected);
      if (found !== wanted) throw new Broken(`${name} differs\n${difference(wanted, found)}`);
    };
    await compare('The confirmed state', store.confirmed, this.confirmed);
    await compare('What the user sees', store.combined, this.visible());
    // Not every time: checking the rows fills in values that are otherwise left out until they are read.
    if (this.serial % 3 === 0) checkRows(store);
    if (this.serial % 3 === 1) await device.follower.check();
    for (const { query, told, read } of watched) {
      const now = JSON.stringify(await read(null));
      if (told !== now) throw new Broken(`The watcher of ${query.id} was told ${told}, it is ${now}`);
    }
  }

  /** Sends everything, and checks that the device has what the service has, also after a restart. */
  private async settle(): Promise<void> {
    this.isCalm = true;
    this.tell('the end');
    // Changes that are still being sent may have met with a kill.
    await quiet();
    if (this.device.remains) await this.restart(this.device.remains);
    const { device } = this;
    device.isOnline = true;
    while (device.engine.pending.some(({ state }) => state !== 'awaitingStream') || this.stream.length) {
      const { length } = device.engine.pending;
      await device.engine.flushRemoteMutations();
      if (this.stream.length) await this.deliver();
      else if (device.engine.pending.length === length) break;
    }
    device.isOnline = false;
    await this.check();
    const { length } = device.engine.pending;
    if (length || this.waiting.length) throw new Error(`${length} changes were never sent`);
    device.kill();
    await this.restart(device.remains!);
    await this.check();
    await this.device.follower.check();
  }
}

/** Checks that the index values of all nodes fit their present state. */
function checkRows(store: GraphStore): void {
  for (const type of ['Note', 'Notebook', 'Tag', 'Attachment', 'Shortcut'])
    for (const { id, slot } of store.rowsOf(type).allRows()) {
      const known = JSON.stringify(store.rowsOf(type).get(slot)?.cells);
      const present = JSON.stringify(store.values.rowIn(store.view, slot)?.cells);
      if (known !== present)
        throw new Broken(`${type} ${id} is looked up by ${known} in place of ${present}`);
    }
}

/** The watchers that a change may concern, for changes that concern few. */
const CONCERNED: Record<string, RegExp> = {
  savedSearchCreate: /^$/,
  notebookCreate: /^notebooks/,
  notebookRename: /^notebooks/,
  noteSetLabel: /^note/,
  noteSetContent: /^note/,
  tagSetName: /^tags/,
  attachmentCreateInternal: /^$/,
};
/** The kinds of ids that stand for the node that a change creates. A file may need a new note as well, so it is first. */
const MADE = ['Resource', 'Note', 'Notebook', 'Tag', 'SavedSearch'];

function madeBy({ ids }: PendingMutation): string {
  const kind = MADE.find((each) => Object.keys(ids).some((key) => key.startsWith(`${each}|`)));
  return Object.entries(ids).findLast(([key]) => key.startsWith(`${kind}|`))?.[1][1] ?? '';
}

function refusalOf(account: Account, change: Change, isLater = false): string | null {
  try {
    after(account, { id: 'new', ...change }, isLater);
    return null;
  } catch (error) {
    if (error instanceof Refused) return error.message;
    throw error;
  }
}

const difference = (wanted: string, found: string): string => {
  const [a, b] = [wanted.split('\n'), found.split('\n')];
  return [
    ...a.filter((line) => !b.includes(line)).map((line) => `- ${line}`),
    ...b.filter((line) => !a.includes(line)).map((line) => `+ ${line}`),
  ].join('\n');
};

/** Stands in for the service: carries out a remote run's operations, and what the service does by itself. */
class Service implements RemoteGraphInterface {
  private readonly store: GraphStore;
  private readonly beforeCommit: (tx: Transaction) => Promise<unknown>;

  constructor(store: GraphStore, beforeCommit: (tx: Transaction) => Promise<unknown>) {
    this.store = store;
    this.beforeCommit = beforeCommit;
  }

  runExecutionPlan(t: Trace, mutation: PendingMutation, plan: ExecutionResult) {
    return this.store.transact(t, mutation.name, async (given) => {
      const tx = given as Transaction;
      const ops = [...plan.ops, ...(plan.lateOps ?? [])];
      const at = ops.findIndex((op) => op.changeType === 'Node:DELETE' && op.nodeRef.type === 'Notebook');
      await this.apply(t, tx, ops.slice(0, Math.max(0, at)));
      const notebook = ops[at];
      if (notebook?.changeType === 'Node:DELETE') await this.emptyNotebook(t, tx, notebook.nodeRef);
      await this.apply(t, tx, ops.slice(Math.max(0, at)));
      for (const op of ops) {
        if (op.changeType === 'Blob:REPLACE') await this.completeText(t, tx, op);
        // Like a text, a title that was written after the note had gone to the trash brings it back.
        if (op.changeType === 'Node:UPDATE' && op.nodeRef.type === 'Note' && op.node.label !== undefined)
          await tx.updateNode(t, PERSONAL_USER_CONTEXT, op.nodeRef, { NodeFields: { deleted: null } });
      }
      await this.sortTrash(t, tx);
      for (const { noteID, mutation: part } of plan.parts ?? [])
        if (!(await tx.getNode(t, null, { id: noteID, type: 'Note' })))
          await tx.settleMutation(t, part.mutationID);
      await this.beforeCommit(tx);
      await tx.settleMutation(t, mutation.mutationID);
      return plan.results;
    });
  }
  async runRemoteCommand(): Promise<unknown> {
    throw new Error('No commands here');
  }

  private async apply(t: Trace, tx: Transaction, ops: readonly GraphChangeOp[]): Promise<void> {
    const { space, model } = this.store;
    const deps = { space, model, rules: [], contextOf: () => PERSONAL_USER_CONTEXT };
    await applyOps(t, { timestamp: 1 } as MutatorContext, deps, tx.layer, ops);
  }
  private at(t: Trace, tx: Transaction, ref: NodeRef, port: string, type: string): Promise<Hit[]> {
    return tx.traverseGraph(t, null, ref, [{ edge: ['outputs', port], type }]);
  }

  /** The notes of a notebook that is deleted go to the trash. */
  private async emptyNotebook(t: Trace, tx: Transaction, ref: NodeRef): Promise<void> {
    const [home] = await this.at(t, tx, PERSONAL_USER_REF, 'defaultNotebook', 'Notebook');
    for (const port of ['children', 'childrenInTrash'])
      for (const { id, type } of await this.at(t, tx, ref, port, 'Note')) {
        if (port === 'children') {
          await tx.updateNode(t, PERSONAL_USER_CONTEXT, { id, type }, { NodeFields: { deleted: 1 } });
          await tx.deleteNode(t, PERSONAL_USER_CONTEXT, { id: `Shortcut:${id}`, type: 'Shortcut' });
        }
        const parent = { srcID: home!.id, srcType: home!.type, srcPort: 'childrenInTrash' };
        const end = { dstID: id, dstType: type, dstPort: 'parent' };
        await tx.replaceEdges(t, [end], [{ ...parent, ...end }]);
      }
  }
  private async completeText(
    t: Trace,
    tx: Transaction,
    { nodeRef, remoteFields }: Extract<GraphChangeOp, { changeType: 'Blob:REPLACE' }>,
  ): Promise<void> {
    // Text that was written after the note had gone to the trash brings it back.
    await tx.updateNode(t, PERSONAL_USER_CONTEXT, nodeRef, { NodeFields: { deleted: null } });
    const flags = remoteFields?.hashDiff as Map<string, boolean> | undefined;
    if (!flags) return;
    for (const port of ['attachments', 'inactiveAttachments'])
      for (const { id, type } of await this.at(t, tx, nodeRef, port, 'Attachment')) {
        const node = (await tx.getNode(t, null, { id, type }))!;
        const isActive = flags.get((node.NodeFields.data as { hash: string }).hash);
        if (isActive !== undefined)
          await tx.updateNode(t, PERSONAL_USER_CONTEXT, { id, type }, { NodeFields: { isActive } });
      }
  }
  /** Moves edges to the ports that fit the state of their node. */
  private async sortTrash(t: Trace, tx: Transaction): Promise<void> {
    for (const node of await tx.getGraphNodesByType(t, null, 'Note')) {
      const isTrashed = Boolean(node.NodeFields.deleted);
      for (const edge of Object.values(node.inputs.parent ?? {}))
        await tx.replaceEdges(t, [edge], [{ ...edge, srcPort: isTrashed ? 'childrenInTrash' : 'children' }]);
      for (const edge of Object.values(node.outputs.tags ?? {}))
        await tx.replaceEdges(t, [edge], [{ ...edge, dstPort: isTrashed ? 'refsInTrash' : 'refs' }]);
    }
    for (const node of await tx.getGraphNodesByType(t, null, 'Attachment'))
      for (const edge of Object.values(node.inputs.parent ?? {})) {
        const srcPort = node.NodeFields.isActive ? 'attachments' : 'inactiveAttachments';
        await tx.replaceEdges(t, [edge], [{ ...edge, srcPort }]);
      }
  }
}
