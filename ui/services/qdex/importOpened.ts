import { uuid } from '../../../core/ids';
import { safeParse } from '../../../core/json';
import { md5 } from '../../../core/md5';
import { getCurrentUserQuery, noteInTrashQuery } from '../../data';
import { host } from '../../kit';
import { unlessFatal } from './fatalImports';
import { type ImportChoice, importQdex } from './importQdex';

/**
 * What an import has made so far. It is deleted when the import is complete, so importing the same file later makes all
 * notes anew. While some are too large for the account, it only makes those.
 */
interface Progress {
  seed: string;
  /** The notes, by their places in the file. */
  ids: string[];
}

const isInLists = (id: string): Promise<boolean> =>
  noteInTrashQuery.execute({ id }).then(
    (isInTrash) => isInTrash === false,
    () => false,
  );

const running = new Map<string, Promise<string[]>>();

/**
 * Makes the notes of a Qdex file that the user opens, or those that are missing since an import of it broke off. `onLost` is
 * called for each file and note that is left out.
 */
export async function importOpened(
  path: string,
  onLost: (name: string) => void,
  choice: ImportChoice = {},
): Promise<string[]> {
  // Gets no answer if another window has taken over meanwhile, where the import is counted.
  const userID = await getCurrentUserQuery.execute();
  return unlessFatal(path, () => importMissing(path, userID, onLost, choice));
}

async function importMissing(
  path: string,
  userID: string | null,
  onLost: (name: string) => void,
  choice: ImportChoice,
): Promise<string[]> {
  const { files } = host();
  const record = `${files.documentsDir}/imports/${userID}/${md5(await files.readBytes(path))}`;
  const run = async () => {
    const text = await files.readText(record).catch(() => null);
    const { seed, ids } = safeParse<Progress>(text) ?? { seed: uuid(), ids: [] };
    const keep = () => files.write(record, JSON.stringify({ seed, ids }));
    let isWhole = true;
    await importQdex(path, {
      ...choice,
      onLost,
      onTooLarge(title) {
        isWhole = false;
        onLost(title);
      },
      async seedOf(at) {
        const id = ids[at];
        if (id && (await isInLists(id))) return null;
        await keep();
        // The id of a deleted note can't be used again.
        return `${id ?? seed}-${at}`;
      },
      async onNote(at, id) {
        ids[at] = id;
        return true;
      },
    });
    if (!isWhole) await keep();
    else if (ids.length) await files.unlink(record);
    return ids.filter(Boolean);
  };
  // If the same file is opened again meanwhile, its notes are still made only once.
  const mine = running.get(record) ?? run().finally(() => running.delete(record));
  running.set(record, mine);
  return mine;
}
