/**
 * Paths begin with `documentsDir` or `cacheDir`. The page and the worker see the same files. Calls reject for missing files.
 */
export interface Files {
  readonly documentsDir: string;
  readonly cacheDir: string;
  list(path: string): Promise<string[]>;
  exists(path: string): Promise<boolean>;
  size(path: string): Promise<number>;
  readText(path: string): Promise<string>;
  readBytes(path: string): Promise<Uint8Array>;
  /** Doesn't read the file yet, so a large one takes no memory. */
  getFile(path: string): Promise<File>;
  write(path: string, data: string | Uint8Array): Promise<void>;
  append(path: string, text: string): Promise<void>;
  appendBytes(path: string, data: Uint8Array): Promise<void>;
  copy(from: string, to: string): Promise<void>;
  unlink(path: string): Promise<void>;
}
