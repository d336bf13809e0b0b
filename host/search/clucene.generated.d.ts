/** What the compiler makes of `clucene/glue.cpp`. */
export interface SearchModule {
  HEAPU8: Uint8Array;
  /**
   * Indexed by 32-bit words, so a byte address is divided by four: address 4096 is element 1024.
   */
  HEAPU32: Uint32Array;
  UTF8ToString(at: number): string;
  _malloc(length: number): number;
  _free(at: number): void;
  _search_failure(): number;
  /**
   * `FullTextIndex` reads this right after the call that returned the answer's address.
   */
  _search_answer_length(): number;
  _search_create(exactFields: number): number;
  /**
   * Zero means success here, but failure for `_search_create` and for calls that return an
   * answer's address.
   */
  _search_delete(index: number): number;
  _search_add(index: number, document: number, fields: number): number;
  _search_remove(index: number, guid: number): number;
  _search_find(
    index: number,
    query: number,
    sortField: number,
    isFalling: number,
    distinctField: number,
    from: number,
    size: number,
    withStoredFields: number,
  ): number;
  _search_files(index: number): number;
  _search_read(index: number, name: number): number;
  _search_reset(index: number): number;
  _search_write(index: number, name: number, bytes: number, length: number): number;
  _search_open(index: number, isNew: number): number;
}
export default function load(options: { wasmBinary: ArrayBuffer | Uint8Array }): Promise<SearchModule>;
