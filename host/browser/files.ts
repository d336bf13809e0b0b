import { StorageError } from '../../core/errors';
import type { Files } from '../types';
import { type FileChange, writeByHandle } from './handleWriting';

/** The folder of the origin's private files. On a disk without any room, or in a private window, browsers can't open it. */
export async function privateFolder(): Promise<FileSystemDirectoryHandle> {
  try {
    return await navigator.storage.getDirectory();
  } catch (error) {
    const { name, message } = error as Error;
    if (name === 'InvalidStateError') throw new StorageError('full', message);
    // That is what Safari says in a private window. Firefox uses the same name, with other words, if the disk is broken.
    throw message.includes('unknown transient reason') ? new DOMException(message, 'SecurityError') : error;
  }
}

let writer: Worker | undefined;
const writeInWorker = (...change: FileChange): Promise<void> =>
  new Promise((resolve, reject) => {
    writer ??= new Worker(new URL('./files.worker.ts', import.meta.url), { type: 'module' });
    const { port1, port2 } = new MessageChannel();
    const done = new AbortController();
    const fail = ({ message }: ErrorEvent) => {
      writer = undefined;
      reject(new Error(message || 'The program that writes files could not be loaded'));
    };
    writer.addEventListener('error', fail, { signal: done.signal });
    port1.onmessage = ({ data }: MessageEvent<Pick<Error, 'name' | 'message'> | null>) => {
      port1.close();
      done.abort();
      if (data) reject(new DOMException(data.message, data.name));
      else resolve();
    };
    writer.postMessage(change, [port2]);
  });

/** The origin's private files. The page and the worker see the same ones. */
export function privateFiles(): Files {
  const parts = (path: string) => path.split('/').filter((part) => part && part !== '.' && part !== '..');

  async function folder(names: readonly string[], create: boolean): Promise<FileSystemDirectoryHandle> {
    let at = await privateFolder();
    for (const name of names) at = await at.getDirectoryHandle(name, { create });
    return at;
  }
  async function handle(path: string, create = false): Promise<FileSystemFileHandle> {
    const names = parts(path);
    const name = names.pop();
    if (!name) throw new Error('A file needs a name');
    return (await folder(names, create)).getFileHandle(name, { create });
  }
  async function write(path: string, data: string | Uint8Array, keep: boolean): Promise<void> {
    try {
      const file = await handle(path, true);
      if (!('createWritable' in file)) {
        const write = 'createSyncAccessHandle' in file ? writeByHandle : writeInWorker;
        return await write(parts(path), data, keep);
      }
      const stream = await file.createWritable({ keepExistingData: keep });
      if (keep) await stream.seek((await file.getFile()).size);
      await stream.write(data as string | Uint8Array<ArrayBuffer>);
      await stream.close();
    } catch (error) {
      const { name, message } = error as Error;
      throw name === 'QuotaExceededError' ? new StorageError('full', message) : error;
    }
  }
  // Writes to one file wait for each other, since the last one to finish would overwrite the others.
  const queues = new Map<string, Promise<unknown>>();
  const inOrder = (path: string, work: () => Promise<void>): Promise<void> => {
    const run = (queues.get(path) ?? Promise.resolve()).then(work);
    const settled = run
      .catch(() => {})
      .finally(() => {
        if (queues.get(path) === settled) queues.delete(path);
      });
    queues.set(path, settled);
    return run;
  };

  const getFile = async (path: string): Promise<File> => (await handle(path)).getFile();

  const files: Files = {
    getFile,
    documentsDir: 'documents',
    cacheDir: 'cache',
    async list(path) {
      const names: string[] = [];
      const dir = (await folder(parts(path), false)) as unknown as { keys(): AsyncIterable<string> };
      // While a file is being written, the browser keeps its new contents in another file beside it.
      for await (const name of dir.keys()) if (!name.endsWith('.crswap')) names.push(name);
      return names;
    },
    exists: (path) =>
      handle(path).then(
        () => true,
        () => false,
      ),
    size: async (path) => (await getFile(path)).size,
    readText: async (path) => (await getFile(path)).text(),
    readBytes: async (path) => new Uint8Array(await (await getFile(path)).arrayBuffer()),
    write: (path, data) => inOrder(path, () => write(path, data, false)),
    append: (path, text) => inOrder(path, () => write(path, text, true)),
    appendBytes: (path, data) => inOrder(path, () => write(path, data, true)),
    copy: async (from, to) => files.write(to, await files.readBytes(from)),
    async unlink(path) {
      const names = parts(path);
      const name = names.pop();
      if (name) await (await folder(names, false)).removeEntry(name, { recursive: true });
    },
  };
  return files;
}
