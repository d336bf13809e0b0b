/*
 * Carries out prepared items on the search engine one after the other, in their given order, and
 * reports whether it did anything. If the engine rejects, the items after that one aren't handled.
 */
import { createLogger } from '../../../core/logger';
import { SearchStorageEventType } from '../conversions';
import type { QDSearchEngineNative } from '../engine/qdSearchEngine';
import type { SearchLoadItem } from './transformer';

const logger = createLogger('search');

/** Adds documents to the engine, and removes them. */
export class SearchLoader {
  private readonly engine: QDSearchEngineNative;

  constructor(engine: QDSearchEngineNative) {
    this.engine = engine;
  }
  /** Returns whether the index has changed. */
  async process(items: readonly SearchLoadItem[]): Promise<boolean> {
    let isChanged = false;
    for (const { type, guid, document } of items) {
      // Counts as a change even if the engine had no such document.
      if (type === SearchStorageEventType.DELETE) {
        logger.trace(`SearchLoader deleteDocument:${guid}`);
        await this.engine.deleteDocument(guid);
      } else if (document) {
        logger.trace(`SearchLoader addDocument:${guid}; version: ${document.version}`);
        await this.engine.addDocument(document);
      } else continue;
      // Not reached for an item that has neither a deletion nor a document.
      isChanged = true;
    }
    return isChanged;
  }
  cleanIndex(): Promise<void> {
    return this.engine.clear();
  }
}
