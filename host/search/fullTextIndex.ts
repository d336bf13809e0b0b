/** One index in the compiled engine's memory. */
import { indexedAttributes } from '../../protocol/noteAttributes';
import { foldAccentedWords, foldWords, NAME_END, NAME_START } from '../../protocol/search';
import { CLuceneFlags, type IndexDocument } from '../types';
import type { SearchModule } from './clucene.generated';

/** Fields that contain a single word. Times are compared as text, so all have the same length. */
const exactFields = [
  ...['guid', 'type', 'active', '_exists_', 'contains', 'resourceMime'],
  ...['notebook', 'nbGuid', 'stack', 'tag', 'tagGuid', 'space', 'spaceGuid', 'title', 'titleRaw'],
  ...['author', 'creatorId', 'lastEditorId', 'created', 'updated'],
  ...indexedAttributes.flatMap(({ name, index }) => (index === 'exact' ? name : [])),
];
/** Fields with words as they are typed, including accents. */
const accentedFields = new Set(['notebookText', 'stackText', 'spaceText', 'authorText']);
const wordsOf = (field: string, text: string): string => {
  if (accentedFields.has(field)) return foldAccentedWords(text);
  return field.endsWith('Alt') ? NAME_START + foldWords(text) + NAME_END : foldWords(text);
};

export interface FindOptions {
  sortField: string;
  isFalling: boolean;
  /** Returns only one document for each value of this field. */
  distinctField: string;
  from: number;
  size: number;
  withStoredFields: boolean;
}

export class FullTextIndex {
  private readonly module: SearchModule;
  private readonly index: number;

  constructor(module: SearchModule) {
    this.module = module;
    this.index = this.given([...exactFields, ''], (at) => module._search_create(at));
    this.check(this.index !== 0);
  }

  add(guid: string, document: IndexDocument): void {
    const parts: (string | number)[] = [guid];
    for (const [name, flags, value] of document) {
      const isText = (flags & CLuceneFlags.INDEX_TOKENIZED) !== 0;
      // A NUL would end the text, and the rest of the document would be lost.
      parts.push(flags, name, isText ? wordsOf(name, value) : value.replaceAll('\0', ''));
    }
    this.check(this.given(parts, (at) => this.module._search_add(this.index, at, document.length)) === 0);
  }
  remove(guid: string): void {
    this.check(this.given([guid], (at) => this.module._search_remove(this.index, at)) === 0);
  }
  /** Returns JSON text. */
  find(query: string, options: FindOptions): string {
    const { sortField, isFalling, distinctField, from, size, withStoredFields } = options;
    return this.given([query], (text) =>
      this.given([sortField], (sort) =>
        this.given([distinctField], (distinct) =>
          this.text(
            this.module._search_find(
              this.index,
              text,
              sort,
              Number(isFalling),
              distinct,
              from,
              size,
              Number(withStoredFields),
            ),
          ),
        ),
      ),
    );
  }
  destroy(): void {
    this.check(this.module._search_delete(this.index) === 0);
  }

  /** Name and length of each file. A file never changes. */
  files(): [name: string, length: number][] {
    return JSON.parse(this.text(this.module._search_files(this.index)));
  }
  read(file: string): Uint8Array {
    return this.bytes(new TextEncoder().encode(`${file}\0`), (name) =>
      this.answer(this.module._search_read(this.index, name)).slice(),
    );
  }
  /** Replaces the whole index by these files. Without files, the index is empty. */
  replace(files: ReadonlyMap<string, Uint8Array>): void {
    this.check(this.module._search_reset(this.index) === 0);
    for (const [file, data] of files)
      this.bytes(new TextEncoder().encode(`${file}\0`), (name) =>
        this.bytes(data, (at) =>
          this.check(this.module._search_write(this.index, name, at, data.length) === 0),
        ),
      );
    this.check(this.module._search_open(this.index, Number(files.size === 0)) === 0);
  }

  private check(isDone: boolean): void {
    if (!isDone) throw new Error(this.module.UTF8ToString(this.module._search_failure()));
  }
  private answer(at: number): Uint8Array {
    this.check(at !== 0);
    return this.module.HEAPU8.subarray(at, at + this.module._search_answer_length());
  }
  private text(at: number): string {
    return new TextDecoder().decode(this.answer(at));
  }
  /** Converts texts to the engine's form: 32 bits for each UTF-16 unit, and a zero at the end. */
  private given<T>(parts: readonly (string | number)[], use: (at: number) => T): T {
    let length = 0;
    for (const part of parts) length += typeof part === 'number' ? 1 : part.length + 1;
    const start = this.module._malloc(4 * length);
    this.check(start !== 0);
    const memory = this.module.HEAPU32;
    let at = start >>> 2;
    for (const part of parts) {
      if (typeof part === 'number') memory[at++] = part;
      else {
        for (let i = 0; i < part.length; i++) memory[at++] = part.charCodeAt(i);
        memory[at++] = 0;
      }
    }
    try {
      return use(start);
    } finally {
      this.module._free(start);
    }
  }
  private bytes<T>(data: Uint8Array, use: (at: number) => T): T {
    const at = this.module._malloc(data.length || 1);
    this.check(at !== 0);
    this.module.HEAPU8.set(data, at);
    try {
      return use(at);
    } finally {
      this.module._free(at);
    }
  }
}
