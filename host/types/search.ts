/** How a field of an index document is kept; to be added up. */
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
/** A field that is there more than once holds a list. */
export type IndexField = readonly [name: string, flags: number, value: string];
export type IndexDocument = readonly IndexField[];

/** A full-text index of the user's notes, which does its work elsewhere. */
export interface NativeSearchEngine {
  /** Answers its id. What the index saves of itself goes into that folder. */
  createSearchEngineContext(folder: string): Promise<string>;
  deleteSearchEngineContext(context: string): Promise<void>;
  /** Takes what `exportIndex` has answered, and fails when the files that it names are gone or damaged; empty text empties the index. */
  importIndex(context: string, index: string): Promise<void>;
  /** Saves the index and answers a short text that stands for it. */
  exportIndex(context: string): Promise<string>;
  /** In place of the one with that guid, if there is one. */
  addDocument(context: string, guid: string, document: IndexDocument): Promise<void>;
  deleteDocument(context: string, guid: string): Promise<void>;
  /** Takes and answers JSON text. */
  search(context: string, request: string): Promise<string>;
  parseQDML(text: string): Promise<string>;
  parseRecognitionData(text: string): Promise<string>;
}
/** The engine has ended with everything that it held in memory. */
export const SEARCH_ENGINE_LOST = 'The search engine has ended';
