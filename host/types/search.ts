/** How a field of a document is indexed. The numbers are added up. */
export const CLuceneFlags = {
  STORE_YES: 1,
  STORE_NO: 2,
  STORE_COMPRESS: 4,
  INDEX_NO: 16,
  INDEX_TOKENIZED: 32,
  INDEX_UNTOKENIZED: 64,
  INDEX_NONORMS: 128,
  TERMVECTOR_NO: 256,
  TERMVECTOR_YES: 512,
  TERMVECTOR_WITH_POSITIONS: 1536,
  TERMVECTOR_WITH_OFFSETS: 2560,
  TERMVECTOR_WITH_POSITIONS_OFFSETS: 3584,
} as const;
/** Several fields with the same name make a list. */
export type IndexField = readonly [name: string, flags: number, value: string];
export type IndexDocument = readonly IndexField[];

/** A full-text index of the user's notes. It runs in another thread. */
export interface NativeSearchEngine {
  /** Returns the id of the new context. The index is saved in `folder`. */
  createSearchEngineContext(folder: string): Promise<string>;
  deleteSearchEngineContext(context: string): Promise<void>;
  /**
   * Takes the text that `exportIndex` has returned. Rejects if the files that it names are gone or damaged. An empty text
   * empties the index.
   */
  importIndex(context: string, index: string): Promise<void>;
  /** Saves the index, and returns a short text that stands for it. */
  exportIndex(context: string): Promise<string>;
  /** Replaces the document with that guid, if there is one. */
  addDocument(context: string, guid: string, document: IndexDocument): Promise<void>;
  deleteDocument(context: string, guid: string): Promise<void>;
  /** Takes and returns JSON text. */
  search(context: string, request: string): Promise<string>;
  parseQDML(text: string): Promise<string>;
  parseRecognitionData(text: string): Promise<string>;
}
/** The engine has ended, and everything that it had in memory is lost. */
export const SEARCH_ENGINE_LOST = 'The search engine has ended';
