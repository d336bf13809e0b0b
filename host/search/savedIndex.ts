/** An index on disk: a folder of files, and a short text that names those which belong together. */
import { safeParse } from '../../core/json';
import type { Files } from '../types';
import type { FullTextIndex } from './fullTextIndex';

type SavedFile = readonly [name: string, length: number, checksum: number];

function checksumOf(bytes: Uint8Array): number {
  let sum = 0x811c9dc5;
  for (let i = 0; i < bytes.length; i++) sum = Math.imul(sum ^ bytes[i]!, 0x01000193);
  return sum >>> 0;
}

export class SavedIndex {
  private readonly files: Files;
  private readonly folder: string;
  /** The files that are on disk exactly as in memory. Another run may have left different files with the same names. */
  private known = new Map<string, SavedFile>();

  constructor(files: Files, folder: string) {
    this.files = files;
    this.folder = folder;
  }

  /** Writes only new files, which is little after a few changes. */
  async save(index: FullTextIndex): Promise<string> {
    const previous = new Set(this.known.keys());
    const current = new Map<string, SavedFile>();
    for (const [name, length] of index.files()) {
      let file = this.known.get(name);
      if (!file) {
        const bytes = index.read(name);
        file = [name, length, checksumOf(bytes)];
        await this.files.write(`${this.folder}/${name}`, bytes);
      }
      current.set(name, file);
    }
    this.known = current;
    // The caller may fail to store the returned text, so the files of the last one are kept, too.
    for (const name of await this.files.list(this.folder).catch(() => []))
      if (!current.has(name) && !previous.has(name)) await this.files.unlink(`${this.folder}/${name}`);
    return JSON.stringify([...current.values()]);
  }

  async load(index: FullTextIndex, saved: string): Promise<void> {
    this.known = new Map();
    const read = new Map<string, Uint8Array>();
    try {
      for (const [name, length, checksum] of safeParse<SavedFile[]>(saved) ?? []) {
        const bytes = await this.files.readBytes(`${this.folder}/${name}`);
        if (bytes.length !== length || checksumOf(bytes) !== checksum)
          throw new Error(`The file ${name} of the search index is damaged`);
        read.set(name, bytes);
        this.known.set(name, [name, length, checksum]);
      }
      if (read.size === 0) throw new Error('No search index is saved');
      index.replace(read);
    } catch (error) {
      this.known = new Map();
      index.replace(new Map());
      throw error;
    }
  }

  async clear(index: FullTextIndex): Promise<void> {
    this.known = new Map();
    index.replace(new Map());
    await this.files.unlink(this.folder).catch(() => {});
  }
}
