/** Opens the databases as the data layer does, adds a row and tells how many there are. */
import { persistentSql } from './sqlite';
import { openStoreFiles } from './storeFiles';

// The failures are put into the prototypes before the store is opened, because the opening code
// takes its methods from there when it starts.
self.onmessage = async ({ data: failure }: MessageEvent<string | undefined>) => {
  // The provider is shared by the whole module, so this closes the one that an earlier message
  // opened. No answer is sent.
  if (failure === 'close') return persistentSql().close();
  if (failure === 'list') {
    const { values } = FileSystemDirectoryHandle.prototype;
    FileSystemDirectoryHandle.prototype.values = async function* (this: FileSystemDirectoryHandle) {
      for await (const entry of values.call(this)) {
        yield entry;
        throw new DOMException('The disk fails', 'InvalidStateError');
      }
    } as typeof values;
  } else if (failure) {
    const file = FileSystemFileHandle.prototype;
    const { createSyncAccessHandle } = file;
    // Just the first call fails. An error that means "in use" is therefore overcome by the next
    // try, while another one ends the start.
    let isDue = true;
    file.createSyncAccessHandle = async function (this: FileSystemFileHandle) {
      if (!isDue) return createSyncAccessHandle.call(this);
      isDue = false;
      throw new DOMException('The disk fails', failure);
    };
  }
  try {
    const db = await persistentSql(openStoreFiles()).open('openFiles');
    db.exec('create table if not exists starts(x); insert into starts values(1)');
    self.postMessage(db.prepare('select count(*) from starts').first()![0]);
  } catch (error) {
    self.postMessage((error as Error).name);
  }
};
