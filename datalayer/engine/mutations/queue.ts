/** The changes that the service doesn't have yet, in order, in memory and on disk. */
import { InvalidOperationError, toError } from '../../../core/errors';
import { uuid } from '../../../core/ids';
import { createLogger } from '../../../core/logger';
import { md5 } from '../../../core/md5';
import { MILLIS_IN_ONE_MINUTE, steadyNow } from '../../../core/time';
import { CoreEntityTypes } from '../../contracts/constants';
import type { BatchResults, MutatorDefinition, PendingMutation } from '../../contracts/graph';
import type { UnsentChange } from '../../contracts/plugins';
import { dependencyKey } from '../graph/dependencies';
import type { Layer } from '../graph/view';
import type { MutationEngineOptions } from './mutationEngine';
import { isMoot, type PrecedingChange, TRIES_IN_ORDER } from './outcomes';
import { checkParams, combine } from './params';
import { isSetAside } from './states';

const logger = createLogger('vellora:mutations');

/** So often within a minute, the same change may have to come before others. Then it settles nothing, or they wait for each other. */
const MOST_TIMES_FIRST = 5;

export interface Entry {
  mutation: PendingMutation;
  /** The nodes that it has read or changed, and `anyOf` each type that it has queried. */
  slots: Set<number>;
  /** Those of them that it changes. */
  writes: Set<number>;
  /** Those that it creates. */
  made: Set<number>;
  /** The earliest time for the next try, on a monotonic clock. */
  after: number;
  /** When it was sent last. */
  sentAt?: number;
  /** Why the service has refused it, until its contents are kept. */
  refusal?: Error;
  /** The service has refused it, but it is tried again now and then. */
  isShutOut?: true;
  /** Settles the promise of a caller that waits for the service's own answer, until `deadline`. */
  caller?: { resolve(results: Record<string, unknown>): void; reject(error: Error): void; deadline: number };
}

export class Queue {
  entries: Entry[] = [];
  /** What the service has answered to the changes that are being sent. */
  answers: BatchResults = { mutationResults: {} };
  private readonly options: MutationEngineOptions;
  private readonly listeners = new Set<() => void>();
  /** When each change had to come before others, by what it does. */
  private readonly timesFirst = new Map<string, readonly number[]>();

  constructor(options: MutationEngineOptions) {
    this.options = options;
  }

  get unsent(): readonly UnsentChange[] {
    return this.entries.map(({ mutation, writes }) => ({
      mutationID: mutation.mutationID,
      mutationName: mutation.name,
      nodes: [...writes].map((slot) => this.options.store.space.slots.ref(slot).id),
      isSetAside: isSetAside(mutation),
    }));
  }
  /** Calls `listener` whenever the queue changes. */
  onChange(listener: () => void): () => void {
    this.listeners.add(listener);
    return () => this.listeners.delete(listener);
  }
  changed(): void {
    for (const listener of this.listeners) listener();
    this.options.store.dependencies.fire([dependencyKey.unsent]);
  }

  /**
   * Whether a change has just been refused because what it was for is gone, and will be dropped with the next answers.
   * What another refused change has made is still there until that one goes, too.
   */
  isAboutToGo({ mutation, slots }: Entry): boolean {
    const def = this.options.mutatorDefs[mutation.name];
    const errorOf = ({ mutationID }: PendingMutation) => this.answers.mutationResults[mutationID]?.error;
    const error = errorOf(mutation);
    if (mutation.state !== 'sending' || !error || !isMoot(error, mutation, def)) return false;
    return !this.entries.some((other) => errorOf(other.mutation) && intersects(other.made, slots));
  }

  definition(name: string): [string, MutatorDefinition] {
    const { mutatorDefs } = this.options;
    const def = mutatorDefs[name];
    if (def) return [name, def];
    for (const [real, other] of Object.entries(mutatorDefs))
      if (other.clientAlias === name || other.formerNames?.includes(name)) return [real, other];
    throw new InvalidOperationError(`Unknown mutator ${name}`);
  }
  /** The device's wall clock, for times that are stored. */
  now(): number {
    return this.options.now?.() ?? Date.now();
  }
  newMutation(given: string, params: Readonly<Record<string, unknown>>): PendingMutation {
    const [name, def] = this.definition(given);
    const time = this.now();
    return {
      mutationID: uuid(),
      name,
      params: checkParams(given, def, params),
      timestamp: time,
      thriftTimestamp: time,
      ids: {},
      ...this.options.users(),
      state: 'waiting',
      waitingFor: {},
      ...(def.buffering && {
        bufferUntil: time + def.buffering.time,
        rollupFlushInterval: def.buffering.time * 10,
      }),
    };
  }
  newEntry(mutation: PendingMutation, more: Partial<Entry> = {}): Entry {
    const wait = mutation.bufferUntil ? Math.max(0, mutation.bufferUntil - this.now()) : 0;
    const after = wait && steadyNow() + wait;
    return { mutation, slots: new Set(), writes: new Set(), made: new Set(), after, ...more };
  }
  /** Stands for all nodes of the type, future ones included. */
  anyOf(type: string): number {
    return this.options.store.space.slots.get(type, '*');
  }
  /** Leaves out the account's counts: nearly every change adds to them, which doesn't tie changes to each other. */
  writesOf(layer: Layer): Set<number> {
    const { slots } = this.options.store.space;
    return new Set(
      [...layer.touched()].filter((slot) => slots.types[slot] !== CoreEntityTypes.AccountLimits),
    );
  }

