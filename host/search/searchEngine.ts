/** The full-text engine. It doesn't matter in which thread it runs. */
import { qdmlToPlainText } from '../../qdml';
import { type Files, type NativeSearchEngine, SEARCH_ENGINE_LOST } from '../types';
import type { SearchModule } from './clucene.generated';
import { FullTextIndex } from './fullTextIndex';
import { SavedIndex } from './savedIndex';

const LONGEST_TEXT = 1024 * 1024;
/**
 * A sort type that isn't listed gives an empty sort field: 2 becomes `updated`, 3 becomes ''.
 */
const sortFields: Readonly<Record<number, string>> = { 1: 'created', 2: 'updated', 5: 'titleRaw' };

interface SearchRequest {
  queryString: string;
  sortType: number;
  reverseOrder: boolean;
  from: number;
  size: number;
  /**
   * Only its presence counts: even an empty list turns stored fields on.
   */
  stored_fields?: readonly string[];
  distinct?: string;
}
interface Context {
  index: FullTextIndex;
  saved: SavedIndex;
}

/**
 * All contexts share one module, which the first `createSearchEngineContext` loads. Calls that
 * need an index go through `use`; the two parse calls need neither a module nor a context.
 */
export function searchEngine(load: () => Promise<SearchModule>, files: Files): NativeSearchEngine {
  let loading: Promise<SearchModule> | null = null;
  const contexts = new Map<string, Context>();
  let count = 0;

  const use = async <T>(id: string, work: (context: Context) => T | Promise<T>): Promise<T> => {
    const context = contexts.get(id);
    if (!context) throw new Error(SEARCH_ENGINE_LOST);
    try {
      // Without `await`, a rejection from asynchronous work such as an export would get past this
      // `catch`.
      return await work(context);
    } catch (error) {
      // After such an error, such as running out of memory, the module's data can't be trusted any more.
      if (!(error instanceof WebAssembly.RuntimeError)) throw error;
      // Every context lives in the same module, so all of them go. Their ids fail from now on, and
      // the next context loads a new module.
      contexts.clear();
      loading = null;
      throw new Error(SEARCH_ENGINE_LOST, { cause: error });
    }
  };
  return {
    async createSearchEngineContext(folder) {
      // Calls that come during loading wait for the same promise. A failed load is forgotten, so a
      // later call can try again.
      loading ??= load();
      const module = await loading.catch((error) => {
        loading = null;
        throw error;
      });
      // The count isn't reset when the module is lost, so an old id can't reach a new context.
      const id = `search ${++count}`;
      contexts.set(id, { index: new FullTextIndex(module), saved: new SavedIndex(files, folder) });
      return id;
    },
    deleteSearchEngineContext: (id) =>
      use(id, ({ index }) => {
        // Removed first, so the id is gone even if `destroy` throws.
        contexts.delete(id);
        index.destroy();
      }),
    // Empty text doesn't mean a failed import: it empties the index and deletes its folder.
    importIndex: (id, text) =>
      use(id, ({ index, saved }) => (text ? saved.load(index, text) : saved.clear(index))),
    exportIndex: (id) => use(id, ({ index, saved }) => saved.save(index)),
    addDocument: (id, guid, document) => use(id, ({ index }) => index.add(guid, document)),
    deleteDocument: (id, guid) => use(id, ({ index }) => index.remove(guid)),
    search: (id, request) =>
      use(id, ({ index }) => {
        const {
          queryString,
          sortType,
          reverseOrder,
          from,
          size,
          stored_fields,
          distinct = '',
        }: SearchRequest = JSON.parse(request);
        return index.find(queryString, {
          sortField: sortFields[sortType] ?? '',
          isFalling: reverseOrder,
          distinctField: distinct,
          from,
          size,
          withStoredFields: stored_fields !== undefined,
        });
      }),
    parseQDML: async (text) => qdmlToPlainText(text, LONGEST_TEXT),
    /** Recognised words are between tags, with several guesses for each. */
    parseRecognitionData: async (text) => qdmlToPlainText(text.replace(/<[^>]*>/g, ' '), LONGEST_TEXT),
  };
}
