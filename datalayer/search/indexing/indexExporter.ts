/** Stores what the engine returns for its saved index, and which engine has made it. */
import { createLogger } from '../../../core/logger';
import type { Trace } from '../../../core/trace';
import type { KeyValueStorage, KeyValueTransaction } from '../../contracts/graph';
import type { QDSearchEngineNative } from '../engine/qdSearchEngine';

const logger = createLogger('search');
const TABLE = 'OfflineSearchIndexes';
/**
 * Counted in documents. A shared engine with exactly 100 is still exported, one with 101 isn't.
 */
const maxSharedEngineIndexSize = 100;

export class SearchIndexExporter {
  private readonly engine: QDSearchEngineNative;
  private readonly storage: () => KeyValueStorage;
  private userID: number | null = null;

  constructor(engine: QDSearchEngineNative, storage: () => KeyValueStorage) {
    this.engine = engine;
    this.storage = storage;
  }
  setUserID(userID: number | null): void {
    this.userID = userID;
  }
  /**
   * The user is part of the name, so accounts don't share an index: user 7 has
   * 'OfflineSearchIndexes:7'. Call setUserID first, or the name ends in 'null'.
   */
  getExternalStorageIndexTableName(): string {
    return `${TABLE}:${this.userID}`;
  }
  getExternalStorageIndexKey = () => 'index';
  getExternalStorageVersionKey = () => 'version';
  getExternalStorageEngineTypeKey = () => 'engine_type';

  /**
   * Saves the engine's index along with its version and engine type. For a shared engine that
   * holds too many documents it returns without writing, and what was saved earlier stays.
   */
  async export(trc: Trace): Promise<void> {
    if (this.engine.getEngineType() === 'shared') {
      const { totalResultCount } = await this.engine.getAllIds();
      if (totalResultCount > maxSharedEngineIndexSize) return;
    }
    const index = await this.engine.exportIndex();
    logger.debug(`SearchExporter: export index: size: ${index.length}, version: ${this.engine.getVersion()}`);
    // Thrown before the transaction starts, so a failed export doesn't overwrite the index that is
    // already stored.
    if (!index) throw new Error('The search index could not be saved');
    // The index and its description go into the same transaction, since isReindexationRequired
    // judges the stored index by the version and type stored beside it.
    await this.storage().transact(trc, `GraphDB.${TABLE}`, async (tx) => {
      await this.setMetaParameters(trc, tx);
      const table = this.getExternalStorageIndexTableName();
      await tx.setValue(trc, table, this.getExternalStorageIndexKey(), index);
    });
  }
  async setMetaParameters(trc: Trace, tx: KeyValueTransaction): Promise<void> {
    const table = this.getExternalStorageIndexTableName();
    await tx.setValue(trc, table, this.getExternalStorageVersionKey(), this.engine.getVersion());
    await tx.setValue(trc, table, this.getExternalStorageEngineTypeKey(), this.engine.getEngineType());
  }
  /**
   * Compares what is stored with the present engine, first the version, then the type. Values that
   * were never stored differ as well, so a first start asks for a new index.
   */
  async isReindexationRequired(trc: Trace, tx: KeyValueTransaction): Promise<boolean> {
    const table = this.getExternalStorageIndexTableName();
    const version = await tx.getValue(trc, null, table, this.getExternalStorageVersionKey());
    if (version !== this.engine.getVersion()) {
      logger.info(
        `SearchIndexExporter: version mismatch: db version: ${version}; target version: ${this.engine.getVersion()}`,
      );
      return true;
    }
    const type = await tx.getValue(trc, null, table, this.getExternalStorageEngineTypeKey());
    if (type !== this.engine.getEngineType()) {
      logger.info(
        `SearchIndexExporter: engine type mismatch: db engine type: ${type}; target type: ${this.engine.getEngineType()}`,
      );
      return true;
    }
    return false;
  }
  /**
   * Just reads the text, or null if nothing is saved. Handing it to the engine is a second step,
   * setIndex, which needs no transaction.
   */
  import(trc: Trace, tx: KeyValueTransaction): Promise<string | null> {
    return tx.getValue(trc, null, this.getExternalStorageIndexTableName(), this.getExternalStorageIndexKey());
  }
  setIndex(index: string): Promise<void> {
    return this.engine.importIndex(index);
  }
  /**
   * Clears the table without a user in its name, too. The user's own table is found through
   * userID, so that must still be set to the account being cleaned.
   */
  async clean(trc: Trace, tx: KeyValueTransaction): Promise<void> {
    await tx.clearTable(trc, TABLE);
    await tx.clearTable(trc, this.getExternalStorageIndexTableName());
  }
}
