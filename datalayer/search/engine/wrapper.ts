/** Translates documents, queries and responses to and from the form of the native engine. */
import type { Logger } from '../../../core/logger';
import { CLuceneFlags, type IndexField, type NativeSearchEngine } from '../../../host/types';
import { indexedAttributes } from '../../../protocol/noteAttributes';
import { contentsOf, foldWords } from '../../../protocol/search';
import type { SearchDocument } from './document';
import {
  QDCLuceneHelper as Fields,
  QDDocumentType,
  type QDSortType,
  type SearchResultGroup,
  type Suggestion,
} from './fields';
import { timeValue } from './grammar';

/**
 * Sent to the native engine as JSON under these property names, so renaming one changes what the
 * engine receives.
 */
export interface SearchRequest {
  queryString: string;
  sortType: QDSortType;
  reverseOrder: boolean;
  from: number;
  /**
   * `QDSearchEngineNative` passes -1 unless a caller sets a limit, and 0 if it only wants the
   * total count.
   */
  size: number;
  /** Asks for only one document per value of this field. */
  distinct?: string;
}
/**
 * Only `suggest` sends this list. A field named here must be indexed with a `STORE_YES` flag, or
 * an answer has no value to give back for it.
 */
const storedFields = [
  ...['nbGuid', 'notebook', 'spaceGuid', 'space', 'tagGuid', 'tag'],
  ...['creatorId', 'author', 'title', 'stack'],
];

/**
 * An error is turned into its name and message without the stack, as in `CLuceneWrapper: search
 * failed: Error: closed`.
 */
export const formatSearchEngineException = (component: string, operation: string, detail: unknown): string =>
  `${component}: ${operation} failed: ${detail}`;

const { STORE_YES, STORE_NO, INDEX_NO, INDEX_TOKENIZED, INDEX_UNTOKENIZED, INDEX_NONORMS } = CLuceneFlags;
/**
 * The flags are bits, so adding them combines them as long as none occurs twice in a sum. A field
 * of this kind matches as one whole term and can be read back from a result.
 */
const KEPT = STORE_YES + INDEX_UNTOKENIZED + INDEX_NONORMS;
/**
 * Matches as one whole term too, but can't be read back.
 */
const EXACT = STORE_NO + INDEX_UNTOKENIZED + INDEX_NONORMS;
/**
 * Split into words, each of which can match alone. The text itself isn't stored.
 */
const WORDS = STORE_NO + INDEX_TOKENIZED;

export class CLuceneWrapper {
  private readonly native: NativeSearchEngine;
  private readonly logger: Logger;

  constructor(native: NativeSearchEngine, logger: Logger) {
    this.native = native;
    this.logger = logger;
  }

  private async plainText({ type, content }: SearchDocument): Promise<string> {
    // Only the content of notes is markup that has to be parsed. Any other content is taken as it
    // is, but the length limit holds for both.
    const text = type === QDDocumentType.NOTE ? await this.native.parseQDML(content) : content;
    return Fields.truncateField(text, Fields.maxNotePlainTextLength);
  }
  /**
   * Joins all that can be found without naming a field, one part per line: text `a`, title `b` and
   * file `c.pdf` give `a\nb\nc.pdf`. Pass `plainText` if it is already known, which saves parsing
   * the note again. An empty string counts as known.
   */
  async createContentField(document: SearchDocument, plainText?: string): Promise<string> {
    const { title, resourceRecoTopTexts = [], resourceFileNames = [], tasks = [] } = document;
    const lines = [plainText ?? (await this.plainText(document))];
    if (title) lines.push(Fields.truncateField(title, Fields.maxFieldSize));
    // The limit is applied before parsing, so recognition data beyond it costs no native call.
    for (const recognition of resourceRecoTopTexts.slice(0, Fields.maxRecognitionFilesPerNote)) {
      const text = await this.native.parseRecognitionData(recognition);
      lines.push(Fields.truncateField(text, Fields.maxRecognitionPlainTextSize));
    }
    for (const name of resourceFileNames) lines.push(Fields.truncateField(name, Fields.maxFieldSize));
    // Tasks are cut to the limit before empty ones are skipped, so an empty task still takes one
    // of the places.
    for (const { content } of tasks.slice(0, Fields.maxTasksPerNote))
      if (content) lines.push(Fields.truncateField(content, Fields.maxTaskSize));
    return lines.join('\n');
  }

