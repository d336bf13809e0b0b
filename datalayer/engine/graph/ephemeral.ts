/*
 * Holds values in nested maps, one for each table, for as long as the object lives. A read
 * registers its whole table with the watcher before looking anything up, and a transaction gathers
 * the tables it has written and fires the same dependency keys once its body has finished. Both
 * sides must build the key from the table name alone, or followers would miss changes.
 */
import type { Trace } from '../../../core/trace';
import type { EphemeralState, Watcher } from '../../contracts/graph';
import { type Dependencies, dependencyKey } from './dependencies';

/** Tables in memory alone, which queries can follow. */
export class Ephemeral implements EphemeralState {
  private readonly tables = new Map<string, Map<string, unknown>>();
  private readonly dependencies: Dependencies;
  constructor(dependencies: Dependencies) {
    this.dependencies = dependencies;
  }
  async getValue<T = unknown>(
    _trc: Trace,
    watcher: Watcher | null,
    table: string,
    key: string,
  ): Promise<T | null> {
    // Comes before the lookup and doesn't depend on its outcome, so a query that finds nothing
    // still hears of the first write.
    watcher?.dependOn(dependencyKey.ephemeral(table));
    return (this.tables.get(table)?.get(key) ?? null) as T | null;
  }
  async getValues<T = unknown>(_trc: Trace, watcher: Watcher | null, table: string): Promise<Map<string, T>> {
    watcher?.dependOn(dependencyKey.ephemeral(table));
    // A new map, so that later writes to the table don't alter a result already handed out. The
    // values in it are shared.
    return new Map(this.tables.get(table) ?? []) as Map<string, T>;
  }
  async getEphemeralFlag(trc: Trace, table: string, key: string): Promise<boolean> {
    return (await this.getValue(trc, null, table, key)) === true;
  }
  async transactEphemeral<T>(
    _trc: Trace,
    _name: string,
    body: Parameters<EphemeralState['transactEphemeral']>[2],
  ): Promise<T> {
    const touched = new Set<string>();
    // Writes land in the maps at once, so other readers may see them while the body still runs.
    // Followers are told after it ends, once per table however many keys were set.
    const result = await body({
      setValue: async (_t, table, key, value) => {
        let values = this.tables.get(table);
        if (!values) this.tables.set(table, (values = new Map()));
        values.set(key, value);
        touched.add(table);
      },
      clearTable: async (_t, table) => {
        // Clearing a table that doesn't exist changes nothing, so it wakes nobody.
        if (this.tables.delete(table)) touched.add(table);
      },
    });
    this.dependencies.fire([...touched].map((table) => dependencyKey.ephemeral(table)));
    return result as T;
  }
}