  /**
   * Tells whether a later change must wait for an earlier one that was set aside. One that the service refuses may wait
   * for months, so that only changes of what it has made wait with it, and those of what they have made.
   */
  mustWait(): (later: Entry, earlier: Entry) => boolean {
    const isBuiltOn = (earlier: Entry, later: Entry) => intersects(earlier.made, later.slots);
    const shutOut = new Set<Entry>();
    for (const entry of this.entries)
      if (entry.isShutOut || [...shutOut].some((earlier) => isBuiltOn(earlier, entry))) shutOut.add(entry);
    return (later, earlier) => (shutOut.has(earlier) ? isBuiltOn : areTied)(earlier, later);
  }

  /** Saves a change and puts it at the end, or in the place of the one that it replaces. */
  add(mutation: PendingMutation, slots: Set<number>, layer: Layer, replaced?: string): void {
    const { store, mutatorDefs } = this.options;
    const writes = this.writesOf(layer);
    const made = new Set(layer.made());
    const last = this.entries.findLast((entry) => entry.mutation.name === mutation.name);
    // Add nothing to a mutation that may have arrived: when it is sent again, its own first half would look like
    // another user's change.
    const isFree = last?.mutation.state === 'waiting';
    const combined = isFree ? combine(mutatorDefs[mutation.name]!, last.mutation, mutation) : null;
    // If a mutation in between touches the same nodes, the later half must not overtake it.
    const isUndisturbed =
      last &&
      !this.entries.slice(this.entries.indexOf(last) + 1).some((entry) => intersects(entry.slots, slots));
    if (last && combined && isUndisturbed) {
      store.pending.save(combined, replaced);
      last.mutation = combined;
      const isOverdue =
        (combined.rollupInterval ?? 0) >= (combined.rollupFlushInterval ?? Number.POSITIVE_INFINITY);
      last.after = isOverdue ? 0 : this.newEntry(combined).after;
      for (const slot of slots) last.slots.add(slot);
      for (const slot of writes) last.writes.add(slot);
      for (const slot of made) last.made.add(slot);
      return;
    }
    store.pending.save(mutation, replaced);
    const place = this.entries.findIndex((entry) => entry.mutation.mutationID === replaced);
    this.entries.splice(
      place < 0 ? this.entries.length : place,
      0,
      this.newEntry(mutation, { slots, writes, made }),
    );
  }
  /** Queues a change before the one that can't be sent without it. Returns false if that is in vain, or the disk fails. */
  putBefore(entry: Entry, { mutationName, params, waitingParams }: PrecedingChange): boolean {
    const first = this.newMutation(mutationName, params);
    if (this.isInVain(first)) {
      logger.warn(`${mutationName} comes first again and again; others go before ${entry.mutation.name} now`);
      entry.mutation.failures = Math.max(TRIES_IN_ORDER - 1, entry.mutation.failures ?? 0);
      return false;
    }
    const waiting = { ...entry.mutation, params: { ...entry.mutation.params, ...waitingParams } };
    try {
      this.options.store.pending.saveBefore(first, waiting);
    } catch (failure) {
      logger.warn(`${mutationName} could not be queued`, toError(failure));
      return false;
    }
    entry.mutation = waiting;
    this.entries.splice(this.entries.indexOf(entry), 0, this.newEntry(first));
    return true;
  }
  /** Whether it has come first too often lately, or is set aside itself. Each call counts as one more time. */
  private isInVain(first: PendingMutation): boolean {
    const nameOf = ({ name, params }: PendingMutation) => md5(JSON.stringify([name, params]));
    const name = nameOf(first);
    const isRecent = (time: number) => steadyNow() - time < MILLIS_IN_ONE_MINUTE;
    for (const [other, times] of this.timesFirst) if (!times.some(isRecent)) this.timesFirst.delete(other);
    const times = this.timesFirst.get(name)?.filter(isRecent) ?? [];
    if (times.length === MOST_TIMES_FIRST) return true;
    this.timesFirst.set(name, [...times, steadyNow()]);
    return this.entries.some(({ mutation }) => isSetAside(mutation) && nameOf(mutation) === name);
  }
}

export function intersects(a: ReadonlySet<number>, b: ReadonlySet<number>): boolean {
  const [small, large] = a.size < b.size ? [a, b] : [b, a];
  for (const value of small) if (large.has(value)) return true;
  return false;
}
/** Whether one changes what the other has read or changed. */
export const areTied = (a: Entry, b: Entry): boolean =>
  intersects(a.writes, b.slots) || intersects(b.writes, a.slots);