  /**
   * Builds the list of name, flags and value that `addDocument` hands to the engine. A name may
   * occur several times, for example once per tag.
   */
  async createLuceneDocument(document: SearchDocument): Promise<IndexField[]> {
    const fields: IndexField[] = [];
    /** Numbers are times. */
    const add = (name: string, flags: number, value: string | number | undefined) => {
      // Undefined, an empty string and the number 0 add no field. The string `0` does, which is
      // why an inactive document is written as `0` and not as a number.
      if (value) fields.push([name, flags, typeof value === 'number' ? timeValue(value) : value]);
    };
    /** Adds a name to show, and the words by which it is found. */
    const addName = (field: string, text: string, alt: string, name: string | undefined) => {
      if (!name) return;
      add(field, KEPT, name);
      add(text, WORDS, name);
      add(alt, WORDS, name);
      // Records which field has a value, so that documents with any notebook or tag at all can be
      // found without knowing its name.
      add(Fields.exists, EXACT, field);
    };
    const plainText = await this.plainText(document);
    const title = document.title && Fields.truncateField(document.title, Fields.maxFieldSize);
    add('guid', KEPT, document.guid);
    // As a number, the type would be written as a time, and a type of 0 would be left out.
    add(Fields.typeField, KEPT, String(document.type));
    add(Fields.versionField, STORE_YES + INDEX_NO, String(document.version));
    add(Fields.activeField, EXACT, document.isActive === false ? '0' : '1');
    add(Fields.contentField, WORDS, await this.createContentField(document, plainText));
    add(Fields.title, KEPT, title);
    add(Fields.titleAlt, WORDS, title);
    // If folding leaves nothing but spaces, the title itself is used, so a title that isn't empty
    // still gets this field.
    add(Fields.titleRaw, EXACT, title && (foldWords(title).trim() || title));

    const { notebook, space, tags = [] } = document;
    addName(Fields.notebookField, Fields.notebookTextField, Fields.notebookTextAltField, notebook?.name);
    add(Fields.notebookGuidField, KEPT, notebook?.guid);
    addName(Fields.stack, Fields.stackText, Fields.stackTextAlt, document.stack);
    addName(Fields.spaceField, Fields.spaceTextField, Fields.spaceTextAltField, space?.name);
    add(Fields.spaceGuidField, KEPT, space?.guid);
    for (const { guid, name } of tags) {
      addName(Fields.tagField, Fields.tagTextField, Fields.tagTextAltField, name);
      // A tag without a name leaves no trace, whereas the guid of a notebook or space is added
      // even if its name is missing.
      if (name) add(Fields.tagGuidField, KEPT, guid);
    }
    addName(Fields.author, Fields.authorText, Fields.authorTextAlt, document.author);
    add(Fields.creatorId, KEPT, document.creatorId);
    add(Fields.lastEditorId, EXACT, document.lastEditorId);

    add(Fields.created, EXACT, document.created);
    add(Fields.updated, EXACT, document.updated);
    // The attributes are read from the document under the same name as the field. Numbers among
    // them become times in `add`.
    for (const { name, index } of indexedAttributes)
      add(name, index === 'words' ? WORDS : EXACT, document[name]);
    for (const mime of document.resourceMimes ?? []) add(Fields.resourceMime, EXACT, mime);
    for (const word of this.contents(document, plainText)) add(Fields.contains, EXACT, word);
    return fields;
  }
  private contents(document: SearchDocument, plainText: string): Set<string> {
    const { type, content, resourceMimes: mimes = [], source, tasks = [] } = document;
    // Messages have no such words, so `contains` is never added for them.
    if (type !== QDDocumentType.NOTE) return new Set();
    const found = contentsOf({ content, plainText, mimes, source });
    if (tasks.length > 0) found.add('task');
    // Both words can apply at once: one finished and one open task give `task`, `taskCompleted`
    // and `taskNotCompleted`.
    if (tasks.some(({ isCompleted }) => isCompleted)) found.add(Fields.taskCompleted);
    if (tasks.some(({ isCompleted }) => !isCompleted)) found.add(Fields.taskNotCompleted);
    return found;
  }

  /**
   * Failures of the engine and unreadable answers are logged and look like an empty result, so
   * callers can't tell them from a search without hits.
   */
  async search(context: string | undefined, request: SearchRequest): Promise<SearchResultGroup> {
    try {
      const answer = await this.native.search(context ?? '', JSON.stringify(request));
      return Fields.createSearchResults(JSON.parse(answer));
    } catch (error) {
      this.logger.error(formatSearchEngineException('CLuceneWrapper', 'search', error));
      return Fields.emptySearchResultGroup();
    }
  }
  /**
   * Runs the same native search, but asks for the stored fields and turns them into names. Without
   * `field`, as for the latest documents, the conversion isn't told which field was searched.
   */
  async suggest(context: string | undefined, request: SearchRequest, field?: string): Promise<Suggestion[]> {
    try {
      const asked = JSON.stringify({ ...request, stored_fields: storedFields });
      const answer = await this.native.search(context ?? '', asked);
      return Fields.createSuggestResults(JSON.parse(answer), request.queryString, field);
    } catch (error) {
      this.logger.error(formatSearchEngineException('CLuceneWrapper', 'suggest', error));
      return [];
    }
  }
}
