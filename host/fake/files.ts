/*
 * Keeps files in a map from full path to bytes. Folders aren't stored: one exists as long as some
 * path begins with its name and a slash, so writing needs no folder made first. Text is kept as
 * UTF-8, so it can be written as text and read as bytes, or the reverse.
 */
import type { Files } from '../types';

export function memoryFiles(): Files & { readonly all: Map<string, Uint8Array> } {
  const all = new Map<string, Uint8Array>();
  const read = (path: string) => {
    const data = all.get(path);
    if (!data) throw new DOMException(`No file ${path}`, 'NotFoundError');
    // Hands out the stored array itself, so a caller that changes it changes the file.
    return data;
  };
  const bytes = (data: string | Uint8Array) =>
    typeof data === 'string' ? new TextEncoder().encode(data) : data;
  // Makes a new array, so a copy that shares the old bytes isn't changed by appending.
  const join = (a: Uint8Array, b: Uint8Array) => {
    const both = new Uint8Array(a.length + b.length);
    both.set(a);
    both.set(b, a.length);
    return both;
  };
  return {
    all,
    documentsDir: 'documents',
    cacheDir: 'cache',
    async list(path) {
      // The slash keeps a folder "a" from listing what is in "ab".
      const names = [...all.keys()].filter((name) => name.startsWith(`${path}/`));
      if (names.length === 0) throw new Error(`No folder ${path}`);
      // Names each direct child once: for "a", the files a/b/1, a/b/2 and a/c give b and c.
      return [...new Set(names.map((name) => name.slice(path.length + 1).split('/')[0]!))];
    },
    // False for a folder, even one with files in it.
    exists: async (path) => all.has(path),
    size: async (path) => read(path).length,
    getFile: async (path) => new File([read(path) as Uint8Array<ArrayBuffer>], path.split('/').at(-1)!),
    readText: async (path) => new TextDecoder().decode(read(path)),
    readBytes: async (path) => read(path),
    write: async (path, data) => void all.set(path, bytes(data)),
    append: async (path, text) => void all.set(path, join(all.get(path) ?? new Uint8Array(), bytes(text))),
    appendBytes: async (path, data) => void all.set(path, join(all.get(path) ?? new Uint8Array(), data)),
    copy: async (from, to) => void all.set(to, read(from)),
    async unlink(path) {
      let found = all.delete(path);
      // Removes what is in a folder of this name too. It fails only if there was neither a file
      // nor a folder.
      for (const name of [...all.keys()]) if (name.startsWith(`${path}/`)) found = all.delete(name);
      if (!found) throw new Error(`No file ${path}`);
    },
  };
}
