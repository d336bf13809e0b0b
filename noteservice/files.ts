import { createHash } from 'node:crypto';
import { existsSync, mkdirSync, readFileSync, renameSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';

/** Attachment files by their digest; a file is complete as soon as it has its name. */
export class FileStore {
  private readonly folder: string;
  constructor(folder: string) {
    this.folder = folder;
    mkdirSync(folder, { recursive: true });
  }
  private path(hash: string): string {
    if (!/^[0-9a-f]{32}$/.test(hash)) throw new Error('Not a digest');
    return join(this.folder, hash);
  }
  write(data: Uint8Array): string {
    const hash = createHash('md5').update(data).digest('hex');
    const path = this.path(hash);
    if (!existsSync(path)) {
      writeFileSync(`${path}.new`, data);
      renameSync(`${path}.new`, path);
    }
    return hash;
  }
  read(hash: string): Uint8Array {
    return readFileSync(this.path(hash));
  }
}
