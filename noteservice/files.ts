import { createHash } from 'node:crypto';
import {
  existsSync,
  mkdirSync,
  readdirSync,
  readFileSync,
  renameSync,
  rmSync,
  statSync,
  writeFileSync,
} from 'node:fs';
import { join } from 'node:path';
import { QDRS_MIME_LEN_MAX, QDRS_MIME_REGEX, QDRS_MIME_TYPE_DEFAULT } from '../protocol/service';
import { badData } from './failures';

const TYPE = new RegExp(QDRS_MIME_REGEX);
/** The MIME type that the sender gives, without parameters. An invalid one is replaced by the type for plain bytes. */
export function fileType(given: string | null | undefined): string {
  const type = (given ?? '').split(';')[0]!.trim();
  return TYPE.test(type) && type.length <= QDRS_MIME_LEN_MAX ? type : QDRS_MIME_TYPE_DEFAULT;
}

const DIGEST = /^[0-9a-f]{32}$/;
const digestOf = (data: Uint8Array): string => createHash('md5').update(data).digest('hex');

/** Stores attachment files under their digests. Once a file has its name, it is complete, also after a power cut. */
export class FileStore {
  private readonly folder: string;
  constructor(folder: string) {
    this.folder = folder;
    mkdirSync(folder, { recursive: true, mode: 0o700 });
    // Incomplete files: the process ended while it wrote them.
    for (const name of readdirSync(folder)) if (name.endsWith('.new')) rmSync(join(folder, name));
  }
  private path(hash: string): string {
    if (!DIGEST.test(hash)) throw new Error('Not a digest');
    return join(this.folder, hash);
  }
  write(data: Uint8Array): string {
    const hash = digestOf(data);
    const path = this.path(hash);
    const present = existsSync(path) ? readFileSync(path) : null;
    if (!present?.equals(data)) {
      // Somebody may make two files with the same digest on purpose, so that others get the wrong one. A file whose digest isn't its
      // name is damaged, and written anew.
      if (present && digestOf(present) === hash) throw badData('Resource.data');
      const begun = `${path}.new`;
      try {
        writeFileSync(begun, data, { mode: 0o600, flush: true });
        renameSync(begun, path);
      } catch (error) {
        // On a full disk, half a file would take up the remaining space.
        rmSync(begun, { force: true });
        throw error;
      }
    }
    return hash;
  }
  read(hash: string): Uint8Array {
    return readFileSync(this.path(hash));
  }
  remove(hash: string): void {
    rmSync(this.path(hash), { force: true });
  }
  /** The digests of files that were written before that time. */
  olderThan(time: number): Set<string> {
    const names = readdirSync(this.folder);
    return new Set(names.filter((name) => DIGEST.test(name) && statSync(this.path(name)).mtimeMs < time));
  }
}
