/**
 * What becomes of a change that the service refuses for good. The first of these that fits:
 *
 * 1. A new note that the user has deleted since is dropped, with all that was done to it. So is a name if a later one follows.
 * 2. Another change takes its place, if its mutator names one (`instead`).
 * 3. A new note stays in the queue and is tried again now and then (`staysWhenRefused`).
 * 4. A text, or a file for which there is no room, goes into the editor's journal (`onRefused`).
 * 5. A change that holds no words is dropped if what it was for is gone.
 * 6. Otherwise it stays on disk as refused, and the app asks whether to try it again.
 */
import { deserializeError, NotFoundError, serializeError, toError } from '../../../core/errors';
import { uuid } from '../../../core/ids';
import { createLogger } from '../../../core/logger';
import type { Trace } from '../../../core/trace';
import type { PendingMutation } from '../../contracts/graph';
import type { RefusedMutation } from '../../contracts/plugins';
import { dependencyKey } from '../graph/dependencies';
import type { GraphStore } from '../graph/store';
import type { MutationEngineOptions } from './mutationEngine';
import { isMissing, isMoot } from './outcomes';
import { type Entry, intersects, type Queue } from './queue';
import { STEPS, take } from './states';

const logger = createLogger('vellora:mutations');

interface RefusalsDeps {
  options: MutationEngineOptions;
  queue: Queue;
  rebuild(): Promise<void>;
  runMutator(trc: Trace, name: string, params: Record<string, unknown>, replaced: string): Promise<unknown>;
}

export class Refusals {
  list: readonly RefusedMutation[] = [];
  private readonly deps: RefusalsDeps;
  private readonly store: GraphStore;

  constructor(deps: RefusalsDeps) {
    this.deps = deps;
    this.store = deps.options.store;
  }

  /**
   * Restores what the last run has left, and returns what is still to be sent. Mutations that this version of the app
   * doesn't know stay on disk for one that does. The user sees them among the refused ones.
   */
  load(): PendingMutation[] {
    return this.store.loadPending().flatMap((mutation) => {
      // Another version of the app may have written it.
      if (!(mutation.state in STEPS)) mutation.state = 'unsure';
      take(mutation, 'restart');
      if (mutation.state === 'refused') {
        this.add(mutation, deserializeError(mutation.refusal!));
        return [];
      }
      try {
        mutation.name = this.deps.queue.definition(mutation.name)[0];
        return mutation;
      } catch (error) {
        this.add(mutation, toError(error));
        return [];
      }
    });
  }

  /** Keeps the contents of a refused change. Returns false if the disk fails; call it again later then. */
  async keep(trc: Trace, entry: Entry, error: Error): Promise<boolean> {
    const { mutation, writes } = entry;
    const { mutatorDefs, onRefused } = this.deps.options;
    const def = mutatorDefs[mutation.name];
    // Once the refusal is on disk, the next start may show these nodes in another way than their listeners know.
    this.store.journal.writeUnconfirmed([...writes].map((slot) => this.store.space.slots.ref(slot)));
    const instead = def?.instead?.(mutation.params, error, mutation.ids);
    let isStillMoot = true;
    try {
      if (def?.isRename && this.hasLaterName(entry)) {
        this.store.pending.remove([mutation.mutationID]);
        return true;
      }
      if (instead) {
        // Take the refused change out first, so that it doesn't use up the room that its replacement needs.
        await this.deps.rebuild();
        const isReplaced = await this.deps
          .runMutator(trc, instead.name, instead.params, mutation.mutationID)
          .then(
            () => true,
            (failure) => {
              if (toError(failure).name === 'StorageError') throw failure;
              logger.warn(`${instead.name} can't take the place of ${mutation.name}`, toError(failure));
              // What it was for is there, and only its new place is gone.
              isStillMoot = isMissing(toError(failure));
              return false;
            },
          );
        if (isReplaced) {
          // Later changes now concern the replacement. They must know that before the refused change stops holding them.
          await this.deps.rebuild();
          return true;
        }
      }
      if (await onRefused?.(trc, mutation, error)) return true;
      if (isStillMoot && isMoot(error, mutation, def) && !this.isAboutRefused(mutation))
        this.store.pending.remove([mutation.mutationID]);
      else {
        mutation.refusal = serializeError(error);
        this.store.pending.save(mutation);
      }
      return true;
    } catch (failure) {
      logger.warn(`${mutation.name} was refused and couldn't be kept yet`, toError(failure));
      return false;
    }
  }
  /** Whether the user has given another name to the same thing since, which may have arrived already. */
  private hasLaterName(entry: Entry): boolean {
    const { entries } = this.deps.queue;
    return entries
      .slice(entries.indexOf(entry) + 1)
      .some(
        ({ mutation, writes }) => mutation.name === entry.mutation.name && intersects(writes, entry.writes),
      );
  }
  /** Whether it changes something that a refused mutation was to create, which may still be retried. */
  private isAboutRefused({ params, mutationID }: PendingMutation): boolean {
    const kept = this.store.loadPending().filter(({ state }) => state === 'refused');
    const refused = this.deps.queue.entries.map(({ mutation }) => mutation);
    const made = new Set<unknown>(
      [...kept, ...refused.filter(({ state }) => state === 'refused')]
        .filter((other) => other.mutationID !== mutationID)
        .flatMap(({ ids }) => Object.values(ids).map(([, id]) => id)),
    );
    return Object.values(params).some((value) => made.has(value));
  }

  add({ mutationID, name, params, refusal }: PendingMutation, error: Error): void {
    const contents = this.deps.options.mutatorDefs[name]?.whenRefused?.(params, error) ?? {};
    const isKept = Boolean(refusal);
    this.list = [...this.list, { mutationID, mutationName: name, params, error, isKept, contents }];
    this.store.dependencies.fire([dependencyKey.refused]);
  }
  /** Returns a refused mutation as a new one, because the user wants it: things may have changed since. */
  retry(mutationID: string): PendingMutation {
    const { refusal: _, failures: __, ...mutation } = this.find(mutationID);
    // It needs a new id: the service would answer the old one with what it remembers, whatever has changed since.
    const again: PendingMutation = { ...mutation, mutationID: uuid() };
    take(again, 'retry');
    this.store.pending.save(again, mutationID);
    this.forget(mutationID);
    return again;
  }
  discard(mutationID: string): void {
    this.find(mutationID);
    this.store.pending.remove([mutationID]);
    this.forget(mutationID);
  }
  private find(mutationID: string): PendingMutation {
    const found = this.store.loadPending().find((one) => one.mutationID === mutationID);
    if (found?.state !== 'refused') throw new NotFoundError(mutationID, 'No such refused change');
    return found;
  }
  private forget(mutationID: string): void {
    this.list = this.list.filter((one) => one.mutationID !== mutationID);
    this.store.dependencies.fire([dependencyKey.refused]);
  }
}
